#include "launch/downloaded_configs.h"

#include "framework/text/text.h"

using Kelm::ConfigLoader;
using Kelm::ConfigMap;

const std::string* getKeyFromSectionOrders(const ConfigMap& map, std::string_view key, const SectionOrders& orders) {
    for (const std::string& section : orders) {
        if (const auto found = ConfigLoader::findKey(map, key, section.c_str()); found != map.end())
            return &found->second;
    }
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

namespace {

using Version = PatchVersionConfig;
using Center = VerifyCenterConfig;

const Kelm::ConfigField<Version> versionFields[] = {
    {"PelixBinaryRelease", &Version::pelixBinaryRelease, Kelm::required},
    {"PatchActiveVer", &Version::patchActiveVer, Kelm::required},
    {"PatchSummaryVer", &Version::patchSummaryVer, Kelm::required},
    {"IsExamineMode", &Version::isExamineMode, {"0"}},
    {"ForbidPatchUITakeOver", &Version::forbidPatchUITakeOver, {"0"}},
    {"VerifyCenterUrl", &Version::verifyCenterUrl, {""}},
    {"DataPackageListUrl", &Version::dataPackageListUrl, {""}},
    {"SpecialCustomExtend", &Version::specialCustomExtend, {""}},
    {"ProtocolAssembleCode", &Version::protocolAssembleCode, {""}},
    {"HomePageUrl", &Version::homePageUrl, {""}},
    {"CompatibleVersionList", &Version::compatibleVersionList, {""}},
    {"PreloadDataPackageGroups", &Version::preloadDataPackageGroups, {""}},
    {"PatchSummaryName", &Version::patchSummaryName, {""}},
    {"PatchSummaryUrl", &Version::patchSummaryUrl, {""}},
    {"PatchActiveName", &Version::patchActiveName, {""}},
    {"PatchActiveUrl", &Version::patchActiveUrl, {""}},
    {"BulletinSerial", &Version::bulletinSerial, {""}},
    {"BulletinUrl", &Version::bulletinUrl, {""}},
    {"ForceLoginListUrl", &Version::forceLoginListUrl, {""}},
    {"PatchActiveMD5", &Version::patchActiveMD5, {""}},
    {"PatchSummaryMD5", &Version::patchSummaryMD5, {""}},
    {"ClientLanderName", &Version::clientLanderName, {""}},
    {"IsUseLoginList", &Version::isUseLoginList, {"0"}},
};

const Kelm::ConfigField<Center> centerFields[] = {
    {"UpdateReleaseVer", &Center::updateReleaseVer, Kelm::required},
    {"UpdateCompatibleVersionList", &Center::updateCompatibleVersionList, {""}},
    {"UpdateVersionConfigUrl", &Center::updateVersionConfigUrl, {""}},
    {"UpdateDataPackageListUrl", &Center::updateDataPackageListUrl, {""}},
    {"UpdateApplicationUrl", &Center::updateApplicationUrl, {""}},
    {"UpdateHomePageUrl", &Center::updateHomePageUrl, {""}},
};

// The keys that count for this game, without their sections.
template<class T, std::size_t count>
ConfigMap chosenKeys(const ConfigMap& map, const Kelm::ConfigField<T> (&fields)[count], const SectionOrders& orders) {
    ConfigMap chosen;
    for (const auto& field : fields) {
        if (const std::string* value = getKeyFromSectionOrders(map, field.key, orders))
            chosen[field.key] = *value;
    }
    return chosen;
}

bool loadText(ConfigLoader& loader, std::string_view text, ConfigLoader::Sections sections) {
    return loader.load(text.data(), text.size(), sections);
}

}

bool PatchVersionConfig::load(std::string_view text, const SectionOrders& orders) {
    ConfigLoader loader;
    if (!loadText(loader, text, ConfigLoader::withSections) ||
        !readFields(chosenKeys(loader, versionFields, orders), versionFields, *this))
        return false;
    content = std::move(loader);
    return true;
}

bool VerifyCenterConfig::load(std::string_view text, const SectionOrders& orders) {
    ConfigLoader loader;
    return loadText(loader, text, ConfigLoader::withSections) &&
           readFields(chosenKeys(loader, centerFields, orders), centerFields, *this);
}

int parseLoginList(std::string_view text, std::vector<LoginServerItem>& list) {
    ConfigLoader loader;
    if (!loadText(loader, text, ConfigLoader::withoutSections))
        return 13;
    const auto content = [&](const std::string& key) {
        const auto found = loader.find(key);
        return found == loader.end() ? std::string() : found->second;
    };
    const std::vector<std::string> keys = Wrap::stringTrimmedToken(content("ServerNameList"), ",");
    if (keys.empty())
        return 14;
    list.clear();
    for (const std::string& key : keys) {
        LoginServerItem server{key,
                               content(key + "ServerName"),
                               content(key + "ServerIP"),
                               content(key + "ServerPort"),
                               content(key + "ServerDesc"),
                               content(key + "PurchaseUrl"),
                               content(key + "PurchaseName")};
        if (server.name.empty() || server.address.empty() || server.port.empty())
            return 15;
        list.push_back(std::move(server));
    }
    return 0;
}

int parsePreloadDataPackageGroupList(std::string_view text, std::vector<PreloadDataPackageGroupItem>& list) {
    int result = 0;
    for (const std::string& item : Wrap::stringTrimmedToken(text, "|")) {
        const std::size_t at = std::min(item.find('@'), item.size());
        const std::string name = ConfigLoader::trim(item.substr(0, at));
        const std::string url = ConfigLoader::trim(std::string_view(item).substr(std::min(at + 1, item.size())));
        if (item.size() >= 1024)
            result = 23;
        else if (name.empty() || url.empty())
            result = 22;
        else
            list.push_back({name, url});
    }
    return result;
}

bool loadDataPackageList(std::string_view text, const std::string& groupName,
                         std::map<std::string, PackageListEntry>& entries) {
    ConfigLoader loader;
    if (!loadText(loader, text, ConfigLoader::withSections))
        return false;
    const auto owner = loader.find("groupName");
    if (owner == loader.end() || owner->second != groupName)
        return false;

    const Kelm::ConfigField<PackageListEntry> fields[] = {
        {"packageUrl", &PackageListEntry::packageUrl, Kelm::required},
        {"targetPath", &PackageListEntry::targetPath, {""}},
        {"packageVersion", &PackageListEntry::packageVersion, Kelm::required},
        {"packageMode", &PackageListEntry::packageMode, {""}},
        {"packageDesc", &PackageListEntry::packageDesc, {""}},
        {"packageMD5", &PackageListEntry::packageMD5, {""}},
    };
    std::map<std::string, PackageListEntry> read;
    const auto add = [&](const std::string& name, const ConfigMap& keys, const char* section) {
        PackageListEntry entry{.groupName = groupName, .entryName = name};
        if (!readFields(keys, fields, entry, nullptr, section))
            return false;
        if (!entry.confine())
            return false;
        read[name] = std::move(entry);
        return true;
    };

    if (const auto list = loader.find("entryList"); list != loader.end()) {
        for (const std::string& name : Wrap::stringTrimmedToken(list->second, ",;|")) {
            ConfigMap keys;
            for (const auto& field : fields) {
                if (const auto found = loader.find(std::string(field.key) + "-" + name); found != loader.end())
                    keys[field.key] = found->second;
            }
            if (!add(name, keys, nullptr))
                return false;
        }
    }
    for (const std::string& name : ConfigLoader::listGroups(loader)) {
        if (!add(name, loader, name.c_str()))
            return false;
    }
    entries = std::move(read);
    return true;
}
