#include "model/economy/item_map.h"
#include "framework/bytes/codec.h"

#include <gtest/gtest.h>

using namespace Kelm;

namespace {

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

}
