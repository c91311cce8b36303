// Plays a battle that the server has decided.
#pragma once

#include "framework/service/service.h"

class Competition_Set : public Kelm::Singleton<Competition_Set> {};
