/*
 * Keeps the installed pointer from being null by falling back to a default object.
 */
#include "script/vesk_game.h"

namespace {

VeskGame nobody;
VeskGame* installed = &nobody;

}

VeskGame& VeskGame::get() { return *installed; }

void VeskGame::install(VeskGame* game) { installed = game ? game : &nobody; }
