#include "launch/launch_managers.h"

#include <memory>

static std::unique_ptr<LaunchManagers> managers;

LaunchManagers& launchManagers() {
    if (!managers)
        managers = std::make_unique<LaunchManagers>();
    return *managers;
}

void closeLaunch() {
    if (managers)
        managers->packages.stop(); // the patch updater may be loading a catalogue through it
    managers.reset();
}

LaunchInitialManager& LaunchInitialManager::getGlobalManager() { return launchManagers().installer; }
DataPackageManager& DataPackageManager::getGlobalManager() { return launchManagers().packages; }
DownloadStorageManager& DownloadStorageManager::getGlobalManager() { return launchManagers().downloads; }
PatchAsynManager& PatchAsynManager::getGlobalManager() { return launchManagers().patches; }
