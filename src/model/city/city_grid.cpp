#include "model/city/city_grid.h"

#include "framework/bytes/codec.h"
#include "model/city/building_rules.h"
#include "tables/economy.h"
#include "ui/units.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;

namespace {

struct CraftPosInfo {
    u32 craft{};
    float x{}, y{};
};

Vec2 halfTile() { return {PixelToPoint(56) * 0.75f, PixelToPoint(42) * 0.75f}; }

bool isInside(Cell cell, int footprint) {
    return std::min(cell.x, cell.y) >= 0 && std::max(cell.x, cell.y) < CityGrid::size - footprint;
}

bool fitsInt(float value) { return std::abs(value) < 0x1p31f; }

}

Vec2 sizeOfFootprint(int footprint) { return halfTile() * 2.0f * float(footprint); }

Vec2 cornerOfCell(Cell cell, int footprint) {
    const float x = float(cell.x), y = float(cell.y);
    return halfTile() * Vec2(x - y - float(footprint), x + y);
}

Cell cellOfCorner(Vec2 corner, int footprint) {
    constexpr float farAway = 1e6f;
    constexpr float rounding = 1e-4f; // the corner of a cell belongs to that cell
    const Vec2 tiles = corner / halfTile() + Vec2(footprint, rounding);
    const auto whole = [&](float cells) { return truncateTo<int>(std::clamp(cells, -farAway, farAway)); };
    return {whole((tiles.y + tiles.x) / 2), whole((tiles.y - tiles.x) / 2)};
}

std::optional<Cell> CityGrid::cellOf(int craft) const {
    const auto found = squares.find(craft);
    return found == squares.end() ? std::nullopt : std::optional(found->second.cell);
}

void CityGrid::remove(int craft) {
    squares.erase(craft);
    saved.erase(craft);
}

bool CityGrid::getIsCanPutDown(int craft, int footprint, Cell cell) const {
    if (!isInside(cell, footprint))
        return false;
    for (const auto& [owner, other] : squares)
        if (owner != craft && cell.x < other.cell.x + other.footprint && other.cell.x < cell.x + footprint &&
            cell.y < other.cell.y + other.footprint && other.cell.y < cell.y + footprint)
            return false;
    return true;
}

std::optional<Cell> CityGrid::searchRings(int craft, int footprint, Cell middle, int rings) const {
    CityGrid taken = *this;
    for (const auto& [other, cell] : saved)
        if (const auto building = squares.contains(other) ? nullptr : buildingOfCraft(other))
            taken.place(other, cell, building->footprintSize); // it isn't shown yet
    for (int r = 1; r <= rings; ++r)
        for (int side = 0; side < 4; ++side)
            for (int j = -r; j <= r; ++j) {
                const Cell steps[] = {{-r, j}, {r, j}, {j, -r}, {j, r}};
                const Cell cell{middle.x + steps[side].x, middle.y + steps[side].y};
                if (taken.getIsCanPutDown(craft, footprint, cell))
                    return cell;
            }
    return {};
}

std::optional<Cell> CityGrid::getEmptyPos(int craft, int footprint) const {
    if (const auto cell = savedCellOf(craft); cell && getIsCanPutDown(craft, footprint, *cell))
        return cell;
    return searchRings(craft, footprint, {size / 2, size / 2}, size / 2 - 1);
}

Cell CityGrid::getEmptyPosCanBuild(int craft, int footprint, Cell near) const {
    if (const auto cell = savedCellOf(craft); cell && isInside(*cell, footprint)) // or nobody could reach it
        return *cell;
    return searchRings(craft, footprint, near, 9).value_or(near);
}

std::optional<Cell> CityGrid::savedCellOf(int craft) const {
    const auto found = saved.find(craft);
    return found == saved.end() ? std::nullopt : std::optional(found->second);
}

void CityGrid::load(const Kelm::TinyBinary& blob) {
    std::vector<CraftPosInfo> positions;
    for (const Kelm::TinyBinary& entry : Kelm::decode<std::vector<Kelm::TinyBinary>>(blob.bytes()))
        positions.push_back(Kelm::decode<CraftPosInfo>(entry.bytes()));
    for (const CraftPosInfo& position : positions)
        if (fitsInt(position.x) && fitsInt(position.y))
            saved[int(position.craft)] = {int(position.x), int(position.y)};
}

Kelm::TinyBinary CityGrid::layout() const {
    CityGrid all = *this;
    all.setSaved();
    std::vector<Kelm::TinyBinary> entries;
    for (const auto& [craft, cell] : all.saved)
        entries.emplace_back(Kelm::encode(CraftPosInfo{u32(craft), float(cell.x), float(cell.y)}));
    return Kelm::TinyBinary(Kelm::encode(entries));
}

void CityGrid::setSaved() {
    for (const auto& [craft, square] : squares)
        saved[craft] = square.cell;
}
