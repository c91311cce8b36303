/*
 * Ties the script banks and the console to the life of a service. The constructor registers the
 * console commands and sends the space bank's log to the program log; listenForConsole has to run
 * before start for the console to open. After that, run advances the timers and the spaces on each
 * call, and the sessions only while enabled is still true.
 */
#include "script/vesk_service.h"

#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "script/console/vesk_client.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/timers/vesk_timer_bank.h"

VeskService::VeskService() {
    registerCommands(getVeskClientCommands());
    VeskSpaceBank::getInstance().setLogFunc([](const char* text) { Kelm::Log::loginfo_f("%s", text); });
}

void VeskService::listenForConsole(u16 port) {
    setMaxSessions(5);
    setListenAddress("127.0.0.1", port);
}

// Drops at most one trailing tab or space, then ends the path in a slash: "lua " becomes "lua/".
void VeskService::setBaseScriptPath(std::string path) {
    if (path.ends_with('\t') || path.ends_with(' '))
        path.pop_back();
    if (!path.ends_with('/') && !path.ends_with('\\'))
        path += '/';
    scriptPath = std::move(path);
}

int VeskService::start() {
    if (getListenHost().empty()) {
        Kelm::Log::loginfo_f("Can't Find LestenIP,Vesk-Server Will not Listen For Vesk-Client!");
        enabled = false;
    }
    // A failed start is remembered here, so run and stop then leave the sessions alone.
    enabled = enabled && SessionBank::start() == 0; // a port in use must not keep the player from the game
    Kelm::Log::loginfo_f("VeskServer start");
    Kelm::Clock::setTime(); // the tables took their time to load
    VeskTimerBank::getInstance().initCurrentTime(Kelm::Clock::getMilliseconds());
    return 0;
}

int VeskService::run() {
    VeskTimerBank::getInstance().routine(Kelm::Clock::getMilliseconds());
    VeskSpaceBank::getInstance().routine();
    return enabled ? SessionBank::run() : 0;
}

int VeskService::stop() {
    Kelm::Log::loginfo_f("VeskServer stop");
    VeskSpaceBank::release();
    VeskTimerBank::release();
    return enabled ? SessionBank::stop() : 0;
}

std::unique_ptr<Kelm::SessionS> VeskService::createSession() { return createVeskClient(); }
