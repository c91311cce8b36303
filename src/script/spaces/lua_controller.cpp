#include "script/spaces/lua_controller.h"

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "framework/log/log.h"
#include "script/console/vesk_script_manager.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/triggers/vesk_message_param_manager_set.h"
#include "script/vesk_game.h"
#include "script/vesk_service.h"

#include <algorithm>

namespace {

constexpr u16 maximumSpaces = 200;

struct SpaceSource {
    VESK_SPACETYPE type;
    int list; // of the global settings
    const char* folder;
};
constexpr SpaceSource sources[] = {{VESK_SPACETYPE::login, 1, ""},   {VESK_SPACETYPE::competition, 2, ""},
                                   {VESK_SPACETYPE::effects, 3, ""}, {VESK_SPACETYPE::ui, 4, "ui"},
                                   {VESK_SPACETYPE::hints, 5, ""},   {VESK_SPACETYPE::cards, 6, ""},
                                   {VESK_SPACETYPE::city, 7, ""},    {VESK_SPACETYPE::scramble, 8, ""},
                                   {VESK_SPACETYPE::social, 9, ""},  {VESK_SPACETYPE::invoke, 10, ""}};

constexpr const char* formulaFiles[] = {"luaFunction/AttributeManager.lua",
                                        "luaFunction/ScoreScrambleRule.lua",
                                        "luaFunction/FundExchangeRule.lua",
                                        "luaFunction/TimeAccelerateRule.lua",
                                        "luaFunction/WeightLockRatioRule.lua",
                                        "luaFunction/PeriodTimingRule.lua",
                                        "luaFunction/unit.lua"};

void veskCommonFunction(const char* text) {
    if (Kelm::Log::getLogLevel(0) <= Kelm::TRACE_LOG_LEVEL)
        Kelm::Log::flogex_f(Kelm::TRACE_LOG_LEVEL, ("VeskTrace_" + Kelm::Log::getLogPrefix()).c_str(), nullptr,
                            "CLuaController:%s", text);
}

void veskErrorFunction(const char* text) { Kelm::Log::logecho_f(Kelm::WARN_LOG_LEVEL, "CLuaController:%s", text); }

std::string slashed(std::string path) {
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

// Where the console writes: the installed tree, which comes last in the search, not a patch before it.
std::string findBaseScriptPath() {
    std::vector<std::string> paths = engine::Files::get().searchPaths();
    std::reverse(paths.begin(), paths.end());
    return slashed(engine::Files::resolveFolder("VeskScripts/", paths));
}

}

CLuaController& CLuaController::getGlobalControler() {
    static CLuaController controller;
    return controller;
}

int CLuaController::Initialize(u16 port) {
    const std::string basePath = findBaseScriptPath();
    VeskService::getInstance().setBaseScriptPath(basePath);
    if (port != 0)
        VeskService::getInstance().listenForConsole(port);

    VeskSpaceBank& bank = VeskSpaceBank::getInstance();
    if (VeskGame::get().isTimeOutCheckerEnabled())
        bank.forceDisableTrackLogTrigger(false);
    bank.setLogFunc(veskCommonFunction);
    bank.setErrorFunc(veskErrorFunction);
    bank.initMaxSpaces(maximumSpaces);
    VeskScriptManager::getInstance().setConfigPath(basePath + "/VeskScript.lst");
    reloadAllSpaces();
    initialised = true;
    return 1;
}

int CLuaController::reloadAllSpaces() {
    const std::optional<VeskGame::ScriptLists> lists = VeskGame::get().getScriptLists();
    if (!lists)
        return 0;
    closeAllSpaces();

    std::vector<std::string> failed;
    for (const SpaceSource& source : sources)
        createSpacesOfType(source.type, source.folder, (*lists)[source.list], failed);
    createSpacesOfType(VESK_SPACETYPE::formulas, "", {"ComputeValue"}, failed);
    VeskSpaceList& formulas = spaces[int(VESK_SPACETYPE::formulas)];
    if (!formulas.empty())
        for (const char* file : formulaFiles)
            Dofile(formulas.front(), file);

    if (!failed.empty()) {
        std::string text = "Failed to load trigger:";
        for (const std::string& name : failed)
            text += "\n" + name;
        engine::messageBox(text, "ERROR");
    }
    return 1;
}

int CLuaController::closeAllSpaces() {
    for (VeskSpaceList& list : spaces)
        for (const VeskSpaceInfo& info : std::exchange(list, {}))
            VeskSpaceBank::getInstance().delSpace(info.space);
    return 1;
}

void CLuaController::createSpacesOfType(VESK_SPACETYPE type, const std::string& folder,
                                        const std::vector<std::string>& names, std::vector<std::string>& failed) {
    const std::string prefix = folder.empty() ? "" : folder + "/";
    for (const std::string& name : names) {
        VeskSpace* space =
            VeskSpaceBank::getInstance().createSpace(name, GetLuaFullPath(prefix + name + ".lua"), type, this);
        if (!space) {
            failed.push_back(name);
            continue;
        }
        spaces[int(type)].push_back({name, space->getHandle(), {}});
        space->onMessage(EvGlobelParamInitMsg());
    }
}

void CLuaController::Dofile(VeskSpaceInfo& info, const std::string& file) {
    info.files.push_back(file);
    if (VeskSpace* space = VeskSpaceBank::getInstance().getLuaSpace(info.space))
        space->runFile(GetLuaFullPath(file));
}

void CLuaController::onSpaceReloaded(VeskSpace& space) {
    for (VeskSpaceInfo& info : spaces[int(space.getType())])
        if (info.space == space.getHandle()) {
            for (const std::string& file : std::exchange(info.files, {}))
                Dofile(info, file);
            space.onMessage(EvGlobelParamInitMsg());
            return;
        }
}

std::string CLuaController::GetLuaFullPath(const std::string& name) {
    return slashed(engine::Files::get().resolve("VeskScripts/" + name));
}

VeskSpace* CLuaController::GetPrimSpace_BySpaceType(VESK_SPACETYPE type) const {
    const VeskSpaceList& list = spaces[int(type)];
    return list.empty() ? nullptr : VeskSpaceBank::getInstance().getLuaSpace(list.front().space);
}

void CLuaController::ActiveAllMessage(VESK_SPACETYPE type, const VeskMessage& message) {
    const VeskSpaceList& list = spaces[int(type)];
    for (std::size_t i = 0; i < list.size(); ++i) // the scripts may have the spaces loaded again
        if (VeskSpace* space = VeskSpaceBank::getInstance().getLuaSpace(list[i].space)) {
            VeskMessageParamManager_Set::Outgoing parameters;
            space->onMessage(message);
        }
}

void CLuaController::onBeforeBurstTrigger(VeskSpace& space, VeskTrigger& trigger) {
    triggerStack.push_back({&space, &trigger});
}

void CLuaController::onAfterBurstTrigger(VeskSpace&, VeskTrigger&) {
    if (!triggerStack.empty())
        triggerStack.pop_back();
}
