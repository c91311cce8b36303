// Production lines.
#pragma once

#include "framework/service/service.h"

class Produce_Set : public Kelm::Singleton<Produce_Set> {
public:
    void loadProduceLine_Req();
};
