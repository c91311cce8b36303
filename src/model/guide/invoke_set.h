// Modules of scripts that other scripts call.
#pragma once

#include "framework/service/service.h"

class Invoke_Set : public Kelm::Singleton<Invoke_Set> {};
