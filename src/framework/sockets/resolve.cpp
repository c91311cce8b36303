#include "framework/sockets/resolve.h"

#include <fcntl.h>

namespace Kelm {

AddressList resolve(const std::string& host, u16 port, int flags) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = flags;
    addrinfo* addresses = nullptr;
    const char* node = host.empty() ? nullptr : host.c_str();
    if (getaddrinfo(node, std::to_string(port).c_str(), &hints, &addresses) != 0)
        addresses = nullptr;
    return AddressList(addresses, &freeaddrinfo);
}

bool makeNonBlocking(int socket) {
    const int flags = fcntl(socket, F_GETFL);
    return flags != -1 && fcntl(socket, F_SETFL, flags | O_NONBLOCK) != -1;
}

}
