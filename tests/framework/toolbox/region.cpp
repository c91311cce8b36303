#include "framework/toolbox/region.h"

#include <gtest/gtest.h>

namespace {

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

}
