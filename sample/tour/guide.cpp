/*
 * Follows the guide from the welcome to the farewell, doing what it asks: harvest the mine, then
 * build a cottage. Each speech is awaited before the next touch, and the gold proves that the deed
 * counted.
 */
#include "sample/building.h"
#include "sample/tour/stations.h"

void followTheGuide(Player& player) {
    // Compares only the beginning, so the rest of a speech can change freely.
    const auto listen = [&](const std::string& start) {
        player.waitUntil("the guide says '" + start + "'", [&] { return player.text("words").starts_with(start); });
    };
    listen("Welcome home, Al!");
    player.expect(player.sees("guide"), "the guide is there");
    player.tap("answer");

    listen("The miners have struck gold!");
    player.pause(0.5f);
    player.look("guide");
    player.driver->tap(Building{Building::mine}.middle());
    player.waitFor("gold", "550");

    listen("Now let us spend it.");
    player.tap("build");
    player.tap("buy cottage");
    Building{Building::newCottage}.confirm(player);
    // 550 less the 100 of a cottage. The next station counts on this sum.
    player.waitFor("gold", "450");

    listen("Well done!");
    player.tap("answer");
    player.waitUntil("the guide has left", [&] { return !player.sees("guide") && !player.sees("speech"); });
}
