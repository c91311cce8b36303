// Where buildings stand: squares of cells on an isometric grid, and the layout that the server keeps.
// Cell (0, 0) is the lowest; x runs up to the right, y up to the left. The last row of each is never used.
#pragma once

#include "engine/base/types.h"
#include "framework/bytes/stream.h"

#include <map>
#include <optional>

struct Cell {
    int x = 0, y = 0;
    bool operator==(const Cell&) const = default;
};

// In points of the ground. A building's node is the rectangle around its diamond, placed by its corner.
engine::Vec2 sizeOfFootprint(int footprint);
engine::Vec2 cornerOfCell(Cell cell, int footprint);
Cell cellOfCorner(engine::Vec2 corner, int footprint);

class CityGrid {
public:
    static constexpr int size = 41;

    std::optional<Cell> cellOf(int craft) const;
    void place(int craft, Cell cell, int footprint) { squares[craft] = {cell, footprint}; }
    void remove(int craft);           // with its saved position
    void clear() { squares.clear(); } // the saved positions stay

    bool getIsCanPutDown(int craft, int footprint, Cell cell) const; // the craft's own building is not in the way
    // Both search in rings, and take neither the middle of these nor the saved place of another building.
    std::optional<Cell> getEmptyPos(int craft, int footprint) const;     // the saved one if that is free; nothing: full
    Cell getEmptyPosCanBuild(int craft, int footprint, Cell near) const; // the saved one, free or not; else `near`

    std::optional<Cell> savedCellOf(int craft) const;
    void reserve(int craft, Cell cell) { saved[craft] = cell; } // for a building that may come
    // Both throw Kelm::OutOfBoundException: for a broken blob, which changes nothing, and for more
    // positions than a blob can list.
    void load(const Kelm::TinyBinary& blob); // on top of those that are known
    Kelm::TinyBinary layout() const;         // the saved one, with where the buildings stand now
    void setSaved();                         // that was handed over

private:
    struct Square {
        Cell cell;
        int footprint;
    };

    std::optional<Cell> searchRings(int craft, int footprint, Cell middle, int rings) const;

    std::map<int, Square> squares;
    std::map<int, Cell> saved;
};
