// What a player sees of the buildings in the city, and does with them. They are known by their crafts.
#pragma once

#include "sample/player.h"

struct Building {
    static constexpr int castle = 1, mine = 2, mill = 3, cottage = 11, newCottage = 12, newTower = 20;

    int craft;

    bool stands() const;
    engine::Vec2 middle() const; // in the world
    engine::Vec2 site() const;   // on the land
    bool showsBar() const;

    // The two buttons of one that is being placed, as soon as it is there.
    void confirm(Player& player) const { tapButton(player, 80); }
    void cancel(Player& player) const { tapButton(player, -80); }

private:
    void tapButton(Player& player, float fromMiddle) const;
};
