// Plunder: opponents, challenges and their records.
#pragma once

#include "framework/service/service.h"

class Engage_Set : public Kelm::Singleton<Engage_Set> {};
