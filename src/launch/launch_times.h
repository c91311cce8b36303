// How long the launch waits for what. Tests shorten these times before they start a manager.
#pragma once

#include <chrono>

struct LaunchTimes {
    using ms = std::chrono::milliseconds;

    ms betweenAttempts{100}; // of one transfer
    ms afterRefusal{1000};   // by a full disk or the server: neither changes at once, and each attempt is a burden

    // The most that a connection may take at the first try. A transfer that keeps failing for its window counts as one
    // failure.
    ms versionWindow{4000}; // texts of the patch server
    ms fileWindow{4000};    // packages and other files
    ms catalogueWindow{8000};
    ms longText{10'000};          // bulletin and list of login servers
    ms wholeTransfer{43'200'000}; // of all but the first, once the length is known

    ms installLinger{500};    // so that the player sees how the install ended
    ms patchLinger{500};      // the most that a run is drawn out
    ms archiveLocked{15'000}; // a downloaded package that is there but can't be opened
    ms archiveUnreadable{5000};

    ms groupFresh{60};            // a catalogue of this age isn't fetched again
    ms preloadGroupFresh{3000};   // the same for the groups that a patch run loads
    ms packagesBusy{500};         // a patch run waits for the data packages; then it goes on ...
    ms packagesBusyAtFirst{5000}; // ... or fails, when a group has never been loaded
};

inline LaunchTimes& launchTimes() {
    static LaunchTimes times;
    return times;
}
