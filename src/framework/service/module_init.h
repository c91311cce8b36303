// The first module to start and the last to stop. Created last, after all others.
#pragma once

#include "framework/service/service.h"

class ModuleInit : public Kelm::Module<ModuleInit> {
public:
    ModuleInit() { Kelm::Service::getInstance().setInitModule(this); }
    int start();
};
