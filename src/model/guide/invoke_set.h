// Modules of scripts that other scripts call.
#pragma once

#include "model/game_area.h"

class Invoke_Set : public Kelm::Singleton<Invoke_Set> {};
