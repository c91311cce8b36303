#include "framework/mask_array.h"

#include <gtest/gtest.h>
#include <string>

TEST(MaskArray, keepsOneItemForEachByte) {
    Kelm::LayerMaskArray<std::string> items;
    for (const int byte : {255, 0, 17, 16, 15, 31})
        items.setData(static_cast<u8>(byte), std::to_string(byte));
    items.setData(17, "again");
    EXPECT_EQ(*items.getData(17), "again");
    EXPECT_EQ(items.getData(18), nullptr);
    EXPECT_EQ(items.getData(128), nullptr);

    const auto all = [&] {
        std::string text;
        items.forEach([&](u8 byte, const std::string& item) { text += std::to_string(byte) + "=" + item + " "; });
        return text;
    };
    EXPECT_EQ(all(), "0=0 15=15 16=16 17=again 31=31 255=255 ");
    EXPECT_TRUE(items.eraseData(16));
    EXPECT_FALSE(items.eraseData(16));
    EXPECT_EQ(all(), "0=0 15=15 17=again 31=31 255=255 ");
    for (const int byte : {0, 15, 17, 31, 255})
        items.eraseData(static_cast<u8>(byte));
    EXPECT_TRUE(items.empty());
}
