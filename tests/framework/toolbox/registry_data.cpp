#include "framework/toolbox/registry_data.h"

#include "framework/bytes/codec.h"
#include "framework/service/clock.h"

#include <gtest/gtest.h>

using namespace Kelm;

namespace {

TEST(SmallStores, replaceAndForget) {
    EXPECT_EQ(encode(Proto::RegistryData{std::string(24, 'n'), {}}).size(), 27u);
    RegistryDataSet registry;
    registry.replaceData({"a", TinyBinary("1")});
    registry.replaceData({"a", TinyBinary("2")});
    EXPECT_EQ(registry.findData("a")->value.bytes(), "2");
    EXPECT_TRUE(registry.eraseData("a"));
    EXPECT_FALSE(registry.eraseData("a"));

    Clock::freeze(77);
    ProtoCooldownManager cooldowns;
    cooldowns.updateProtoCD(255, -5);
    EXPECT_EQ(cooldowns.getProtoCDData(255)->time, 77);
    EXPECT_EQ(cooldowns.getProtoCDData(255)->value, -5);
    EXPECT_EQ(cooldowns.getProtoCDData(0), nullptr);
    cooldowns.clear();
    EXPECT_EQ(cooldowns.getProtoCDData(255), nullptr);
    Clock::unfreeze();
}

}
