// The player's guild and its members.
#pragma once

#include "framework/service/service.h"

class Guild_Set : public Kelm::Singleton<Guild_Set> {};
