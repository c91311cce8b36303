#include "sample/tour/stations.h"

void trainACard(Player&) {}
