// What player and scripts see of the patch run, the data packages and the downloads. The main loop
// brings it up to date in every frame in which something happens; a phase of 0 means that nothing is
// going on. The phases beyond those of the workers: see the events 1098 to 1100.
#pragma once

#include "launch/packages/data_package_manager.h"
#include "launch/packages/download_storage_manager.h"
#include "launch/patch/patch_asyn_manager.h"

struct ShownProgress {
    PatchAsynManager::ProgressDetail patch{.phase = 0};
    DataPackageManager::ProgressDetail dataPackage;
    DownloadStorageManager::ProgressDetail download;
    bool takeoverPatchProgress = false; // the scripts show the patch run themselves
};
inline ShownProgress shownProgress;

// "Downloading 12.5%": the client-show text of the code, with the percentage and `extra`.
std::string gengerateProgressShowString(const std::string& code, double ratio, const std::string& extra);
// The most exact client-show text that there is for a failure.
std::string gengeratePatchReportString(const std::string& report, int error, const std::string& extra);
