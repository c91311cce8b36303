#include "launch/login_config.h"

#include "engine/files/files.h"
#include "framework/files.h"
#include "framework/text/config_loader.h"
#include "framework/text/text.h"

#include <algorithm>

using Kelm::Log;

namespace {

using Config = DirectPatchListConfig;
using Field = Kelm::ConfigField<Config>;

const Field fields[] = {
    {"PatchVersionUrl", &Config::patchVersionUrl, Kelm::required},
    {"VerifyUrl", &Config::verifyUrl, {""}},
    {"PatchPriorSection", &Config::patchPriorSection, {""}},
    {"PatchPresetSummary", &Config::patchPresetSummary, {""}},
    {"ChargeHostKey", &Config::chargeHostKey, {""}},
    {"GameBinaryVersion", &Config::gameBinaryVersion, {""}},
    {"LogPath", &Config::logPath, {""}},
    {"ForceLogLevel", &Config::forceLogLevel, {"4", "Kelm::ERROR_LOG_LEVEL"}},
    {"EnableCommonLog", &Config::enableCommonLog, {"0", "DEFAULT_LOG_ENABLE"}},
    {"EnableTraceLog", &Config::enableTraceLog, {"0", "DEFAULT_LOG_ENABLE"}},
    {"InitialProtocolAssemblies", &Config::initialProtocolAssemblies, {""}},
    {"DefaultIP", &Config::defaultIP, {""}},
    {"DefaultPort", &Config::defaultPort, {""}},
    {"HomePageUrl", &Config::homePageUrl, {""}},
    {"UserCenterUrl", &Config::userCenterUrl, {""}},
    {"PatchPackageDefaultUrl", &Config::patchPackageDefaultUrl, {""}},
    {"PatchBulletinDefaultUrl", &Config::patchBulletinDefaultUrl, {""}},
    {"PatchServerListDefaultUrl", &Config::patchServerListDefaultUrl, {""}},
    {"VeskClientListenPort", &Config::veskClientListenPort, {"0"}},
    {"ShowPackageStatus", &Config::showPackageStatus, {"1"}},
    {"EnableLagCheck", &Config::enableLagCheck, {"0"}},
    {"ShowNetLog", &Config::showNetLog, {"-1"}},
    {"SpecialCustomCode", &Config::specialCustomCode, {""}},
    {"VeskClientAccount", &Config::veskClientAccount, {""}, Field::secret},
    {"VeskClientPassword", &Config::veskClientPassword, {""}, Field::secret},
};

DirectPatchListConfig loginInfo;

}

template<class... Source> bool DirectPatchListConfig::loadFrom(bool strict, const Source&... source) {
    clear();
    Kelm::ConfigLoader loader(strict ? Kelm::configLogErrorKelm : Kelm::ConfigLoader::printEmpty);
    Config read;
    if (!loader.load(source...) || !readFields(loader, fields, read))
        return false;
    read.showNetLog = std::max(read.showNetLog, 0);
    *this = std::move(read);
    return true;
}

bool DirectPatchListConfig::load(const char* text, std::size_t length, bool strict) {
    return loadFrom(strict, text, length);
}
// Read like the text from the package. A loader that reads the file itself takes the rest of a very long
// line for another one, and would refuse an installed copy of what the package may hold.
bool DirectPatchListConfig::load(const std::string& path, bool strict) {
    const auto text = Kelm::readFileOfPath(path);
    return text ? load(text->data(), text->size(), strict) : loadFrom(strict, path); // which reports why
}

const DirectPatchListConfig& getLoginInfo() { return loginInfo; }

bool loadLoginConfig(bool fromBuffer, bool strict) {
    const engine::Files& files = engine::Files::get();
    if (!fromBuffer)
        return loginInfo.load(files.resolve(loginConfigFilename), strict);
    const std::string text = files.read(loginConfigFilename);
    Log::log_f(Kelm::OFF_LOG_LEVEL, "Config:%s", hideSecretSettings(text).c_str());
    return loginInfo.load(text.data(), text.size(), strict);
}

std::string hideSecretSettings(std::string_view text) {
    std::string shown;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size() - 1) + 1;
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(end);
        const std::string_view key = Common::trimmed(line.substr(0, line.find('=')));
        const bool isSecret = std::ranges::any_of(fields, [&](const Field& field) {
            return field.secrecy == Field::secret && key.ends_with(field.key);
        }); // in a comment too
        if (isSecret)
            shown.append(key).append(line.ends_with('\n') ? "=***\n" : "=***");
        else
            shown += line;
    }
    return shown;
}
