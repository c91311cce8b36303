#include "sample/package.h"

#include "framework/bytes/digest.h"
#include "practice/cipher.h"
#include "tables/presentation.h"
#include "tables/reading/reader_manager.h"
#include "tables/system.h"
#include "tables/texts.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace fs = std::filesystem;
using namespace Config;
using Kelm::writeTable;

namespace {

// What the player reads. Scripts ask for a text by its name: GetClientShow("log_in", {}). Each "#$1"
// stands for an argument.
const std::pair<const char*, const char*> texts[] = {
    {"account", "Account"},
    {"password", "Password"},
    {"log_in", "Log in"},
    {"new_account", "New account"},
    {"first_steps", "Try alice with the password secret."},
    {"welcome", "Welcome!"},
    {"name", "What is your name?"},
    {"begin", "Begin"},
    {"log_out", "Log out"},
    {"last_login", "Last here on #$1"},
    {"fields_empty", "Please fill in both fields."},
    {"name_empty", "Please enter a name."},

    {"connecting", "Looking for the castle …"},
    {"logging_in", "Knocking at the gate …"},
    {"registering", "Writing you into the book …"},
    {"entering", "The gate opens …"},
    {"no_server", "There is no server to play on."},

    // Errors of the server and of the connection; GetLastErrorString() tells the name of the last one.
    {"error_kelm_remote", "The connection was lost."},
    {"error_kelm_pingtimeout", "The server doesn't answer."},
    {"error_kelm_netblock", "The server can't be reached."},
    {"error_kelm_host", "The server can't be reached."},
    {"error_kelm_timeout", "The server doesn't answer."},
    {"error_proto_userpass", "The account or the password is wrong."},
    {"error_proto_duplicate", "This name is taken."},
    {"error_proto_town", "Your town doesn't let you in today."},
    {"error_proto_online", "You are playing on another device."},
    {"error_proto_closed", "The server is closed for now."},
    {"unknown_error", "Something went wrong. (#$1)"},
    {"unknown_error_-500101", "There is no network."}, // the network's own errors
    {"unknown_error_-500111", "The server can't be reached."},
    {"unknown_error_-500113", "The server can't be reached."},
    {"error_custom_system_release", "There is a new version of the game. Please install it."},
    {"error_custom_logout", "See you soon!"},
    {"error_custom_serverlist", "There is no server to play on."},
    {"error_custom_serverkey", "This server is gone."},

    // The launch. #$1 is the part that is done, #$2 what it is about.
    {"install_prompt", "Unpacking the game. This happens only once."},
    {"install_launch", "Starting …"},
    {"install_analyse", "Looking through the package …"},
    {"install_storage", "Making room …"},
    {"install_writting", "#$1"},
    {"install_complete", "Ready"},
    {"patch_launch", "Looking for news …"},
    {"patch_pack_connect", "Looking for news …"},
    {"patch_summary_download", "Fetching the new version: #$1"},
    {"patch_downloading", "Fetching the new version: #$1"},
    {"patch_check", "Checking what came …"},
    {"patch_summary_analyse", "Unpacking the new version …"},
    {"patch_analyse", "Unpacking the new version …"},
    {"patch_summary_writting", "Unpacking the new version: #$1"},
    {"patch_writting", "Unpacking the new version: #$1"},
    {"patch_apply", "Ready"},
    {"patch_skip", "Ready"},
    {"network_show", "Network: #$1"},

    // Its failures. #$1 is the number of the error.
    {"install_failcode", "This package is broken. (#$1)"},
    {"install_failstorage", "There is no room for the game on this device. (#$1)"},
    {"patch_failhost", "The server of the game can't be found. (#$1)"},
    {"patch_failnetwork", "The server of the game can't be reached. (#$1)"},
    {"patch_failtimeout", "The server of the game doesn't answer. (#$1)"},
    {"patch_failcurl", "The connection was lost. (#$1)"},
    {"patch_failwrite", "There is no room for the new version on this device. (#$1)"},
    {"patch_failfile", "The new version is broken. (#$1)"},
    {"patch_failcorrupt", "The new version came incomplete. (#$1)"},
    {"patch_failread", "The new version can't be read. (#$1)"},
    {"patch_faillock", "The new version can't be read. (#$1)"},
    {"patch_failcode", "The new version can't be used. (#$1)"},
    {"patch_failsystem", "There is no room for the new version on this device. (#$1)"},
    {"patch_failremotepreload", "The server of the game can't be reached. (#$1)"},
    {"patch_faileserverlist", "There is no server to play on. (#$1)"},
    {"patch_curl", "The connection was lost. (#$1)"},
    {"touch_exit", "Touch the screen to leave."},
    {"game_exiting", "Goodbye!"},
};

void addTexts(PackageEntries& tables) {
    std::vector<StringTableInfo> strings;
    std::vector<ClientShowInfo> shown;
    for (const auto& [name, text] : texts) {
        const u32 id = u32(strings.size()) + 1;
        strings.push_back({.stringId = id, .texts = {text}});
        shown.push_back({.showId = id, .name = name, .stringId = id});
    }
    tables[std::string(StringTableInfo::file)] = writeTable(strings);
    tables[std::string(ClientShowInfo::file)] = writeTable(shown);
}

std::string read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

// Scripts call a picture by the name of its file, without the ending.
std::string pictureStyles() {
    std::vector<UIStyle> styles;
    const auto add = [&](const std::string& name, const std::string& picture) {
        styles.push_back({.id = {u32(styles.size()) + 1}, .name = name, .picture = picture, .scale = 1'000'000});
    };
    for (const auto& file : fs::directory_iterator(SAMPLE_FOLDER "/ui"))
        add(file.path().stem(), file.path().stem().string() + ".pn_");
    add("prelaunch", "logo.pn_"); // shown while the game starts
    return writeTable(styles);
}

PackageEntries tables() {
    PackageEntries tables;
    for (const std::string_view file : ReaderManager::getFiles())
        tables[std::string(file)] = std::string(4, '\0'); // no rows

    GlobalConfigInfo settings{.configId = 1, .allowedLanguages = {0}};
    settings.custom.scriptLists[1] = {{"login"}};                         // VeskScripts/login.lua
    settings.custom.scriptLists[4] = {{"login_screen"}, {"city_screen"}}; // VeskScripts/ui/
    settings.custom.scriptLists[5] = {{"news"}};
    const auto put = [&]<class T>(const std::vector<T>& rows) { tables[std::string(T::file)] = writeTable(rows); };
    put(std::vector{settings});
    put(std::vector<LanguageConfigInfo>{{.languageId = 0, .code = {"en"}, .description = {"English"}}});
    put(std::vector<defaultLayer>{{.order = 100, .name = "ui"}, {.order = 200, .name = "loading"}});
    put(std::vector<UIFont>{{.id = {1}, .name = "plain", .fontName = "Quicksand-Bold"},
                            {.id = {2}, .name = "BaseFont_1", .fontName = "Quicksand-Bold"}}); // of the launch
    put(std::vector<UIColor>{
        {.id = 1, .name = "white", .red = 255, .green = 255, .blue = 255, .alpha = 255},
        {.id = 2, .name = "soft", .red = 205, .green = 189, .blue = 234, .alpha = 255},
        {.id = 3, .name = "warning", .red = 255, .green = 179, .blue = 138, .alpha = 255},
        {.id = 4, .name = "dark", .red = 59, .green = 23, .blue = 48, .alpha = 255},
    });
    tables[std::string(UIStyle::file)] = pictureStyles();
    addTexts(tables);
    return tables;
}

}

PackageEntries samplePackage(const std::string& patchVersionUrl) {
    const std::string root = "assets/Resources/";
    PackageEntries entries;
    for (const auto& file : fs::recursive_directory_iterator(SAMPLE_FOLDER)) {
        if (!file.is_regular_file())
            continue;
        fs::path name = file.path().lexically_relative(SAMPLE_FOLDER);
        if (name.extension() == ".png")
            name.replace_extension(".pn_"); // the ending by which the game knows its pictures
        entries[root + name.string()] = read(file.path());
    }
    for (const auto& [name, bytes] : tables())
        entries[root + "config/" + name] = bytes;
    entries[root + "font/Quicksand-Bold.ttf"] = read(SAMPLE_FONT);
    entries["assets/dimension.conf"] = "DimensionWidth=960\nDimensionHeight=640\n"; // the design of all screens
    entries[root + "gateway-c2g.key"] = practice::clientKey();
    entries[root + "gateway-g2c.key"] = practice::gatewayKey();

    // Rules of the battle and of the economy; this game has neither.
    entries[root + "VeskScripts/ComputeValue.lua"] = "function main() end\n";
    for (const char* name : {"AttributeManager", "ScoreScrambleRule", "FundExchangeRule", "TimeAccelerateRule",
                             "WeightLockRatioRule", "PeriodTimingRule", "unit"})
        entries[root + "VeskScripts/luaFunction/" + name + ".lua"] = "";

    // The game installs itself again when this code is a new one, so it always plays the newest scripts.
    MD5Cumulater digest;
    for (const auto& [name, bytes] : entries)
        digest.append(name + bytes);
    entries[root + "login.conf"] = "PatchVersionUrl=" + patchVersionUrl +
                                   "\nGameBinaryVersion=1.0\nSpecialCustomCode=" + digest.calculateCurrent() + "\n";
    return entries;
}
