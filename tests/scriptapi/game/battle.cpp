#include "engine/pictures/frame_cache.h"
#include "framework/bytes/codec.h"
#include "framework/text/text.h"
#include "model/battle/competition_set.h"
#include "model/battle/parameters.h"
#include "scriptapi/game/battle_test.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/texts.h"

namespace {

class Battle : public BattleTest {
protected:
    Battle() {
        run(competition, R"lua(
            hooks = {} -- by the name of an event
            function tell(...) Note(show{...} .. " ") end
            local function hearAs(name, event, ...)
                listen(event, {...}, function()
                    Note(name .. " ")
                    if hooks[name] then hooks[name]() end
                end)
            end
            for name, event in pairs{start = "EvCompetitionStart", over = "EvCompetitionOver",
                                     turn = "EvCompetitionTurnBegin", action = "EvCompetitionActionBegin",
                                     done = "EvCompetitionActionEnd", move = "EvRoleCompetitionMove",
                                     attribute = "EvRoleCompetitionAttrAdd"} do
                hearAs(name, event)
            end
            for _, code in ipairs{0, 1, 2, 3, 4, 6, 7, 8, 9, 10, 11, 12, 13, 101} do
                hearAs("effect" .. code, "EvProcessCompetitionAction", code)
                for _, model in ipairs{-1, 1, 2, 3} do
                    for stage = 0, 2 do
                        hearAs(model .. ":" .. code .. ("abc"):sub(stage + 1, stage + 1),
                               "EvTemplateProcessCompetitionAction", model, code, stage)
                    end
                end
            end
            hearAs("bespoken", "EvInitiativeProcessCompetitionModel", 2))lua");
    }

    // What the hooks told.
    std::string told() {
        std::string text;
        for (const std::string& word : Wrap::stringTrimmedToken(heard(), " "))
            if (word[0] == '{')
                text += word;
        return text;
    }

    static const CompetitionPlayback& playback() { return Competition_Set::getInstance().getPlayback(); }

    // A model and its code are "1:10", with the letter of the stage.
    const std::string firstAction = "action 1:0a 1:0b 1:0c 1:10a 1:10b 1:10c 1:3a 1:3b 1:3c 2:101a 2:101b 2:101c "
                                    "3:101a 3:101b 3:101c 2:6a 2:6b 2:6c 3:11a 3:11b 3:11c 1:1a 1:1b 1:1c done ";
    const std::string whole = "start turn " + firstAction +
                              "turn move attribute attribute effect9 3:9a 3:9b 3:9c effect7 3:7a 3:7b 3:7c "
                              "3:10a 3:10b 3:10c effect3 effect12 done "
                              "turn effect13 effect4 effect8 done 3:1a 3:1b 3:1c done over ";
};

TEST_F(Battle, PlaysOnceItIsWholeAndAgain) {
    run(scramble, "hear('EvPrepareBattleEnd')");
    sayRecords(1, 17);
    run(scramble, "StartBattleReplay()");
    frames(2);
    EXPECT_EQ(heard(), "");
    expectAnswers(
        {{"CompetitionFieldType()", "3"}, {"GetCompetitionCurrentProgress()", "{innerIndex=0,protoIndex=0}"}});

    sayRecords(18, 18);
    EXPECT_EQ(heard(), "");
    frames();
    EXPECT_EQ(heard(), "EvPrepareBattleEnd() " + whole);
    frames();
    EXPECT_EQ(heard(), "");

    run(cards, "RePlay()");
    frames();
    EXPECT_EQ(heard(), whole);

    reconnect();
    run(cards, "RePlay()");
    frames();
    EXPECT_EQ(heard(), "");
    expectAnswers({{"CompetitionFieldType()", "65535"}, {"CompetitionAllHandle()", "{}"}});
}

TEST_F(Battle, EndsItsPreparationWhenThatOfTheChapterHas) {
    run(scramble, "hear('EvPrepareBattleEnd')");
    say(ZC_CHALLENGECHAPTER_ACK, "0000 00000000 00000000"_hex);
    sayRecords();
    frames(3, 0.5f);
    EXPECT_EQ(heard(), "");
    frames(2, 0.5f); // the time has landed on 0
    EXPECT_EQ(heard(), "EvPrepareBattleEnd() ");
}

TEST_F(Battle, TellsWhatEachEventIsAbout) {
    run(competition, R"lua(
        local function skill()
            tell(GetCurEventPromoter(), GetCurCompetitionEventSkillPromoter(), GetCompetitionCurSkillID(),
                 GetCurStatus(), GetOperatingStatus())
        end
        local function move()
            tell(GetCompetitionMovePos(0, 0), GetCompetitionMovePos(0, 1), GetCompetitionMovePos(7, 0),
                 GetCompetitionMovePos(1, 1))
        end
        local function attribute()
            tell(GetCompetitionAttrChangeType(), GetCompetitionAttrAddType(), GetCompetitionAttrAddDValue(),
                 GetCompetitionAttrOperateValue())
        end
        local function hit()
            tell(GetHitEventType(), GetHitResult(), GetHitQuality(), GetHitExpectValue(), GetHasHitQuality(256),
                 GetHasHitQuality(1), GetHasHitQuality(34), GetCompetitionSkillPhase(), GetCompetitionSkillHitPhase())
        end
        function hookAll(what, ...)
            hooks = {}
            for _, name in ipairs{...} do hooks[name] = ({skill = skill, move = move, attribute = attribute, hit = hit})[what] or what end
            RePlay()
        end)lua");
    sayRecords();
    const Answer cases[] = {
        // Promoter, skill promoter, skill, status, status of the effect.
        {"'skill', '1:0a', '1:3a', '2:101a', '3:101a'", "{1,1,10,-1,-1}{2,1,10,-1,-1}{2,2,11,-1,-1}{2,2,10,20,-1}"},
        {"'skill', '2:6a', '3:11a', '1:1a'", "{2,1,11,-1,20}{2,1,10,20,-1}{1,1,10,20,-1}"},
        {"'skill', 'effect9', '3:9a', '3:7a', '3:10a'", "{1,1,-1,-1,20}{1,1,-1,20,20}{2,1,-1,20,20}{2,1,-1,20,-1}"},
        {"'move', '3:11a', 'move'", "{-3,4,5,6}{1,2,7,8}"},
        {"'attribute', '1:3a', 'attribute'", "{HP,0,-60,60}{HP,0,30,30}{MP,1,-10,-10}"},
        {"'hit', '1:10a', '3:10a'", "{4,0,5,65,true,false,false,1,1}{4,1,0,9,false,false,false,0,2}"},
        {"function() tell(GetCompetitionTurn(), GetCompetitonSkillTarget()) end, 'start', 'action', 'over'",
         "{0,-1}{1,2}{3,2}"},
        {"function() tell(GetCompetitionCurrentProgress()) end, '2:6c', 'over'",
         "{{innerIndex=2,protoIndex=6}}{{innerIndex=0,protoIndex=18}}"},
    };
    for (const Answer& c : cases) {
        run(competition, "hookAll(" + c.expression + ")");
        frames();
        EXPECT_EQ(told(), c.value) << c.expression;
    }
}

TEST_F(Battle, KnowsItsUnits) {
    load<UnitAppearanceInfoReader>({{.appearanceId = 40, .detail = {60, 1}, .details = {{{{50, 2, 3}}, {61, 2}}}}});
    load<StringTableInfoReader>({{0, {"none"}}, {1, {"Page"}}, {2, {"Knight"}}});
    load<RoleModelInfoReader>({{.modelId = 61, .modelConfigName = "knight"}});
    write("modelConfig/knight.rmc", Kelm::encode(Config::RoleModelConfig{.id = 61,
                                                                         .armatureName = "a__50",
                                                                         .pngName = "k__150",
                                                                         .scale = 50,
                                                                         .height = 200,
                                                                         .wide = 40,
                                                                         .customParam = {{1, 11}, {2, 22}, {2, 23}}}));
    playAll();
    expectAnswers({
        {"CompetitionAllHandle()", "{1,2}"},
        {"{CompetitionIsSameHandle(2, 2), CompetitionIsSameHandle(2, 258), CompetitionIsSameHandle(3, 3)}",
         "{true,false,false}"},
        {"{getCompetitionMasterUnit(0), getCompetitionMasterUnit(1), getCompetitionMasterUnit(2)}", "{8,9,255}"},
        {"{GetCompetitionUnuitGroup(257), GetCompetitionUnuitGroup(2), GetCompetitionUnuitGroup(3)}", "{0,1,2}"},
        {"{GetCompetitionUnitIsSelf(1), GetCompetitionUnitIsSelf(2), GetCompetitionUnitIsSelf(3)}",
         "{true,false,false}"},
        {"{GetCompetitionUnitAppearanceId(2), GetCompetitionUnitAppearanceId(3)}", "{41,0}"},
        {"{GetCompetitionUnitTemplate(1), GetCompetitionUnitTemplate(2), GetCompetitionUnitTemplate(3)}", "{61,0,0}"},
        {"GetCompetitionRoleNickName(1) .. GetCompetitionRoleNickName(2) .. GetCompetitionRoleNickName(3)", "Knight"},
        {"GetCompetitionUnitVisibleSkillFaculties(1)", "{50}"},
        {"{GetCompetitionUnitVisibleSkillFacultyLevel(1, 50), GetCompetitionUnitVisibleSkillFacultyLevel(2, 50)}",
         "{2,-1}"},
        {"{GetCompetitionRoleAttribute(1, 'POS_X'), GetCompetitionRoleAttribute(2, 'POS_Y')}", "{7,6}"},
        {"{GetCompetitionRoleAttribute(1, 'PHYATK'), GetCompetitionRoleAttribute(1, 'hp')}", "{7,0}"},
        {"(function() local t = {} for i = 0, 7 do t[i + 1] = GetCompetitionRoleParam(1, i) end return t end)()",
         "{100,20,12,5,0,7,8,0}"},
        {"{GetHandleHeight(1), GetHandleWide(1), GetHandleHeight(2)}", "{150000,30000,0}"},
        {"{GetRoleModelParam(61, 2), GetRoleModelParam(61, 3), GetRoleModelParam(60, 1)}", "{22,0,0}"},
    });
}

TEST_F(Battle, IsWonByTheSideOfItsFirstResult) {
    for (const Answer& c : {Answer{"00 00", "true"}, {"00 01", "false"}, {"01", "false"}}) {
        say(PC_COMPETITIONBEGIN_NTF);
        EXPECT_EQ(value(competition, "GetSelfIsWin()"), "false");
        say(PC_COMPETITIONRESULT_NTF, fromHex(c.expression));
        say(PC_COMPETITIONRESULT_NTF, "00 00"_hex);
        EXPECT_EQ(value(competition, "GetSelfIsWin()"), c.value) << c.expression;
    }
}

TEST_F(Battle, WaitsForTheScriptsAtThePlayersSpeed) {
    run(competition, R"lua(
        SetCompetitionAccelerate(200)
        hooks.start = function() delayProcessNextCompetitionProto(600) delayProcessNextCompetitionProto(400) end
        hooks.action = function()
            SetCompetitionCustomTime(1, 1000)
            SetCompetitionCustomTime(1, 300)
            SetCompetitionCustomTime(2, 100)
            SetCompetitionCustomRecordPrimary("one", "x")
            SetCompetitionCustomRecordVec("two", {"y", "z"})
            SetCompetitionCustomRecordVec("none", {})
            delayProcessNextCompetitionProto(1000)
        end
        hooks.done = function() delayProcessNextCompetitionProto(1000) end)lua");
    playAll();
    frames(1, 0.25f);
    EXPECT_EQ(heard(), "start ");
    frames(1, 0.25f);
    EXPECT_EQ(heard(), "turn action ");
    const std::string timers =
        "{GetCompetitionCustomTime(1), GetCompetitionCustomTime(2), GetCompetitionCustomTime(3)}";
    EXPECT_EQ(value(competition, timers), "{1000,100,0}");
    frames(1, 0.125f);
    expectAnswers({
        {timers, "{750,0,0}"},
        {"GetCompetitionCustomRecordVec('one')", "{x}"},
        {"GetCompetitionCustomRecordPrimary('two')", "y"},
        {"GetCompetitionCustomRecordPrimary('none') .. GetCompetitionCustomRecordPrimary('One')", ""},
    });

    run(competition, "SetCompetitionCustomTime(1, 9000)");
    frames(1, 0.375f);
    EXPECT_EQ("action " + heard(), firstAction);
    expectAnswers({{timers, "{0,0,0}"}, {"GetCompetitionCustomRecordVec('two')", "{}"}});
}

TEST_F(Battle, RunsBespokenModelsInTheContextOfTheirRequest) {
    run(competition, R"lua(
        hooks.action = function()
            SetMessageParam("p", "q")
            bespokeProcessCompetitionModel(950, 101, {"late"})
            bespokeProcessCompetitionModel(0, 999, {"no model"})
            bespokeProcessCompetitionModel(0, 101, {"soon"})
            bespokeProcessCompetitionModel(2300, 101, {"never"})
        end
        hooks.bespoken = function()
            tell(GetCompetitionEventdata(), GetMessageParam("p"), GetCompetitionCurSkillID(), GetCurEventPromoter(),
                 GetCompetitionCurrentProgress().protoIndex)
        end
        hooks["3:1a"] = function() tell(GetCompetitionCurSkillID()) end)lua");
    sayRecords();
    run(scramble, "StartBattleReplay()");
    frames(1, 0.08f); // each step counts as much
    EXPECT_EQ(told(), "{{soon},q,10,1,5}{{late},q,10,1,10}{-1}");

    run(competition, "hooks.action = nil RePlay()");
    frames(1, 1);
    EXPECT_EQ(told(), "{-1}") << "a new playback drops the one that was left";
}

TEST_F(Battle, StagesWhatAStatusWithoutAModelDoesLikeAnythingElse) {
    const std::string byStatus20 = "03 02 14000000 01000000 00"_hex, byStatus21 = "03 02 15000000 01000000 00"_hex;
    sayRecords(1, 3);
    say(PC_COMPETITIONEFFECTS_NTF, "04"_hex + "02 09 0500 0600 00000000"_hex + byStatus21 + // pushed
                                       "02 0b"_hex + byStatus20 +                           // comes back
                                       "02 01 01 46000000 00000000"_hex + byStatus21 +      // 0 HP
                                       "02 0a"_hex + byStatus21);                           // dies
    sayRecords(18, 18);
    run(competition, "RePlay()");
    frames();
    EXPECT_EQ(heard(), "start turn effect11 3:13a 3:13b 3:13c effect3 effect12 done over ");
}

TEST_F(Battle, IsSkippedFromAnywhere) {
    const std::string state = "tell(GetCompetitionRoleParam(2, 0), GetCompetitionRoleParam(1, 5))";
    sayRecords();
    const Answer cases[] = {
        {"start", "start over {0,7} "},
        {"1:0a", "start turn action 1:0a 1:0b 1:0c over {0,7} "},
        {"move", "start turn " + firstAction + "turn move over {0,7} "},
    };
    for (const Answer& c : cases) {
        run(competition, "hooks = {over = function() SkipCombatPlayToResult() " + state + " end, ['" + c.expression +
                             "'] = function() delayProcessNextCompetitionProto(9000) SkipCombatPlayToResult() end}"
                             "RePlay()");
        frames(2);
        EXPECT_EQ(heard(), c.value);
    }

    run(competition, "hooks = {effect12 = function() delayProcessNextCompetitionProto(9000) end} RePlay()");
    frames();
    heard();
    EXPECT_FALSE(playback().getField().findUnit(2)->onField);
    run(uiSpace, "SkipCombatPlayToResult()");
    EXPECT_TRUE(playback().getField().findUnit(2)->onField);
    frames();
    EXPECT_EQ(heard(), "over ");

    const std::string end = "{GetCompetitionRoleParam(2, 0), GetCompetitionRoleParam(1, 5), CompetitionFieldType(), "
                            "GetCompetitionTurn()}";
    run(competition, "hooks = {} RePlay() SkipCombatPlayToResult()");
    frames();
    EXPECT_EQ(heard() + value(competition, end), "over {0,7,3,3}") << "before its first step";
    sayRecords(1, 17);
    run(competition, "RePlay() SkipCombatPlayToResult()");
    frames();
    EXPECT_EQ(heard(), "");
    sayRecords(18, 18);
    frames();
    EXPECT_EQ(heard() + value(competition, end), "over {0,7,3,3}") << "before its end was there";
}

TEST_F(Battle, StartsAnewFromWithinItsEvents) {
    sayRecords();
    const Answer cases[] = {
        {"start", "start "},
        {"1:3a", "start turn action 1:0a 1:0b 1:0c 1:10a 1:10b 1:10c 1:3a 1:3b 1:3c "},
        {"over", whole},
    };
    for (const Answer& c : cases) {
        run(competition, "hooks = {['" + c.expression + "'] = RePlay} RePlay()");
        frames(2); // once in each, or the frame would never end
        EXPECT_EQ(heard(), c.value + c.value);
        EXPECT_EQ(value(competition, "{GetCompetitionCurSkillID(), GetCompetitionTurn(), getCompetitionMasterUnit(0)}"),
                  "{-1,0,255}");
        run(competition, "hooks = {}");
        frames();
        EXPECT_EQ(heard(), whole) << c.expression;
    }
}

TEST_F(Battle, StopsWhenTheNextOneBegins) {
    run(competition, "hooks.effect13 = function() delayProcessNextCompetitionProto(1) end");
    playAll();
    heard();
    sayRecords(1, 2);
    sayRecords(18, 18);
    frames(2);
    EXPECT_EQ(heard(), "");
    run(cards, "RePlay()");
    frames();
    EXPECT_EQ(heard(), "start over ");
}

TEST_F(Battle, GetsThroughRecordsInAnyOrder) {
    sayRecords(5, 7); // no begin, no units, no action
    say(PC_COMPETITIONEFFECTS_NTF, "00"_hex);
    say(PC_COMPETITIONEFFECTS_NTF, "02 01 0a 00 00 00"_hex); // cut
    say(PC_COMPETITIONACTIONBEGIN_NTF, "01 0000 0000 07"_hex);
    say(PC_COMPETITIONACTIONBEGIN_NTF, "01 0000 0000 02 0b000000 01000000 01 0100 0200"_hex); // aims at a place
    sayRecords(18, 18);
    sayRecords(2, 3);
    run(competition, "hooks.action = function() tell(GetCompetitonSkillTarget()) end RePlay()");
    frames();
    EXPECT_EQ(heard(),
              "effect10 attribute effect6 3:6a 3:6b 3:6c 3:11a 3:11b 3:11c done 3:1a 3:1b 3:1c action {-1} over ");
    EXPECT_NE(logged().find("P_PC_CompetitionAffair_Ntf skill error"), std::string::npos);
}

TEST_F(Battle, SaturatesChangesOfAttributes) {
    sayRecords(1, 2);
    say(PC_COMPETITIONEFFECTS_NTF, "03 01 01 01 00000080 00000080 00 00 00  01 00 09 01000000 01000000 00 00 00"
                                   "01 00 05 01000000 02000000 00 00 00"_hex);
    sayRecords(18, 18);
    run(competition, R"(hooks.attribute = function()
        tell(GetCompetitionAttrAddType(), GetCompetitionAttrAddDValue(), GetCompetitionAttrOperateValue()) end RePlay())");
    frames();
    EXPECT_EQ(told(), "{0,-2147483648,2147483647}{0,-2147483648,2147483647}{-1,2,1}") << "9 is no attribute";
}

TEST_F(Battle, TracesItsRecords) {
    playAll();
    say(PC_COMPETITION_ACK, "0700"_hex);
    const std::string log = logged();
    for (const char* line :
         {"0,P_PC_CompetitionBegin_Ntf", "2,P_PC_CompetitionSituation_Ntf", "3,P_PC_CompetitionTimeScale_Ntf",
          "4,P_PC_CompetitionActionBegin_Ntf", "5,P_PC_CompetitionAffair_Ntf", "callingObject=1,skill id=10",
          "6,P_PC_CompetitionEffects_Ntf", "7,P_PC_CompetitionAffairEnd_Ntf", "8,P_PC_CompetitionActionEnd_Ntf",
          "objectHandle=2    hitresult  objectHandle=2   attrib decrease  objectHandle=2 type= 4  objectHandle=2   "
          "move  ",
          "objectHandle=2  attrib increase  1  70  30 objectHandle=1", "objectHandle=2    die  ",
          "17,P_PC_CompetitionResult_Ntf", "18,competitionEnd_Ntf", "P_PC_Competition_Ack code=7", "process step = 18",
          "P_PC_CompetitionActionBegin_Ntf CA_ATTACK not process ", "P_PC_CompetitionAffair_Ntf CA_ATTACK not process"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
}

TEST_F(Battle, GivesModelsTheirParameters) {
    const auto plain = [](const char* text) {
        return std::vector<Config::CompetitionBinaryContent>{{0, Kelm::TinyBinary(text)}};
    };
    skills[2].modelParams = {{6, {{10, plain("high")}, {5, plain("low")}}}};
    skills[1].modelParams = {{5, {{0, plain("own")}}}};
    statuses[0].modelParams = {{5, {}}, {5, plain("abc")}};
    statuses[1].modelParams = {{5, plain("four")}};
    load<SkillInfoReader>(skills);
    load<StatusInfoReader>(statuses);
    load<SkillServerInfoReader>({{10, skills[2].modelParams}});
    load<SkillGrowthTemplateInfoReader>({{50, 2, {{{{10, 1}}}}}});
    load<StringTableInfoReader>({{2, {"Slash"}}});
    run(competition, R"lua(
        for _, name in ipairs{"start", "1:0a", "2:6a", "3:11a"} do
            hooks[name] = function()
                tell(GetCompetitionModelParam(5), GetCompetitionModelIsHasParam(5), GetCompetitionModelParam(8),
                     GetCompetitionModelIsHasParam(8), GetCompetitionCurSkillName())
            end
        end)lua");
    playAll();
    EXPECT_EQ(told(), "{,false,,false,}{high,true,,false,Slash}{own,true,,false,}{abc,true,,false,Slash}");
    expectAnswers({
        {"{GetStatusModelParam(20, 5), GetStatusModelIsHasParam(20, 5), GetStatusModelIsHasParam(22, 5)}",
         "{abc,true,false}"},
        {"{GetSkillHasCompetitionTag(10, 7), GetSkillHasCompetitionTag(10, 6)}", "{true,false}"},
        {"{GetCompetitionSkillMatchFacultyID(10), GetCompetitionSkillMatchFacultyID(11)}", "{{50},{}}"},
    });
    EXPECT_EQ(getCompetitionSkillServerParam(10, 6, 3).bytes(), "low");
    EXPECT_EQ(getCompetitionSkillServerParam(10, 5, 3).bytes() + getCompetitionSkillServerParam(-1, 6, 3).bytes(), "");

    const std::string log = logged();
    for (const char* line : {"not skill and status  ,Param Id = 5", "skill id = 10,  has not Param Id = 8",
                             "Status id = 20,  has not Param Id = 8", "skill id = 10,  has not server Param Id = 5",
                             "not has skill and status, has not Param Id = 6"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
}

TEST_F(Battle, RunsEachModelWithTheParametersOfItsSkillOrStatus) {
    const auto plain = [](const char* text) {
        return std::vector<Config::CompetitionBinaryContent>{{0, Kelm::TinyBinary(text)}};
    };
    skills[0].modelParams = {{6, {{0, plain("by10")}}}};
    skills[1].modelParams = {{9, {{0, plain("by11")}}}};
    statuses[0].modelParams = {{5, plain("by20")}};
    statuses.push_back({.statusId = 22, .modelParams = {{5, plain("by22")}}, .modelImplementIds = {102}});
    load<SkillInfoReader>(skills);
    load<StatusInfoReader>(statuses);
    load<CompetitionModelImplementInfoReader>({{100, 1, {{5, 6}}}, {101, 2, {{5, 9}}}, {102, 3}});
    run(competition, R"lua(
        local function param() tell(GetCompetitionModelParam(5)) end
        local function paramNowAndLater() param() bespokeProcessCompetitionModel(0, 101, {}) end
        function hookModels(act, ...)
            for _, name in ipairs{...} do hooks[name] = act end
        end
        hookModels(param, "1:10a", "2:101a", "3:101a", "3:7a", "bespoken")
        hookModels(paramNowAndLater, "2:6a", "3:11a", "3:9a")
        function again() hooks = {} hookModels(param, "1:10a", "3:6a") RePlay() end)lua");
    sayRecords();
    run(scramble, "StartBattleReplay()");
    frames(1, 0.1f);
    EXPECT_EQ(told(), "{by10}{by11}{by20}{by11}{by11}{by20}{by20}{by20}{by20}{by20}");

    // Two hits whose causes have no models, three statuses after the affair, of which the last comes from a status
    // without any and is staged by nobody, and a hit by a skill without any.
    const std::string hit = "02 08 09 04 00 05 41000000"_hex, byNothing = "00 00 00"_hex,
                      byQuietStatus = "03 01 15000000 01000000 00"_hex;
    sayRecords(1, 5);
    say(PC_COMPETITIONEFFECTS_NTF, "02"_hex + hit + "02 01 0c000000 01000000 00"_hex + hit + byQuietStatus);
    sayRecords(7, 7);
    say(PC_COMPETITIONEFFECTS_NTF, "03"_hex + "02 04 14000000 01000000 00 02000000"_hex + byNothing +
                                       "02 04 16000000 01000000 00 02000000"_hex + byNothing +
                                       "02 04 14000000 01000000 00 02000000"_hex + byQuietStatus);
    sayRecords(8, 8);
    say(PC_COMPETITIONACTIONBEGIN_NTF, "01 0100 0200 02 0c000000 06000000 02 02"_hex);
    say(PC_COMPETITIONEFFECTS_NTF, "01"_hex + hit + byNothing);
    sayRecords(18, 18);
    run(competition, "again()");
    frames();
    EXPECT_EQ(heard(), "start turn action 1:0a 1:0b 1:0c 1:10a {by10} 1:10b 1:10c 1:10a {by20} 1:10b 1:10c "
                       "1:1a 1:1b 1:1c effect6 3:6a {by20} 3:6b 3:6c effect6 3:6a {by22} 3:6b 3:6c done "
                       "action effect10 over ");
}

TEST_F(Battle, LoadsTheFramesOfItsSkillsAndTheirParents) {
    skills[2].listFrameNames = {"spark"};
    load<SkillInfoReader>(skills);
    load<UIListFrameInfoReader>({{.name = "spark", .sheet = "sparks"}});
    writeSheet("sparks");
    EXPECT_FALSE(engine::FrameCache::get().find("red"));
    playAll();
    EXPECT_TRUE(engine::FrameCache::get().find("red"));
}

TEST_F(Battle, LetsEffectsQueueCommandsAtItsSpeed) {
    run(effects, R"lua(
        hear("EvCompetitionEffectPlaying", 4, function()
            Note(show(GetCompetitionEffectPlayData()) .. GetMessageParam("p") .. " ")
            CloneAllMessageParam()
            SendMessageForCompetitionEffectDelay(1000, 5, {"b"})
        end)
        hear("EvCompetitionEffectCustomMessage", 5, function()
            Note(show(GetCompetitionEffectCustomEventData()) .. GetMessageParam("p") .. " ")
            SendMessageForCompetitionEffectDelay(0, 6, {})
        end)
        hear("EvCompetitionEffectCustomMessage", 6))lua");
    run(competition, "SetCompetitionAccelerate(200)"
                     "hooks = {start = function() SetMessageParam('p', 'q') playCompetitionEffect(4, {'a'}) end,"
                     "         over = function() SetMessageParam('p', 'r') SendMessageToCompetitionEffect(5, {}) end}");
    sayRecords(1, 2);
    sayRecords(18, 18);
    run(cards, "RePlay()");
    frames(5, 0.1f);
    EXPECT_EQ(heard(), "start EvCompetitionEffectPlaying(4) {a}q over EvCompetitionEffectCustomMessage(5) {}r "
                       "EvCompetitionEffectCustomMessage(6) ");
    frames(5, 0.1f);
    EXPECT_EQ(heard(), "EvCompetitionEffectCustomMessage(5) {b}q EvCompetitionEffectCustomMessage(6) ");
}

TEST_F(Battle, IsOrderedForATest) {
    load<UnitTemplateInfoReader>({{30, 40}});
    load<SkillGrowthTemplateInfoReader>({{50, 0, {{}, {{{10, 2}, {11, 1}}}, {{{10, 2}}}}}});
    run(uiSpace, R"(competitionTestAddUnit(1, -2, 30, 5) competitionTestAddUnit(30, 0, 31, 0)
                    competitionTestAddMasterSkill(7, 10, 2) competitionTestAddMasterSkill(263, 10, 3)
                    CompetitionBeginTest())");
    const auto sent = requests();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].number, CP_TESTCOMPETITION_REQ);
    EXPECT_EQ(sent[0].payload, "0000  01 0105 0100 feff 00 00 1e000000"
                               "01 0105 0100 feff 00 00 31323300 28000000 00  03 0310270000 0410270000 0510270000"
                               "01 07 01 0a000000 03000000 01 32000000 02000000 00"_hex);

    run(uiSpace,
        "for i = 1, 256 do competitionTestAddUnit(0, 0, 30, 0) end CompetitionBeginTest() CompetitionBeginTest()");
    EXPECT_EQ(asked(), "CP_TESTCOMPETITION_REQ:0000000000 ") << "what can't be written is dropped";
}

}
