#include "sample/tour/stations.h"

void buildTheCity(Player& player) { player.look("city"); }

void findTheCityAsItWas(Player& player) {
    player.gateway.hangUp();
    player.waitFor("status", "The connection was lost.");
    player.tap("log in");
    player.waitFor("player", "Al");
}
