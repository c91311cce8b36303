// Funds, buildings and what they cost.
#include "sample/tables.h"

void addCity(Tables& tables) { tables.addScript(Tables::ui, "city_screen"); }
