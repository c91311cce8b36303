#include "ui/widgets/zel_progress_bar.h"

#include <gtest/gtest.h>

namespace {

TEST(ProgressBar, KeepsItsValueInItsRangeAndOnItsSteps) {
    const auto bar = ZelProgressBar::create(engine::make<engine::Sprite>(), engine::make<engine::Sprite>());
    const auto stored = [&](float value) {
        bar->setValue(value);
        return bar->getValue();
    };
    EXPECT_EQ(stored(1.5f), 1);
    EXPECT_EQ(stored(NAN), 1);
    bar->setSnappingInterval(0.25f);
    EXPECT_EQ(stored(0.3f), 0.25f);
    EXPECT_EQ(stored(0.4f), 0.5f);

    bar->setMinimumValue(2);
    EXPECT_EQ(bar->getValue(), 2);
    EXPECT_EQ(stored(9), 3);
    bar->setMaximumValue(-4);
    EXPECT_EQ(bar->getValue(), -4);
    EXPECT_EQ(stored(-9), -5);
}

}
