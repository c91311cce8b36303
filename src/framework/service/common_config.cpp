#include "framework/service/common_config.h"

bool CommonConfig::load() {
    if (isLoaded)
        return true;
    const Kelm::Service& service = Kelm::Service::getInstance();
    directory = service.getArgc() > 1 ? service.getArgv()[1] : "../etc/";
    if (!directory.ends_with('/') && !directory.ends_with('\\'))
        directory += '/';
    return isLoaded = true;
}
