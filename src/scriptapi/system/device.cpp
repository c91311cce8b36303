// The device and the application around the game, files below the storage folder, and tools for texts.
#include "engine/files/files.h"
#include "engine/text/utf8.h"
#include "framework/bytes/digest.h"
#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/text/date.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/texts.h"

#include <numeric>

using Texts = std::vector<std::string>;

namespace {

template<auto call> struct OnHost;
template<class R, class... A, R (Host::*call)(A...)> struct OnHost<call> {
    static std::decay_t<R> ask(std::decay_t<A>... arguments) { return (Host::get().*call)(arguments...); }
};
template<auto call> constexpr auto onHost = +OnHost<call>::ask;

std::string r_GetUserCenterMenuContent(std::string key) {
    const auto& menus = launchManagers().installer.getUserCenterMenus();
    const auto found = menus.find(key);
    return found == menus.end() ? "" : found->second;
}
Texts r_GetUserCenterMenuKeys() {
    Texts keys;
    for (const auto& [key, content] : launchManagers().installer.getUserCenterMenus())
        keys.push_back(key);
    return keys;
}

// For platforms with notifications and purchases of their own. This one has none.
void r_CallOnBackgroundNotification(std::string, std::string, int) {}
void r_RemoveAllOnBackgroundNotification() {}
void r_RequireIAPInfo(Texts) {}
Texts r_GetIAPCodeList() { return {}; }
std::string r_GetIAPParamWithCode(std::string, int) { return ""; }

// Files. What leads out of the storage folder is treated as missing.

std::optional<std::string> confinedPath(const std::string& relative) {
    const auto inner = Kelm::innerPath(relative);
    if (relative.starts_with('/') || !inner)
        return {};
    return Kelm::joinRelativePath(Kelm::Log::getFileAbsolutePath(), *inner);
}

std::optional<Kelm::FILE_ENTRY_STAT> entryOf(const std::string& relative) {
    const auto path = confinedPath(relative);
    Kelm::FILE_ENTRY_STAT entry;
    if (!path || !Kelm::statEntryOfPath(*path, entry))
        return {};
    return entry;
}

int r_GetFileEntryType(std::string path) {
    const auto entry = entryOf(path);
    return entry && entry->kind != Kelm::FILE_ENTRY_STAT::other ? entry->kind : -1;
}

std::string r_GetFileEntryInfoDesc(std::string path, std::vector<int> kinds) {
    const auto entry = entryOf(path);
    if (!entry)
        return "";
    const auto wanted = [&](int kind) {
        return kinds.empty() || std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
    };
    std::string text;
    if (wanted(0))
        text = "FileBytes=" + std::to_string(entry->size) +
               "|FileSizeDesc=" + PatchAsynManager::generateSizeString(entry->size);
    if (wanted(1))
        text += (text.empty() ? "" : "|") + ("ModifyTimeSec=" + std::to_string(entry->modificationTime)) +
                "|ModifyDateTime=" + toText(Kelm::DateTime(entry->modificationTime));
    return text;
}

Texts r_ListEntriesInRelativePath(std::string path, std::vector<int> kinds, bool withPath) {
    const int mask = std::accumulate(kinds.begin(), kinds.end(), kinds.empty() ? Kelm::LIST_BOTH : 0,
                                     [](int all, int kind) { return kind == 0 || kind == 1 ? all | 1 << kind : all; });
    const auto folder = confinedPath(path);
    Texts names;
    if (folder && mask)
        for (const Kelm::FILE_ENTRY_PAIR& entry : Kelm::listEntriesInDirectory(*folder, mask))
            names.push_back(withPath ? Kelm::joinRelativePath(path, entry.name) : entry.name);
    return names;
}

void r_RemoveEntryForPath(std::string relative, int mode) {
    const auto path = confinedPath(relative);
    const auto entry = entryOf(relative);
    if (!entry || Kelm::innerPath(relative) == "") // a missing text would mean the whole storage folder
        return;
    if (mode == 0)
        entry->kind == Kelm::FILE_ENTRY_STAT::directory ? Kelm::removeDirectoryOfPath(*path)
                                                        : Kelm::removeFileOfPath(*path);
    else if ((mode == 1 || mode == 2) && entry->kind == Kelm::FILE_ENTRY_STAT::directory)
        Kelm::truncateDirectory(*path, mode == 1);
    engine::Files::forgetLookups();
}

// Texts

int r_CountStringUTF8(std::string text) { return int(std::ranges::count_if(text, engine::startsCharacter)); }

Texts r_SplitUtf8Character(std::string text) {
    Texts characters;
    for (const char c : text)
        if (characters.empty() || engine::startsCharacter(c))
            characters.emplace_back(1, c);
        else
            characters.back() += c;
    return characters;
}

std::string r_JoinSplitString(Texts pieces, std::string separator) {
    std::string text;
    for (const std::string& piece : pieces)
        text += (&piece == pieces.data() ? "" : separator) + piece;
    return text;
}

std::string r_CheckSumForString(std::string text) { return Wrap::GenBufferMD5Str(text); }
std::string r_ByteSizeToStringDesc(int bytes, int precision) {
    return generateByteSizeToStringDesc(u32(bytes), precision);
}
std::string r_FilterStringByShitList(std::string text) {
    ForbiddenStringInfoReader::getInstance().filterForbiddenString(text, 255);
    return text;
}

Texts r_ParseKeyFromString(std::string source, std::string pairSeparators, std::string keyValueSeparators, Texts keys) {
    std::map<std::string, std::string> values;
    LaunchInitialManager::parseKeySourceToMap(source, pairSeparators, keyValueSeparators, values);
    for (std::string& key : keys)
        key = values[key];
    return keys;
}

}

const ScriptTable deviceFunctions{
    everySpace,
    {
        script<"ExitGame", onHost<&Host::platformExitGame>>(),
        script<"OpenUrlInSystemExplorer", onHost<&Host::openURLInExplore>>(),
        script<"SetPlayerValidLevel", onHost<&Host::setAppAccountValidateLevel>>(),
        script<"GetScreenOrientation", onHost<&Host::getDeviceOrientation>>(),
        script<"SetScreenOrientation", onHost<&Host::resetDeviceOrientation>>(),
        script<"CallBackgroundDataCount", onHost<&Host::callBackgroundDataFeedback>>(),
        script<"GetNetworkStatusCode", onHost<&Host::parseNetworkStatus>>(),
        script<"FetchUserCenterStatus", onHost<&Host::fetchUserCenterStatusWithKey>>(),
        script<"CallUserCenterByKey", onHost<&Host::callUserCenterActivityWithKey>>(),
        SCRIPT_FN(GetUserCenterMenuKeys),
        SCRIPT_FN(GetUserCenterMenuContent),
        SCRIPT_FN(CallOnBackgroundNotification),
        SCRIPT_FN(RemoveAllOnBackgroundNotification),
        SCRIPT_FN(RequireIAPInfo),
        SCRIPT_FN(GetIAPCodeList),
        SCRIPT_FN(GetIAPParamWithCode),

        SCRIPT_FN(GetFileEntryType),
        SCRIPT_FN(GetFileEntryInfoDesc),
        SCRIPT_FN(ListEntriesInRelativePath),
        SCRIPT_FN(RemoveEntryForPath),

        SCRIPT_FN(CountStringUTF8),
        SCRIPT_FN(SplitUtf8Character),
        SCRIPT_FN(JoinSplitString),
        SCRIPT_FN(CheckSumForString),
        SCRIPT_FN(ByteSizeToStringDesc),
        SCRIPT_FN(FilterStringByShitList),
        SCRIPT_FN(ParseKeyFromString),
    },
};
