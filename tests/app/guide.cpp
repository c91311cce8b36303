// The character of the sample game.
#include "engine/files/files.h"
#include "engine/scene/stage.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"
#include "sample/package.h"
#include "ui/figures/live2d_node.h"

#include <algorithm>
#include <gtest/gtest.h>

// No script can make a character breathe, and a main motion keeps it from blinking by itself.
TEST(Guide, blinksAndBreathesInEachOfHerMotions) {
    const Scratch scratch;
    for (const auto& [name, bytes] : samplePackage(""))
        if (name.starts_with("assets/Resources/live/"))
            scratch.write(name, bytes);
    engine::Driver driver({.drawing = false});
    // The path leads into the unpacked folder, so the names below are found without a package.
    engine::Files::get().setSearchPaths({scratch.path + "assets/Resources/"});
    // Only what loading the guide reports may count below.
    driver.log.clear();
    const auto guide = Live2DNode::create("live/guide/", "live/guide/guide.json");
    ASSERT_EQ(driver.log, std::vector<std::string>()) << "all her files can be read";
    engine::Stage::get().scene()->add(guide);

    L2DModule& module = guide->getL2DModule();
    // The frames of a round cover the whole motion, so it is over when the next one starts.
    for (const char* motion : {"idle", "talk", "wave"}) {
        ASSERT_GT(module.startMotion(motion, {}), 0) << motion;
        // Both begin at the far end, so a motion of length 0 takes no frame and fails.
        float eyes = 1, breath = 0;
        for (int ms = 0; ms < module.getMotionDurationMsec(motion); ms += 40) {
            driver.step(0.04f);
            eyes = std::min(eyes, module.getModel()->getParamFloat("PARAM_EYE_L_OPEN"));
            breath = std::max(breath, module.getModel()->getParamFloat("PARAM_BREATH"));
        }
        // Frames are 40 ms apart and can miss the exact extreme, hence the margins.
        EXPECT_LT(eyes, 0.1f) << motion;
        EXPECT_GT(breath, 0.9f) << motion;
    }
}
