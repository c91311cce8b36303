/*
 * Drives Produce_Set from both ends: scripts and direct calls ask for production, hand-written
 * server messages answer, and the tests compare the request bytes, the events in the order heard
 * and the values that scripts then read. The expected numbers follow from the tables of
 * ProductionTest. setLine, setCraft, setFund and setCooldown bring the shared singletons into the
 * state a case needs. The expectations rely on heard, asked and started giving only what came
 * since the last reading, so their order matters.
 */
#include "model/economy/produce_set.h"

#include "model/economy/production_test.h"
#include "model/economy/property_set.h"
#include "model/guide/hint_set.h"
#include "model/messages.h"
#include "model/session/login_set.h"
#include "tables/reading/reader_manager.h"
#include "tables/system.h"

namespace {

using namespace Config;

class Production : public ProductionTest {
protected:
    // The rules of the starts that were requested.
    std::string started() {
        // Only the first payload byte is read, the low byte of the little-endian rule id, so ids
        // have to stay below 128 to come out the same whether char is signed or not.
        std::string ids;
        for (const practice::Request& request : requests())
            if (request.number == CZ_CREATEPRODUCEPROCESS_REQ)
                ids += std::to_string(request.payload.at(0)) + " ";
        return ids;
    }

    Produce_Set& production = Produce_Set::getInstance();
};

TEST_F(Production, IsStartedSpedUpAndCollected) {
    run(city, R"lua(
        local function pair() Note(GetCurrentProduceRule() .. show(GetCurrentProduceLines()) .. " ") end
        hear('EvProduceLineLaunchResult', 3, true, pair)
        hear('EvProduceLineLaunchResult', 0, true)
        hear('EvProduceLineStatusChanged', pair)
        hear('EvProduceLineCompleted', pair)
        hear('EvRolePropertryUpdate', 31))lua");
    expectValues({{"GetCurrentProduceRule()", "-1"}, {"GetCurrentProduceLines()", "{}"}});
    // Rule 10 costs 50 of fund 1 and none was set, yet the request goes out: the cost isn't
    // checked before sending.
    expectRequests({{"CreateProduceLine(10)",
                     "CZ_CREATEPRODUCEPROCESS_REQ:0A000000 01000000 00 01000000 01000000 01000000 00 00"}});
    say(ZC_CREATEPRODUCEPROCESS_ACK, "0A000000 01000000 0000"_hex);
    EXPECT_NE(logged().find("P_ZC_CreateProduceProcess_Ack[10],code=0"), std::string::npos);
    EXPECT_TRUE(asked().starts_with("CA_UPDATECLIENTCUSTOMDATA_REQ:")) << "the tutorial saves its progress";
    // Rule 10 takes 100 seconds; with the 2 and the 20 (14000000) of this message the line lasts 2
    // * 100 - 20 = 180. It began 10 seconds ago and the frame adds 5, which leaves 165.
    say(ZC_PRODUCELINEUPDATED_NTF, "01 0A000000 01000000 01 07000000 02 05000000"_hex + bytes(startTime - 10) +
                                       "14000000 02000000 03000000 00000000 01"_hex);
    frames(1, 5);
    EXPECT_EQ(heard(), "EvProduceLineLaunchResult(3,true) 10{1} EvProduceLineStatusChanged() 10{1} "
                       "EvRolePropertryUpdate(31) ");
    expectValues({{"GetProduceRuleLeftTime(10)", "165"},
                  {"GetBuildingLeftLvUpTime(5)", "165"},
                  {"GetBuildingLeftLvUpTime(6)", "0"},
                  {"GetProduceRuleExecuteMultiplyCount(10, 1)", "3"},
                  {"GetProduceRuleIsHoldingOnLine(10, 1)", "true"}});
    EXPECT_EQ(production.getCraftIsLvUping(5)->totalSeconds, 180);
    // The formula of acceleration rule 1 gets the number 2: 165 * 2 / 60 = 5.5, rounded up to 6.
    expectRequests(
        {{"AccelerateBuildingLvup(5)", "CZ_ACCELERATEPRODUCEPROCESS_REQ:0A000000 01000000 06000000 01000000"}});

    say(ZC_PRODUCELINECOMPLETE_NTF, "0A000000 01000000"_hex);
    say(ZC_PRODUCELINEREMOVED_NTF, "02 0A000000 01000000 14000000 04000000"_hex);
    EXPECT_EQ(heard(), "EvProduceLineCompleted() 10{1} EvProduceLineStatusChanged() 10{1} "
                       "EvProduceLineStatusChanged() 20{1,2} ");
    EXPECT_FALSE(production.hasProduceLine(10));
    say(ZC_PRODUCELINEREMOVED_NTF, "01 0A000000 01000000"_hex);
    EXPECT_EQ(heard(), "EvProduceLineStatusChanged() 10{1} ") << "a mere removal";
}

TEST_F(Production, IsRefusedForEachReason) {
    load<ClientHintInfoReader>({{1, "Error_003", 2, {1}}});
    run(hints, "hear('EvErrorHint', 1)");
    run(city, "hear('EvProduceLineLaunchResult', 3, false, function() Note(GetLastErrorString()) end) "
              "hear('EvProduceLineNotEnough')");
    // heard is compared as a whole, so an event too many fails as well.
    const auto refused = [&](int rule, int occupyType, u16 code, const std::string& before = "") {
        SCOPED_TRACE(std::to_string(rule) + " on " + std::to_string(occupyType));
        EXPECT_FALSE(production.createProduceProcess_Req(rule, occupyType));
        EXPECT_EQ(heard(), before + "EvProduceLineLaunchResult(3,false) " + Login_Set::getErrorString(code));
        EXPECT_EQ(started(), "");
    };

    refused(11, 1, Proto::ERROR_DEMAND, "EvErrorHint(1) ");
    EXPECT_EQ(Hint_Set::getInstance().getHintText(), "Mill needs level 1");
    refused(20, 3, Proto::ERROR_DEMAND); // its craft has no name
    refused(10, 9, Proto::ERROR_CONFIG);
    refused(10, 5, Proto::ERROR_CONFIG);
    // Occupy type 4 needs no craft, so the demand passes and cooldown 4 is what refuses.
    setCooldown(4, 1);
    refused(20, 4, Proto::ERROR_COOLDOWN);
    setCooldown(4, 0);
    setLine(12, 1, 30);
    refused(12, 1, Proto::ERROR_DUPLICATE);
    refused(12, -1, Proto::ERROR_CONFIG);
    refused(20, 4, Proto::ERROR_FULL); // by a line of another occupy type
    expectValues({{"GetCurProduceLineNotEnoughProduceLine()", "20"},
                  {"GetCurProduceLineNotEnoughWantFinishProduceLine()", "-1"}});

    // Craft 5 meets the demand of rule 11, so the check gets as far as the lines. The running rule
    // with the least time left is offered for finishing: at 30 seconds each, rule 12, which was
    // set first, gives craft 6; with 71 seconds gone rule 10 has 29 left and gives craft 5.
    setCraft(5, 1);
    setLine(10, 1, 70); // has 30 seconds left too
    refused(11, 1, Proto::ERROR_FULL, "EvProduceLineNotEnough() ");
    EXPECT_EQ(production.getCurProduceLineNotEnoughWantFinishCraft(), 6);
    setLine(10, 1, 71);
    refused(11, 1, Proto::ERROR_FULL, "EvProduceLineNotEnough() ");
    EXPECT_EQ(production.getCurProduceLineNotEnoughWantFinishCraft(), 5);

    say(ZC_CREATEPRODUCEPROCESS_ACK, "0B000000 01000000 3300"_hex);
    EXPECT_EQ(heard(), "EvProduceLineLaunchResult(3,false) " + Login_Set::getErrorString(Proto::ERROR_CONSUME));
}

TEST_F(Production, StartsWithInputsOnTheLineOrCraftThatIsNamed) {
    setCraft(5, 1);
    setCraft(6, 1);
    // Without a named type rule 20 goes to 2, the first it lists. An input with a count of 0 is
    // dropped, so three are sent as two. Fund and type ids are cut to 16 bits: 70000 - 65536 =
    // 4464 is 7011 on the wire, and 65539 becomes 3. Nothing is sent for type 1, which rule 20
    // doesn't list, or for craft 7, which none of its types needs.
    expectRequests({
        {"CreateProduceWithMultiply(20, 3)",
         "CZ_CREATEPRODUCEPROCESS_REQ:14000000 02000000 00 03000000 03000000 01000000 00 00"},
        {"CreateProduceByOccupyInputs(20, {BindInputByCountValue(7, 0), BindInputByCountValue(8, 2), "
         "BindInputByFundConsume(9, 70000, 5)}, 1)",
         "CZ_CREATEPRODUCEPROCESS_REQ:14000000 02000000 02 08000000 02 02000000 09000000 03 7011 05000000 01000000 "
         "01000000 01000000 00 00"},
        {"CreateProduceOnLine(20, 65539)",
         "CZ_CREATEPRODUCEPROCESS_REQ:14000000 03000000 00 01000000 01000000 01000000 00 00"},
        {"CreateProduceOnLineWithMultiply(20, 2, 4)",
         "CZ_CREATEPRODUCEPROCESS_REQ:14000000 02000000 00 04000000 04000000 01000000 00 00"},
        {"CreateProduceOnLineByOccupyInputs(20, 1, {}, 1)", ""},
        {"CreateProduceLineFromCraft(20, 6)",
         "CZ_CREATEPRODUCEPROCESS_REQ:14000000 03000000 00 01000000 01000000 01000000 00 00"},
        {"CreateProduceLineFromCraft(20, 7)", ""},
        {"CreateProduceLine(99)", ""},
    });
    production.createProduceProcess_Req(20, 2, {}, 3, 4, 5, true);
    EXPECT_EQ(asked(), "CZ_CREATEPRODUCEPROCESS_REQ:1400000002000000000300000004000000050000000100 ");
    EXPECT_TRUE(production.createProduceProcess_Req(20, 2, {{1, {7}}}));
    EXPECT_EQ(requests().at(0).payload.at(8), 0) << "an input of no known type";
    // The number of inputs is one byte, so 256 of them make the request fail as a whole.
    EXPECT_FALSE(production.createProduceProcess_Req(20, 2, {256, {1, {0, Proto::CraftUnionOccupy{}}}}));
}

TEST_F(Production, RequestsReachTheLinesThatAreMeant) {
    setLine(20, 2);
    setLine(20, 3, 15);
    setLine(10, 1, 40);
    // A call that names only the rule sends one request for each of its lines; a type or craft
    // picks one. Type 2 lists acceleration rule 7 first: 30 * 3 / 60 = 1.5 gives 2 executions.
    // Type 3 lists 1 first and has 15 seconds left: 15 * 2 / 60 = 0.5 gives 1. Rule 10 has 100 -
    // 40 = 60 seconds left and needs 2.
    expectRequests({
        {"RemoveProduceRule(20)",
         "CZ_CANCELPRODUCEPROCESS_REQ:14000000 02000000 CZ_CANCELPRODUCEPROCESS_REQ:14000000 03000000"},
        {"RemoveProduceOnLine(20, 3)", "CZ_CANCELPRODUCEPROCESS_REQ:14000000 03000000"},
        {"RemoveProduceOnLine(20, 1)", ""},
        {"RemoveProduceRuleByCraft(20, 6)", "CZ_CANCELPRODUCEPROCESS_REQ:14000000 03000000"},
        {"RemoveProduceRuleByCraft(20, 7)", ""},
        {"CancelBuildingLvup(5)", "CZ_CANCELPRODUCEPROCESS_REQ:0A000000 01000000"},
        {"CancelBuildingLvup(6)", ""},
        {"HoldProduceOnLine(20, 2, true)", "CZ_HOLDPRODUCEPROCESS_REQ:14000000 02000000 01"},
        {"HoldProduceOnLine(20, 3, false)", "CZ_HOLDPRODUCEPROCESS_REQ:14000000 03000000 00"},
        {"AccelerateProduceRule(20)", "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 02000000 02000000 07000000 "
                                      "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 03000000 01000000 01000000"},
        {"AccelerateProduceByRule(20, 7)", "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 02000000 02000000 07000000"},
        {"AccelerateProduceByRule(20, 9)", ""}, // listed, but unknown
        {"AccelerateProduceOnLine(20, 3)", "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 03000000 01000000 01000000"},
        {"AccelerateProduceByRuleOnLine(20, 2, 1)",
         "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 02000000 01000000 01000000"},
        {"AccelerateCraftProduceLine(20, 5)", "CZ_ACCELERATEPRODUCEPROCESS_REQ:14000000 02000000 02000000 07000000"},
        {"AccelerateCraftProduceLine(20, 7)", ""},
        {"AccelerateProduceRule(11)", ""},
        {"AccelerateProduceRule(10)",
         "CZ_ACCELERATEPRODUCEPROCESS_REQ:0A000000 01000000 02000000 01000000"}, // for the minute that is left
    });
    int amount = 0;
    EXPECT_EQ(computeAccelerateNeedCostCount(1, 90, &amount), 3);
    EXPECT_EQ(amount, 90);
    // Lua's error raises when it is called, so the formula fails and nothing is sent.
    run(formulas, "__time_accelerate_execute = error");
    expectRequests({{"AccelerateProduceRule(20)", ""}});
    expectValues({{"GetTimeAccelerateRuleValue(60)", "100000"}});

    logged();
    for (const int number : {ZC_CANCELPRODUCEPROCESS_ACK, ZC_HOLDPRODUCEPROCESS_ACK, ZC_ACCELERATEPRODUCEPROCESS_ACK})
        say(number, "0300"_hex);
    const std::string log = logged();
    for (const std::string name : {"Cancel", "Hold", "Accelerate"})
        EXPECT_NE(log.find("P_ZC_" + name + "ProduceProcess_Ack,code=3"), std::string::npos) << log;
}

TEST_F(Production, AnswersWhatRunsWhere) {
    // The third number is the seconds already gone. Lists come back in the order the lines were
    // set here.
    setLine(20, 3, 5);
    setLine(11, 1);
    setLine(20, 4, 10);
    setLine(99, 2);
    setLine(20, 2, 20);
    // Without a type a rule answers for its first line, 30 - 5 = 25; type 2 has 30 - 20 = 10.
    // Craft -1 stands for any craft: rule 20 yields fund 1, which is of type 3, so its three lines
    // are listed.
    expectValues({
        {"GetProduceRuleOccupyingLine(2)", "{20,99,20}"},
        {"GetProduceLineBeingOccupyByRule(20)", "{3,2}"},
        {"GetProduceLineUsingCount(1)", "2"},
        {"GetProduceLineUsingCount(2)", "2"},
        {"GetProduceRuleLeftTime(20)", "25"},
        {"GetProduceRuleLeftTime(10)", "0"},
        {"GetProduceLeftTimeOnLine(20, 2)", "10"},
        {"GetProduceLeftTimeOnLine(20, 1)", "0"},
        {"GetProduceRuleLeftTimeByCraft(20, 5)", "10"},
        {"GetProduceRuleLeftTimeByCraft(20, 7)", "0"},
        {"GetProduceRuleTotalTimeByCraft(20, 6)", "30"},
        {"GetProduceRuleIsHoldingOnLine(20, 2)", "false"},
        {"GetUpdateProduceRule(5)", "{20}"},
        {"GetUpdateProduceRule(7)", "{}"},
        {"GetUpdateProduceRuleFromFundType(6, 3)", "{20}"},
        {"GetUpdateProduceRuleFromFundType(-1, 3)", "{20,20,20}"},
        {"GetUpdateProduceRuleFromFundType(-1, 4)", "{}"},
    });
    EXPECT_EQ(production.getCurProduceLineNum(1), 4);

    // With numbers at the 32-bit limits the time left has to stop at 2147483647 instead of
    // wrapping.
    rules[0].produceTime = u32(-1);
    loadRules();
    say(ZC_PRODUCELINEUPDATED_NTF, "01 0A000000 01000000 00 FFFFFF7F 00000080 FFFFFF7F 00000000 00000000 00"_hex);
    EXPECT_EQ(production.getProduceRuleLeftTime(10, -1), 2147483647);
}

TEST_F(Production, TellsWhyARuleCantStart) {
    using Reason = DemandNotSatisfactionReason;
    struct Case {
        DemandGenerateItem demand;
        bool ignoreUpper;
        std::optional<std::array<int, 5>> reason;
    };
    // Property 32 is 2 by default and misses 3. Craft 5 is at level 2, over the upper limit of 1,
    // which fails unless that limit is ignored. The fund demand passes though no fund is set.
    const Case cases[] = {
        {{0, item::DemandProperty{32, 3, 9}}, true, {{0, 32, 0, 3, 1}}},
        {craftDemand(5, 0, 1), false, {{1, 5, 0, 1, 0}}},
        {craftDemand(5, 0, 1), true, {}},
        {{2, item::DemandCapsule{70, 4, 1}}, false, {{2, 70, 4, 0, 2}}},
        {{3, item::DemandQuest{{20, 1}, 0, u32(-1)}}, false, {{3, 20, 1, 0, 1}}},
        {{5, item::DemandFund{1, 999, 999}}, false, {}},
    };
    setCraft(5, 2);
    say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF, "01 14000000 01000000 FFFFFFFF"_hex);
    const auto fields = [](const Reason& r) { return std::array<int, 5>{r.kind, r.id, r.second, r.needed, r.flag}; };
    Reason reason;
    // Rule 11 demands group 1, so each case puts its one demand there. reason is shared and
    // compared only when a demand fails.
    for (const Case& c : cases) {
        load<DemandGroupInfoReader>({{1, "", {c.demand}}});
        const bool met = getProduceDemandIsSatisfaction(11, c.ignoreUpper, &reason);
        EXPECT_EQ(met ? std::nullopt : std::optional(fields(reason)), c.reason) << &c - cases;
    }
    EXPECT_FALSE(getProduceConsumeIsSatisfaction(11, &reason));
    EXPECT_EQ(fields(reason), (std::array{0, 1, 0, 80, 1}));
    // An unknown rule counts as satisfied.
    EXPECT_TRUE(getProduceConsumeIsSatisfaction(99) && getProduceDemandIsSatisfaction(99, false));
}

TEST_F(Production, RulesWaitForTheirFunds) {
    // A pushed rule is tried when a fund message comes and its cost is covered, and a try takes it
    // from the queue even if it is refused. At 50 rule 10 starts and 20 is refused; 11 needs 80
    // and stays; 12 was pushed too late for this message and waits for the next.
    run(city, "pushAutoCreateProduceLine(11) pushAutoCreateProduceLine(10) pushAutoCreateProduceLine(20) "
              "hear('EvProduceLineLaunchResult', 4, false, function() pushAutoCreateProduceLine(12) end)");
    EXPECT_EQ(started(), "");
    setFund(1, 50);
    EXPECT_EQ(started(), "10 ") << "20 is refused, and its trigger adds 12";
    // Without craft 5 the try at 80 would refuse rule 11 and lose it.
    setCraft(5, 1);
    setFund(1, 80);
    EXPECT_EQ(started(), "11 12 ");
    setFund(1, 81);
    EXPECT_EQ(started(), "");
}

TEST_F(Production, RulesWaitForALineAndStartOneAtATime) {
    // Rule 11 holds the one line of type 1. Each removal lets one rule start: 99 is unknown and
    // passed over, then 12, then 10.
    setLine(11, 1);
    run(city, "for _, rule in ipairs{99, 12, 10} do pushAutoCreateProduceLineUpdate(rule) end");
    EXPECT_EQ(started(), "");
    say(ZC_PRODUCELINEREMOVED_NTF, "01 0B000000 01000000"_hex);
    EXPECT_EQ(started(), "12 ");
    setLine(12, 1);
    EXPECT_EQ(started(), "");
    say(ZC_PRODUCELINEREMOVED_NTF, "01 0C000000 01000000"_hex);
    EXPECT_EQ(started(), "10 ");
}

TEST_F(Production, AutomaticRulesTakeTurns) {
    load<GlobalConfigInfoReader>({{.configId = 1, .custom = {.automaticProduceOccupyType = 6}}});
    load<ProduceOccupyTypeInfoReader>({{6}});
    rules = {{.produceRuleId = 1, .occupyTypes = {6}, .consumeGroups = {1}},
             {.produceRuleId = 2, .occupyTypes = {6}, .cooldownGroups = {4}}, // asks for nothing
             {.produceRuleId = 3, .occupyTypes = {6}, .cooldownGroups = {4}, .cooldownLength = 1},
             {.produceRuleId = 4, .occupyTypes = {6}, .demandGroups = {1}}, // isn't met
             {.produceRuleId = 5, .occupyTypes = {6}, .consumeGroups = {1}}};
    loadRules();
    frames();
    EXPECT_EQ(started(), "") << "still loading";
    // Rules are tried only once the cooldowns are loaded. 2 asks for nothing and 4 lacks craft 5,
    // so 1 and 3 start.
    say(ZC_LOADCOOLDOWNSTATUS_ACK);
    frames(2);
    EXPECT_EQ(started(), "1 3 ");
    // After a round nothing starts for 15 seconds. The turn then goes on behind 3: 4 is still
    // unmet, 5 starts, and the list wraps round to 1.
    frames(14, 1);
    EXPECT_EQ(started(), "");
    frames(1, 1);
    EXPECT_EQ(started(), "5 1 ");
    setLine(3, 6);
    setLine(1, 6);
    setFund(1, 1);
    frames();
    EXPECT_EQ(started(), "5 ");
    say(SC_ENTERINGCAMPAIGN_NTF, "01 03000000 00000000 FFFFFF7F"_hex);
    frames();
    EXPECT_EQ(started(), "5 ") << "a campaign has begun";
}

TEST_F(Production, AFrameInWhichNothingChangesAllocatesNothing) {
    load<GlobalConfigInfoReader>({{.configId = 1, .custom = {.automaticProduceOccupyType = 2}}});
    setCraft(5, 1);
    setFund(1, 1);
    setLine(20, 2);
    say(ZC_LOADCOOLDOWNSTATUS_ACK);
    // A first frame does the work that is done once, before allocations are counted. The 40
    // seconds then span the 15-second pause of the automatic rules twice.
    frames();

    expectNoAllocations([&] {
        for (int second = 0; second < 40; ++second) {
            production.update(1);
            Property_Set::getInstance().update(1);
        }
    });
}

TEST_F(Production, KnowsItsRulesAfterTheTablesWereReloaded) {
    // On disk award table 5 now leads through pool 5 and group 5 to craft 8. loadRules calls
    // initData itself; here a full reload and the reload of one table have to prepare the rules on
    // their own.
    write("config/ProduceRuleInfo.dat", Kelm::writeTable(rules));
    write("config/AwardTableInfo.dat", Kelm::writeTable<AwardTableInfo>({{5, "", {{0, 5}}}}));
    write("config/AwardPoolInfo.dat", Kelm::writeTable<AwardPoolInfo>({{5, 0, {{{{1, {}, 5}}}}}}));
    write("config/AwardGroupInfo.dat", Kelm::writeTable<AwardGroupInfo>({{5, "", {gainCraft(8, 1)}}}));
    ReaderManager::reload();
    EXPECT_EQ(levelUpRule(8), 11);
    ReaderManager::reloadOneDat("ProduceRuleInfo.dat");
    EXPECT_EQ(levelUpRule(8), 11);
}

}
