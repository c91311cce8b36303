// Brings the device's back and menu keys to the scripts, as signals 1 and 2. Before the scripts run,
// and while a patch is on the screen, the back key asks the application to end as well.
#pragma once

#include "engine/input/keys.h"

class ExtraKeyPadDelegate : public engine::KeyTarget {
public:
    void backKey() override;
    void menuKey() override;
};
