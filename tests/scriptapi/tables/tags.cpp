/*
 * Checks how scripts find records by tag and read the tags of a record. One template runs the same
 * questions on many tables, as their script functions differ only in name, in the field with the
 * tags or in a further flag. A second test fills the player's state through messages of the server
 * and asks for what is running.
 */
#include "scriptapi/tables/answers.h"
#include "tables/drama.h"
#include "tables/faculties.h"
#include "tables/formations.h"
#include "tables/growth.h"
#include "tables/models.h"
#include "tables/production.h"
#include "tables/shops.h"
#include "tables/skills.h"
#include "tables/system.h"
#include "tables/training.h"

namespace {

struct Tags : TableAnswers {
    // Each table has a tag of its own, so that no function can answer from another one.
    template<class Reader, auto tags = &Reader::Item::tags> void check(const std::string& name, const char* flag = "") {
        // Starts at 101, above the ids and above the 5 that stands for an unused tag.
        const u32 own = ++lastTag;
        typename Reader::Item first{1}, second{2}, third{3};
        // The tag occurs twice in one record, which must still be found once. 0xFFFFFFFF has to
        // reach scripts as -1 and be found by it.
        first.*tags = std::vector<u32>{own, 0xFFFF'FFFF, own};
        third.*tags = std::vector<u32>{own};
        // Loaded backwards, so that {1,3} shows that the answer is sorted by id.
        load<Reader>({third, second, first});
        ProduceRuleInfoReader::getInstance().initData();

        // Without a filter the tags come back as stored, repeats included. With one, only tags
        // that the record has are returned, and each once: {5, -1, -1} gives {-1}.
        const std::string tag = std::to_string(own), get = "Get" + name;
        expect({{get + "FromTag(" + tag + flag + ")", "{1,3}"},
                {get + "FromTag(-1" + flag + ")", "{1}"},
                {get + "FromTag(5" + flag + ")", "{}"},
                {get + "Tags(#, {})", "{" + tag + ",-1," + tag + "}", "{}"},
                {get + "Tags(1, {5, -1, -1})", "{-1}"}});
    }
    u32 lastTag = 100;
};

}

TEST_F(Tags, findTheRecordsOfEachTable) {
    check<RolePropertyInfoReader>("RoleProperty");
    check<CraftInfoReader>("RoleCraft");
    check<FundTypeInfoReader>("RoleFund");
    check<FacultyTrendCategoryInfoReader>("TalentCategoryTrend");
    check<ArrangedStyleReader>("ArrangedStyle");
    check<CapsuleTypeInfoReader>("CapsuleType");
    check<CapsuleFacultyTrainInfoReader>("CapsuleTrain");
    check<shopInfoReader>("Shop");
    check<commodityInfoReader>("Commodity");
    // This record keeps its tags in a field with another name, so the default of the template
    // doesn't fit.
    check<SkillInfoReader, &Config::SkillInfo::skillTags>("Skill");
    check<UnitTraitTypeInfoReader>("Trait");
    check<FormationTypeInfoReader>("FormationType");
    check<SystemBroadcastInfoReader>("SystemBroadcast");
    check<QuestAchievementInfoReader>("QuestId");
    check<RoleModelInfoReader>("RoleModel");
    check<CraftTrendCategoryInfoReader>("CraftTrend");
    // The flag false asks for all records of the table instead of the player's running ones.
    check<CooldownGroupInfoReader>("Cooldown", ", false");
    check<ProduceRuleInfoReader>("ProduceRule");
    check<CampaignTypeInfoReader>("CampaignType", ", false");
}

TEST_F(Tags, mayAskForWhatThePlayerHasRunning) {
    load<FundTypeInfoReader>({{.fundId = 1, .tags = {7}}});
    load<CooldownGroupInfoReader>({{1, {}, {}, {7}}, {2, {}, {}, {7}}, {3, {}, {}, {7}}, {4}});
    load<ProduceRuleInfoReader>({{.produceRuleId = 1, .tags = {7}}, {.produceRuleId = 2, .tags = {7}}, {3}}).initData();
    load<CampaignTypeInfoReader>({{1, "", {}, {7}}, {2, "", {}, {7}}});
    enterGame();
    say(ZC_PLAYERFUND_NTF, "01 0700 05000000"_hex);
    // Groups 3, 4 and 1 are cooling down until 0x7fffffff, written with the lowest byte first.
    // Group 4 lacks the tag and 2 isn't running, so {3,1} remains, in the order of the message.
    say(ZC_PLAYERCOOLDOWNSTATUS_NTF, "03 03000000 ffffff7f 04000000 ffffff7f 01000000 ffffff7f"_hex);
    const std::string rest = std::string(22, 0);
    // Rule 2 runs twice and is listed once; rule 3 runs as well but has no tag. The zeros fill up
    // each record.
    say(ZC_PRODUCELINEUPDATED_NTF,
        "03 02000000 01000000"_hex + rest + "03000000 01000000"_hex + rest + "02000000 02000000"_hex + rest);
    // Only campaign 2 is running, so the flag true leaves it alone of the two with the tag.
    say(SC_ENTERINGCAMPAIGN_NTF, "01 02000000 00000000 ffffff7f"_hex);
    expect({{"GetRoleFundFromTagForCount(7, 5)", "{1}"},
            {"GetRoleFundFromTagForCount(7, 6)", "{}"},
            {"GetCooldownFromTag(7, true)", "{3,1}"},
            {"GetProduceProgressFromTag(7, false)", "{1,2}"},
            {"GetProduceProgressFromTag(7, true)", "{2}"},
            {"GetCampaignByTag(7, false)", "{1,2}"},
            {"GetCampaignByTag(7, true)", "{2}"},
            {"GetCampaignTypeFromTag(7, true)", "{2}"}});
}
