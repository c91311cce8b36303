// The level, its enemies and its figures.
#include "sample/tables.h"

void addBattle(Tables&) {}
