// The stations of the tour, in their order. Each begins and ends in the city, looks at its screen, and
// throws when the game doesn't do what a player expects.
#pragma once

#include "sample/player.h"

void followTheGuide(Player& player);
void buildTheCity(Player& player);
void loseABattle(Player& player);
void trainACard(Player& player);
void readTheRanking(Player& player);
void fightABattle(Player& player);
void findTheCityAsItWas(Player& player); // the connection is cut, and the player logs in again
void findTheCardsAsTheyWere(Player& player);
