/*
 * Turns the state of the patch manager into one text for the player and into events for the
 * scripts, and decides when a finished run may be applied. follow() and mayApply() share the phase
 * in shownProgress.patch, where `releasing` marks the wait for the scripts. What the runs have
 * changed adds up over several of them until it is taken.
 */
#include "app/patch_watch.h"

#include "launch/shown_progress.h"

using std::chrono::milliseconds;

// What shownProgress.patch says beside the phases of the run itself. `unseen`: the run may find nothing new
// and be over before anybody notices. `releasing`: it is over, the scripts let go of the old resources, and
// new ones take their place.
static constexpr u32 unseen = 0, applying = 6, releasing = 7;

static PatchAsynManager& patches() { return launchManagers().patches; }

void PatchWatch::showRecordedVersion() { shownVersion = patches().getRecordedPatchVersion(); }

void PatchWatch::announceVersion() {
    const std::string version = patches().getCurrentPatchVersion();
    if (version == shownVersion)
        return;
    Kelm::Log::log_f(Kelm::OFF_LOG_LEVEL, "Patch Started From \"%s\" to \"%s\"", shownVersion.c_str(), version.c_str());
    shownVersion = version;
    tellScripts(EvPatchUpdateStartMsg());
}

bool PatchWatch::isTextShown() { return !shownProgress.takeoverPatchProgress || patches().isForbidUITakeOver(); }

std::string PatchWatch::follow() {
    const int error = patches().getLastError();
    const u32 mask = patches().getCurrentBlockingMask();
    PatchAsynManager::ProgressDetail progress;
    patches().stroageCurrentProgess(progress);

    const milliseconds quietTime(isFirstRun ? 1000 : 3500);
    const auto lasted = std::chrono::steady_clock::now() - patches().getLastStartTime();
    // A run of 2 s that changes nothing shows itself while isFirstRun is set (limit 1 s), but
    // later passes unnoticed (limit 3.5 s). An error ends the silence at once.
    bool isQuiet = !error && shownProgress.patch.phase == unseen;
    if (resourcesChanged || patches().isPatchChanged() || lasted > quietTime)
        isQuiet = isFirstRun = false;
    const bool isReleasing = shownProgress.patch.phase == releasing;
    if (isQuiet || (isReleasing && !patches().isPatching()))
        return "";

    if (!isReleasing) {
        const bool isForbidden = patches().isForbidUITakeOver();
        followProgress<EvPatchProgressOnPhaseMsg>(
            patches(), mask, progress, shownProgress.patch, holds,
            {"Patch Lock Over %ds In Phase[%d]", 1 << PATCH_FINISHED, !isForbidden});
        // followProgress never lifts the scripts' own hold. When they may not take over, it is
        // lifted here, or the run could wait for them without end.
        if (isForbidden)
            patches().modifyCurrentBlockingMask(scriptHold, false);
    }
    return isTextShown() ? gengerateProgressShowString(progress.code, progress.ratio, progress.extra) : "";
}

bool PatchWatch::mayApply() {
    const bool isChanged = patches().isPatchChanged();
    resourcesChanged |= isChanged;
    reloadNeeded |= isChanged || patches().isAssembliesChanged();
    if (!resourcesChanged)
        return true;
    // Reached from the second call on: while any hold is left, putInPlace() isn't even tried.
    if (shownProgress.patch.phase == releasing)
        return patches().getCurrentBlockingMask() == 0 && patches().putInPlace();
    // Old holds go before the scripts hear of the phase, so that one they set in answer isn't
    // wiped.
    patches().modifyCurrentBlockingMask(everyHold, false);
    tell(releasing);
    return false;
}

void PatchWatch::takeRun() {
    patches().takeRun();
    showRecordedVersion();
}

void PatchWatch::tell(u32 phase) {
    shownProgress.patch.phase = phase;
    tellScripts(EvPatchProgressOnPhaseMsg(int(phase)));
}

void PatchWatch::tellApplied() {
    if (shownProgress.patch.phase != unseen)
        tell(applying);
}

void PatchWatch::tellFailure(const std::string& report) {
    shownProgress.patch.report = report;
    tell(applying);
}

// As the phase isn't `unseen`, the next run is shown without a quiet time.
void PatchWatch::expectNextRun() { shownProgress.patch.phase = applying; }
void PatchWatch::forgetRun() { shownProgress.patch = {.phase = unseen}; }
