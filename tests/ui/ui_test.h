// The engine on a window that nobody sees, with script spaces of the interface and a scene with the
// root layers "main" and "loading".
#pragma once

#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/scene/stage.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"
#include "script/listener.h"
#include "script/spaces/lua_controller.h"
#include "script/spaces/vesk_space_bank.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"
#include "ui/ui_game.h"

#include <gtest/gtest.h>

// The fixture is itself the game that both interfaces talk to: it installs itself as VeskGame and
// as UIGame, so their calls arrive at the overrides below. The managers are reached through global
// instances, hence the destructor clears them before the next test.
class UITest : public testing::Test, protected VeskGame, protected UIGame {
protected:
    explicit UITest(bool drawing = false) : driver({.drawing = drawing}) {
        engine::Files::get().setSearchPaths({scratch.path});
        VeskGame::install(this);
        UIGame::install(this);
        // Inside a constructor this call reaches the class's own showNewScene, even where a
        // derived fixture overrides it. So `scenes` is already 1 when a test begins.
        showNewScene();
        driver.step();
        driver.log.clear();
    }
    ~UITest() override {
        // The script spaces close first, while both games are still installed for whatever is
        // called on the way out. The games go last for the same reason.
        CLuaController::getGlobalControler().closeAllSpaces();
        UIManager::destroy();
        DelayTaskGroupManage::destroy();
        UIGame::install(nullptr);
        VeskGame::install(nullptr);
    }

    static UIManager& ui() { return UIManager::getInstance(); }
    static DelayTaskGroupManage& queue() { return DelayTaskGroupManage::getInstance(); }

    void write(const std::string& name, const std::string& bytes) {
        scratch.write(name, bytes);
        engine::Files::get().forgetLookups();
    }

    void writePicture(const std::string& name, int width, int height, engine::Color color) {
        engine::Image image{width, height};
        for (int i = 0; i < width * height; ++i)
            image.rgba.insert(image.rgba.end(), {color.r, color.g, color.b, color.a});
        // Goes through write() so that earlier lookups of the name are forgotten; savePng then
        // puts the picture over the empty file.
        write(name, "");
        image.savePng(scratch.path + name);
    }
    // A sheet "ui/NAME.plist" of 20 x 10 points: the frame "red" on its left half, "blue" on its right.
    void writeSheet(const std::string& name) {
        engine::Image image{20, 10};
        // Pixel i stands in column i % 20: 9 is red, 10 is blue, and 20 begins the next row in red
        // again.
        for (int i = 0; i < 200; ++i)
            image.rgba.insert(image.rgba.end(), i % 20 < 10 ? std::initializer_list<std::uint8_t>{255, 0, 0, 255}
                                                            : std::initializer_list<std::uint8_t>{0, 0, 255, 255});
        const auto frame = [](const std::string& key, const std::string& x) {
            return "<key>" + key + "</key><dict><key>frame</key><string>{{" + x +
                   ",0},{10,10}}</string><key>offset</key><string>{0,0}</string><key>sourceSize</key>"
                   "<string>{10,10}</string></dict>";
        };
        // The plist names no picture in its metadata; the two files share their base name instead.
        write("ui/" + name + ".plist", "<plist><dict><key>metadata</key><dict><key>format</key><integer>1</integer>"
                                       "</dict><key>frames</key><dict>" +
                                           frame("red", "0") + frame("blue", "10") + "</dict></dict></plist>");
        image.savePng(scratch.path + "ui/" + name + ".pn_");
    }

    // One script space of the interface. What it hears stands in its global `heard`.
    VeskSpace& runScript(const std::string& text) {
        write("VeskScripts/ComputeValue.lua", "function main() end");
        // The name "test" is the one getScriptLists answers with, so the two must change together.
        // The given text comes last: it can call Note, and a main of its own replaces the empty
        // one.
        write("VeskScripts/ui/test.lua", listener + R"(
            heard = ""
            function Note(text) heard = heard .. text end
            function main() end
            )" + text);
        VeskSpaceBank::getInstance().initMaxSpaces(20);
        CLuaController::getGlobalControler().reloadAllSpaces();
        VeskSpace* space = CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::ui);
        // The ASSERT macros of gtest need a function that returns void, so this one throws to end
        // the test.
        if (!space)
            throw std::runtime_error("the script did not load");
        return *space;
    }
    static std::string value(VeskSpace& space, const std::string& expression) {
        std::string result;
        // Each call defines the global valueOf anew. Through tostring a missing value arrives as
        // "nil" and a truth value as "true".
        space.runBuf("function valueOf() return tostring(" + expression + ") end");
        space.runFunction("valueOf", {}, result);
        return result;
    }

    // What the game answers.
    std::optional<ScriptLists> getScriptLists() override {
        ScriptLists lists;
        lists[4] = {"test"};
        return lists;
    }
    void traceLog(const std::string& text) override { trace.push_back(text); }
    engine::Node* getRoot(const std::string& name) override {
        return name == "main" ? mainLayer.get() : name == "loading" ? loadingLayer.get() : nullptr;
    }
    std::vector<engine::Ref<engine::Node>> getRoots() override { return {mainLayer, loadingLayer}; }
    // The fixture lets go of the earlier layers here, so a pointer that getRoot gave before must
    // not be used afterwards.
    void showNewScene() override {
        const auto scene = engine::make<engine::Node>();
        scene->add(mainLayer = engine::make<engine::Node>());
        scene->add(loadingLayer = engine::make<engine::Node>());
        engine::Stage::get().show(scene);
        ++scenes;
    }

    // Declared before the driver, so the folder exists before the engine starts and is destroyed
    // after it has gone.
    const Scratch scratch;
    engine::Driver driver;
    std::vector<std::string> trace;
    engine::Ref<engine::Node> mainLayer, loadingLayer;
    int scenes = 0;
};
