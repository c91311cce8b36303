#include "host/host.h"

#include <strings.h>

std::string Host::parseNetworkStatus() {
    std::string main = getAppSystemNetworkMainStatus();
    if (strcasecmp(main.c_str(), "MOBILE") != 0)
        return main;
    std::string sub = getAppSystemNetworkSubStatus();
    return sub.empty() ? main : sub;
}
