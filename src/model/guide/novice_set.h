// Progress of the tutorial.
#pragma once

#include "framework/service/service.h"

class Novice_Set : public Kelm::Singleton<Novice_Set> {};
