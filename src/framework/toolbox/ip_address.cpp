#include "framework/toolbox/ip_address.h"

#include <algorithm>
#include <charconv>

namespace Util {

IPAddress::IPAddress(const std::string& text) {
    u32 whole = 0;
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int part = 0; part < 4; ++part) {
        u32 number = 0;
        const auto [behind, error] = std::from_chars(at, end, number);
        if (error != std::errc() || number > 255)
            return;
        whole = whole << 8 | number;
        at = std::find(behind, end, '.');
        if (at != end)
            ++at;
        else if (part < 3)
            return;
    }
    address = whole;
}

bool IPAddress::isInSubnet(const IPAddress& subnet) const {
    const u32 net = subnet.toIPv4Address();
    const u32 lowestBit = net & (0 - net);
    return net == 0 || (toIPv4Address() & ~(lowestBit - 1)) == net;
}

void IPAddress::mask(const IPAddress& mask) {
    for (const u32 known : {0xFF000000u, 0xFFFF0000u, 0xFFFFFF00u, 0xFFFFFFFFu})
        if (address && mask.toIPv4Address() == known)
            *address &= known;
}

}
