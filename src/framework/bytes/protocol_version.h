// The version of the protocol and the assemble codes that the server's configuration has announced.
// The codes decide which layouts of records apply ("OLDCRAFTTREND" and the like).
#pragma once

#include "framework/service/service.h"
#include "framework/types.h"

#include <functional>
#include <set>
#include <string>
#include <string_view>

namespace Proto {
inline constexpr u32 version = 6236;
}

namespace Kelm {

// Exact and case-sensitive. False, too, while there is no ProtocolVersion module.
bool checkProtocolAssemblity(std::string_view code);

class ProtocolVersion : public Module<ProtocolVersion> {
public:
    void addAssembleCode(const std::string& code) { codes.insert(code); }
    bool hasAssembleCode(std::string_view code) const { return codes.contains(code); }
    void clearAssemblies() { codes.clear(); }

    void setVersion(u32 version) { protocolVersion = version; }
    u32 getVersion() const { return protocolVersion; }

private:
    std::set<std::string, std::less<>> codes;
    u32 protocolVersion = 0; // until the service has started
};

}
