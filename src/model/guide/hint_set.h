// What the player is told: errors, broadcasts, the loud chat.
#pragma once

#include "framework/service/service.h"

class Hint_Set : public Kelm::Singleton<Hint_Set> {};
