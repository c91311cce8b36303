#include "tables/system.h"

#include "host/host.h"
#include "tables/fixture.h"
#include "tables/language.h"

namespace {

struct SystemTables : TablesTest, Host {
    std::string locale;
    std::string getSystemLocalLanguage() override { return locale; }
    SystemTables() { g_globalCVLanguageName.clear(); }
};

}

TEST_F(SystemTables, chooseTheTextLanguage) {
    const struct {
        const char* reason;
        std::vector<u8> allowed;
        int stored;
        std::string locale;
        int language, defaultLanguage;
    } cases[] = {
        {"the player's choice", {2, 1}, 1, "de_DE", 1, 2},
        {"a choice that isn't allowed: the device decides, in any case of letters", {2, 1}, 3, "EN_us", 1, 2},
        {"the language of the device isn't allowed", {2, 1}, 3, "de_DE", 2, 2},
        {"a phone names the script, too", {2, 1, 4}, -1, "en_US_#Latn", 1, 2},
        {"and so may the table", {2, 1, 4}, -1, "en_US_#Dsrt", 4, 2},
        {"no country", {2, 5}, -1, "sr__#Latn", 5, 2},
        {"nothing known: the first one allowed", {2, 1}, -1, "", 2, 2},
        {"nothing allowed", {}, 1, "en_US", 0, 0},
    };
    for (const auto& c : cases) {
        store.set("system_language", c.stored);
        locale = c.locale;
        load<GlobalConfigInfoReader>({{.configId = 1, .allowedLanguages = c.allowed}});
        load<LanguageConfigInfoReader>({{1, "en_US", "English"},
                                        {3, "de_DE", "Deutsch"},
                                        {4, "en_US_#Dsrt", "in Deseret letters"},
                                        {5, "sr", "Srpski"}});
        EXPECT_EQ(g_systemLanguageType, c.language) << c.reason;
        EXPECT_EQ(g_defaultLanguageType, c.defaultLanguage) << c.reason;
    }

    g_systemLanguageType = 9;
    EXPECT_FALSE(LanguageConfigInfoReader::getInstance().initialFrom("broken"));
    EXPECT_EQ(g_systemLanguageType, 9);
}

TEST_F(SystemTables, chooseTheVoiceLanguageOnce) {
    load<GlobalConfigInfoReader>(
        {{.configId = 2, .defaultCVLanguage = "en"}, {.configId = 1, .defaultCVLanguage = "ja"}});
    EXPECT_EQ(g_globalCVLanguageName, "ja"); // of the smallest key

    store.set("system_cv_language", "de");
    load<GlobalConfigInfoReader>({{.defaultCVLanguage = "en"}});
    EXPECT_EQ(g_globalCVLanguageName, "ja");
    g_globalCVLanguageName.clear();
    load<GlobalConfigInfoReader>({{.defaultCVLanguage = "en"}});
    EXPECT_EQ(g_globalCVLanguageName, "de");
}

TEST_F(SystemTables, indexCampaigns) {
    auto& campaigns = load<CampaignTypeInfoReader>(
        {{.campaignTypeId = 1, .properties = {{7, 10}, {7, 20}}, .tags = {5, 5}}, {.campaignTypeId = 2, .tags = {5}}});
    EXPECT_EQ(campaigns.listCampaignByTag(5), (std::vector<u32>{1, 2}));
    EXPECT_EQ(campaigns.listCampaignByProperty(7), (std::vector<u32>{1}));
    EXPECT_TRUE(campaigns.listCampaignByTag(7).empty());

    auto& schedules = load<CampaignScheduleInfoReader>(
        {{.scheduleId = 2, .campaignType = 1}, {.scheduleId = 1, .campaignType = 1}, {.scheduleId = 3}});
    ASSERT_EQ(schedules.listScheduleByType(1).size(), 2u);
    EXPECT_EQ(schedules.listScheduleByType(1)[0]->scheduleId, 1u);
    EXPECT_TRUE(schedules.listScheduleByType(9).empty());
}
