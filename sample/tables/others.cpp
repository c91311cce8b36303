// The ranking.
#include "sample/tables.h"

void addOthers(Tables&) {}
