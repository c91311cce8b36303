#include "framework/toolbox/ip_address.h"

#include <gtest/gtest.h>

namespace {

TEST(IPAddress, readsFourParts) {
    struct Case {
        const char* text;
        bool isValid;
        u32 address;
    };
    const Case cases[] = {
        {"1.2.3.255", true, 0x010203FF},
        {"1.2.3.4.5 x", true, 0x01020304},
        {"10.20.30", false, 0},
        {".1.2.3.4", false, 0},
        {"1.2.256.3", false, 0},
        {"", false, 0},
        {"1.2..3", false, 0},
        {"99999999999.1.1.1", false, 0},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(Util::IPAddress(c.text).isValidIPv4Address(), c.isValid) << c.text;
        EXPECT_EQ(Util::IPAddress(c.text).toIPv4Address(), c.address) << c.text;
    }
    EXPECT_FALSE(Util::IPAddress() == Util::IPAddress());
}

TEST(IPAddress, knowsItsSubnet) {
    Util::IPAddress address("10.1.2.3");
    EXPECT_TRUE(address.isInSubnet(Util::IPAddress("0.0.0.0")));
    EXPECT_TRUE(address.isInSubnet(Util::IPAddress("10.1.0.0")));
    EXPECT_FALSE(address.isInSubnet(Util::IPAddress("10.2.0.0")));
    address.mask("255.128.0.0");
    EXPECT_EQ(address, Util::IPAddress("10.1.2.3"));
    address.mask("255.255.0.0");
    EXPECT_EQ(address, Util::IPAddress("10.1.0.0"));
}

}
