#include "tables/reading/reader_manager.h"

#include "tables/drama.h"
#include "tables/fixture.h"
#include "tables/language.h"
#include "tables/system.h"

#include <algorithm>
#include <set>

namespace {

// The length of a record whose numbers are 0 and whose texts and lists are empty: so many zero bytes.
const struct {
    std::string name;
    std::size_t size;
} layouts[] = {
    {"FeatureCalculateInfo", 8},
    {"AttributeGrowthRuleInfo", 6},
    {"UnitAttributeInfo", 3},
    {"buildingInfo", 10},
    {"HitEventInfo", 6},
    {"CompetitionModel", 5},
    {"UnitTemplateInfo", 12},
    {"DeployTemplateInfo", 6},
    {"charAction", 5},
    {"charExpression", 5},
    {"boneInfo", 5},
    {"RankingScrambleInfo", 55},
    {"CombatEngageRuleInfo", 17},
    {"FieldImplementTypeInfo", 4},
    {"EngageDecisionOptionTypeInfo", 7},
    {"BinaryParamConfigInfo", 8},
    {"SkillInfo", 28},
    {"SkillServerInfo", 6},
    {"CompetitionModelImplementInfo", 9},
    {"StatusInfo", 26},
    {"SkillDesc", 9},
    {"ProduceLineTypeInfo", 6},
    {"ProduceOccupyTypeInfo", 8},
    {"ProduceAccelerateRuleInfo", 10},
    {"ProduceRuleInfo", 37},
    {"FundTypeInfo", 29},
    {"FundChargingInfo", 5},
    {"FundConvertInfo", 21},
    {"RolePropertyInfo", 18},
    {"PropertyFilterInfo", 5},
    {"CooldownGroupInfo", 7},
    {"CraftInfo", 29},
    {"CraftTrendCategoryInfo", 6},
    {"BuildingTypeInfo", 8},
    {"ChapterInfo", 15},
    {"ChapterLevelInfo", 65},
    {"AchievementListInfo", 24},
    {"QuestAchievementInfo", 5},
    {"CardAchievementInfo", 17},
    {"FundAchievementInfo", 7},
    {"shopInfo", 15},
    {"commodityInfo", 31},
    {"StringTableInfo", 5},
    {"ClientShowInfo", 9},
    {"ClientHintInfo", 10},
    {"ForbiddenStringInfo", 5},
    {"StringTableParamModifyRuleInfo", 5},
    {"roleModelInfo", 9},
    {"battleResolution", 32},
    {"GlobalConfigInfo", 71},
    {"LanguageConfigInfo", 3},
    {"ClientCustomKeyInfo", 7},
    {"SystemBroadcastInfo", 9},
    {"CampaignTypeInfo", 15},
    {"CampaignScheduleInfo", 25},
    {"LoudChatTypeInfo", 16},
    {"GuildGradationInfo", 9},
    {"PlayerRelationshipInfo", 7},
    {"AwardGroupInfo", 6},
    {"ConsumeGroupInfo", 6},
    {"DemandGroupInfo", 6},
    {"MeasureGroupInfo", 6},
    {"AwardPoolInfo", 6},
    {"AwardTableInfo", 6},
    {"OccupyChannelInfo", 8},
    {"TownInfo", 8},
    {"UIStyle", 13},
    {"UIColor", 13},
    {"UIFont", 7},
    {"UIListFrame", 13},
    {"ParticlesInfo", 6},
    {"PictureFontInfo", 7},
    {"MaskProgressBarInfo", 9},
    {"MusicInfo", 6},
    {"SoundEffectInfo", 6},
    {"defaultLayer", 9},
    {"loadingInfo", 5},
    {"DramaScriptInfo", 6},
    {"DramaTemplateTypeInfo", 21},
    {"DramaHeadTemplateInfo", 21},
    {"novice", 9},
    {"ArrangedStyleInfo", 6},
    {"dialogueInfo", 5},
    {"DiffusionLineInfo", 10},
    {"CapsuleTypeInfo", 15},
    {"CapsulePhaseInfo", 16},
    {"CapsuleFacultyTrainInfo", 14},
    {"FacultyGrowthRuleInfo", 5},
    {"FacultyTrendGroupInfo", 7},
    {"FacultyTrendCategoryInfo", 3},
    {"FacultyExtendLinkInfo", 5},
    {"FacultyAttributeParamRuleInfo", 10},
    {"FormationTypeInfo", 7},
    {"FieldTacticsInfo", 15},
    {"FieldDeployIndexInfo", 8},
    {"FormationExpenseTypeInfo", 4},
    {"FormationExpenseGroupInfo", 5},
    {"UnitAppearanceInfo", 24},
    {"UnitTraitTypeInfo", 10},
    {"UnitTraitGrowthRuleInfo", 5},
    {"AttributeGrowthTemplateInfo", 5},
    {"SkillGrowthTemplateInfo", 9},
    {"CapsuleToneTypeInfo", 5},
    {"CapsuleToneConvertInfo", 16},
    {"CapsuleAbsorbRuleInfo", 5},
    {"GradeInfo", 9},
    {"RaceInfo", 13},
    {"AttackType", 10},
    {"RareType", 10},
    {"CapsuleGongLue", 9},
    {"FundGongLue", 7},
};

struct ReaderManagerTest : TablesTest {
    void putAll(int more) {
        for (const auto& [name, size] : layouts)
            put("config/" + name + ".dat", "\1" + std::string(3 + size + std::size_t(more), '\0'));
    }
};

}

TEST_F(ReaderManagerTest, loadsEveryLayout) {
    for (const std::string_view file : ReaderManager::getFiles())
        EXPECT_TRUE(std::ranges::any_of(layouts, [&](const auto& layout) { return layout.name + ".dat" == file; }))
            << file << " has no row in the layouts of tests/tables/reading/reader_manager.cpp";
    EXPECT_LE(std::size(layouts), ReaderManager::getSize())
        << "a layout's table is missing in tables/reading/readers.h";
    putAll(0);
    EXPECT_EQ(ReaderManager::create().initial(), 0);
    EXPECT_EQ(boxes, std::vector<std::string>());

    for (const int more : {-1, 1}) { // a box for each table
        boxes.clear();
        putAll(more);
        ReaderManager::reload();
        std::set<std::string> failed(boxes.begin(), boxes.end());
        for (const auto& [name, size] : layouts)
            EXPECT_TRUE(failed.contains("ERROR: Failed to read \n" + name + ".dat")) << name << " " << more;
    }
    EXPECT_EQ(boxes.at(1), "ERROR: Failed to read \nLanguageConfigInfo.dat"); // behind GlobalConfigInfo.dat
    EXPECT_TRUE(std::is_sorted(boxes.begin() + 2, boxes.end()));              // capitals first
}

TEST_F(ReaderManagerTest, choosesTheLanguageBeforeItsRows) {
    putAll(0);
    ReaderManager::reload();
    put("config/GlobalConfigInfo.dat",
        Kelm::writeTable<Config::GlobalConfigInfo>({{.configId = 1, .allowedLanguages = {0, 1}}}));
    put("config/DramaScriptInfo.dat",
        Kelm::writeTable<Config::DramaScriptInfo>({{.id = {7, 0}}, {.id = {7, 1}, .entries = {{.text = "Hello"}}}}));
    store.set("system_language", 1);
    ReaderManager::reload();
    const auto drama = DramaScriptReader::getInstance().getItemWithId(7);
    ASSERT_TRUE(drama);
    EXPECT_EQ(drama->id.language, 1);
    g_systemLanguageType = 0;
}

TEST_F(ReaderManagerTest, gathersTheFailuresOfTheStart) {
    putAll(0);
    std::filesystem::remove(scratch.path + "config/UIColor.dat");
    std::filesystem::remove(scratch.path + "config/CraftInfo.dat");
    ReaderManager::create().initial();
    EXPECT_EQ(boxes, std::vector<std::string>{"ERROR: Failed to read \nCraftInfo.dat\nUIColor.dat\n"});

    boxes.clear();
    EXPECT_EQ(ReaderManager::reloadOneDat("UIColor.dat"), 0);
    EXPECT_EQ(boxes, std::vector<std::string>{"ERROR: Failed to read \nUIColor.dat"});
    EXPECT_EQ(ReaderManager::reloadOneDat("uicolor.dat"), 1);
}

TEST_F(ReaderManagerTest, countsThePreloadsOfTheLaunch) {
    constexpr const char* early[] = {"GlobalConfigInfo.dat", "LanguageConfigInfo.dat",
                                     "StringTableInfo.dat",  "ClientShowInfo.dat",
                                     "UIFont.dat",           "UIStyle.dat"};
    const std::string late(ReaderManager::getFiles().end()[-std::ssize(early)]);
    putAll(0);
    std::filesystem::remove(scratch.path + "config/UIColor.dat");
    std::filesystem::remove(scratch.path + "config/" + late);
    for (const char* file : early)
        ReaderManager::reloadOneDat(file);
    ReaderManager::create().initial();
    EXPECT_EQ(boxes,
              (std::vector<std::string>{"ERROR: Failed to read \nUIColor.dat\n", "ERROR: Failed to read \n" + late}));
}
