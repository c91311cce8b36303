#include "framework/text/config_loader.h"

#include "framework/scratch_folder.h"
#include "framework/service/common_config.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::string_literals;

namespace {

std::string reports;
void push(int report, const std::string& text) { reports += std::to_string(report) + ":" + text + "|"; }

bool loadText(ConfigLoader& config, const std::string& text,
              ConfigLoader::Sections sections = ConfigLoader::withoutSections) {
    reports.clear();
    return config.load(text.data(), text.size(), sections);
}

TEST(ConfigLoader, readsLines) {
    ConfigLoader config(push);
    ASSERT_TRUE(loadText(config, " # a = comment\r\n\n a = b = c # d \r\nempty=\na=last\nb=\0hidden\n c\t=\t1"s));
    EXPECT_EQ(config, (ConfigMap{{"a", "last"}, {"b", ""}, {"c", "1"}, {"empty", ""}}));
    ASSERT_TRUE(loadText(config, "a = b = c # d"));
    EXPECT_EQ(config, (ConfigMap{{"a", "b = c # d"}}));
    EXPECT_TRUE(config.isLoaded());
    ASSERT_TRUE(loadText(config, "\xEF\xBB\xBF[s]\r\na=1", ConfigLoader::withSections)) << "what Notepad writes";
    EXPECT_EQ(ConfigLoader::findKey(config, "a", "s")->second, "1");
}

TEST(ConfigLoader, readsSections) {
    ConfigLoader config(push);
    ASSERT_TRUE(loadText(config, "k=0\n[ b c ]\nk=1\n[]\nk=2\n[a]\n[x=y]\n", ConfigLoader::withSections));
    EXPECT_EQ(config,
              (ConfigMap{{"k", "0"}, {"\0b c"s, ""}, {"k\0b c"s, "1"}, {"k\0"s, "2"}, {"\0a"s, ""}, {"[x\0a"s, "y]"}}));
    EXPECT_EQ(ConfigLoader::listGroups(config), (std::vector<std::string>{"a", "b c"}));
    EXPECT_EQ(ConfigLoader::findKey(config, "k", "b c")->second, "1");
    EXPECT_EQ(ConfigLoader::findKey(config, "k", "a"), config.end());
}

TEST(ConfigLoader, keepsTheOldContentWhenALineIsBad) {
    ConfigLoader config(push);
    loadText(config, "old=1");
    EXPECT_FALSE(loadText(config, "new=1\n[a]\n"));
    EXPECT_EQ(reports, "2:Not support section for config buffer of line(2),Content: [a]\n|");
    EXPECT_FALSE(loadText(config, "new=1\n\n oops \n", ConfigLoader::withSections));
    EXPECT_EQ(reports, "1:Failed for loading config buffer of line(3),Content: oops\n|");
    EXPECT_EQ(config, (ConfigMap{{"old", "1"}}));
}

TEST(ConfigLoader, readsFiles) {
    const ScratchFolder folder;
    ConfigLoader config(push);
    reports.clear();
    EXPECT_FALSE(config.load(folder / "missing"));
    EXPECT_EQ(reports, "0:Cannot open config file: " + folder / "missing" + "\n|");

    folder.write("bad", "nothing");
    reports.clear();
    EXPECT_FALSE(config.load(folder / "bad"));
    EXPECT_EQ(reports, "1:Failed for loading config file of line(1),Content: nothing\n|1:Cannot parse config file " +
                           folder / "bad" + "\n|");
    EXPECT_FALSE(config.load(folder.path)) << "a folder can be opened, but not read";

    folder.write("old", "\xEF\xBB\xBFold=1");
    EXPECT_TRUE(config.load(folder / "old"));
    EXPECT_TRUE(config.contains("old"));
    const std::string value(1021, 'x'); // with "a=" the 1,023 characters that count
    folder.write("long", "a=" + value + "b=rest\n");
    EXPECT_TRUE(config.load(folder / "long"));
    EXPECT_EQ(config, (ConfigMap{{"a", value}, {"b", "rest"}}));
    EXPECT_TRUE(loadText(config, "a=" + value + "b=rest\nc=1"));
    EXPECT_EQ(config, (ConfigMap{{"a", value}, {"c", "1"}})) << "a buffer drops the rest";
}

struct Settings {
    std::string url, name;
    u8 flag = 9;
    u16 port = 9;
    u32 size = 9;
    int offset = 9;
};
const ConfigField<Settings> settingsFields[] = {
    {"url", &Settings::url, required},
    {"name", &Settings::name, {""}, ConfigField<Settings>::secret},
    {"flag", &Settings::flag, {"1", "DEFAULT_LOG_ENABLE"}},
    {"port", &Settings::port, {"0"}},
    {"size", &Settings::size, {"4", "Kelm::ERROR_LOG_LEVEL"}},
    {"offset", &Settings::offset, {"-1"}},
};

TEST(ConfigLoader, readsFieldsAndReportsThem) {
    ConfigLoader config(push);
    Settings settings;
    loadText(config, "url=u\nname=me\nflag=257\nport=65537\nsize=-1\noffset=-7x");
    EXPECT_TRUE(readFields(config, settingsFields, settings));
    EXPECT_EQ(reports,
              "5:conf:url=u|5:conf:name=***|5:conf:flag=257|5:conf:port=65537|5:conf:size=-1|5:conf:offset=-7x|");
    EXPECT_EQ(settings.name, "me");
    EXPECT_EQ(settings.flag, 1);
    EXPECT_EQ(settings.port, 1);
    EXPECT_EQ(settings.size, 0xFFFFFFFFu);
    EXPECT_EQ(settings.offset, -7);

    loadText(config, "url=");
    EXPECT_TRUE(readFields(config, settingsFields, settings));
    EXPECT_EQ(reports, "5:conf:url=|6:conf:name=\"\" (<const char *>defaulted)|6:conf:flag=DEFAULT_LOG_ENABLE "
                       "(<BYTE>defaulted)|6:conf:port=0 (<PORT_TYPE>defaulted)|6:conf:size=Kelm::ERROR_LOG_LEVEL "
                       "(<SIZE32>defaulted)|6:conf:offset=-1 (<int>defaulted)|");
    EXPECT_EQ(settings.size, 4u);
    EXPECT_EQ(settings.offset, -1);

    loadText(config, "name=other");
    EXPECT_FALSE(readFields(config, settingsFields, settings));
    EXPECT_EQ(reports, "4:conf:not find url=<const char *>\n|");
    EXPECT_EQ(settings.name, "") << "nothing behind the missing key is read";
}

TEST(CommonConfig, takesItsFolderFromTheArguments) {
    CommonConfig::create().initial();
    CommonConfigPath path;
    path = "a.conf";
    EXPECT_EQ(path.text(), "../etc/a.conf");
    CommonConfig::destroy();

    std::string program = "game", folder = "/conf";
    char* arguments[] = {program.data(), folder.data()};
    Service::getInstance().setArgs(2, arguments);
    EXPECT_EQ(CommonConfig::create().initial(), 0);
    path = "a.conf";
    EXPECT_EQ(path.text(), "/conf/a.conf");
    CommonConfig::destroy();
    Service::getInstance().setArgs(0, nullptr);
}

}
