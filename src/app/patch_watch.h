// What player and scripts hear of the patch runs, and what the runs have changed until the game goes on.
// It outlives the scenes: a new one goes on with the run that the old one has seen begin.
//
//     if (patches.hasRun()) { // in every frame
//         showStatus(watch.follow());
//         if (!isPatching && watch.mayApply())
//             finishPatch(); // begins with takeRun()
//     }
#pragma once

#include "app/progress_watch.h"

#include <string>
#include <utility>

class PatchWatch {
public:
    void showRecordedVersion(); // nothing newer has been announced

    void announceVersion();    // that a run has found, to the log and the scripts
    std::string follow();      // the text to show; "": none
    static bool isTextShown(); // the scripts may have taken over

    // The run is over. The scripts hear of changed resources first, and may hold the old ones a while
    // longer; then the new ones get into place.
    bool mayApply();
    void takeRun();

    void tellApplied();                          // unless nobody has heard of the run
    void tellFailure(const std::string& report); // of the run, or of applying it
    void expectNextRun();                        // it goes on where this one stood
    void forgetRun();

    // Since the game last went on; asking ends it.
    bool takeResourcesChanged() { return std::exchange(resourcesChanged, false); }
    bool takeReloadNeeded() { return std::exchange(reloadNeeded, false); } // of tables and scripts

private:
    static void tell(u32 phase);

    HoldWatch holds;
    bool isFirstRun = true;
    bool resourcesChanged = false, reloadNeeded = false;
    std::string shownVersion = "VERSION ONLY INITIALED";
};
