#include "model/battle/competition_set.h"
#include "model/cards/quest_set.h"
#include "scriptapi/game/battle_test.h"
#include "tables/capsules.h"
#include "tables/drama.h"
#include "tables/economy.h"
#include "tables/faculties.h"
#include "tables/formations.h"
#include "tables/groups.h"
#include "tables/ranking.h"
#include "tables/system.h"
#include "tables/texts.h"

namespace {

class Plunder : public BattleTest {
protected:
    Plunder() {
        load<FundTypeInfoReader>({{1}, {2}, {3}, {4}});
        load<RankingScrambleInfoReader>({rule});
        load<CapsulePhaseInfoReader>({{.id = {30, 2}, .appearanceId = 40}});
        load<DemandGroupInfoReader>({{1, "rich", {{5, Config::item::DemandFund{1, 900, 9999}}}},
                                     {2, "poor", {{5, Config::item::DemandFund{1, 100, 9999}}}}});
        load<ConsumeGroupInfoReader>(
            {{1, "cheap", {{{0, Config::item::Fund{1}}, 10}}}, {2, "dear", {{{0, Config::item::Fund{1}}, 600}}}});
        enterGame();
        say(ZC_PLAYERFUND_NTF, "02 0100 f4010000 0300 14000000"_hex); // 500 of fund 1, and 20 of fund 3, the reputation
        run(scramble, R"lua(
            local function noteReason() reason = GetLastErrorString() end
            for _, event in ipairs{"EvMatchScrambleTargetSucceed", "EvMatchScrambleTargetFailed", "EvLoadScrambleRecord",
                                   "EvScramblePhaseTargetStatusUpdate", "EvDiscardScrambleTarget",
                                   "EvStartPrepareBattle", "EvFailedChallengeForBattle"} do
                hear(event, noteReason)
            end
            hear("EvLoadReplayResult", true)
            hear("EvLoadReplayResult", false, noteReason)
            function funds(list)
                for i, entry in ipairs(list) do list[i] = entry.type .. ":" .. entry.key1 .. "=" .. entry.value end
                return table.concat(list, " ")
            end)lua");
        asked();
    }

    void expect(const std::vector<Answer>& answers) { expectAnswers(answers, scramble); }

    // "Bo" has 10,000 of fund 1 (named twice) with a cap of 10,000, 2,000 of fund 2, a reputation of 50, and 4 of
    // role property 6. Of a fund 15 percent can be robbed, but no more than 10 percent of its cap.
    static std::string match(const std::string& revenged = "00"_hex) {
        return "01000000"_hex + revenged +
               "0000 2a000000 426f00 00  04 0100 01000000 0100 10270000 0200 d0070000 0300 32000000"
               "01000000 02000000 03000000  01 06000000 04000000  01 0100 10270000  dc050000 e8030000"_hex;
    }
    // Card 30 in phase 2 at position 4: level 9, and a skill of level 3 with trend 7. Card 31 at position 5.
    const std::string defenders = "02 1e000000 02 02 01 0000 09000000 05 0700 03000000 04  1f000000 00 00 05"_hex;
    std::string phase(const std::string& number) const { return number + "3c000000 0300"_hex + defenders + "00"_hex; }
    // Of player 42, from the time at which the test starts.
    std::string record(const std::string& id, const std::string& revenge = "00"_hex) const {
        return id + "000000 2a000000 01000000"_hex + revenge + "00f15365 32000000 09 00"_hex +
               "02  00 01000000 6100 00000000 00 00 00"
               "00 03000000 6200 05000000 02 0100 06000000 0100 07000000  01 63000000 00 00 01"_hex +
               defenders;
    }

    Config::RankingScrambleInfo rule{
        .scrambleRuleId = 1,
        .robFundId = 3,
        .replayKeepTime = 2,
        .defaultDefenceFieldType = 3,
        .defenceFieldMatches = {{{1}, 3}, {{2, 1}, 5}, {{2}, 6}, {{}, 5}},
        .scrambleEngageRuleId = 8,
        .sequences = {{.enemyDeployIds = {70}, .challengeRule = {{1}}, .secondChallengeRule = {{2}}}},
    };
};

TEST_F(Plunder, IsMatchedFoughtRecordedAndReplayed) {
    run(scramble, "MatchScrambleTarget()");
    EXPECT_EQ(asked(), "CZ_MATCHSCRAMBLETARGET_REQ:0100000000 ");
    say(ZC_MATCHSCRAMBLETARGET_ACK, match());
    say(ZC_SCRAMBLEPHASETARGETSTATUS_NTF, phase("00"_hex));
    EXPECT_EQ(heard(), "EvMatchScrambleTargetSucceed() EvScramblePhaseTargetStatusUpdate() ");
    expect({{"{GetScrambleEnemyPlayerID(), GetScrambleEnemyNickName()}", "{42,Bo}"},
            {"{GetScrambleChallengePhaseUpdateLeftTime(), GetScrambleChallengeFieldType()}", "{60,3}"}});

    run(competition, "hear('EvCompetitionOver', function() Note(tostring(GetSelfIsWin())) end)");
    run(scramble, "hear('EvPrepareBattleEnd', StartBattleReplay) ScramblePhaseChallengeWithDecsion{7, -1}");
    EXPECT_EQ(asked(), "CZ_SCRAMBLEPHASECHALLENGE_REQ:0207000000ffffffff00 ");
    Competition_Set::getInstance().setSelfGroup(1);
    say(ZC_COMBATCAUSERESULT_NTF, "01 03000000 6200"_hex);
    EXPECT_TRUE(Quest_Set::getInstance().isCollecting());
    say(ZC_SCRAMBLEPHASECHALLENGE_ACK, "0000 00000000 00000000"_hex);
    EXPECT_FALSE(Quest_Set::getInstance().isCollecting());
    sayRecords();
    frames();
    EXPECT_EQ(heard(), "EvStartPrepareBattle() EvPrepareBattleEnd() EvCompetitionOver() true");

    say(ZC_SCRAMBLERECORDUPDATED_NTF, "01"_hex + record("07"_hex));
    run(scramble, "ReplayCombatByID(GetScrambleChallengeRecordSquenceReplayCode(7, 2))");
    EXPECT_EQ(asked(), "CA_QUERYCOMBATREPLAY_REQ:6200 ");
    say(AC_QUERYCOMBATREPLAY_ACK, "0000"_hex);
    sayRecords();
    frames();
    EXPECT_EQ(heard(), "EvLoadReplayResult(true) EvPrepareBattleEnd() EvCompetitionOver() true");

    const std::string log = logged();
    for (const char* line : {"P_ZC_MatchScrambleTarget_Ack code =0", "ScramblePhaseChallenge_Req",
                             "P_ZC_ScramblePhaseChallenge_Ack code =0", "P_AC_QueryCombatReplay_Ack\n"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
}

TEST_F(Plunder, GivesUpOnlyATargetThatIsHeld) {
    say(ZC_MATCHSCRAMBLETARGET_ACK, match());
    say(ZC_SCRAMBLEPHASECANCELED_NTF);
    EXPECT_EQ(heard(), "EvMatchScrambleTargetSucceed() EvDiscardScrambleTarget() ");
    run(scramble, "MatchScrambleTarget()");
    EXPECT_EQ(asked(), "CZ_DISCARDSCRAMBLETARGET_REQ:01000000 CZ_MATCHSCRAMBLETARGET_REQ:0100000000 ");
    say(ZC_DISCARDSCRAMBLETARGET_ACK, "0100"_hex);
    run(scramble, "MatchScrambleTarget() DiscardScrambleTarget()");
    EXPECT_EQ(asked(), "CZ_MATCHSCRAMBLETARGET_REQ:0100000000 CZ_DISCARDSCRAMBLETARGET_REQ:01000000 ");
}

TEST_F(Plunder, KeepsItsTargetUntilAnotherAccountPlays) {
    say(ZC_MATCHSCRAMBLETARGET_ACK, match());
    say(ZC_SCRAMBLEPHASETARGETSTATUS_NTF, phase("01"_hex));
    say(ZC_SCRAMBLERECORDUPDATED_NTF, "01"_hex + record("07"_hex));
    const std::string state = "{GetScrambleEnemyNickName(), GetScrambleChallengePhase(), GetScrambleChallengeRecord()}";
    expect({{state, "{Bo,1,{7}}"}});
    reconnect();
    enterGame();
    expect({{state, "{Bo,0,{}}"}});
    run(scramble, "MatchScrambleTarget()");
    EXPECT_EQ(asked(), "CZ_MATCHSCRAMBLETARGET_REQ:0100000000 ");
    reconnect();
    enterGame(accountId + 1);
    expect({{state, "{,0,{}}"}});
}

TEST_F(Plunder, ReportsWhatTheServerRefuses) {
    load<ClientHintInfoReader>({{1, "Error_006", 0, {6}}, {2, "Error_007", 0, {7}}, {3, "Error_008", 0, {8}}});
    run(hints, "for i = 6, 8 do hear('EvErrorHint', i) end");
    run(login, "hear('EvLoginFailScrambleContendLocked')");
    say(ZC_MATCHSCRAMBLETARGET_ACK, match());
    heard();
    const struct {
        int number;
        std::string payload, events;
    } cases[] = {
        {ZC_MATCHSCRAMBLETARGET_ACK, "01000000 00 3100"_hex, "EvMatchScrambleTargetFailed() EvErrorHint(6) "},
        {ZC_MATCHSCRAMBLETARGET_ACK, "01000000 00 3600"_hex, "EvMatchScrambleTargetFailed() EvErrorHint(7) "},
        {ZC_MATCHSCRAMBLETARGET_ACK, "01000000 00 4100"_hex, "EvMatchScrambleTargetFailed() EvErrorHint(8) "},
        {ZC_MATCHSCRAMBLETARGET_ACK, "01000000 00 0100"_hex, "EvMatchScrambleTargetFailed() "},
        {ZC_SCRAMBLEPHASECHALLENGE_ACK, "1200"_hex, "EvFailedChallengeForBattle() "},
        {AC_QUERYCOMBATREPLAY_ACK, "0500"_hex, "EvLoadReplayResult(false) "},
    };
    for (const auto& c : cases) {
        const std::string before = value(scramble, "GetLastErrorString()");
        say(c.number, c.payload);
        EXPECT_EQ(heard(), c.events);
        EXPECT_NE(value(scramble, "reason"), before) << c.events;
    }
    expect({{"GetScrambleEnemyPlayerID()", "0"}});
    say(MC_SCRAMBLECONTENDLOCKED_NTF, "01000000 02000000"_hex);
    EXPECT_EQ(heard(), "EvLoginFailScrambleContendLocked() ");
}

TEST_F(Plunder, ForgetsTheLastResultOnceTheChallengeIsSent) {
    say(ZC_COMBATCAUSERESULT_NTF, "01 03000000 6200"_hex);
    Quest_Set::getInstance().setChapterFinalExperience(5);
    const std::string result = "{GetCurLevelQuestAssess(), GetLastEngageChallengeReplayCode(), GetCompetitionExp()}";
    run(scramble, "local all = {} for i = 1, 256 do all[i] = i end ScramblePhaseChallengeWithDecsion(all)");
    EXPECT_EQ(value(uiSpace, result), "{3,b,5}");
    run(scramble, "ScramblePhaseChallenge() ReplayCombatByID(('a'):rep(60))");
    EXPECT_EQ(value(uiSpace, result), "{0,,0}");
    const auto sent = requests();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].payload, "0000"_hex);
    EXPECT_EQ(sent[1].payload, std::string(48, 'a') + '\0');
}

TEST_F(Plunder, ShowsTheDefenders) {
    load<DeployTemplateInfoReader>({{70, {}, {{80, 0, 1}}}});
    load<UnitTemplateInfoReader>({{80, 44, 6}});
    run(scramble, R"(hear("EvScrambleChallengeEnemyFormationUpdate", function()
        Note(GetEnemyFormationUpdateAppearanceID() .. "," .. GetFormationUpdateLv() .. " ") end))");
    const std::string event = "EvScrambleChallengeEnemyFormationUpdate() ";
    run(scramble, "UpdateEnemyFormationReq()");
    EXPECT_EQ(heard(), event + "44,6 ") << "those of the table";
    say(ZC_SCRAMBLEPHASETARGETSTATUS_NTF, phase("00"_hex));
    heard();
    run(scramble, "UpdateEnemyFormationReq()");
    EXPECT_EQ(heard(), event + "40,9 " + event + "65535,0 ");
    EXPECT_EQ(asked(), "");

    expect({
        {"{GetScrambleTargetDeployIsCard(260), GetScrambleTargetDeployIsCard(3)}", "{true,false}"},
        {"{GetScrambleTargetDeployCardID(5), GetScrambleTargetDeployCardID(3)}", "{31,-1}"},
        {"{GetScrambleTargetDeployCardGeneration(4), GetCardGenerateSkillLevel(4)}", "{2,3}"},
        {"{GetScrambleCardFacultyLevel(4, 257), GetScrambleCardFacultyLevel(5, 1), GetScrambleCardFacultyLevel(3, 1)}",
         "{9,0,-1}"},
        {"{GetScrambleCardFacultyTrend(4, 5), GetScrambleCardFacultyTrend(5, 5)}", "{7,-1}"},
        {"{GetScrambleCardAttribute(4, 1), GetScrambleCardAttribute(3, 1)}", "{0,-1}"},
    });
}

TEST_F(Plunder, WorksOutTheAttributesOfADefender) {
    Config::FacultyAttributeConfig rules; // 3 of attribute 2 for each level
    rules.attributeRuleIds = std::vector<u32>{1};
    Config::CapsuleFacultyCategory level{1};
    level.limit.extendEffects = std::vector<Config::FacultyExtendEffect>{{.adjustEffect = {{rules}}}};
    load<CapsulePhaseInfoReader>({{.id = {30, 2}, .facultyCategories = {level}}});
    load<AttributeGrowthTemplateInfoReader>({{1, {{2, {{{{0, 1}, 9}}, 10000, 0}}}}});
    load<AttributeGrowthRuleInfoReader>({{{0, 1}, {{9, {1, {{1, {}, 3}}}}}}});
    run(formulas, "function __attribute_functions_execute(id, value, parameters) return value * parameters[1] end");
    say(ZC_SCRAMBLEPHASETARGETSTATUS_NTF, phase("00"_hex));
    expect({{"{GetScrambleCardAttribute(4, 2), GetScrambleCardAttribute(4, 1)}", "{27,0}"}});
}

TEST_F(Plunder, WorksOutWhatIsAtStake) {
    const auto award = [](u16 fund, i32 count) {
        return Config::AwardGenerateItem{{1, Config::item::Fund{fund}}, count};
    };
    load<AwardGroupInfoReader>({{1, "win", {award(3, 1), award(2, 2), award(9, 1), {{0, Config::item::Craft{2}}, 1}}},
                                {2, "loss", {award(3, 10)}},
                                {3, "held", {award(3, 100)}},
                                {4, "robbed", {award(3, 1000)}}});
    load<RolePropertyInfoReader>({{6, 1}});
    load<GlobalConfigInfoReader>({{.configId = 1, .custom = {.challengeAssessValue = 5}}});
    rule.sequences[0].challengeRule = {
        .rewards = {{{1}, {2}, {3}, {4}, 7, {6}, {{1, 8, {3}, {6}}}},
                    {{1}, {2}, {3}, {4}, 7, {}, {{1, 8}, {2}}}}, // its second formula fails
        .robs = {{1, 2, 1, 2}, {2, 2, 1, 1}, {4, 4, 1, 1}, {1, 1, 2, 1}}};
    rule.sequences[0].secondChallengeRule = {.rewards = {{{4, 4}, {4, 4}, {}, {4, 4}, 2'147'483'647}}};
    load<RankingScrambleInfoReader>({rule});
    run(formulas, R"lua(
        function __fund_exchange_execute(rule, factor, zero, amount, limit)
            assert(rule == 1 and zero == 0 and limit == amount)
            return amount * factor
        end
        function __ranking_scramble_execute(method, value, own, other, second, first, attacker, bonus, third)
            assert(method == 1 and value == 8 and first == 1 and second == 2 and third == 3)
            return own + bonus, attacker and other or 0
        end)lua");
    const std::string stakes = "{funds(GetScramblePlunderFund()), GetScrambleChallengeOffenseOffset(),"
                               " GetScrambleChallengeDefenceOffset()}";

    // The player scores 7 + 1 + 21, and 5 more for a win; Bo, when beaten, 7 + 4 + 54. Robbed are 1,000 and 300.
    say(ZC_MATCHSCRAMBLETARGET_ACK, match());
    expect({{stakes, "{0:2=2368 0:3=34,-290,65000}"}});
    say(ZC_MATCHSCRAMBLETARGET_ACK, match("01 07000000"_hex));
    expect({{stakes, "{0:3=2147483647,-2147483648,2147483647}"}});
    say(ZC_SCRAMBLEPHASETARGETSTATUS_NTF, phase("01"_hex));
    expect({{stakes, "{,0,0}"}});
}

TEST_F(Plunder, TellsItsCostsAndFields) {
    load<FieldImplementTypeReader>({{5, {1, 2}, {{10, 1}, {11, 1}}}});
    load<ArrangedStyleReader>({{1, {{"", "day", {1, 2}}, {"", "night"}, {"", "day"}}}});
    load<ChapterLevelInfoReader>({{.levelId = 1, .dramas = {{4, "begin"}, {5, "end"}, {6, "begin"}}}});
    load<CombatEngageRuleInfoReader>(
        {{.engageRuleId = 8, .formationTypeId = 2, .expenseRatios = {{1, 1}}, .memberGroupIds = {1}}});
    load<FormationTypeInfoReader>({{2, {}, {{}}}});
    load<FormationExpenseGroupReader>({{1, {{1, 2, 0, 3}}}});
    load<FormationExpenseTypeReader>({{1, {1}, {1}}});
    say(ZC_CAPSULEUPDATED_NTF, "01 0500000000000000 1e000000 02 00"_hex);
    say(ZC_LOADCAPSULEFORMATION_ACK, "01 02000000 00 01 0500000000000000 01"_hex);
    expect({
        {"funds(GetScramblePhaseChallengeCost(5, false))", "0:1=10"},
        {"funds(GetScramblePhaseChallengeCost(5, true)) .. funds(GetScramblePhaseChallengeCost(1, false))", ""},
        {"funds(GetScramblePhaseChallengeConsume({7}, 0, true))", "0:1=600"},
        {"funds(GetScramblePhaseFormationExpense(1, 5, false))", "0:1=50"},
        {"GetScrambleSelectableDefenceFieldTypes()", "{3,5,6,5}"},
        {"GetScrambleCurrentDefenceFieldType()", "6"},
        {"{#GetScrambleDefenceFieldTypeDemand(5, 5, false), #GetScrambleDefenceFieldTypeDemand(5, 5, true)}", "{2,1}"},
        {"{GetFieldTypeCarryingSkillList(65541), GetFieldTypeArrangedStyles(5)}", "{{10,11},{1,2}}"},
        {"{#GetArrangedStyleItemDemand(1, 1, 5, true), #GetArrangedStyleItemDemand(1, 0, 5, false)}", "{1,0}"},
        {"FilterArrangedStyleItemIndexes(1, {'day', 'dusk', 'day'})", "{1,3}"},
        {"{GetChapterLevelDramaList(1, 'begin'), GetChapterLevelDramaList(1, '')}", "{{4,6},{4,5,6}}"},
    });

    rule.defenceFieldMatches.resize(2);
    load<RankingScrambleInfoReader>({rule});
    expect({{"GetScrambleCurrentDefenceFieldType()", "3"}});
    load<RankingScrambleInfoReader>({});
    expect({{"{GetScrambleCurrentDefenceFieldType(), GetScrambleSelectableDefenceFieldTypes(),"
             " GetScramblePhaseChallengeCost(5, false), GetScramblePhaseFormationExpense(0, 5, false)}",
             "{0,{},{},{}}"}});
}

TEST_F(Plunder, KeepsItsRecordsCurrent) {
    say(ZC_SCRAMBLERECORDUPDATED_NTF, "03"_hex + record("09"_hex) + record("08"_hex) + record("07"_hex));
    say(ZC_SCRAMBLERECORDUPDATED_NTF, "02"_hex + record("06"_hex) + record("09"_hex, "01"_hex));
    say(ZC_SCRAMBLERECORDREMOVED_NTF, "02 08000000 63000000"_hex);
    run(scramble, R"(function of(what, ...) return _G["GetScrambleChallengeRecord" .. what](...) end)");
    expect({
        {"of('')", "{9,7,6}"},
        {"{of('Time', 7), of('PlayerID', 7), of('PlayerFundValue', 7), of('ProceedCount', 7)}", "{1700000000,42,50,2}"},
        {"{of('Time', 8), of('PlayerID', 8), of('PlayerFundValue', 8), of('ProceedCount', 8)}", "{-1,-1,0,0}"},
        {"{of('Revenge', 9), of('Revenge', 7), of('Revenged', 7)}", "{true,false,false}"},
        {"{of('SquenceAssess', 7, 0), of('SquenceAssess', 7, 2), of('SquenceAssess', 7, 3)}", "{-1,3,-1}"},
        {"funds(of('SquenceLostResource', 7, 2))", "0:3=5 0:1=6 0:1=7"},
        {"of('SquenceCapsule', 7, 2)", "{{generate=2,id=30},{generate=0,id=31}}"},
        {"{of('SquenceCapsuleTypeList', 7, 2), of('SquenceCapsuleTypeList', 8, 2)}", "{{30,31},{}}"},
        {"{of('SquenceCapsuleGradeList', 7, 2), of('SquenceCapsuleAppearanceList', 7, 2)}", "{{5,7},{40,65535}}"},
        {"{of('SquenceCapsuleLvList', 7, 2), of('SquenceCapsuleFacultyLevelList', 7, 2, 5)}", "{{9,0},{3,0}}"},
        {"of('SquenceCapsuleFacultyTrendList', 7, 2, 5)", "{7,-1}"},
    });

    frames(1, 1);
    expect({{"of('SquenceReplayCode', 7, 1)", "a"}});
    frames(1, 1);
    expect({{"of('SquenceReplayCode', 7, 1)", ""}});
    rule.replayKeepTime = 2'147'483'647;
    load<RankingScrambleInfoReader>({rule});
    expect({{"of('SquenceReplayCode', 7, 1)", "a"}});

    run(scramble, "RevengeFromScrambleRecord(9) RevengeFromScrambleRecord(8) RevengeFromScrambleRecord(7)");
    EXPECT_EQ(asked(), "CZ_MATCHSCRAMBLETARGET_REQ:010000000107000000 ");
    say(ZC_MATCHSCRAMBLETARGET_ACK, match("01 07000000"_hex));
    expect({{"{of('Revenged', 7), of('Revenged', 6)}", "{true,false}"}});
    run(scramble, "RevengeFromScrambleRecord(7)");
    EXPECT_EQ(asked(), "");
}

TEST_F(Plunder, LoadsItsRecordsOnceAndThenTheirNames) {
    run(scramble, "LoadScrambleHistoryRecord() LoadScrambleHistoryRecord()");
    EXPECT_EQ(asked(), "CZ_LOADSCRAMBLERECORDS_REQ: ");
    say(ZC_SCRAMBLERECORDUPDATED_NTF, "02"_hex + record("07"_hex) + record("08"_hex));
    say(ZC_LOADSCRAMBLERECORDS_ACK);
    frames(3);
    const auto sent = requests();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].number, CS_QUERYPLAYERSOCIALDESC_REQ);
    EXPECT_EQ(sent[0].payload.substr(0, 5), "01 2a000000"_hex);
    frames(7, 1);
    EXPECT_EQ(heard(), "");
    frames(2, 1); // the names never come
    EXPECT_EQ(heard(), "EvLoadScrambleRecord() EvLoadScrambleRecord() ");

    say(ZC_SCRAMBLERECORDREMOVED_NTF, "02 07000000 08000000"_hex);
    run(scramble, "LoadScrambleHistoryRecord()");
    EXPECT_EQ(heard(), "");
    frames(2);
    EXPECT_EQ(heard() + asked(), "EvLoadScrambleRecord() ");
}

TEST_F(Plunder, AsksAgainForRecordsThatNeverCame) {
    for (int attempt = 0; attempt < 2; ++attempt) {
        run(scramble, "LoadScrambleHistoryRecord()");
        EXPECT_EQ(asked(), "CZ_LOADSCRAMBLERECORDS_REQ: ");
        frames(4, 1);
        EXPECT_EQ(heard(), "");
        frames(5, 1);
        EXPECT_EQ(heard(), "EvLoadScrambleRecord() ");
    }
}

TEST_F(Plunder, PassesEventsBetweenItsScripts) {
    run(scramble, "hear('EvScrambleChallengeCustomEventId', 4, function()"
                  " Note(show(GetScrambleChallengeCustomEventParams())) end)");
    command(uiSpace, "SendMessageToScrambleChallengeDelay(0, 4, {'b'}) SendMessageToScrambleChallenge(4, {'a'})");
    EXPECT_EQ(heard(), "EvScrambleChallengeCustomEventId(4) {a}EvScrambleChallengeCustomEventId(4) {b}");
}

}
