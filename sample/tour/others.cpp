#include "sample/tour/stations.h"

void readTheRanking(Player&) {}
