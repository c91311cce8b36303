// A folder of Lua files and a bank of spaces to run them in.
#pragma once

#include "engine/files/files.h"
#include "framework/scratch_folder.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/timers/vesk_timer_bank.h"
#include "script/vesk_game.h"

#include <gtest/gtest.h>

class ScriptTest : public testing::Test {
protected:
    ScriptTest() {
        bank().initMaxSpaces(20);
        bank().setLogFunc([this](const char* line) { log.push_back(line); });
        bank().setErrorFunc([this](const char* line) { errors.push_back(line); });
    }
    ~ScriptTest() override {
        VeskSpaceBank::release();
        VeskTimerBank::release();
    }

    static VeskSpaceBank& bank() { return VeskSpaceBank::getInstance(); }

    std::string write(const std::string& name, const std::string& text) const { return folder.write(name, text); }

    // An open space with this script and an empty "main".
    VeskSpace& space(const std::string& text, VESK_SPACETYPE type = VESK_SPACETYPE::ui, VeskContext* hooks = nullptr) {
        const std::string name = "space" + std::to_string(++made);
        VeskSpace* space = bank().createSpace(name, write(name + ".lua", "function main() end\n" + text), type, hooks);
        if (!space)
            throw std::runtime_error("the space did not load: " + (errors.empty() ? "" : errors.back()));
        return *space;
    }

    // The value of a Lua expression, as text.
    static std::string value(VeskSpace& space, const std::string& expression) {
        std::string result;
        space.runBuf("function valueOf() return tostring(" + expression + ") end");
        space.runFunction("valueOf", {}, result);
        return result;
    }

    const ScratchFolder folder;
    std::vector<std::string> log, errors;

private:
    int made = 0;
};
