// The script host: decides which script spaces exist, loads them, and brings the game's events to
// them. Every space that it makes stays, whatever its scripts do.
#pragma once

#include "script/spaces/vesk_space.h"
#include "script/triggers/events.h"

class CLuaController : public VeskContext {
public:
    static CLuaController& getGlobalControler();

    // Once, after the launch has loaded the global settings. Creates all spaces; with a port the
    // script console will listen on it, for programs on this device only.
    int Initialize(u16 port);
    bool isInitialed() const { return initialised; }

    int reloadAllSpaces(); // everything anew, as after a patch; 0, and no change, without global settings
    int closeAllSpaces();

    // To every space of the type, in the order of their creation.
    void ActiveAllMessage(VESK_SPACETYPE type, const VeskMessage& message);

    // The first space of the type, such as the one that holds the formulas; null when none loaded.
    VeskSpace* GetPrimSpace_BySpaceType(VESK_SPACETYPE type) const;

    // The triggers that run at the moment, innermost last.
    struct RunningTrigger {
        VeskSpace* space;
        VeskTrigger* trigger;
    };
    const std::vector<RunningTrigger>& getTriggerStack() const { return triggerStack; }

    // The native path of a script below "VeskScripts/"; an empty name is that folder.
    static std::string GetLuaFullPath(const std::string& name);

    // A space was loaded again by itself: brings back what it got from the host at its creation.
    void onSpaceReloaded(VeskSpace& space);

    void onBeforeBurstTrigger(VeskSpace& space, VeskTrigger& trigger) override;
    void onAfterBurstTrigger(VeskSpace& space, VeskTrigger& trigger) override;
    bool onVeskException(int) override { return true; }

private:
    struct VeskSpaceInfo {
        std::string name;
        VeskSpaceHandle space;
        std::vector<std::string> files; // run after the base file
    };
    using VeskSpaceList = std::vector<VeskSpaceInfo>;

    void createSpacesOfType(VESK_SPACETYPE type, const std::string& folder, const std::vector<std::string>& names,
                            std::vector<std::string>& failed);
    void Dofile(VeskSpaceInfo& info, const std::string& file);

    std::array<VeskSpaceList, 11> spaces; // by type
    std::vector<RunningTrigger> triggerStack;
    bool initialised = false;
};
