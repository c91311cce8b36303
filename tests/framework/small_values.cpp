#include "framework/bytes/codec.h"
#include "framework/bytes/region.h"
#include "framework/bytes/registry_data.h"
#include "framework/containers/item_map.h"
#include "framework/sockets/ip_address.h"
#include "framework/text/parameter_value.h"

#include <gtest/gtest.h>

using namespace Kelm;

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

struct Fund {
    u16 type{};
};
struct Card {
    u64 id{};
    u8 tone{};
};
struct Cost {
    fields::Choice<u8, fields::On<Fund, 0>, fields::On<Card, 2>> key;
    i32 amount{};
};
Cost fund(u16 type, i32 amount) { return {{0, Fund{type}}, amount}; }
Cost card(u64 id, u8 tone, i32 amount) { return {{2, Card{id, tone}}, amount}; }

TEST(ItemMap, sumsUpByKey) {
    AmountMap<decltype(Cost::key)> map;
    const std::vector<Cost> costs = {card(1, 2, 1), fund(0xFFFF, 2), fund(1, 3),  card(~0ull, 0, 4),
                                     card(1, 1, 5), fund(1, 6),      {{7, {}}, 8}};
    EXPECT_FALSE(Wrap::combineToMap(costs, map)) << "one of an unknown kind";
    EXPECT_TRUE(Wrap::combineToMap(std::vector{fund(1, 2'000'000'000)}, map, 2));
    EXPECT_TRUE(Wrap::combineToMap(costs, map, 0));
    const auto content = [&] {
        std::vector<Cost> items;
        Wrap::restoreFromMap(map, items);
        std::string text;
        for (const Cost& item : items)
            text += std::to_string(item.key.tag) + ":" + std::to_string(item.amount) + " ";
        return text;
    };
    EXPECT_EQ(content(), "0:2147483647 0:2 2:5 2:1 2:4 ");
    Wrap::multiplyMap(map, 3);
    EXPECT_EQ(content(), "0:2147483647 0:6 2:15 2:3 2:12 ");
    Wrap::multiplyMap(map, 0);
    EXPECT_EQ(content(), "");
}

TEST(Region, tellsItsChannel) {
    const Proto::RegionID region = Wrap::toRegionID({3, 4});
    Proto::TownChannelID id;
    u16 town = 0;
    EXPECT_TRUE(Wrap::getChannelID(region, id));
    EXPECT_EQ(id.channel, 4);
    EXPECT_FALSE(Wrap::getChannelID({1, 5, -1}, id));
    EXPECT_TRUE(Wrap::getTownID({1, 5, -1}, town));
    EXPECT_FALSE(Wrap::getTownID({2, 6, 0}, town));
    EXPECT_EQ(town, 5);

    Proto::RegionID entered;
    Proto::JoinHowffLimitDesc limits;
    Wrap::getLoginRegion({false, {1, 2, 3}, {9, 9, 9, 9, 9, 9}, 7, {1, 2, 3, 4}}, entered, limits);
    EXPECT_EQ(std::pair(int(entered.town), entered.channel), std::pair(7, -1));
    EXPECT_EQ(limits.limits, (std::array{1, 2, 3, 4, -1, 0}));
}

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

TEST(ParameterValue, convertsIntoItsKind) {
    setenv("TZ", "UTC", 1);
    tzset();
    struct Case {
        ParameterValue::Kind kind;
        const char *ofText, *ofDouble, *ofDate;
        i64 integer; // of that date
    };
    const Case cases[] = {
        {ParameterValue::INTEGER, "-2024", "1", "1709596800", 1709596800},
        {ParameterValue::UNSIGNED, "18446744073709549592", "1", "1709596800", 1709596800},
        {ParameterValue::DOUBLE, "-2024.5", "1.75", "1.7096e+09", 1709596800},
        {ParameterValue::TEXT, "-2024.5", "1.75", "2024-03-05", 2024},
        {ParameterValue::DATE_TIME, "2024-05-06 07:08:09", "1970-01-01 00:00:01", "2024-03-05 00:00:00", 1709596800},
        {ParameterValue::DATE, "2024-05-06", "1970-01-01", "2024-03-05", 1709596800},
        {ParameterValue::TIME, "07:08:09", "00:00:01", "00:00:00", 1709596800},
    };
    for (const Case& c : cases) {
        ParameterValue value(c.kind);
        std::string text;
        value.setValue(c.kind == ParameterValue::TIME   ? "7:8:9"
                       : c.kind >= ParameterValue::DATE ? "2024/5/6 7:8:9"
                                                        : "-2024.5");
        value.getValue(text);
        EXPECT_EQ(text, c.ofText) << c.kind;
        value.setDouble(1.75);
        value.getValue(text);
        EXPECT_EQ(text, c.ofDouble) << c.kind;
        value.setValue(Date(2024, 3, 5));
        value.getValue(text);
        EXPECT_EQ(text, c.ofDate) << c.kind;
        EXPECT_EQ(value.getInteger(), c.integer) << c.kind;
        Date date;
        value.getValue(date);
        EXPECT_EQ(date, Date(2024, 3, 5)) << c.kind;
    }
    ParameterValue number(ParameterValue::INTEGER);
    number.setDouble(1e300);
    EXPECT_EQ(number.getInteger(), std::numeric_limits<i64>::max());
}

}
