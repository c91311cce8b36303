// What the script system asks of the game above it. The game derives from this and installs itself at
// start-up; until then every question has its neutral answer.
#pragma once

#include "framework/bytes/stream.h"

#include <array>
#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

// Named parameters of a script event; the values are script value blobs.
using VeskMessageParams = std::map<std::string, Kelm::TinyBinary>;

class VeskGame {
public:
    static VeskGame& get();
    static void install(VeskGame* game); // null: the neutral answers again

    virtual ~VeskGame() = default;

    // The eleven name lists of the global settings; none while they aren't loaded.
    using ScriptLists = std::array<std::vector<std::string>, 11>;
    virtual std::optional<ScriptLists> getScriptLists() { return {}; }
    virtual bool isTimeOutCheckerEnabled() { return false; }
    // The console of the scripts lets nobody in while one of them is empty.
    virtual std::string getConsoleAccount() { return {}; }
    virtual std::string getConsolePassword() { return {}; }

    virtual void traceLog(const std::string& /*text*/) {}
    // A named game timer fired: raises event 1003 to the user interface.
    virtual void triggerTimer(int /*eventId*/, const VeskMessageParams& /*data*/) {}
    // Runs the task once the delay has passed, in the group of deferred tasks that is open now.
    virtual void queueTask(std::chrono::milliseconds /*delay*/, std::function<void()> /*task*/) {}
};
