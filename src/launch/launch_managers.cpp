#include "launch/launch_managers.h"

#include <memory>

static std::unique_ptr<LaunchManagers> managers;

LaunchManagers& launchManagers() {
    if (!managers)
        managers = std::make_unique<LaunchManagers>();
    return *managers;
}

void closeLaunch() {
    if (managers) { // all at once: a transfer may need a second to notice it
        managers->patches.requestStop();
        managers->packages.requestStop(); // the patch updater may be loading a catalogue through it
        managers->downloads.requestStop();
    }
    managers.reset();
}

LaunchInitialManager& LaunchInitialManager::getGlobalManager() { return launchManagers().installer; }
DataPackageManager& DataPackageManager::getGlobalManager() { return launchManagers().packages; }
DownloadStorageManager& DownloadStorageManager::getGlobalManager() { return launchManagers().downloads; }
PatchAsynManager& PatchAsynManager::getGlobalManager() { return launchManagers().patches; }
