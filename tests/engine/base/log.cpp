/*
 * Checks that log lines reach the sink whole and that a Current service can be found exactly as
 * long as it lives.
 */
#include "engine/base/log.h"
#include "engine/base/current.h"

#include <gtest/gtest.h>
#include <vector>

using namespace engine;

TEST(Log, everyLineReachesTheSink) {
    std::vector<std::string> lines;
    setLogSink([&](const std::string& line) { lines.push_back(line); });
    logLine("%s has %d points", "Ann", 7);
    // Far longer than a usual line, to show that nothing is cut off.
    logFault("%s", std::string(600, 'x').c_str());
    setLogSink(nullptr);
    logLine("nobody listens");
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0], "Ann has 7 points");
    EXPECT_EQ(lines[1], "fault: " + std::string(600, 'x'));
}

TEST(Current, findsTheServiceWhileItLives) {
    struct Lamp : Current<Lamp> {};
    EXPECT_EQ(Lamp::find(), nullptr);
    {
        Lamp lamp;
        EXPECT_EQ(&Lamp::get(), &lamp);
    }
    EXPECT_EQ(Lamp::find(), nullptr);
    EXPECT_DEATH(Lamp::get(), "");
}
