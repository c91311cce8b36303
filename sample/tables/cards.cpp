// Cards, their training and their formation.
#include "sample/tables.h"

void addCards(Tables&) {}
