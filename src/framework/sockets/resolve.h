// What sockets need from the system before they are sessions.
#pragma once

#include "framework/types.h"

#include <memory>
#include <netdb.h>
#include <string>

namespace Kelm {

using AddressList = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;

// All stream addresses of a host, of any family; empty when the name can't be resolved.
AddressList resolve(const std::string& host, u16 port, int flags);
bool makeNonBlocking(int socket);

}
