// A script of the interface with all functions of the game, on a window that nobody sees.
#pragma once

#include "scriptapi/functions.h"

#include "script/functions.h"
#include "ui/ui_test.h"

class GameScript : public UITest {
protected:
    explicit GameScript(bool drawing = false) : UITest(drawing) { setScriptFunctions(gameScriptFunctions()); }

    std::string value(const std::string& expression) { return UITest::value(script(), expression); }
    void run(const std::string& chunk) { ASSERT_EQ(script().runBuf(chunk), 0) << chunk; }

    // Runs it as the handler of an event does, then lets the commands do their work.
    void handle(const std::string& chunk, double seconds = 0) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Test", eventGroup));
        run(chunk);
        queue().endDelayTaskGroup();
        queue().update(clock);
        queue().update(clock += seconds + 1);
    }

    VeskSpace& script() {
        if (!space)
            space = &runScript("");
        return *space;
    }
    bool hasJustResumed() override { return resumed; }

    double clock = 0;
    bool resumed = false;

private:
    VeskSpace* space = nullptr;
};
