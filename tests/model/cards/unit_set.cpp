#include "card_test.h"
#include "tables/tones.h"
#include "tables/training.h"

using namespace Config;

namespace {

using Cards = CardTest;

TEST_F(Cards, FollowTheServer) {
    say(ZC_CAPSULEUPDATED_NTF,
        "02 0b01000000000000 0b000000 01 00"
        "   0a01000000000000 0a000000 02 02 01 0000 03000000 2a000000 06 0700 02000000 05000000"_hex);
    expect({{"GetSelfCard()", "{10,11}"},
            {"GetCardGeneration(10)", "2"},
            {"{GetCardLv(10), GetCardCurExp(10), GetCardMaxExp(10)}", "{3,42,400}"},
            {"{CardFacultySkillLv(10, 6), CardFacultyCurExp(10, 6), GetCurCardTalentCategoryTrend(10, 6)}", "{2,5,7}"},
            {"{GetCardLv(11), GetCardCurExp(11)}", "{1,0}"}});
    EXPECT_TRUE(Unit_Set::getInstance().bHasCard(10, 2));
    EXPECT_FALSE(Unit_Set::getInstance().bHasCard(10, 1));
    EXPECT_EQ(Unit_Set::getInstance().getUnitAppearanceNum(111), 1);

    say(ZC_CAPSULEUPDATED_NTF, "02 0c01000000000000 0c000000 01 00 0d01"_hex);
    EXPECT_EQ(value(cards, "GetSelfCard()"), "{10,11}") << "nothing of a short message counts";

    say(ZC_CAPSULEUPDATED_NTF, "01 0b02000000000000 0b000000 01 00"_hex);
    ASSERT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(driver.window().messages[0].text, "Server Created Plural Capsule Of Type[11]");
    EXPECT_EQ(driver.window().messages[0].title, "Capsule Error");
    say(ZC_CAPSULEREMOVED_NTF, "02 0b01000000000000 0a01000000000000"_hex);
    EXPECT_EQ(value(cards, "GetSelfCard()"), "{11}") << "which has another id by now";
    say(ZC_CAPSULEREMOVED_NTF, "01 0b02000000000000"_hex);
    EXPECT_EQ(value(cards, "GetSelfCard()"), "{}");

    reconnect();
    give({10, 1});
    EXPECT_EQ(value(cards, "GetSelfCard()"), "{}") << "before the home base is linked";
}

TEST_F(Cards, AreAnnouncedAsNewAfterHalfASecondOnceTheListIsComplete) {
    run(cards, "hear('EvGetNewCard', function() Note(GetCurNewCard() .. ' ') end)");
    give({10, 1});
    say(ZC_LOADPLAYERCAPSULE_ACK);
    EXPECT_NE(logged().find("LoadPlayerCapsule over"), std::string::npos);
    give({12, 1});
    give({11, 1});
    give({10, 2});
    frames(2, 0.25f);
    EXPECT_EQ(heard() + value(cards, "GetCurNewCard()"), "-1");
    frames(3, 0.25f);
    EXPECT_EQ(heard(), "EvGetNewCard() 12 EvGetNewCard() 11 ");
}

TEST_F(Cards, HaveTonesThatOutliveAConnectionButNotThePlayer) {
    load<CapsuleToneTypeInfoReader>({{4, {}, {30, 31}}});
    run(cards, "hear('EvCapsuleToneUpdate', 4, function() Note(GetCurNewCard() .. ' ') end)");
    give({10, 1, {{1, 0, 3}}});
    give({11, 1});
    say(ZC_CAPSULETONE_NTF, "02 0a01000000000000 02 04 09000000 05 01000000 0b01000000000000 01 04 07000000"_hex);
    say(ZC_CAPSULEREMOVED_NTF, "01 0b01000000000000"_hex);
    EXPECT_EQ(heard(), "");
    frames(2);
    EXPECT_EQ(heard(), "EvCapsuleToneUpdate(4) 10 ");
    give({11, 1});
    expect({{"{GetCardToneValue(10, 260), GetCardToneValue(10, 6), GetCardToneValue(11, 4)}", "{9,0,0}"},
            {"{GetCardToneBound(10, 4), GetCardToneBound(10, 5), GetCardToneBound(12, 4)}", "{13,0,0}"}});

    for (const auto& [account, tone] : {std::pair(accountId, "9"), std::pair(accountId + 1, "0")}) {
        reconnect();
        enterGame(account);
        give({10, 1});
        EXPECT_EQ(value(cards, "GetCardToneValue(10, 4)"), tone);
    }
}

TEST_F(Cards, BuyTonesWithFunds) {
    load<CapsuleToneTypeInfoReader>({{4, {8, 7}}});
    load<CapsuleToneConvertInfoReader>({{3, {2}, {}, 4, 6, 30}});
    run(formulas, "function __fund_exchange_execute(rule, trait, amount, held, limit) "
                  "return amount, rule * 10000 + trait * 100 + amount + held - limit end");
    run(city, "for _, tag in ipairs{7, 8, 0} do for _, ok in ipairs{true, false} do "
              "hear('EvConvertForToneOverWithTag', tag, ok, function() reason = GetLastErrorString() end) end end");
    give({10, 1, {{1, 0, 3}}});
    expect({{"GetConvertToneNeedFundValue(10, 4, 5, 2)", "61105"},
            {"GetConvertToneNeedFundValue(10, 4, 5, 1)", "-1"},
            {"GetConvertToneNeedFundValue(11, 4, 5, 2)", "-1"}});
    run(cards, "ConvertToneNeedFund(10, 2, 17, 4, 5) ConvertToneNeedFund(11, 2, 17, 4, 5) "
               "ConvertToneNeedFund(10, 1, 17, 4, 5)");
    EXPECT_EQ(asked(), "CZ_CONVERTCAPSULETONEBYRULE_REQ:0a01000000000000030000000500000011000000"
                       "01 ");

    say(ZC_CONVERTCAPSULETONEBYRULE_ACK, "0a01000000000000 09000000 0000"_hex);
    EXPECT_EQ(heard(), "") << "an unknown rule";
    say(ZC_CONVERTCAPSULETONEBYRULE_ACK, "0a01000000000000 03000000 3100"_hex);
    EXPECT_EQ(heard(), "EvConvertForToneOverWithTag(0,false) EvConvertForToneOverWithTag(8,false) "
                       "EvConvertForToneOverWithTag(7,false) ");
    expect({{"GetCurNewCard()", "10"}});
    EXPECT_EQ(value(city, "reason"), "error_proto_insufficiency");
}

TEST_F(Cards, AreTrainedInTheOrderOfTheRequests) {
    run(cards, "hear('EvCapsuleFacutlyTrainUpdate', 3, function() "
               "Note(GetCapsuleFacutlyTrainUpdateCard() .. ':' .. GetCurrentCapsuleTrain()) end)");
    for (const u32 type : {10, 11, 12})
        give({type, 1});
    run(cards, "local many = {} for i = 1, 256 do many[i] = i end ProcessCapsuleTrain(11, 4, many) "
               "ProcessCapsuleTrain(13, 4, {}) ProcessCapsuleTrain(10, 5, {1, 258}) ProcessCapsuleTrain(11, 6, {}) "
               "ProcessCapsuleTrain(10, 7, {}) ProcessCapsuleTrain(12, 8, {}) ProcessCapsuleTrain(10, 9, {})");
    EXPECT_TRUE(asked().starts_with("CZ_TRAINCAPSULEFACUTLY_REQ:0a0100000000000005000000020102 "
                                    "CZ_TRAINCAPSULEFACUTLY_REQ:0b010000000000000600000000 "));
    EXPECT_NE(logged().find("vector size(256) larger than 255"), std::string::npos);

    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0100"_hex);
    EXPECT_EQ(heard(), "");
    EXPECT_NE(logged().find("P_ZC_TrainCapsuleFacutly_Ack,code=1"), std::string::npos);
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    EXPECT_EQ(heard(), "EvCapsuleFacutlyTrainUpdate(3) 11:6EvCapsuleFacutlyTrainUpdate(3) 10:7");
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    EXPECT_EQ(heard() + value(cards, "GetCurrentCapsuleTrain()"), "8") << "a tower is trained in silence";

    reconnect();
    enterGame();
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    EXPECT_EQ(heard(), "") << "the last request went with its connection";
}

TEST_F(Cards, KeepTheGainsOfATrainingOnlyWhenItTookEffectAndSucceeded) {
    give({10, 1, {{1, 0, 1, 30}}});
    const auto train = [&](int level, const std::string& code) {
        say(ZC_TRAINCAPSULEFACUTLYEFFECTIVE_NTF);
        give({10, 1, {{1, 0, level, 5}}});
        say(ZC_TRAINCAPSULEFACUTLY_ACK, code);
        return value(cards, "GetCompetitionAward(5)");
    };
    EXPECT_EQ(train(3, "0000"_hex), "{" + entry(11, 1, 275, 0, 0, 0x10a) + "}");
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    EXPECT_EQ(value(cards, "GetCompetitionAward(5)"), "{}");
    EXPECT_EQ(train(4, "0100"_hex), "{}");
    EXPECT_EQ(train(INT_MAX, "0000"_hex), "{}") << "beyond the curve";
    EXPECT_EQ(train(2, "0000"_hex), "{}") << "downwards";
}

TEST_F(Cards, OfACraftEvolveByThemselves) {
    load<DemandGroupInfoReader>({{1, {}, {}}, {2, {}, {demandsFund(1, 50)}}});
    load<CapsuleFacultyTrainInfoReader>(
        {{.trainId = 4, .growthTags = {7, 8}, .fromPhases = {1}, .demandGroupIds = {1, 2}},
         {.trainId = 5, .growthTags = {7}, .fromPhases = {2}}});
    load<CraftInfoReader>({{.craftId = 1, .capsuleId = 10}});
    give({10, 1});
    EXPECT_EQ(asked(), "") << "a demand is not met";
    giveFund(1, 50);
    give({11, 1});
    give({10, 2});
    EXPECT_EQ(asked(), "") << "one has no craft, the other's evolution no demands";
    give({10, 1});
    EXPECT_EQ(asked(), "CZ_TRAINCAPSULEFACUTLY_REQ:0a010000000000000400000000 ");
}

class Absorbing : public CardTest {
protected:
    Absorbing() {
        load<CapsuleAbsorbRuleReader>({{1, {{0, {}, {}, {{{1}, 1, 10000, {}, 0, 5000}}}}}});
        run(cards, "for _, name in ipairs{'Manual', 'Autol', 'Multiple'} do "
                   "hear('Ev' .. name .. 'AbsorbeCapsuleSucceed') end");
        give({10, 1, {{1, 0, 3, 40}}});
        give({11, 1, {{1, 0, 2, 20}}});
        give({13, 1});
    }
    std::string result() {
        return value(cards, "{GetAbsorbedCapsule().id, GetManualAbsorbeCapsule(), GetManualAbsorbeCapsuleOldLv(), "
                            "GetManualAbsorbeCapsuleOldExp(false), GetManualAbsorbeCapsuleExp()}");
    }
};

TEST_F(Absorbing, ShowsEachAnswerWithItsOwnRequest) {
    EXPECT_EQ(result(), "{0,0,1,0,0}");
    run(cards, "BeginAbsorbeCapsule(10) AbsorbeCapsule(11, 10) AbsorbeCapsule(12, 10) AbsorbeCapsule(13, 10) "
               "EndAbsorbeCapsule() AbsorbeCapsule(13, 11)");
    EXPECT_EQ(
        asked(),
        "CZ_ABSORBECAPSULE_REQ:0b010000000000000a01000000000000 CZ_ABSORBECAPSULE_REQ:0d010000000000000a01000000000000 "
        "CZ_ABSORBECAPSULE_REQ:0d010000000000000b01000000000000 ");
    EXPECT_EQ(heard() + result(), "EvMultipleAbsorbeCapsuleSucceed() {0,10,3,40,0}");
    expect({{"GetAbsorbedCapsuleList()", "{111,131}"},
            {"GetAbsorbedCapsuleLvList()", "{2,1}"},
            {"GetAbsorbedCapsuleGradeList()", "{6,6}"},
            {"GetAbsorbedCapsuleEvolutionPointList()", "{0,0}"},
            {"GetAbsorbedCapsuleEvolutionPointTypeList()", "{3,-1}"}});

    give({10, 1, {{1, 0, 4, 0}}});
    say(ZC_ABSORBECAPSULE_ACK, "0000"_hex);
    EXPECT_EQ(heard() + result(), "EvManualAbsorbeCapsuleSucceed() {11,10,3,40,310}") << "250 and half of 120";
    expect({{"GetManualAbsorbeCapsuleOldExp(true)", "400"}, {"GetAbsorbeCapsuleOldAttribute(2)", "62"}});
    say(ZC_ABSORBECAPSULE_ACK, "3f00"_hex);
    EXPECT_EQ(heard() + result() + hint(), "{13,10,3,40,0}too heavy");
    EXPECT_NE(logged().find("P_ZC_AbsorbeCapsule_Ack,code=63"), std::string::npos);
    say(ZC_ABSORBECAPSULE_ACK, "0000"_hex);
    say(ZC_ABSORBECAPSULE_ACK, "0000"_hex);
    EXPECT_EQ(heard() + result(), "EvManualAbsorbeCapsuleSucceed() {13,11,2,20,0}");
}

TEST_F(Absorbing, EndsWithItsConnection) {
    run(cards, "BeginAbsorbeCapsule(10) AbsorbeCapsule(11, 10)");
    reconnect();
    enterGame();
    give({10, 1});
    give({13, 1});
    run(cards, "AbsorbeCapsule(13, 10)");
    say(ZC_ABSORBECAPSULE_ACK, "0000"_hex);
    expect({{"GetAbsorbedCapsule().id", "13"}, {"GetAbsorbedCapsuleList()", "{}"}});
}

TEST_F(Absorbing, ByTheServerIsWorkedBackFromTheGain) {
    struct Case {
        const char* reason;
        int level, experience;
        const char* before;
    };
    for (const Case& c : std::initializer_list<Case>{{"within the level", 4, 300, "4,50"},
                                                     {"exactly", 4, 250, "4,0"},
                                                     {"two levels", 3, 10, "1,60"},
                                                     {"more than it ever had", 2, 10, "1,0"},
                                                     {"beyond the curve", INT_MAX, 10, "1,0"}}) {
        give({11, 1, {{1, 0, c.level, c.experience}}});
        say(ZC_CAPSULEABSORBED_NTF, "0b000000 01"_hex);
        EXPECT_EQ(heard() + result(), std::string("EvAutolAbsorbeCapsuleSucceed() {11,11,") + c.before + ",250}")
            << c.reason;
    }
    expect(
        {{"{GetAbsorbedCapsuleList(), GetAbsorbedCapsuleLvList(), GetAbsorbedCapsuleGradeList()}", "{{111},{1},{1}}"}});

    run(cards, "ProcessAbsorbedCapsule{id = 10, generate = 257}");
    EXPECT_EQ(heard() + result(), "{10,10,2,190,50}");
    say(ZC_TRAINCAPSULEFACUTLYEFFECTIVE_NTF);
    say(ZC_CAPSULEABSORBED_NTF, "0b000000 01"_hex);
    EXPECT_EQ(heard() + value(cards, "GetBattleAbsorbeCapsule()"), "{{generate=1,id=11}}") << "collected, not told";
}

TEST_F(Cards, ScriptsSendEachOtherEvents) {
    run(cards, "hear('EvCardCustomEventId', 5, function() Note(table.concat(GetCardCustomEventParams())) end)");
    run(city, "SendMessageToCard(5, {'a', 'b'}) SendMessageToCard(6, {'c'})");
    EXPECT_EQ(heard() + value(cards, "GetCardCustomEventParams()"), "EvCardCustomEventId(5) ab{c}");
    command(city, "SendMessageToCardDelay(0, 5, {'d'}) Note('sent ')");
    EXPECT_EQ(heard(), "sent EvCardCustomEventId(5) d");
}

}
