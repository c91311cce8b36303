/*
 * Trains one card, puts it into the formation and later checks that both have lasted. The expected
 * numbers follow from the tables: first values grow by a tenth per level, and a training costs 20
 * gold times the level.
 */
#include "sample/tour/stations.h"

void trainACard(Player& player) {
    player.tap("cards");
    player.waitFor("name", "Bram");
    // 120 at level 1 and twice a tenth of it: 120 + 24.
    player.waitFor("attribute 1", "144");

    const engine::Vec2 firstPlace = Player::placeOf("card 1001");
    player.drag(Player::placeOf("card 1004"), firstPlace);
    // The finger carried card 1004 to the first place, yet card 1005 has to end there, since the
    // list comes to rest on a whole page.
    player.waitUntil("the second page has settled", [&] { return Player::placeOf("card 1005") == firstPlace; });
    player.expect(Player::text("name") == "Bram", "a swipe chooses no card");

    player.tap("card 1006");
    player.waitFor("level", "Mage, level 3");
    player.waitFor("attribute 2", "28");
    player.waitFor("attribute 2 gain", "+3");
    player.waitFor("train text", "Train for 60 gold");
    const int gold = std::stoi(Player::text("gold"));
    player.tap("train");
    player.waitFor("level", "Mage, level 4");
    player.waitFor("card 1006 level", "Level 4");
    // 70 and three tenths of it, 70 + 21.
    player.waitFor("attribute 1", "91");
    player.waitFor("attribute 2", "31");
    player.waitFor("gold", std::to_string(gold - 60));

    player.waitFor("place 3 name", "Wren");
    // The card chosen last, Orin, takes the place from Wren.
    player.tap("place 3");
    player.waitFor("formation hint", "Ready for battle!");
    player.waitFor("place 3 name", "Orin");
    player.tap("place 3"); // once more changes nothing
    player.pause(0.4f);
    player.look("cards");

    player.tap("back");
    player.waitFor("cards");
}

// Runs after the new login, so what it finds has outlived the connection.
void findTheCardsAsTheyWere(Player& player) {
    player.tap("cards");
    player.waitFor("card 1006 level", "Level 4");
    player.waitFor("place 3 name", "Orin");
    player.tap("back");
    player.waitFor("cards");
}
