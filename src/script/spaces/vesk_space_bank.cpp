#include "script/spaces/vesk_space_bank.h"

#include "bindings/reports.h"

#include <cstdio>

VeskSpaceBank::VeskSpaceBank() {
    setScriptErrorSink([](const char* line) { getInstance().printError(line); });
    forceDisableTrackLogTrigger(true);
}

void VeskSpaceBank::release() {
    getInstance().initMaxSpaces(0); // while the bank can still be found: scripts have finalizers
    destroy();
}

void VeskSpaceBank::initMaxSpaces(u16 count) {
    while (!inUse.empty())
        delSpace(inUse.front()->getHandle());
    freeSpaces.clear();
    slots.clear();
    for (u16 index = 0; index < count; ++index) {
        slots.push_back({std::make_unique<VeskSpace>(index)});
        freeSpaces.push_back(slots.back().space.get());
    }
}

VeskSpace* VeskSpaceBank::createSpace(const _VeskName& name, const std::string& file, VESK_SPACETYPE type,
                                      VeskContext* hooks, bool forceEmpty) {
    static u32 nextSerial = 0; // outlives the bank: handles of an earlier one find nothing here
    if (freeSpaces.empty() || byType[type].contains(name))
        return nullptr;
    VeskSpace& space = *freeSpaces.front();
    freeSpaces.pop_front();
    space.handle.serial = nextSerial++;
    inUse.push_back(&space);
    byType[type][name] = &space;
    slots[space.handle.index].used = true;
    const VeskSpaceHandle handle = space.handle;

    if (space.initialEmptySpace(name, type, hooks) != 0) {
        space.name = name;
        space.type = type;
        delSpace(handle);
        return nullptr;
    }
    if (const int code = space.initialFromFileForEmptySpace(file)) {
        if (!forceEmpty) {
            delSpace(handle);
            return nullptr;
        }
        space.clear();
        space.initialEmptySpace(name, type, hooks);
        space.fileName = file;
        veskLog("Warning: init Space [%s] Failed For Load File \"%s\"(code %d)!Force Load Empty.", name.c_str(),
                file.c_str(), code);
    }
    veskLog("init Space [%s] of Handle[%d] OK!!!", name.c_str(), handle.index);
    return &space;
}

int VeskSpaceBank::delSpace(VeskSpaceHandle handle) {
    VeskSpace* space = getLuaSpace(handle);
    if (!space)
        return -1;
    setSpaceExit(handle, 0);
    space->clear();
    space->hooks = nullptr;
    space->triggerBank.setHook(nullptr);
    veskLog("close Space of Handle[%d].", handle.index);
    std::erase(inUse, space);
    freeSpaces.push_back(space);
    slots[handle.index].used = false;
    if (byType[space->type].erase(space->name) == 0)
        veskLog("VeskSpaceError:can not find deleting space of name \"%s\".", space->name.c_str());
    return 0;
}

int VeskSpaceBank::reloadSpace(VeskSpaceHandle handle, std::string file, bool closeOnFail) {
    VeskSpace* space = getLuaSpace(handle);
    if (!space)
        return -1;
    const _VeskName name = space->name;
    VeskContext* hooks = space->hooks;
    setSpaceExit(handle, 0); // the scripts that failed are gone
    space->clear();
    if (const int code = space->initialEmptySpace(name, space->type, hooks)) {
        veskError("Reload Space [%s] Failed For Init File! Close Space ! File: \"%s\"(code %d)", name.c_str(),
                  file.c_str(), code);
        delSpace(handle);
        return -1;
    }
    const int code = space->initialFromFileForEmptySpace(file);
    if (code == 0)
        return 0;
    if (closeOnFail) {
        delSpace(handle);
        veskError("Reload Space [%s] Failed For Load File \"%s\"(code %d)! Close Space", name.c_str(), file.c_str(),
                  code);
        return -1;
    }
    space->clear();
    space->initialEmptySpace(name, space->type, hooks);
    space->fileName = file;
    veskLog("Warning: Reload Space [%s] Failed For Load File \"%s\"(code %d)!Force Load Empty.", name.c_str(),
            file.c_str(), code);
    return -1;
}

VeskSpace* VeskSpaceBank::getLuaSpace(VeskSpaceHandle handle) const {
    VeskSpace* space = forceFindSpaceByIndex(handle.index);
    return space && space->handle == handle ? space : nullptr;
}

VeskSpace* VeskSpaceBank::forceFindSpaceByIndex(u16 index) const {
    return index < slots.size() && slots[index].used ? slots[index].space.get() : nullptr;
}

const VeskSpaceBank::SpacesByName& VeskSpaceBank::listSpaces(VESK_SPACETYPE type) const {
    static const SpacesByName none;
    const auto found = byType.find(type);
    return found == byType.end() ? none : found->second;
}

void VeskSpaceBank::setSpaceExit(VeskSpaceHandle handle, int code) {
    VeskSpace* space = getLuaSpace(handle);
    if (!space)
        return;
    if (code == 0) {
        space->pendingExit = 0;
        std::erase(exits, handle);
    } else if (space->hooks && space->pendingExit == 0) {
        space->pendingExit = code;
        exits.push_back(handle);
    }
}

void VeskSpaceBank::routine() {
    for (std::size_t count = exits.size(); count > 0 && !exits.empty(); --count) {
        const VeskSpaceHandle handle = exits.front();
        exits.pop_front();
        VeskSpace* space = getLuaSpace(handle);
        if (space && !space->hooks->onVeskException(std::exchange(space->pendingExit, 0)))
            delSpace(handle);
    }
}

void VeskSpaceBank::forceDisableTrackLogTrigger(bool disable) {
    trackingAllowed = !disable;
    VeskCourseTimeChecker::setLagCheck(trackingAllowed);
}

void VeskSpaceBank::printLog(const char* text) const {
    if (logSink)
        logSink(text);
    else
        std::puts(text);
}

void VeskSpaceBank::printError(const char* text) const {
    if (errorSink)
        return errorSink(text);
    if (logSink)
        logSink(text);
    std::perror(text);
}
