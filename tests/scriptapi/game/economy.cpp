#include "host/desktop_host.h"
#include "model/economy/production_test.h"
#include "model/session/login_set.h"
#include "tables/chapters.h"
#include "tables/formations.h"
#include "tables/shops.h"
#include "tables/skills.h"
#include "tables/social.h"
#include "tables/system.h"

namespace {

using namespace Config;

// Commodity 1 is the building of crafts 5 and 6, 2 the produce rule 20, 4 to 8 are of the kind of their number.
// Conversion 1 sells fund 1, of which the player has 800 of 1000: a diamond buys 2, and at most 150 at once.
class EconomyScripts : public ProductionTest {
protected:
    EconomyScripts() {
        const auto sold = [](u32 id, u32 kind, u32 target, u32 ratio = 0) {
            return commodityInfo{.commodityId = id,
                                 .commodityType = CommodityType(kind),
                                 .showDemandGroups = {5, 6},
                                 .target = target,
                                 .ratio = ratio,
                                 .descriptionId = 1};
        };
        load<BuildingTypeInfoReader>({{1, 100}});
        load<commodityInfoReader>({sold(1, 0, 100), sold(2, 1, 20), sold(3, 3, 65535), sold(4, 4, 1, 50),
                                   sold(5, 5, 1, 10), sold(6, 6, 1), sold(7, 7, 77, 499), sold(8, 8, 1, 12),
                                   sold(9, 4, 9, 10)});
        load<FundConvertInfoReader>({{1, 1000, 1, 2, 31}, {2, 3, 1}, {3, 3, 2}});
        run(formulas, "function __fund_exchange_execute(id, property, amount, held, limit) "
                      "assert(held == 1000000 and limit == 1000000) "
                      "return math.min(amount, 150), amount * property / id end");
        setFund(1, 800);
    }
};

TEST_F(EconomyScripts, ReadTheKeysOfAnEntryByItsType) {
    load<ChapterLevelInfoReader>({{.levelId = 66, .clearAchievement = {41, 0}}});
    run(city, R"lua(
        function answers(name) -- for the types from -1 to 19, where they differ from that for 99
            local function of(type)
                return _G[name]{type = type, key1 = 41, key2 = 42, toplimit = 43, value = 44,
                                contextid = {low = 0, high = 0}}
            end
            local text = tostring(of(99))
            for type = -1, 19 do
                if of(type) ~= of(99) then text = text .. " " .. type .. ":" .. of(type) end
            end
            return text
        end)lua");
    const std::pair<std::string, const char*> cases[] = {
        {"ValueFrom", "44"},
        {"ToplimitFrom", "43"},
        {"FundFrom", "0 0:41"},
        {"CraftFrom", "0 1:41 8:41"},
        {"CraftTrendFrom", "0 8:42"},
        {"PropertyFrom", "0 3:41"},
        {"AchievementTag", "0 2:42"},
        {"CooldownFrom", "0 6:41"},
        {"ChapterLevelFrom", "-1 2:66"},
        {"ScopeInstanceFrom", "-1 7:41"},
        {"CampaignFrom", "-1 9:41"},
        {"QuestIdFrom", "-1 2:41"},
        {"PropertyTagFrom", "-1 10:41 14:41 18:41"},
        {"FacultyCategoryFrom", "-1 11:41 12:41"},
        {"FacultyTrendFrom", "-1 12:42"},
        {"ToneFrom", "-1 13:41"},
        {"SystemBroadcastFrom", "-1 15:41"},
        {"DateTimeFrom", "-1 16:41"},
        {"TimeLengthFrom", "-1 16:42"},
    };
    for (const auto& [name, expected] : cases)
        EXPECT_EQ(value(city, "answers('Get" + name + "ResourceStruct')"), expected) << name;
    expectValues({{"GetTypeFromResourceStruct(GetProduceLineDemand(11, 5, false)[1])", "1"}});
}

TEST_F(EconomyScripts, ListWhatRecordsCostAndDemand) {
    load<CampaignTypeInfoReader>({{.campaignTypeId = 1, .properties = {{11, 5}, {11, -6}}}});
    load<LoudChatTypeInfoReader>({{.chatType = 1, .demandGroups = {5, 6}, .consumeGroups = {3, 1, 2}}});
    load<SkillInfoReader>({{.skillId = 1, .expenseGroupIds = {1}}});
    load<FormationExpenseGroupReader>({{1, {{1, 2, 0, 20}}}});
    load<FormationExpenseTypeReader>({{1, {}, {1}}});
    load<FormationTypeInfoReader>({{1, {}, {{.positions = {{3, {}, {}, {5}}, {3, {}, {}, {6}}, {4}}}}}});
    load<OccupyChannelInfoReader>({{.channelId = 7, .consumeGroups = {1}}});
    setCraft(5, 1);
    expectLists({
        {"GetCampaignPropertyResources(1)", "3:11=5 3:11=-6 "},
        {"GetCampaignPropertyResources(2)", ""},
        {"GetLoudDemandResources(1, 5, false)", "1:5=1 1:6=1 "},
        {"GetLoudDemandResources(1, 1, true)", "1:6=1 "},
        {"GetLoudConsumeResources(1, 5, false)", "0:1=130 0:1000=2 "},
        {"GetLoudConsumeResources(1, 5, true)", "0:1000=2 "},
        {"GetSkillConsume(1, 0, 0, false)", "0:1=100 "},
        {"GetSkillConsume(1, 257, 5, true)", "0:1=1100 "},
        {"GetFormationPosCanDeploy(1, 1, 3, 5, false)", "1:6=1 "},
        {"GetFormationPosCanDeploy(1, 1, 4, 5, false)", ""},
        {"GetFormationPosCanDeploy(1, 1, 259, 5, false)", "5:0=0 "},
        {"GetFormationPosCanDeploy(1, -2147483648, 3, 5, false)", "5:0=0 "},
        {"GetFormationPosCanDeploy(2, 1, 3, 1, false)", ""},
        {"GetOccupyChannelConsumeResources(BindInputByCountValue(7, 3), 5, false)", "0:1=150 "},
        {"GetOccupyChannelConsumeResources(BindInputByCountValue(7, 3), 5, true)", ""},
        {"GetOccupyChannelConsumeResources(BindInputByFundConsume(7, 1, 3), 5, false)", "0:1=50 "},
        {"GetTimeAccelerateRuleConsume(7, 100, 5, false)", "0:1000=10 "},
        {"GetTimeAccelerateRuleConsume(7, 0, 5, false)", "0:1000=0 "},
        {"GetTimeAccelerateRuleConsume(9, 100, 5, false)", ""},
        {"GetCommodityShowDemand(2, 5, true)", "1:6=1 "},
    });
}

TEST_F(EconomyScripts, DescribeAProduceRule) {
    load<ConsumeGroupInfoReader>({{1, "", {pay(1, 500), {{1, item::Cooldown{8}}, 5}}}, {2, "", {pay(1, 600)}}});
    loadAwards({{5, "", {gainCraft(5, 1)}},
                {7, "", {gainFund(1, 7), {{54, item::AwardGroupByProperties{5, 40, 41}}, 1}, gainFund(1, 8)}}});
    rules[3].consumeGroups = {1, 2};
    rules[3].demandGroups = {1};
    loadRules();
    setCooldown(4, 20);
    expectLists({
        {"GetProduceLineConsume(20, 5, false)", "0:1=500 6:8=5 0:1=600 6:4=600 "},
        {"GetProduceLineConsume(20, 5, true)", "6:4=600 "},
        {"GetProduceLineConsume(20, 0, false)", "0:1=500 0:1=600 "},
        {"GetProduceLineAward(20, 5)", "0:1=7 0:1=8 "},
        {"GetProduceLineAward(20, 1)", ""},
        {"GetProduceLinelAwardRatioByProperty(20, 41, 5)", "1:5=1 "},
        {"GetProduceLinelAwardRatioByProperty(20, 42, 5)", ""},
        {"GetProduceLineDemandByCraft(20, 6, 5, true)", "1:5=1 1:6=1 "},
        {"GetProduceLineDemandByCraft(20, 7, 5, true)", "1:5=1 "},
    });
    expectValues({
        {"GetProduceLineCooldown(20)", "20"},
        {"GetProduceLineCooldown(12)", "0"},
        {"GetProduceLineCooldown(99)", "-1"},
        {"GetProduceRuleContinueLimit(20)", "2"},
        {"GetProduceRuleContinueLimit(10)", "1"},
        {"GetProduceRuleContinueLimit(99)", "-1"},
        {"GetProduceRuleTotalTime(11)", "200"},
        {"GetProduceRuleTotalTime(99)", "-1"},
        {"GetProduceLineTypeLimitProperty(2)", "32"},
        {"GetProduceLineTypeLimitProperty(9)", "-1"},
        {"GetProduceAccelerateRules(20)", "{1,7,9}"},
        {"GetProduceAccelerateRulesOnLine(20, 2)", "{7,1}"},
        {"GetProduceAccelerateRulesOnLine(20, 1)", "{}"},
        {"GetTimeAccelerateRuleValue(61)", "3"},
        {"GetCraftBuildingLvUpProduceRule(5)", "10"},
        {"GetCraftBuildingLvUpProduceRule(7)", "0"},
        {"GetBuildingLvUpTime(5)", "1m40s"},
        {"GetBuildingLvUpTime(7)", ""},
        {"GetCraftTotoalEffectedProduceRuleList(5)", "{}"},
    });
    setCooldown(8, 25);
    setCraft(5, 1);
    load<ProduceAccelerateRuleInfoReader>({});
    expectValues({{"GetProduceLineCooldown(20)", "25"},
                  {"GetCoolDownLeftTime(8)", "25"},
                  {"GetCraftTotoalEffectedProduceRuleList(5)", "{11,20}"},
                  {"GetTimeAccelerateRuleValue(61)", "-1"}});
}

TEST_F(EconomyScripts, ReadFundsPropertiesAndCrafts) {
    load<RolePropertyInfoReader>({{.propertyId = 101, .defaultValue = 5, .descriptionId = 2}});
    load<FundChargingInfoReader>({{1, {{21}}}});
    load<CraftInfoReader>(
        {{.craftId = 5, .levels = {{}, {10, {{21, 1}, {21, 6}, {11, 100}}}, {50, {{11, 300}}}, {90, {{21, 9}}}}}});
    setCraft(5, 1, 4, 2);
    setFund(2, 0);
    expectValues({
        {"getFundValue(1)", "800"},
        {"getFundBoundValue(1)", "100"},
        {"getFundBoundValue(2)", "0"},
        {"GetFundAddSpeed(1)", "7"},
        {"CheckFundEverGet(2)", "true"},
        {"CheckFundEverGet(3)", "false"},
        {"GetAllOwnedFundTypeInCategory(3)", "{1}"},
        {"GetAllOwnedFundTypeInCategory(0)", "{}"},
        {"GetRoleProperty(21)", "7"},
        {"GetScrambleChallengeCost()", "5"},
        {"GetPropertyDesc(101, 3)", "3 needs level 8"},
        {"GetPropertyDesc(101, 2147483647)", "2147483647 needs level 2147483647"},
        {"GetPropertyDesc(1, 3)", ""},
        {"{GetCraftLv(5), GetCraftExp(5), GetCraftMaxExp(5), GetCraftTrend(5)}", "{1,4,50,2}"},
        {"{GetCraftLv(6), GetCraftExp(6), GetCraftMaxExp(6), GetCraftTrend(6)}", "{0,0,0,0}"},
        {"GetCraftFundAddNumber(5, 0, 0)", "0"},
        {"GetCraftFundAddNumber(5, 1, 0)", "3"},
        {"GetCraftFundAddNumber(5, 0, 1)", "200"},
        {"GetCraftFundAddNumber(5, 2, 1)", "0"},
        {"GetCraftFundAddNumber(5, 1, 2)", "0"},
        {"GetCraftFundAddNumberEx(5, 1, 1, 1)", "200"},
        {"GetCraftFundAddNumberEx(5, 2, 1, 1)", "0"},
    });
}

TEST_F(EconomyScripts, ConvertAndBuyFunds) {
    expectRequests({
        {"GatherFundByConvert(3, 9, {7, 2, 1}, true, 0, true)",
         "CZ_CONVERTFUNDBYRULE_REQ:03000000 01000000 09000000 01"},
        {"GatherFundByConvert(3, 9, {7}, false, 4, false)", "CZ_CONVERTFUNDBYRULE_REQ:02000000 04000000 09000000 00"},
        {"GatherFundByConvert(3, 9, {7}, true, 4, false)", ""},
        {"BuyFundNeedDiamond(5, 1, 9)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 09000000 05000000 01"},
        {"BuyFundNeedDiamond(5, 2, 9)", ""},
        {"BuyCommodity(4)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 C8000000 64000000 00"},
        {"BuyCommodity(5)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 64000000 32000000 00"},
        {"BuyCommodity(6)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 64000000 32000000 01"},
        {"BuyCommodity(8)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 0C000000 06000000 00"},
        {"BuyCommodity(9) BuyCommodity(3) BuyCommodity(99)", ""},
    });
    expectValues({{"GetBuyFundNeedDiamondValue(9)", "5"},
                  {"GetBuyFundNeedDiamondValueNew(1, 20)", "10"},
                  {"GetBuyFundNeedDiamondValueNew(2, 20)", "0"}});

    setFund(1, 1001);
    expectRequests({{"BuyCommodity(4)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 00000000 00000000 00"}}); // it is refused
    expectValues({{"GetCommodityPrice(4)", "0"}});
    load<RolePropertyInfoReader>(
        {{.propertyId = 11, .defaultValue = 0x4000'0000}, {.propertyId = 31, .defaultValue = 1}});
    expectRequests({{"BuyCommodity(4)", "CZ_CONVERTFUNDBYRULE_REQ:01000000 00000020 00000010 00"}});

    run(formulas, "__fund_exchange_execute = error");
    expectRequests({{"BuyCommodity(4)", ""}});
    expectValues({{"GetCommodityPrice(4)", "0"}, {"GetCommodityTargets(4, 5)", "{}"}});
}

TEST_F(EconomyScripts, PriceCommodities) {
    run(city, "function offer(id) return {GetCommodityFund(id), GetCommodityPrice(id)} end");
    expectValues({{"offer(1)", "{1,50}"},
                  {"offer(2)", "{-1,-1}"},
                  {"offer(4)", "{1000,100}"},
                  {"offer(6)", "{-1,-1}"},
                  {"offer(7)", "{-1,0}"},
                  {"offer(8)", "{1000,-1}"},
                  {"offer(9)", "{1000,0}"},
                  {"offer(99)", "{-1,-1}"},
                  {"GetBuildingCommodityTime(1)", "1m40s"},
                  {"GetBuildingCommodityTime(4)", ""},
                  {"{GetCommodityCoolDown(2), GetCommodityBuyTotalTime(2), GetCommodityBuyLeftTime(2)}", "{4,600,-1}"},
                  {"{GetCommodityCoolDown(1), GetCommodityBuyTotalTime(1), GetCommodityBuyLeftTime(1)}", "{0,0,0}"},
                  {"{GetBuildingCommodityBuildedNum(1), GetBuildingCommodityMaxNum(1)}", "{0,2}"},
                  {"{GetBuildingCommodityBuildedNum(2), GetBuildingCommodityMaxNum(2)}", "{0,0}"}});
    expectLists({{"GetCommodityTargets(1, 5)", "1:5=1 1:6=1 "},
                 {"GetCommodityTargets(4, 0)", "0:1=150 "},
                 {"GetCommodityTargets(8, 5)", "0:1=120 "},
                 {"GetCommodityTargets(4, 6)", ""},
                 {"GetCommodityTargets(7, 5)", ""}});

    rules[2].demandGroups = {1};
    rules[2].consumeGroups = {3};
    loadRules();
    setLine(10, 1);
    expectValues({{"offer(1)", "{1000,2}"}, // the last one, though its demands aren't met
                  {"GetBuildingCommodityTime(1)", "1m"},
                  {"{GetBuildingCommodityBuildedNum(1), GetBuildingCommodityMaxNum(1)}", "{1,1}"}});
    setCraft(5, 2);
    setCraft(6, 1);
    expectValues({{"{GetBuildingCommodityBuildedNum(1), GetBuildingCommodityMaxNum(1)}", "{2,2}"}});
    expectRequests(
        {{"BuyCommodity(2)", "CZ_CREATEPRODUCEPROCESS_REQ:14000000 02000000 00 01000000 01000000 01000000 00 00"}});

    loadAwards({{5, "", {{{2, item::AwardCapsule{70, 1}}, 1}}}}); // a card without an appearance
    loadRules();
    say(ZC_CAPSULEUPDATED_NTF, "01 BC02000000000000 46000000 01 00"_hex);
    expectValues({{"{GetBuildingCommodityBuildedNum(3), GetBuildingCommodityMaxNum(3)}", "{1,2}"}});
}

TEST_F(EconomyScripts, BuyForRealMoneyThroughTheHost) {
    struct Shop : DesktopHost {
        using DesktopHost::DesktopHost;
        void PurchasePay(const Purchase& p) override {
            paid += p.purchaseName + "|" + p.purchaseUrl + "|" + std::to_string(p.accountId) + "|" + p.accountName +
                    "|" + p.description + "|" + std::to_string(p.price) + "|" + std::to_string(p.commodityKey) + "|" +
                    p.extra + ";";
        }
        std::string paid;
    };
    Shop shop("dev.zadudazu", scratch.path);
    load<StringTableInfoReader>({{1, {"A <font size=9>chest</font>"}}});
    ServerConnectDetail& detail = Login_Set::getInstance().getServerConnectDetail();
    for (const auto& [url, name] : {std::pair("https://pay", "one"), {"<default>", "two"}, {"", "three"}}) {
        detail.purchaseUrl = url;
        detail.purchaseName = name;
        run(city, "BuyCommodity(7)");
    }
    reconnect();
    enterGame(0);
    run(city, "BuyCommodity(7)");

    EXPECT_EQ(shop.paid, "one|https://pay|7|alice|A chest|499|77|;two||7|alice|A chest|499|77|;");
    std::string boxes;
    for (const auto& box : driver.window().messages)
        boxes += box.title + ": " + box.text + "\n";
    EXPECT_EQ(boxes, "Purchase Error: Current application can not support this operation.\n"
                     "Account Error: Can't Fetch Account ID !\n");
}

}
