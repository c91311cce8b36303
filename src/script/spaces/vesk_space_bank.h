// All script spaces. Keep the handle, never the pointer: once its space is gone, a handle finds
// nothing, even when a new space has taken the same place.
#pragma once

#include "framework/service/service.h"
#include "script/spaces/vesk_space.h"

#include <deque>

class VeskSpaceBank : public Kelm::Singleton<VeskSpaceBank> {
public:
    using Sink = std::function<void(const char* text)>;
    using SpacesByName = std::map<_VeskName, VeskSpace*>;

    VeskSpaceBank();
    static void release(); // with all spaces

    void initMaxSpaces(u16 count); // deletes all spaces
    u16 getMaxSpaceLimit() const { return u16(slots.size()); }

    // Opens a space and runs its base file. Null when all places are taken, when the type has a space
    // of that name, or when the file fails; with forceEmpty a failing file leaves an empty space.
    VeskSpace* createSpace(const _VeskName& name, const std::string& file, VESK_SPACETYPE type, VeskContext* hooks,
                           bool forceEmpty = false);
    // Starts the space afresh from a file. 0, or -1 when it failed: then it is deleted or stays empty.
    int reloadSpace(VeskSpaceHandle handle, std::string file, bool closeOnFail);
    int delSpace(VeskSpaceHandle handle); // 0, or -1 when there was none

    VeskSpace* getLuaSpace(VeskSpaceHandle handle) const; // null when the space is gone
    VeskSpace* forceFindSpaceByIndex(u16 index) const;    // whoever is in that place now; null when it is free
    const SpacesByName& listSpaces(VESK_SPACETYPE type) const;
    std::size_t getSpaceCount(VESK_SPACETYPE type) const { return listSpaces(type).size(); }
    const std::vector<VeskSpace*>& listAllSpaces() const { return inUse; } // in the order of their creation

    // A space whose script failed asks for its end; routine() lets its hooks decide. Code 0 takes the
    // request back. The first of several requests counts, and a space without hooks gets none.
    void setSpaceExit(VeskSpaceHandle handle, int code);
    void routine();

    void setLogFunc(Sink sink) { logSink = std::move(sink); }
    void setErrorFunc(Sink sink) { errorSink = std::move(sink); }
    void printLog(const char* text) const;
    void printError(const char* text) const;

    void forceDisableTrackLogTrigger(bool disable);
    bool isAllowTrackTrigger() const { return trackingAllowed; } // lag checks and costs of triggers

private:
    struct Slot {
        std::unique_ptr<VeskSpace> space; // one object for the life of the bank, used again and again
        bool used = false;
    };
    std::vector<Slot> slots;
    std::deque<VeskSpace*> freeSpaces; // in the order in which they will be used
    std::vector<VeskSpace*> inUse;
    std::map<VESK_SPACETYPE, SpacesByName> byType;
    std::deque<VeskSpaceHandle> exits;
    Sink logSink, errorSink;
    bool trackingAllowed = false;
};
