// The texts that a patch server offers: versions, servers, and catalogues of data packages.
//
// A text may hold sections. The section orders of a game name the sections that count for it; the
// first of them that has a key wins over the key at the top of the text.
#pragma once

#include "framework/text/config_loader.h"
#include "launch/packages/package_entry.h"

#include <string>
#include <string_view>
#include <vector>

using SectionOrders = std::vector<std::string>;

const std::string* getKeyFromSectionOrders(const Kelm::ConfigMap& map, std::string_view key,
                                           const SectionOrders& orders); // nullptr when there is none

struct PatchVersionConfig {
    std::string pelixBinaryRelease; // these three must be there, but may be empty
    std::string patchActiveVer;
    std::string patchSummaryVer;
    u8 isExamineMode = 0;
    u8 forbidPatchUITakeOver = 0;
    std::string verifyCenterUrl;
    std::string dataPackageListUrl;
    std::string specialCustomExtend;
    std::string protocolAssembleCode;
    std::string homePageUrl;
    std::string compatibleVersionList;
    std::string preloadDataPackageGroups;
    std::string patchSummaryName;
    std::string patchSummaryUrl;
    std::string patchActiveName;
    std::string patchActiveUrl;
    std::string bulletinSerial; // "<always>": the bulletin is fetched every time
    std::string bulletinUrl;
    std::string forceLoginListUrl;
    std::string patchActiveMD5;
    std::string patchSummaryMD5;
    std::string clientLanderName;
    u8 isUseLoginList = 0;

    bool load(std::string_view text, const SectionOrders& orders);
    void storeContent(Kelm::ConfigMap& map) const { map = content; } // everything in the text

private:
    Kelm::ConfigMap content;
};

struct VerifyCenterConfig {
    std::string updateReleaseVer; // must be there
    std::string updateCompatibleVersionList;
    std::string updateVersionConfigUrl;
    std::string updateDataPackageListUrl;
    std::string updateApplicationUrl;
    std::string updateHomePageUrl;

    bool load(std::string_view text, const SectionOrders& orders);
};

struct LoginServerItem {
    std::string key, name, address, port, description, purchaseUrl, purchaseName;
};
// 0; 13: no such text, 14: no server, 15: one lacks its name, address or port (those before it stay).
int parseLoginList(std::string_view text, std::vector<LoginServerItem>& list);

struct PreloadDataPackageGroupItem {
    std::string name, url;
};
// "name@url|name@url". 0, or the code of the last bad item: 23 too long, 22 incomplete.
int parsePreloadDataPackageGroupList(std::string_view text, std::vector<PreloadDataPackageGroupItem>& list);

// The catalogue of one group. False when it is another group's, lacks something, or has names that
// lead out of the package folder.
bool loadDataPackageList(std::string_view text, const std::string& groupName,
                         std::map<std::string, PackageListEntry>& entries);
