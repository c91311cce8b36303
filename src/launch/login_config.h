// "login.conf", the settings with which a game is deployed: where patches come from, the default
// server, switches of the logs. It ships in the application package; an installed or patched copy
// wins. The process has one parsed copy, read on the frame thread.
#pragma once

#include "framework/log/log.h"
#include "framework/types.h"

#include <string>
#include <string_view>

struct DirectPatchListConfig {
    std::string patchVersionUrl; // "PatchVersionUrl"; the only key that must be there
    std::string verifyUrl;
    std::string patchPriorSection;  // the first section that counts in downloaded configurations
    std::string patchPresetSummary; // the full patch that is part of the package already
    std::string chargeHostKey;
    std::string gameBinaryVersion;
    std::string logPath;
    u32 forceLogLevel = Kelm::ERROR_LOG_LEVEL;
    u8 enableCommonLog = 0;
    u8 enableTraceLog = 0;
    std::string initialProtocolAssemblies;
    std::string defaultIP;
    std::string defaultPort;
    std::string homePageUrl;
    std::string userCenterUrl;
    std::string patchPackageDefaultUrl;
    std::string patchBulletinDefaultUrl;
    std::string patchServerListDefaultUrl;
    u16 veskClientListenPort = 0; // 0: no script console
    u8 showPackageStatus = 1;
    u8 enableLagCheck = 0;
    int showNetLog = 0; // never below 0
    std::string specialCustomCode;
    std::string veskClientAccount; // whoever may use the script console; both or nobody
    std::string veskClientPassword;

    // Both answer false, and leave everything at its default, when the text can't be parsed or names
    // no "PatchVersionUrl". Only strict loads report errors.
    bool load(const char* text, std::size_t length, bool strict);
    bool load(const std::string& path, bool strict);
    void clear() { *this = {}; }

private:
    template<class... Source> bool loadFrom(bool strict, const Source&... source);
};

inline constexpr const char* loginConfigFilename = "login.conf";

// The one copy. Empty before the first load and after a failed one.
const DirectPatchListConfig& getLoginInfo();
// With fromBuffer the application package counts, too, and the text goes to the log. Without it only
// a copy in a native folder is found.
bool loadLoginConfig(bool fromBuffer, bool strict);
inline bool isTimeOutCheckerEnabled() { return getLoginInfo().enableLagCheck != 0; }

std::string hideSecretSettings(std::string_view text); // "VeskClientPassword=***"
