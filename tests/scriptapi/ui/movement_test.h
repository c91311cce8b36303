// For tests that count the frames of a movement from its very beginning.
#pragma once

#include "game_test.h"

class MovementTest : public GameTest {
protected:
    using GameTest::GameTest;

    // The commands have run when it returns, and no time has passed.
    void script(const std::string& chunk, int groupType = eventGroup) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Test", groupType));
        run(uiSpace, chunk);
        queue().endDelayTaskGroup();
        queue().update(0);
        queue().update(0);
        driver.step(0);
    }
};
