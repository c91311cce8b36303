// An IPv4 address, or none.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string>

namespace Util {

class IPAddress {
public:
    IPAddress() = default;
    explicit IPAddress(u32 address) : address(address) {} // the first part in the top byte
    explicit IPAddress(const std::string& text);          // four numbers up to 255; what follows the fourth is ignored

    bool isValidIPv4Address() const { return address.has_value(); }
    u32 toIPv4Address() const { return address.value_or(0); }

    // The subnet is an address whose low bits are 0; every address is in 0.0.0.0.
    bool isInSubnet(const IPAddress& subnet) const;
    // Keeps the first 1, 2, 3 or 4 parts. Other masks change nothing.
    void mask(const IPAddress& mask);
    void mask(const std::string& text) { mask(IPAddress(text)); }

    bool operator==(const IPAddress& other) const { return address && address == other.address; }
    bool operator<(const IPAddress& other) const { return toIPv4Address() < other.toIPv4Address(); }

private:
    std::optional<u32> address;
};

}
