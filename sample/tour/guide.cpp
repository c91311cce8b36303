#include "sample/tour/stations.h"

void followTheGuide(Player&) {}
