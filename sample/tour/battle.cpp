#include "sample/tour/stations.h"

void fightABattle(Player&) {}
