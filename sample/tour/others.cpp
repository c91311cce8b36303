#include "sample/tour/stations.h"

// Of the requests for nicknames. Each begins with the number of its players.
static int namesAskedFor(const Player& player) {
    int count = 0;
    for (const practice::Request& request : player.gateway.requests())
        count += request.number == 15 ? request.payload[0] : 0;
    return count;
}

void readTheRanking(Player& player) {
    player.tap("ranking");
    player.waitFor("rank 1 name", "Isolde the Bold");
    player.waitFor("rank 1 fame", "4000");
    player.waitFor("own rank", "19"); // with the level that a card has just gained
    player.look("ranking");
    player.expect(namesAskedFor(player) == 16, "only the first names are loaded");

    const engine::Vec2 top = Player::placeOf("rank 1"), bottom = Player::placeOf("rank 8");
    player.drag(bottom, top);
    player.drag(bottom, top);
    player.waitFor("rank 19 name", "Al");
    player.waitFor("rank 19 fame", "1600");
    player.waitUntil("the first rows are thrown away", [] { return !Player::sees("rank 1"); });

    player.tap("back");
    player.waitFor("ranking");
}
