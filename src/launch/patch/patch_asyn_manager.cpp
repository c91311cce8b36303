#include "launch/patch/patch_asyn_manager.h"

#include "launch/login_config.h"

static std::string folderOf(const std::string& url) { return url.substr(0, url.rfind('/') + 1); }

PatchInitialConfig makePatchConfig(const DirectPatchListConfig& info, const std::string& operatePath,
                                   const std::string& recordedVersionUrl) {
    PatchInitialConfig config;
    config.versionUrl = info.patchVersionUrl.empty() ? "http://127.0.0.1/version" : info.patchVersionUrl;
    if (!recordedVersionUrl.empty() && folderOf(recordedVersionUrl) != folderOf(config.versionUrl))
        config.versionUrl = recordedVersionUrl;
    config.patchRoot = operatePath + "patch/";
    config.homePageUrl = info.homePageUrl;

    const auto set = [&](PatchInitialConfig::Source& source, const std::string& url) {
        source.baseUrl = folderOf(url.empty() ? config.versionUrl : url);
        if (const std::string name = url.substr(folderOf(url).size()); !name.empty())
            source.fileName = name;
    };
    set(config.summary, info.patchPackageDefaultUrl);
    set(config.active, info.patchPackageDefaultUrl);
    set(config.bulletin, info.patchBulletinDefaultUrl);
    set(config.loginList, info.patchBulletinDefaultUrl);
    return config;
}

PatchAsynManager::PatchAsynManager(LaunchInitialManager& installer, DataPackageManager& packages)
    : installer(installer),
      packages(packages) {
    publish(found);
}

bool PatchAsynManager::initialConfig(const PatchInitialConfig& newConfig) {
    if (isPatching())
        return false;
    config = newConfig;
    const PatchInitialConfig usual;
    for (const auto source : {&PatchInitialConfig::summary, &PatchInitialConfig::active, &PatchInitialConfig::bulletin,
                              &PatchInitialConfig::loginList}) {
        if ((config.*source).fileName.empty())
            (config.*source).fileName = (usual.*source).fileName;
    }
    return true;
}

bool PatchAsynManager::initialConfig(const std::string& versionUrl, const std::string& patchRoot,
                                     const std::string& baseUrl) {
    PatchInitialConfig changed = config;
    changed.versionUrl = versionUrl;
    changed.patchRoot = patchRoot;
    changed.summary.baseUrl = changed.active.baseUrl = changed.bulletin.baseUrl = changed.loginList.baseUrl = baseUrl;
    return initialConfig(changed);
}

// --- What a run has found

std::shared_ptr<const PatchAsynManager::Found> PatchAsynManager::shown() const {
    const std::lock_guard lock(worker.getMutex());
    return published;
}

void PatchAsynManager::publish(const Found& now) {
    auto copy = std::make_shared<const Found>(now);
    const std::lock_guard lock(worker.getMutex());
    published = std::move(copy);
}

std::string PatchAsynManager::getHomePageUrl() const {
    const auto now = shown();
    return now->center.updateHomePageUrl.empty() ? now->homePageUrl : now->center.updateHomePageUrl;
}

std::string PatchAsynManager::getDataPackageListUrl() const {
    const auto now = shown();
    return now->center.updateDataPackageListUrl.empty() ? now->version.dataPackageListUrl
                                                        : now->center.updateDataPackageListUrl;
}

std::string PatchAsynManager::getUpdateExpectBinaryVerion() const {
    const auto now = shown();
    return now->center.updateReleaseVer.empty() ? now->release : now->center.updateReleaseVer;
}

std::string PatchAsynManager::getVersionKeyContent(const std::string& key) const {
    const auto now = shown();
    const auto value = now->versionKeys.find(key);
    return value == now->versionKeys.end() ? "" : value->second;
}
