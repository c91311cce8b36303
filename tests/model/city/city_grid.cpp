#include "model/city/city_grid.h"

#include "engine/base/screen.h"
#include "game_test.h"

TEST(CityGrid, refusesItsEdgeAndOtherBuildings) {
    CityGrid grid;
    grid.place(1, {10, 10}, 3);
    const struct {
        Cell cell;
        bool free;
    } cases[] = {{{37, 0}, true}, {{38, 0}, false},  {{0, 38}, false}, {{-1, 0}, false},         {{13, 10}, true},
                 {{10, 7}, true}, {{12, 12}, false}, {{8, 8}, false},  {{0x7FFF'FFFF, 0}, false}};
    for (const auto& c : cases)
        EXPECT_EQ(grid.getIsCanPutDown(2, 3, c.cell), c.free) << c.cell.x << "," << c.cell.y;
    EXPECT_TRUE(grid.getIsCanPutDown(1, 3, {11, 11})); // its own place
}

TEST(CityGrid, searchesRingByRing) {
    CityGrid grid;
    std::string cells;
    for (int craft = 1; craft <= 9; ++craft) {
        const Cell cell = *grid.getEmptyPos(craft, 1);
        grid.place(craft, cell, 1);
        cells += std::to_string(cell.x) + "," + std::to_string(cell.y) + " ";
    }
    EXPECT_EQ(cells, "19,19 19,20 19,21 21,19 21,20 21,21 20,19 20,21 18,18 ");
    EXPECT_EQ(grid.getEmptyPosCanBuild(10, 1, {0, 0}), (Cell{1, 0}));
    EXPECT_EQ(grid.getEmptyPosCanBuild(10, 1, {-10, 5}), (Cell{-10, 5})); // beyond nine rings

    grid.place(1, {0, 0}, 40);
    EXPECT_FALSE(grid.getEmptyPos(10, 1));
}

TEST(CityGrid, convertsCellsAndPoints) {
    engine::Screen screen;
    EXPECT_EQ(sizeOfFootprint(2), engine::Vec2(168, 126));
    EXPECT_EQ(cornerOfCell({5, 3}, 2), engine::Vec2(0, 252));
    EXPECT_EQ(cellOfCorner({0, 251}, 2), (Cell{4, 2}));
    screen.contentScale = 1.3f;
    for (int x = 0; x < CityGrid::size; ++x)
        for (int y = 0; y < CityGrid::size; ++y)
            ASSERT_EQ(cellOfCorner(cornerOfCell({x, y}, 3), 3), (Cell{x, y})) << x << "," << y;
}

TEST(CityGrid, keepsTheLayoutOfTheServer) {
    CityGrid grid;
    const std::string seven = "0c00 07000000 00004040 0000a040"_hex; // at 3, 5
    EXPECT_THROW(grid.load(Kelm::TinyBinary("02"_hex + seven + "0b00 08000000 00004040 0000a0"_hex)),
                 Kelm::OutOfBoundException);
    EXPECT_FALSE(grid.savedCellOf(7));

    grid.load(
        Kelm::TinyBinary("03"_hex + seven + "0c00 08000000 0000c07f 00000000 0c00 09000000 00000000 0000004f"_hex));
    EXPECT_FALSE(grid.savedCellOf(8)); // not a number
    EXPECT_FALSE(grid.savedCellOf(9)); // beyond an int
    EXPECT_EQ(grid.getEmptyPos(7, 2), (Cell{3, 5}));

    grid.place(1, {4, 4}, 2);
    EXPECT_EQ(grid.getEmptyPos(7, 2), (Cell{19, 19}));
    EXPECT_EQ(grid.getEmptyPosCanBuild(7, 2, {30, 30}), (Cell{3, 5}));
    EXPECT_EQ(grid.getEmptyPosCanBuild(7, 36, {1, 1}), (Cell{1, 1})); // there it would reach beyond the grid
    EXPECT_EQ(grid.layout().bytes(), "02 0c00 01000000 00008040 00008040"_hex + seven);
}
