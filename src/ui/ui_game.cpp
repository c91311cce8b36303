/*
 * Keeps the installed game; null brings the neutral one back.
 */
#include "ui/ui_game.h"

namespace {

UIGame nobody;
UIGame* installed = &nobody;

}

UIGame& UIGame::get() { return *installed; }

void UIGame::install(UIGame* game) { installed = game ? game : &nobody; }
