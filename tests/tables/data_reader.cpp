/*
 * Checks that a table of colours is read from raw bytes and found by id and name.
 */
#include "tables/data_reader.h"

#include "engine/files/files.h"
#include "engine/files/store.h"
#include "tables/economy.h"
#include "tables/presentation.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(DataReader, readsTheBytesOfATable) {
    auto& colors = UIColorInfoReader::getInstance();
    // Ids have four bytes, the low one first, so 01 02 00 00 is 0x201.
    ASSERT_TRUE(colors.initialFrom("\2\0\0\0"
                                   "\7\0\0\0red\0\xff\0\0\0\0\0\x80\0"
                                   "\x01\x02\0\0blue\0\0\0\0\0\xff\0\xff\0"s));
    ASSERT_EQ(colors.size(), 2u);
    EXPECT_EQ(colors.getItem(7)->name, "red");
    EXPECT_EQ(colors.getItem(7)->alpha, 0x80);
    EXPECT_EQ(colors.getItemFromName("blue")->id, 0x201u);
    EXPECT_FALSE(colors.getItem(8));
}
