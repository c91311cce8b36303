// The player's city: its buildings, where they stand, and what they gather.
#pragma once

#include "framework/service/service.h"

class City_Set : public Kelm::Singleton<City_Set> {};
