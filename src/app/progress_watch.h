// How the progress of a manager of the launch reaches the scripts, which may hold its worker between
// two phases.
#pragma once

#include "framework/log/log.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "script/triggers/events.h"

#include <chrono>
#include <cstdio>
#include <tuple>

constexpr u32 scriptHold = 1, everyHold = ~0u; // bits of the blocking masks

inline auto visiblePart(const PatchAsynManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report);
}
inline auto visiblePart(const DataPackageManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report, progress.target);
}
inline auto visiblePart(const DownloadStorageManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report, progress.entry.fileName,
                    progress.entry.url);
}

// How long the scripts have been holding a manager.
class HoldWatch {
public:
    void restart() { start = warned = Clock::now(); }
    void warnAfterLongHold(const char* format, u32 phase) {
        const auto now = Clock::now();
        if (!isTimeOutCheckerEnabled() || now - warned <= std::chrono::seconds(15))
            return;
        warned = now;
        const auto held = std::chrono::duration_cast<std::chrono::seconds>(now - start);
        char text[128];
        std::snprintf(text, sizeof text, format, int(held.count()), int(phase));
        Kelm::Log::logwarning_f("%s", text);
    }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point start{}, warned{};
};

struct FollowRules {
    const char* warning; // with the seconds and the phase
    u32 silentMask = 0;  // holds that the scripts don't hear of
    bool tellsHolds = true;
};

// Brings the progress of a manager to the scripts, and lets its worker go on once they have heard of
// the phase at which it waits. Only the scripts themselves release their own hold.
template<class Msg, class Manager, class Progress> void followProgress(Manager& manager, u32 mask, const Progress& now,
                                                                       Progress& shown, HoldWatch& holds,
                                                                       const FollowRules& rules) {
    constexpr int progressChanged = 0, firstProgress = 1; // phases that only the scripts know
    const bool changed = visiblePart(now) != visiblePart(shown);
    const bool isFirst = shown.phase == 0;
    shown = now;
    if (isFirst) {
        holds.restart();
        tellScripts(Msg(firstProgress));
    }

    const u32 released = mask & ~scriptHold;
    if (mask == 0 || released) {
        holds.restart();
        if (changed)
            tellScripts(Msg(progressChanged));
    }
    if (released) {
        if (mask != rules.silentMask && rules.tellsHolds)
            tellScripts(Msg(int(shown.phase)));
        manager.modifyCurrentBlockingMask(released, false);
    }
    if (mask)
        holds.warnAfterLongHold(rules.warning, shown.phase);
}
