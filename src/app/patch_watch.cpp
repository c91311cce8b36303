#include "app/patch_watch.h"

#include "launch/shown_progress.h"

using std::chrono::milliseconds;

// What scripts know beside the phases of the run itself.
static constexpr int applying = 6, resourcesReleased = 7;

static PatchAsynManager& patches() { return launchManagers().patches; }

void PatchWatch::ignoreRuns() { takenRun = patches().getLastPatchSerial(); }
bool PatchWatch::hasRun() const { return patches().getLastPatchSerial() != takenRun; }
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
    bool isQuiet = !error && stage == Stage::unseen;
    if (resourcesChanged || patches().isPatchChanged() || lasted > quietTime)
        isQuiet = isFirstRun = false;
    if (isQuiet || (stage == Stage::releasing && !patches().isPatching()))
        return "";

    if (stage != Stage::releasing) {
        stage = Stage::seen;
        const bool isForbidden = patches().isForbidUITakeOver();
        followProgress<EvPatchProgressOnPhaseMsg>(
            patches(), mask, progress, shownProgress.patch, holds,
            {"Patch Lock Over %ds In Phase[%d]", 1 << PATCH_FINISHED, !isForbidden});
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
    if (stage == Stage::releasing)
        return patches().getCurrentBlockingMask() == 0 && patches().putInPlace();
    patches().modifyCurrentBlockingMask(everyHold, false);
    stage = Stage::releasing;
    tell(resourcesReleased);
    return false;
}

void PatchWatch::takeRun() {
    ignoreRuns();
    showRecordedVersion();
}

void PatchWatch::tell(int phase) {
    shownProgress.patch.phase = u32(phase);
    tellScripts(EvPatchProgressOnPhaseMsg(phase));
}

void PatchWatch::tellApplied() {
    if (stage != Stage::unseen)
        tell(applying);
}

void PatchWatch::tellFailure(const std::string& report) {
    shownProgress.patch.report = report;
    tell(applying);
}

void PatchWatch::expectNextRun() {
    stage = Stage::seen;
    shownProgress.patch.phase = applying;
}

void PatchWatch::forgetRun() {
    stage = Stage::unseen;
    shownProgress.patch = {.phase = 0};
}
