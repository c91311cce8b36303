#include "tables/formations.h"

#include "card_test.h"
#include "framework/bytes/codec.h"

using namespace Config;

namespace {

// Type 1 has two formations of three cards, one of which may be a tower, and two tactics. The player has the knight
// at position 1 and squire 11 at position 2 of the first.
class CardFormations : public CardTest {
protected:
    CardFormations() {
        putRecord<RolePropertyInfoReader>({23, 2});
        const FormationIndexConfig config{22, {{2, 20}}, {{1, {}, {1}}, {2, {}, {1, 2}}, {3, {}, {2}}}, 23, {1}};
        load<FormationTypeInfoReader>({{1, {8, 7}, {config, config}}, {2, {}, {config}}});
        for (const u32 type : {10, 11, 12, 13})
            give({type, 1});
        say(ZC_LOADCAPSULEFORMATION_ACK,
            "01 01000000 00 03 0b01000000000000 02 9999000000000000 03 0a01000000000000 01"_hex);
        run(cards, R"(
            hear('EvFormationUpdate', function()
                Note(GetFormationUpdatePos() .. ':' .. GetFormationUpdateCard(false) .. '>' ..
                     GetFormationUpdateCard(true) .. ' ')
            end)
            for _, tag in ipairs{0, 7, 8} do for _, ok in ipairs{true, false} do
                hear('EvFormationCommitOver', tag, ok)
            end end
            function pairsOf(...)
                local list = {}
                for position, card in ipairs{...} do list[position] = GetCapsuleDeployPair(position, card) end
                return list
            end)");
    }

    std::string updatesOf(const std::string& chunk) {
        run(cards, chunk);
        std::string text = heard();
        for (std::size_t at; (at = text.find("EvFormationUpdate() ")) != std::string::npos;)
            text.erase(at, 20);
        return text;
    }
    std::string refusalOf(const std::string& chunk) {
        EXPECT_EQ(updatesOf(chunk), "");
        return hint();
    }
    std::string stored() { return value(cards, "GetCapsuleListInFormation(1, 1)"); }

    const std::string committed = "EvFormationCommitOver(8,true) EvFormationCommitOver(7,true) ";
    const std::string refused = "EvFormationCommitOver(8,false) EvFormationCommitOver(7,false) ";
};

TEST_F(CardFormations, AreAskedForTypeByTypeWithTheirTactics) {
    Unit_Set::getInstance().loadAllCapsuleFormation();
    EXPECT_EQ(asked(), "CZ_LOADCAPSULEFORMATION_REQ:01000000 CZ_LOADFORMATIONTACTICS_REQ:01000000 "
                       "CZ_LOADCAPSULEFORMATION_REQ:02000000 CZ_LOADFORMATIONTACTICS_REQ:02000000 ");
}

TEST_F(CardFormations, AreReadAsTheServerHasThem) {
    say(ZC_LOADCAPSULEFORMATION_ACK, "02 02000000 00 01 0a01000000000000 03 01000000 01 01 0a01000000000000 02"_hex);
    expect({
        {"GetWholeFormation(1, 1)", "{{capsuleID=11,deployIndex=2},{capsuleID=10,deployIndex=1}}"},
        {"{GetWholeFormation(1, 0), GetWholeFormation(1, 257), GetWholeFormation(3, 1)}", "{{},{},{}}"},
        {"GetCapsuleListInFormation(1, 1)", "{10,11}"},
        {"GetFormationListByCapsule(10)", "{1,1,2}"},
        {"{GetFormationIndexByCapsule(10, 1), GetFormationIndexByCapsule(11, 2)}", "{1,-1}"},
        {"{GetFormationDeployPosByCapsule(10, 2, 0), GetFormationDeployPosByCapsule(12, 1, 0)}", "{3,-1}"},
        {"{GetCardIsInFormation(11, 1), GetCardIsInFormation(11, 2)}", "{true,false}"},
        {"{GetFormationRoleNum(1, 1, 0), GetFormationRoleNum(1, 1, 1), GetFormationRoleNum(1, 1, 2)}", "{2,2,0}"},
        {"{GetCapsuledeployTag(12), GetCapsuledeployTag(99)}", "{2,-1}"},
    });
}

TEST_F(CardFormations, AreEditedStepByStep) {
    EXPECT_EQ(updatesOf("AddFormationCard(1, 12)"), "") << "nothing is being edited";
    EXPECT_EQ(updatesOf("BeginFormation(1, 1)"), "2:-1>11 1:-1>10 ");
    expect({{"{GetFormationMax(0), GetFormationMax(1), GetFormationMax(2), GetFormationMax(3)}", "{3,2,1,0}"},
            {"{GetFormationHasdeployTag(2, 2), GetFormationHasdeployTag(1, 2), GetFormationHasdeployTag(4, 1)}",
             "{true,false,false}"}});

    EXPECT_EQ(updatesOf("AddFormationCard(1, 10)"), "");
    EXPECT_EQ(updatesOf("AddFormationCard(2, 10)"), "1:-1>11 2:-1>10 ") << "they change places";
    EXPECT_EQ(updatesOf("AddFormationCard(3, 10)"), "2:-1>-1 3:-1>10 ");
    EXPECT_EQ(refusalOf("AddFormationCard(2, 13)"), "at most 2 such");
    EXPECT_EQ(updatesOf("AddFormationCard(1, 13)"), "1:11>13 ") << "but in the place of its like";
    EXPECT_EQ(updatesOf("AddFormationCard(2, 12)"), "2:-1>12 ");
    EXPECT_EQ(refusalOf("AddFormationCard(4, 11)"), "at most 3");
    EXPECT_EQ(refusalOf("AddFormationCard(2, 11)"), "at most 2 such");
    expect({{"{GetFormationCurRoleNum(0), GetFormationCurRoleNum(1), GetFormationCurRoleNum(2)}", "{3,2,1}"}});
    EXPECT_EQ(updatesOf("AddFormationCard(1, -5)"), "1:13>-1 ");
    EXPECT_EQ(updatesOf("ClearFormation()"), "3:10>-1 2:12>-1 ");
    EXPECT_EQ(asked() + stored(), "{10,11}");
}

TEST_F(CardFormations, MayBeEditedWhileTheyAreAnnounced) {
    run(cards, "hear('EvFormationUpdate', function() if not once then once = true ClearFormation() end end)");
    EXPECT_NE(updatesOf("BeginFormation(1, 1)").find("1:-1>10 "), std::string::npos);
    EXPECT_EQ(value(cards, "GetFormationCurRoleNum(0)"), "0");
}

TEST_F(CardFormations, LeaveAnEditThatBeginsWhenAnotherOneIsOver) {
    run(cards, "hear('EvFormationCommitOver', 7, false, function() answer() end)");
    const Answer cases[] = {
        // what the scripts do then, and how many cards are being edited afterwards
        {"", "1"},
        {"BeginFormation(1, 1)", "2"},
        {"BeginFormation(2, 1)", "0"},
        {"BeginFormation(1, 1) SubmitCurFormation{}", "1"},
    };
    for (const Answer& c : cases) {
        run(cards, "SetFormation(1, 1, pairsOf(12)) BeginFormation(1, 2) AddFormationCard(1, 13) "
                   "function answer() " +
                       c.expression + " end");
        say(ZC_RESETFORMATION_ACK, "01000000 00 1600"_hex);
        EXPECT_EQ(value(cards, "GetFormationCurRoleNum(0)"), c.value) << c.expression;
    }
}

TEST_F(CardFormations, CountAtOnceAndComeBackWhenRefused) {
    run(cards, "hear('EvFormationCommitOver', 7, false, "
               "function() seen = GetFormationCurRoleNum(0) .. GetLastErrorString() end)");
    updatesOf("BeginFormation(1, 1) AddFormationCard(3, 12) SubmitCurFormation{2, 1, 99}");
    const std::string cardsSent = "00"
                                  "03"
                                  "0b0100000000000002"
                                  "0a0100000000000001"
                                  "0c0100000000000003 ";
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:01000000" + cardsSent + "CZ_RESETFORMATION_REQ:02000000" + cardsSent);
    EXPECT_EQ(stored() + value(cards, "GetFormationMax(0)"), "{10,11,12}0");

    EXPECT_NE(updatesOf("BeginFormation(1, 1) ClearFormation() SubmitCurFormation{}").find("(8,false)"),
              std::string::npos);
    EXPECT_EQ(asked() + stored() + value(cards, "GetLastErrorString()"), "{10,11,12}error_proto_pending");
    EXPECT_NE(logged().find("P_CZ_ResetFormation_Req,duplicate=1"), std::string::npos);

    updatesOf("BeginFormation(1, 2) AddFormationCard(1, 13)");
    say(ZC_RESETFORMATION_ACK, "01000000 00 1600"_hex);
    EXPECT_EQ(heard(), refused + "EvFormationCommitOver(7,false) ");
    EXPECT_EQ(stored(), "{10,11}");
    EXPECT_EQ(value(cards, "{seen, GetFormationCurRoleNum(0)}"), "{2error_proto_full,1}")
        << "the edit is only interrupted";
    EXPECT_NE(logged().find("P_ZC_ResetFormation_Ack,code=22"), std::string::npos);
    say(ZC_RESETFORMATION_ACK, "01000000 00 0000"_hex);
    EXPECT_EQ(heard(), "") << "nothing is pending";

    say(ZC_RESETFORMATION_ACK, "02000000 00 0100"_hex);
    run(cards, "SubmitCurFormation{}");
    say(ZC_RESETFORMATION_ACK, "01000000 01 0000"_hex);
    EXPECT_EQ(heard(), committed);
    expect({{"{GetCapsuleListInFormation(2, 1), GetCapsuleListInFormation(1, 2)}", "{{},{13}}"}});
}

TEST_F(CardFormations, MayBeSubmittedAnewWhileTheRefusalIsTold) {
    run(cards, "hear('EvFormationCommitOver', 7, false, function() "
               "if not once then once = true SetFormation(1, 1, pairsOf(13)) end end) SetFormation(1, 1, pairsOf(12))");
    asked();
    say(ZC_RESETFORMATION_ACK, "01000000 00 1600"_hex);
    EXPECT_EQ(asked() + stored(), "CZ_RESETFORMATION_REQ:0100000000010d0100000000000001 {13}");
    say(ZC_RESETFORMATION_ACK, "01000000 00 1600"_hex);
    EXPECT_EQ(stored(), "{10,11}") << "what the server has, and not the one that it refused first";
}

TEST_F(CardFormations, WaitForNoAnswerOfAnEarlierConnection) {
    run(cards, "SetFormation(1, 1, pairsOf(13))");
    reconnect();
    enterGame();
    give({13, 1});
    run(cards, "SubmitCurFormation{}");
    EXPECT_EQ(asked(), "") << "nor is the edit still there";
    run(cards, "SetFormation(1, 1, pairsOf(13))");
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:0100000000010d0100000000000001 ");
}

TEST_F(CardFormations, AreNotSentUnchangedOrWithoutAnEdit) {
    EXPECT_EQ(updatesOf("BeginFormation(1, 1) BeginFormation(1, 3) SubmitCurFormation{1, 2}"), "2:-1>11 1:-1>10 ");
    EXPECT_EQ(updatesOf("BeginFormation(1, 2) SubmitCurFormation{}"), committed);
    run(cards, "hear('EvWholeFormationUpdate')");
    EXPECT_EQ(updatesOf("SetFormation(1, 1, pairsOf(10, 11))"), "EvWholeFormationUpdate() " + committed);
    EXPECT_EQ(updatesOf("SetFormation(1, 3, pairsOf(10))"), "");
    for (const char* conflict : {"pairsOf(10, 10)", "pairsOf(99)", "{pairsOf(10)[1], pairsOf(11)[1]}"})
        EXPECT_EQ(updatesOf(std::string("SetFormation(1, 1, ") + conflict + ")"), refused) << conflict;
    EXPECT_EQ(value(cards, "GetLastErrorString()"), "error_proto_conflict");
    EXPECT_NE(logged().find("setFormation CapsuleDeployPair,conflict=1"), std::string::npos);
    EXPECT_EQ(asked() + stored(), "{10,11}");
}

TEST_F(CardFormations, MayAttackAsSoonAsTheyAreSaved) {
    run(cards, "hear('EvFormationCommitOver', 7, true, function() AttackCurChapterLevel() end)");
    EXPECT_EQ(updatesOf("SetFormation(1, 1, pairsOf(10, 11))"), committed + "EvFormationCommitOver(7,true) ")
        << "by two handlers, once";
    run(cards, "hear('EvFormationCommitOver', 7, true, function() BeginFormation(1, 9) AttackCurChapterLevel() end)");
    updatesOf("SetFormation(1, 1, pairsOf(10))"); // none is being edited then
}

// To the server it is another card, which stands nowhere.
TEST_F(CardFormations, AreSentAgainWithACardThatWasLostAndWonAgain) {
    say(ZC_CAPSULEREMOVED_NTF, "01 0a01000000000000"_hex);
    expect({{"GetWholeFormation(1, 1)", "{{capsuleID=11,deployIndex=2},{capsuleID=10,deployIndex=1}}"}});
    say(ZC_CAPSULEUPDATED_NTF, Kelm::encode(std::vector{Proto::CapsuleCarryStatus{0x177, {10, 1}}}));
    for (const char* code : {"1600", "0000"}) { // refused, it is sent once more
        run(cards, "SetFormation(1, 1, pairsOf(10, 11))");
        EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:010000000002770100000000000001"
                           "0b0100000000000002 ");
        say(ZC_RESETFORMATION_ACK, "01000000 00"_hex + fromHex(code));
    }
    heard();
    EXPECT_EQ(updatesOf("SetFormation(1, 1, pairsOf(10, 11))"), committed);
    EXPECT_EQ(asked(), "");
}

TEST_F(CardFormations, AreSubmittedUnderAnyKeyWhileTheEditGoesOn) {
    Formations& formations = Unit_Set::getInstance().formations();
    formations.beginFormation(FormationKey{1, 0});
    formations.submitFormation({2, 0});
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:0200000000020b01000000000000020a0100000000000001 ");
    EXPECT_EQ(formations.getFormationCurRoleNum(0), 2);
}

TEST_F(CardFormations, ThatCantBeWrittenLockNothing) {
    for (u32 type = 1001; type <= 1256; ++type)
        give({type, 1});
    run(cards, "local all = {} for i = 1, 256 do all[i] = 1000 + i end SetFormation(1, 1, pairsOf(table.unpack(all)))");
    EXPECT_EQ(asked() + stored(), "{10,11}");
    run(cards, "SetFormation(1, 1, pairsOf(13))");
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:0100000000010d0100000000000001 ");
}

TEST_F(CardFormations, LoseACardByForce) {
    say(ZC_LOADCAPSULEFORMATION_ACK, "01 02000000 00 01 0a01000000000000 03"_hex);
    say(ZC_CAPSULEREMOVED_NTF, "01 0b01000000000000"_hex);
    run(cards, "ForceRemoveCapsuleFromFormationList(10, {1})");
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:010000000000 ") << "nor is a card sent that is gone";
    run(cards, "ForceRemoveCapsuleFromFormationList(12, {1, 2})");
    EXPECT_EQ(asked() + updatesOf("") + value(cards, "GetFormationListByCapsule(10)"), "0:-1>-1 0:-1>-1 {2}");
}

TEST_F(CardFormations, CarryValidTacticsBeyondAConnection) {
    load<DemandGroupInfoReader>({{1, {}, {demandsFund(1, 50)}}});
    load<FieldTacticsInfoReader>({{1, 1}, {2, 1}, {3, 2}, {4, 1, {1}}});
    say(ZC_LOADFORMATIONTACTICS_ACK, "01 01000000 01 03 02000000 01000000 02000000"_hex);
    expect({
        {"GetTacticsListInFormation(1, 2)", "{1,2}"},
        {"{GetFormationMaxTacticsLimit(1, 257), GetFormationMaxTacticsLimit(1, 0)}", "{2,0}"},
        {"{GetFormationMaxTacticsLimitPropertyID(1, 1), GetFormationMaxTacticsLimitPropertyID(1, 0)}", "{23,0}"},
        {"FilterTacticsFormationForFormation(1, 1, {2, 1})", "{1,2}"},
        {"FilterTacticsFormationForFormation(1, 1, {3, 4})", "{}"},
        {"FilterTacticsFormationForFormation(1, 1, {2, 2})", "{2}"},
        {"FilterTacticsFormationForFormation(1, 1, {1, 2, 2})", "{}"},
    });
    run(cards,
        "SubmitTactics(1, 1, {2, 1}) SubmitTactics(1, 1, {1, 4}) SubmitTactics(9, 1, {}) SubmitTactics(1, 2, {})");
    EXPECT_EQ(asked(), "CZ_RESETTACTICS_REQ:0100000000020100000002000000 CZ_RESETTACTICS_REQ:010000000100 ");

    reconnect();
    enterGame();
    EXPECT_EQ(stored() + value(cards, "{GetTacticsListInFormation(1, 1), GetTacticsListInFormation(1, 2)}"),
              "{}{{1,2},{}}");
    reconnect();
    enterGame(accountId + 1);
    EXPECT_EQ(value(cards, "GetTacticsListInFormation(1, 1)"), "{}");
}

TEST_F(CardFormations, OfEnemiesAreAnnouncedUnitByUnit) {
    load<UnitTemplateInfoReader>({{1, 101, 7}, {2, 999, 8}});
    load<DeployTemplateInfoReader>({{1, {}, {{2, 0, 4}, {9, 0, 5}, {1, 0, 6}}}});
    load<ChapterLevelInfoReader>({{.levelId = 3, .deployTemplate = 1}});
    const std::string noted = "', function() Note(show{GetFormationUpdatePos(), GetFormationUpdateLv(), "
                              "GetEnemyFormationUpdateAppearanceID(), GetEnemyFormationUpdateModel(), "
                              "GetEnemyFormationUpdateName()}) end)";
    run(cards, "hear('EvEnemyFormationUpdate" + noted + " SetCurChapterLevel(3) SetCurChapterLevel(4)");
    EXPECT_EQ(heard() + value(cards, "GetCurLevel()"),
              "EvEnemyFormationUpdate() {4,8,999,0,}EvEnemyFormationUpdate() {6,7,101,1001,Knight}3");

    run(scramble, "hear('EvScrambleChallengeEnemyFormationUpdate" + noted);
    Unit_Set::getInstance().formations().scrambleChallengeEnemyFormationUpdate(101, 2, 9, {{501, 1}});
    EXPECT_EQ(heard(), "EvScrambleChallengeEnemyFormationUpdate() {2,9,101,1002,Paladin}");
    Unit_Set::getInstance().formations().scrambleChallengeAsDeploy(1);
    EXPECT_TRUE(heard().ends_with("EvScrambleChallengeEnemyFormationUpdate() {6,7,101,1001,Knight}"));
}

}
