/*
 * Works the city by touch: zooms, harvests, moves a cottage and builds a tower, then cuts the
 * connection and compares the city after a new login. Places on the screen come from the buildings
 * themselves, so the helpers can aim wherever the land has been dragged. A snapshot of sites and
 * funds serves for the comparison.
 */
#include "sample/building.h"
#include "sample/tour/stations.h"

#include <glm/geometric.hpp>

using engine::Vec2;

namespace {

constexpr Building castle{Building::castle}, mine{Building::mine}, mill{Building::mill};
constexpr Building cottage{Building::cottage}, tower{Building::newTower};

// Two fingers move apart, or towards each other, by that factor.
void pinch(Player& player, float factor) {
    // The fingers start 200 apart; a factor of 0.5 leaves 100 between them. Both are pressed
    // before the step, so that the game sees two fingers before either moves.
    const Vec2 middle(480, 320), half(100, 0);
    player.driver->press(middle - half, 0);
    player.driver->press(middle + half, 1);
    player.driver->step();
    player.driver->drag(middle - half * factor, 0);
    player.driver->drag(middle + half * factor, 1);
    player.driver->step();
    player.driver->release(0);
    player.driver->release(1);
    player.driver->step();
}

void zoom(Player& player) {
    // The distance between two buildings that stay put measures the zoom.
    const auto span = [] { return glm::distance(mine.middle(), mill.middle()); };
    const float before = span();
    pinch(player, 0.5f);
    player.expect(span() < before * 0.7f, "the city is zoomed out");
    // Undoes the zoom by what was measured: had 200 become 120, the fingers would part by 200 /
    // 120.
    pinch(player, before / span());
}

// The finger rests before it lets go, so that the land doesn't glide on.
void dragLand(Player& player, const Building& held, Vec2 to) {
    const Vec2 from = held.middle(), site = held.site();
    const Vec2 start(40, 0); // the land comes along once the finger has gone some way
    player.driver->press(from);
    player.driver->drag(from + start);
    // The same point eight times: the first move brings the finger there, the others let it rest.
    for (int move = 0; move < 8; ++move)
        player.driver->drag(to + start);
    player.driver->release();
    player.driver->step();
    // The castle has moved on the screen but not on its site, which tells dragging the land from
    // dragging the building.
    player.expect(glm::distance(held.middle(), to) < 2 && held.site() == site, "the land follows the finger");
}

// What a player would miss.
auto theCity() {
    std::map<int, std::pair<float, float>> sites;
    // The crafts in city.cpp end at 39, the last grove. A kind with higher ids needs a higher
    // bound here.
    for (Building building{1}; building.craft < 40; ++building.craft)
        if (building.stands())
            sites[building.craft] = {building.site().x, building.site().y};
    return std::tuple(sites, Player::text("gold"), Player::text("grain"));
}

}

void buildTheCity(Player& player) {
    zoom(player);
    player.driver->tap(mill.middle());
    player.waitFor("harvest");
    player.waitFor("grain", "80");

    player.driver->tap(cottage.middle());
    player.waitFor("notice text", "There is always soup on the fire.");
    const Vec2 site = cottage.site();
    player.drag(cottage.middle(), cottage.middle() + Vec2(-70, -40));
    player.driver->tap(cottage.middle()); // puts it down
    player.expect(cottage.site() != site, "the cottage has moved");

    dragLand(player, castle, {200, 490}); // a new building comes to the middle of the view
    player.tap("build");
    player.tap("buy tower");
    tower.confirm(player);
    // The guide left 450, and a tower costs 200.
    player.waitFor("gold", "250");
    player.waitUntil("the tower goes up", [] { return tower.showsBar(); });
    dragLand(player, castle, {440, 360});
    player.pause(1);
    player.look("city");
}

void findTheCityAsItWas(Player& player) {
    // A construction that ends between the two snapshots could make them differ, so it has to be
    // over first.
    player.waitUntil("the tower is finished", [] { return tower.stands() && !tower.showsBar(); });
    const auto before = theCity();
    player.gateway.hangUp();
    player.waitFor("status", "The connection was lost.");
    player.tap("log in");
    player.waitFor("player", "Al");
    player.pause(0.2f);
    player.expect(theCity() == before, "buildings and funds are as they were");
    player.expect(!player.sees("guide"), "the guide doesn't come again");
}
