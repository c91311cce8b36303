/*
 * Reads unit attributes and feature calculations from raw bytes and checks how they are found by
 * id, code and two-part key.
 */
#include "tables/combat.h"

#include "tables/fixture.h"

using namespace std::string_literals;

TEST(UnitAttributeInfo, isFollowedByComponentsOnlyWhenComposite) {
    auto& attributes = UnitAttributeInfoReader::getInstance();
    // After the count, each record has an id, a code ended by a zero byte and a kind. Kind 2 goes
    // on with a parameter, a count and that many components: 9, 2, then 1 and 2.
    ASSERT_TRUE(attributes.initialFrom("\4\0\0\0"
                                       "\1HP\0\1"
                                       "\2MP\0\0"
                                       "\3ATK\0\2\x09\2\1\2"
                                       "\4HP\0\2\x08\1\3"s));
    EXPECT_EQ(attributes.getItem(1)->valueKind.tag, 1);
    EXPECT_FALSE(attributes.getItem(1)->valueKind.get_if<Config::CompositeAttribute>());
    const auto* composite = attributes.getItem(3)->valueKind.get_if<Config::CompositeAttribute>();
    ASSERT_TRUE(composite);
    EXPECT_EQ(composite->compositeParam, 9);
    EXPECT_EQ(composite->componentIds, (std::vector<u8>{1, 2}));

    EXPECT_EQ(attributes.hp->attributeId, 4); // the later one of a code
    EXPECT_EQ(attributes.mp->attributeId, 2);
    EXPECT_EQ(attributes.findByCode("ATK")->attributeId, 3);
    EXPECT_FALSE(attributes.findByCode("hp"));

    // A new load resets the hp shortcut too, as no record has that code now.
    load<UnitAttributeInfoReader>({{.attributeId = 5, .attributeCode = "DEF"}});
    EXPECT_FALSE(attributes.hp);
    EXPECT_FALSE(attributes.findByCode("ATK"));
}

TEST(UnitAttributeInfo, holdsCodesOf24Characters) {
    auto& attributes = UnitAttributeInfoReader::getInstance();
    // The zero byte that ends the code is not counted: 24 letters load, 25 do not.
    const std::string head = "\1\0\0\0\1"s, code(24, 'A');
    EXPECT_TRUE(attributes.initialFrom(head + code + "\0\0"s));
    EXPECT_FALSE(attributes.initialFrom(head + code + "A\0\0"s));
}

TEST(FeatureCalculateInfo, hasAKeyOfTwoParts) {
    auto& features = FeatureCalculateInfoReader::getInstance();
    // FF FF is -1 in 16 bits and FE FF FF FF is -2 in 32. The record {1, 1} comes last here but
    // first in order.
    ASSERT_TRUE(features.initialFrom("\3\0\0\0"
                                     "\2\1\0\0\0\xFF\xFF\0"
                                     "\1\2\0\0\0\5\0\1\3\2\7\0\x01\x01\xFE\xFF\xFF\xFF"
                                     "\1\1\0\0\0\0\0\0"s));
    EXPECT_EQ(features.getItem({2, 1})->function.functionId, -1);
    const auto feature = features.getItem({1, 2});
    ASSERT_EQ(feature->function.params.size(), 1u);
    EXPECT_EQ(feature->function.params[0].paramIndex, 3);
    EXPECT_EQ(feature->function.params[0].inputIds, (std::vector<u16>{7, 0x101}));
    EXPECT_EQ(feature->function.params[0].baseValue, -2);
    EXPECT_EQ((*features.begin())->id, (Config::FeatureCalculateID{1, 1}));
    EXPECT_FALSE(features.getItem({2, 2}));
}
