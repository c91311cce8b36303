// What we know of other players, and the campaigns.
#pragma once

#include "framework/service/service.h"

class Social_Set : public Kelm::Singleton<Social_Set> {
public:
    void onChangingLoginServer() {} // nothing is kept yet that belongs to the old server
};
