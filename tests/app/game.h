// One start of the whole game, frame by frame, with a patch server of its own. A process can have only
// one.
#pragma once

#include "app/application_shell.h"
#include "app/assembly.h"
#include "bindings/functions.h"
#include "engine/files/image.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"
#include "host/desktop_host.h"
#include "launch/launch_times.h"
#include "practice/patch_server.h"
#include "script/functions.h"
#include "script/listener.h"
#include "scriptapi/functions.h"
#include "tables/presentation.h"
#include "tables/system.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

using Entries = std::map<std::string, std::string>;
using Lines = std::vector<std::string>;

// What the scripts have reported by "Note".
inline Lines notes;
inline void r_Note(std::string text) { notes.push_back(text); }
// Game::start() adds this table to the game's own, which makes Note callable from the scripts.
inline const ScriptTable noteFunctions{everySpace, {SCRIPT_FN(Note)}};

using Scripts = std::vector<Kelm::fields::Text<256>>;
// One record with three script lists by number: 1 for the login, 4 for the interface and 5 for the
// hints, which is empty unless a test passes some.
inline std::string settingsTable(const Scripts& hintScripts = {}) {
    Config::GlobalConfigInfo settings{.configId = 1, .allowedLanguages = {0}};
    settings.custom.scriptLists[1] = {{"login"}};
    settings.custom.scriptLists[4] = {{"main"}};
    settings.custom.scriptLists[5] = hintScripts;
    return Kelm::writeTable<Config::GlobalConfigInfo>({settings});
}

// A body that calls listen() or hear() relies on the listener code put in front of it.
inline std::string script(const std::string& main) { return listener + "function main() " + main + " end"; }

// The least that a game package holds: settings, a login script, an interface script, two layers.
inline Entries smallestPackage(const std::string& versionUrl) {
    // The two scripts form a chain: the login script notes 'login' and sends message 1, on which
    // main.lua puts a label into the layer ui. A server that names a later release than this 1.0
    // has the player sent away.
    return {
        {"assets/Resources/login.conf", "PatchVersionUrl=" + versionUrl + "\nGameBinaryVersion=1.0\n"},
        {"assets/Resources/config/GlobalConfigInfo.dat", settingsTable()},
        {"assets/Resources/config/defaultLayer.dat",
         Kelm::writeTable<Config::defaultLayer>({{.order = 100, .name = "ui"}, {.order = 200, .name = "loading"}})},
        {"assets/Resources/VeskScripts/login.lua",
         script("listen('EvReturnLogin', {}, function() Note('login') SendMessageToUI(1, {}) end)")},
        {"assets/Resources/VeskScripts/ui/main.lua",
         script("listen('EvUICustomMessage', {1}, function()"
                "    CreateUINodeLabel(0, 't', 'ui', 'Login', 'arial', 30) end)")},
    };
}

// "sheet", with pictures of that width.
inline Entries sheetOf(int width, const Lines& pictures) {
    // All pictures get the same square size and name no position. A width of 10 means a sheet of
    // 10 by 10 pixels, 400 bytes of opaque white.
    std::string frames;
    for (const std::string& name : pictures) {
        frames += "<key>" + name + "</key><dict>";
        for (const char* key : {"width", "height", "originalWidth", "originalHeight"})
            frames += std::string("<key>") + key + "</key><real>" + std::to_string(width) + "</real>";
        frames += "</dict>";
    }
    // savePng() writes to a file, so the bytes take a way through a folder of their own.
    const Scratch scratch;
    engine::Image{width, width, std::vector<std::uint8_t>(4 * width * width, 255)}.savePng(scratch.path + "sheet");
    return {{"ui/sheet.plist", "<plist><dict><key>frames</key><dict>" + frames + "</dict></dict></plist>"},
            {"ui/sheet.pn_", scratch.read("sheet")}};
}

struct Device : DesktopHost {
    using DesktopHost::DesktopHost;
    // Lets a test choose the network, which is empty until then.
    std::string getAppSystemNetworkMainStatus() override { return network; }
    std::string network;
};

// The order of the members matters: the server must exist before its address goes into the
// package, and the storage before the host. The driver comes last, so it is destroyed first, while
// the shell it points to still lives.
struct Game {
    practice::PatchServer server;
    Scratch storage;
    Entries package = smallestPackage(server.url("/version")); // change it before start()
    Device host{"dev.sample", storage.path};
    ApplicationShell shell;
    std::optional<engine::Driver> driver;

    Game() {
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n"});
        assembleGame();
    }
    bool start(bool drawing = false) {
        std::vector<const ScriptTable*> functions = gameScriptFunctions();
        functions.push_back(&noteFunctions);
        setScriptFunctions(functions);
        // Later changes to package have no effect, as it is packed here.
        const std::string zip = storage.zip("game.zip", package);
        driver.emplace(engine::DriverOptions{
            .package = zip, .storeFile = storage.path + "store", .hooks = &shell, .drawing = drawing});
        return driver->app().started();
    }
    // Frames, as long as the workers need; false: it never came true.
    template<class Condition> bool runUntil(Condition condition) {
        // The limit is real time and not game time, because workers run beside the frames. A
        // condition that already holds takes no frame.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            driver->step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
};
