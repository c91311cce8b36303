// The guide and the steps of the tutorial.
#include "sample/tables.h"

void addGuide(Tables&) {}
