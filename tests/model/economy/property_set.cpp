/*
 * Feeds Property_Set with hand-written server messages and checks what it then answers and which
 * events scripts hear. Default values, crafts and cooldowns come together in role properties,
 * which in turn bound the funds and set how fast they are gathered, so one craft report can change
 * several answers. Values can be read at once, while fund and property events wait for the next
 * frame; craft and cooldown events come with the message.
 */
#include "model/economy/property_set.h"

#include "model/cards/quest_set.h"
#include "model/economy/economy_test.h"
#include "model/session/login_set.h"

namespace {

using namespace Config;
using Ids = std::vector<int>;

// Fund 1 is bounded by property 11 and gathered from fund 3, which craft 5 produces. Craft 6 stores it.
class Property : public EconomyTest {
protected:
    Property() {
        load<FundTypeInfoReader>(
            {{.fundId = 1, .boundProperty = 11, .tags = {7, 9}}, {.fundId = 3, .boundProperty = 13}});
        load<RolePropertyInfoReader>(
            {{.propertyId = 11, .defaultValue = 1000}, {.propertyId = 22, .defaultValue = -4}});
        load<FundConvertInfoReader>({{.convertRuleId = 30, .sourceFund = 3, .targetFund = 1}, {31, 4, 99}});
        // Property 21 counts and 22 counts once; the entries on 11 stay out. With 21 at 206 the
        // speed of fund 3 is 206 - 4 = 202.
        load<FundChargingInfoReader>(
            {{3, {{21}, {22, 0, 0, 1}, {22, 0, 0, 2}, {11, 0, 0, 2}, {11, 0, 0, 0, {{1, 1}}}}}});
        load<CraftInfoReader>(
            {{.craftId = 5, .levels = {{}, {10, {{21, 6}}}, {50, {{21, 8}}}, {100, {{21, 9}}}, {120, {{21, 10}}}}},
             {.craftId = 6, .levels = {{}, {0, {{40, 1}, {11, 500}}}, {0, {{11, 800}}}}}});
        // The rows of a trend are counted from its baseLevel. Trend 3 begins at 3, so level 3
        // takes its first row, 300, and level 4 the second, 400; at level 2 it adds nothing.
        load<CraftTrendCategoryInfoReader>(
            {{.trendId = 1, .bonusEffects = {{}, {{{21, 100}}}}},
             {.trendId = 2, .bonusEffects = {{}, {{{21, 200}}}}},
             {.trendId = 3, .baseLevel = 3, .bonusEffects = {{{{21, 300}}}, {{{21, 400}}}}}});
    }

    Property_Set& player = Property_Set::getInstance();
};

TEST_F(Property, TellsOfAFundOnceInAFrame) {
    run(city, R"lua(
        hear('EvFundUpdate', 1, function() Note(getFundValue(1) .. ' ') end)
        hear('EvFundUpdate', 2)
        for _, tag in ipairs{9, 7, 0} do hear('EvFundUpdateWithTag', tag) end)lua");
    // The second message overwrites the 100 of fund 1 with -1 (FFFFFFFF) before a frame has
    // passed, so the 100 is never told. Fund 1 is told for its tags 7 and 9 and also for 0; fund 2
    // has no row and so no tags.
    say(ZC_PLAYERFUND_NTF, "02 0200 05000000 0100 64000000"_hex);
    say(ZC_PLAYERFUND_NTF, "01 0100 FFFFFFFF"_hex);
    EXPECT_EQ(heard(), "");
    frames(2);
    EXPECT_EQ(heard(), "EvFundUpdate(1) -1 EvFundUpdateWithTag(0) EvFundUpdateWithTag(7) EvFundUpdateWithTag(9) "
                       "EvFundUpdate(2) ");
    EXPECT_EQ(player.getAllFund(), (Ids{2, 1}));
    EXPECT_EQ(player.getCurFundType(), 2);
}

TEST_F(Property, DropsReportsBeforeTheHomeBaseIsLinkedAndBrokenOnes) {
    setFund(1, 5);
    // The value of the second fund is two bytes short. The message is dropped as a whole, so fund
    // 1 stays at 5, and one line is logged for it.
    say(ZC_PLAYERFUND_NTF, "02 0100 64000000 0200 0500"_hex);
    EXPECT_EQ(player.getRoleFund(1), 5);
    setCraft(5, 2, 3);
    // 65537 is 65536 + 1: cut to 16 bits these ids would find fund 1 and craft 5.
    EXPECT_EQ(value(city, "{getFundValue(65537), GetCraftLv(65541), GetCraftExp(65541)}"), "{0,0,0}") << "not 1 and 5";
    const std::string log = logged();
    EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;

    reconnect();
    setFund(1, 100);
    setCraft(5, 1);
    EXPECT_FALSE(player.hasFund(1));
    EXPECT_EQ(player.getCraftStatus(5), nullptr);
}

TEST_F(Property, CraftsCountWithTheirLevelAndTrend) {
    run(city, "hear('EvCraftUpdate', 5) hear('EvFundUpdate', 1) "
              "hear('EvRolePropertryUpdate', 21, function() Note(GetCurProperty() .. ' ') end)");
    // Level 1 of craft 5 gives 6 to property 21 and trend 1 adds 100. With trend 2 it is 6 + 200 =
    // 206, and property 11 is 1000 + 500 from craft 6, so both together make 1706.
    setCraft(5, 1, 3, 1);
    EXPECT_EQ(heard(), "EvCraftUpdate(5) ");
    EXPECT_EQ(player.getRoleProperty(21), 106);
    setCraft(6, 1);
    setCraft(5, 1, 4, 2);
    EXPECT_EQ(player.getRoleProperty(21), 206);
    EXPECT_EQ(player.getRoleProperty({21, 11}), 1706);
    EXPECT_EQ(player.getAllCraftBuilding(), (Ids{6, 5}));
    frames();
    EXPECT_EQ(heard(), "EvCraftUpdate(5) EvRolePropertryUpdate(21) 21 EvFundUpdate(1) ") << "its bound has changed";

    EXPECT_EQ(player.getFundAddSpeed(3), 206 - 4);
    EXPECT_EQ(player.getCraftBuildingToFund(5), 3);
    EXPECT_EQ(player.getCraftBuildingToFund(6), -1);
    EXPECT_EQ(player.getCraftBuildingToStorkFund(6), Ids{1});
    // The last argument asks for the next level: craft 6 at level 1 stores 500, at level 2 it
    // would store 800.
    EXPECT_EQ(player.getCraftBuildingToStorkFundValue(6, 1, false), 500);
    EXPECT_EQ(player.getCraftBuildingToStorkFundValue(6, 1, true), 800);
    EXPECT_EQ(player.getCraftBuildingToStorkFundValue(6, 3, false), 0);

    // The rows go from level 0 to 4. Outside them neither the craft nor its trend counts.
    for (const i16 level : {-1, 5}) {
        setCraft(5, level, 0, 1);
        EXPECT_EQ(player.getRoleProperty(21), 0) << "no row for level " << level;
    }
    for (const auto& [level, worth] : {std::pair(2, 8), {3, 9 + 300}, {4, 10 + 400}}) {
        setCraft(5, i16(level), 0, 3);
        EXPECT_EQ(player.getRoleProperty(21), worth) << "a trend that begins at level 3, at " << level;
    }
}

TEST_F(Property, GainsAreCollectedWhileAProductionCompletes) {
    setFund(1, 40);
    setCraft(5, 2, 30);
    setCraft(6, 2);
    setCraft(7, 3, 10);
    // The completion starts the collecting, and the removal ends it even with an empty list, so
    // 999 isn't counted. Craft 5 goes from level 2 with 30 to level 4 with 5: (100 - 30) + 120 + 5
    // = 195, where a row holds what it takes to reach its level. Craft 6 loses a level and isn't
    // listed; craft 7 has no row, but within one level 12 - 10 = 2 needs none.
    say(ZC_PRODUCELINECOMPLETE_NTF, "01000000 01000000"_hex);
    say(ZC_PLAYERFUND_NTF, "02 0100 64000000 0200 07000000"_hex);
    setCraft(5, 4, 5);
    setCraft(6, 1);
    setCraft(7, 3, 12); // within its level
    say(ZC_PRODUCELINEREMOVED_NTF, "00"_hex);
    setFund(1, 999);
    EXPECT_EQ(Quest_Set::getInstance().getCollectedGains(),
              (Resources{{0, 1, 0, 0, 0, 60}, {0, 2, 0, 0, 0, 7}, {1, 5, 0, 0, 0, 195}, {1, 7, 0, 0, 0, 2}}));
}

TEST_F(Property, AFundIsFullWhenItsTargetIs) {
    struct Case {
        int source, held;
        bool full;
        int room;
    };
    // Fund 3 is gathered into fund 1, whose bound is 1000. The room is the smaller of what the
    // source holds and what the target can take: min(30, 1000 - 900) = 30, min(300, 100) = 100.
    // When the target is full, room keeps its -7.
    for (const Case c : {Case{30, 900, false, 30}, Case{300, 900, false, 100}, Case{30, 1000, true, -7},
                         Case{2147483647, 999, false, 1}}) {
        setFund(3, c.source);
        setFund(1, c.held);
        int room = -7;
        EXPECT_EQ(player.isFundFull(3, room), c.full) << c.held;
        EXPECT_EQ(room, c.room) << c.source;
    }
    int room = -7;
    EXPECT_FALSE(player.isFundFull(1, room));
    EXPECT_EQ(room, -7);
}

TEST_F(Property, TellsHowAConversionEnded) {
    run(city, "for _, tag in ipairs{9, 7, 0} do hear('EvConvertForFundOverWithTag', tag, true) end "
              "hear('EvConvertForFundOverWithTag', 0, false, function() Note(GetLastErrorString()) end)");
    say(ZC_CONVERTFUNDBYRULE_ACK, "1E000000 0000"_hex);
    EXPECT_EQ(heard(), "EvConvertForFundOverWithTag(0,true) EvConvertForFundOverWithTag(7,true) "
                       "EvConvertForFundOverWithTag(9,true) ");
    EXPECT_EQ(player.getCurFundType(), 1);
    // 1600 is code 22. A failure is heard here only for tag 0, as that trigger alone waits for
    // false.
    say(ZC_CONVERTFUNDBYRULE_ACK, "1E000000 1600"_hex);
    say(ZC_CONVERTFUNDBYRULE_ACK, "1F000000 0100"_hex); // its target is no fund
    EXPECT_EQ(heard(), "EvConvertForFundOverWithTag(0,false) " + Login_Set::getErrorString(22));
}

TEST_F(Property, CooldownsCountUntilTheyAreCleared) {
    // Measure 3 reads property 50 itself. It gets the 7 without measures, which keeps it from
    // calling itself forever: 7 + 7 + 100 from cooldown 1 and 100 from cooldown 2 make 214.
    load<MeasureGroupInfoReader>({{3, "", {{1, item::RoleProperty{50}}}}, {5, "", {{0, item::MeasureConstant{100}}}}});
    load<CooldownGroupInfoReader>({{1, {{50, 7}}, {{50, {3, 5}}}, {8}}, {2, {}, {{50, {5}}}, {8, 8}}});
    run(uiSpace, "hear('EvCoolDownUpdate', 1)");
    setCooldown(2, 5);
    setCooldown(1, 30);
    setCooldown(9, 5);
    setCooldown(1, 2);
    EXPECT_EQ(heard(), "EvCoolDownUpdate(1) EvCoolDownUpdate(1) ");
    EXPECT_EQ(player.getEffetingCooldownList(), (Ids{2, 1, 9}));
    EXPECT_EQ(player.listCooldownGroupByTag(8), (Ids{2, 1}));
    EXPECT_EQ(player.getRoleProperty(50), 7 + 7 + 200) << "a measure reads it without its measures";

    // 2 - 5 = -3: a cooldown that ran out stays until the server clears it. Cooldown 2 is over as
    // well but isn't cleared, so its 100 remains in property 50.
    frames(1, 5);
    EXPECT_EQ(player.getCoolDownLeftTime(1), -3);
    logged();
    say(ZC_PLAYERCOOLDOWNCLEARED_NTF, "03 01000000 04000000 01000000"_hex);
    EXPECT_NE(logged().find("P_ZC_PlayerCooldownCleared_Ntf="), std::string::npos);
    EXPECT_EQ(player.getCoolDownLeftTime(1), -1);
    EXPECT_EQ(player.getRoleProperty(50), 100);

    say(ZC_PLAYERCOOLDOWNSTATUS_NTF, "01 07000000 00000080"_hex);
    EXPECT_EQ(player.getCoolDownLeftTime(7), -2147483647 - 1);
}

TEST_F(Property, CountsMail) {
    say(MC_QUERYMAILCOUNT_NTF, "02 0100 03000000 0200 FFFFFF7F"_hex);
    player.listMailBaseBreif_Req(1);
    player.listMailBaseBreif_Req(5);
    player.fetchMailContent_Req(6);
    player.markMailAsRead_Req(7);
    player.markMailAsDeleted_Req(8);
    EXPECT_EQ(asked(), "CM_LISTMAILBASEBREIF_REQ:0100 CM_LISTMAILBASEBREIF_REQ:0500 CM_FETCHMAILCONTENT_REQ:06000000 "
                       "CM_MARKMAILASREAD_REQ:07000000 CM_MARKMAILASDELETED_REQ:08000000 ");
    EXPECT_EQ(player.getMailCount(5), std::nullopt);
    // The briefs tell which box a mail is in and leave the counts alone: mail 1 is in box 1, so
    // its removal makes 3 into 2, and box 2 keeps its count.
    say(MC_MAILBASEBREIF_NTF, "0100 02 01000000 00 02000000 00"_hex);
    say(MC_MAILBASEBREIF_NTF, "0200 01 03000000 00"_hex);
    say(MC_QUERYMAILCOUNT_ACK, "0000"_hex);
    say(MC_MAILREMOVED_NTF, "01 01000000"_hex);
    EXPECT_EQ(player.getMailCount(1), 2);
    EXPECT_EQ(player.getMailCount(2), 2147483647);
    EXPECT_EQ(logged(), "");
}

TEST_F(Property, KeepsTheLastMailWithAttachments) {
    run(city, "hear('EvMailUpdate', 0)");
    // One attachment of each kind from 00 to 0F, with amounts that differ so that a mix-up would
    // show. Eleven of the sixteen come out of list. 01000000 02000000 is one little-endian 64-bit
    // card id.
    say(MC_FETCHMAILCONTENT_ACK, "0000 06000000 01 486900 00 10"
                                 "00 0500 01000000"
                                 "01 0100 02000000"
                                 "02 09000000 02 01 010200 03000000 03000000"
                                 "03 0A000000 0B000000 00000000 00000000 04000000"
                                 "04 0C000000 00000000 00000000 05000000"
                                 "05 0D000000 02 AABB 06000000"
                                 "06 0E000000 01 01000000 07000000"
                                 "07 00000000 00000000 00 08000000"
                                 "08 0500 0200 09000000"
                                 "09 0F000000 00 0A000000"
                                 "0A 00 00000000 0B000000"
                                 "0B 01000000 00 0C000000"
                                 "0C 0100000002000000 03 0D000000"
                                 "0D 0100000002000000 04 0E000000"
                                 "0E 0100000002000000 05 0600 0F000000"
                                 "0F 10000000"
                                 "02 02 0100000002000000 04 05000000 07 06000000"_hex);
    // Mail 7 has no attachments, the next answer carries an error code, and mail 8 has an array of
    // 5 where 4 fit. None of them replaces mail 6 or raises the event.
    say(MC_FETCHMAILCONTENT_ACK, "0000 07000000 01 4E6F00 00 00 00"_hex);
    say(MC_FETCHMAILCONTENT_ACK, "0100"_hex);
    say(MC_FETCHMAILCONTENT_ACK, "0000 08000000 00 01 06 0E000000 05"_hex + std::string(30, '\0'));
    EXPECT_NE(logged().find("VarArray size(5) larger than 4"), std::string::npos);
    EXPECT_EQ(heard(), "EvMailUpdate(0) ");

    constexpr u64 card = 0x2'0000'0001;
    const Property_Set::Mail& mail = player.getCurrentMail();
    EXPECT_EQ(mail.content.at(0).text, "Hi");
    EXPECT_EQ(mail.attachments.list(5), (Resources{{1, 5, 0, 0, 0, 1},
                                                   {0, 1, 0, 0, 0, 2},
                                                   {4, 9, 2, 0, 0, 3},
                                                   {2, 10, 11, 0, 0, 4},
                                                   {6, 12, 0, 0, 0, 5},
                                                   {7, 13, 0, 0, 0, 6},
                                                   {8, 5, 2, 0, 0, 9},
                                                   {15, 15, 0, 0, 0, 10},
                                                   {11, 3, 0, 0, card, 13},
                                                   {13, 4, 0, 0, card, 14},
                                                   {12, 5, 6, 0, card, 15}}));
    EXPECT_EQ(mail.price.list(5, false), (Resources{{13, 4, 0, 0, card, 5}}));
    EXPECT_EQ(listed("GetCurrentMailAttachment(6)"), "6:12=5 ");
}

}
