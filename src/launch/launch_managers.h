// The four managers of the launch. The first call creates them, on the frame thread.
#pragma once

#include "launch/install/launch_initial_manager.h"
#include "launch/packages/data_package_manager.h"
#include "launch/packages/download_storage_manager.h"
#include "launch/patch/patch_asyn_manager.h"

struct LaunchManagers {
    LaunchInitialManager installer;
    DataPackageManager packages;
    DownloadStorageManager downloads;
    PatchAsynManager patches{installer, packages}; // its worker uses both, so it goes first
};

LaunchManagers& launchManagers();
// Stops the workers, waits for them, and forgets everything. The application calls it at its end,
// while the engine, the tables and the log still live.
void closeLaunch();
