#include "framework/log/log.h"

#include "framework/scratch_folder.h"
#include "framework/service/clock.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Kelm;

namespace {

class LogTest : public testing::Test {
protected:
    LogTest() {
        setenv("TZ", "UTC", 1);
        tzset();
        Clock::freeze(1709622489'123); // 2024-03-05 07:08:09
        Log::create();
        Log::setFileAbsolutePath(folder.path);
        Log::setLogFix("game_", ".log");
    }
    ~LogTest() override {
        Log::destroy();
        Clock::unfreeze();
    }

    ScratchFolder folder;
};

TEST_F(LogTest, writesWhatReachesTheThreshold) {
    Log::setLogLevel(0, INFO_LOG_LEVEL);
    Log::logdebug_f("below");
    Log::loginfo_f("at %d", 1);
    Log::logwarning_f("above");
    EXPECT_EQ(folder.read("log/game_2024-03-05.log"), "[07:08:09]: [INFO] at 1\n[07:08:09]: [WARN] above\n");
    EXPECT_EQ(folder.read("log/Warning_game_2024-03-05.log"), "[07:08:09]: [WARN] above\n");

    Log::setLogLevel(0, OFF_LOG_LEVEL);
    Log::logfatal_f("not this");
    Log::log_f(OFF_LOG_LEVEL, "forced");
    Log::log_f(7, "beyond");
    EXPECT_EQ(folder.read("log/Fatal_game_2024-03-05.log"), "(missing)");
    EXPECT_TRUE(folder.read("log/game_2024-03-05.log")
                    .ends_with("above\n[07:08:09]: [OFF] forced\n[07:08:09]: [NOTSET] beyond\n"));
}

TEST_F(LogTest, startsANewFileAtMidnight) {
    Log::loginfo_f("late");
    Clock::freeze(1709683200'000);
    Log::loginfo_f("early");
    EXPECT_EQ(folder.read("log/game_2024-03-05.log"), "[07:08:09]: [INFO] late\n");
    EXPECT_EQ(folder.read("log/game_2024-03-06.log"), "[00:00:00]: [INFO] early\n");
}

TEST_F(LogTest, copiesOnlyGeneralAndScriptLines) {
    Log::flog_f(ERROR_LOG_LEVEL, "a/b", ".txt", "general");
    Log::logvesk_f(FATAL_LOG_LEVEL, 0, "script");
    Log::_textnetlogger(WARN_LOG_LEVEL, "net/day.log", "network\n");
    Log::_binnetlogger("net/day.bin", "\0\1", 2, ERROR_LOG_LEVEL);
    EXPECT_EQ(folder.read("log/a/b2024-03-05.txt"), "[07:08:09]: [ERROR] general\n");
    EXPECT_EQ(folder.read("log/a/Error_b2024-03-05.txt"), "[07:08:09]: [ERROR] general\n");
    EXPECT_EQ(folder.read("log/Fatal_game_2024-03-05.log"), "[07:08:09]: [FATAL] script\n");
    EXPECT_EQ(folder.read("log/net/day.log"), "[07:08:09]: [WARN] network\n");
    EXPECT_EQ(folder.read("log/net/Warning_day.log"), "(missing)");
    EXPECT_EQ(folder.read("log/net/day.bin"), std::string("\0\1", 2));
    EXPECT_EQ(folder.read("log/net/Error_day.bin"), "(missing)");
}

TEST_F(LogTest, writesBothFilesOfFlogex) {
    Log::flogex_f(INFO_LOG_LEVEL, "other_", ".txt", "%s", "twice");
    EXPECT_EQ(folder.read("log/game_2024-03-05.log"), "[07:08:09]: [INFO] twice\n");
    EXPECT_EQ(folder.read("log/other_2024-03-05.txt"), "[07:08:09]: [INFO] twice\n");
}

TEST_F(LogTest, echoesOnlyWhenAsked) {
    testing::internal::CaptureStdout();
    Log::logerror_f("quiet");
    Log::logecho_f(ERROR_LOG_LEVEL, "loud");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "[07:08:09]: [ERROR] loud\n");
}

TEST_F(LogTest, cutsTheLongestMessages) {
    Log::loginfo_f("%s", std::string(1'048'575, 'x').c_str());
    EXPECT_EQ(folder.read("log/game_2024-03-05.log"), "[07:08:09]: [INFO] " + std::string(1'048'574, 'x') + "\n");
}

TEST_F(LogTest, keepsLinesOfThreadsWhole) {
    const std::string text(300, 'x');
    const auto write = [&] {
        for (int i = 0; i < 100; ++i)
            Log::loginfo_f("%s", text.c_str());
    };
    std::thread other(write);
    write();
    other.join();
    std::string expected;
    for (int i = 0; i < 200; ++i)
        expected += "[07:08:09]: [INFO] " + text + "\n";
    EXPECT_EQ(folder.read("log/game_2024-03-05.log"), expected);
}

TEST_F(LogTest, clampsThresholds) {
    Log::setLogLevel(1, 99);
    Log::setLogLevel(2, -5);
    Log::setLogLevel(5, 3);
    EXPECT_EQ(Log::getLogLevel(1), OFF_LOG_LEVEL);
    EXPECT_EQ(Log::getLogLevel(2), ALL_LOG_LEVEL);
    EXPECT_EQ(Log::getLogLevel(5), NOT_SET_LOG_LEVEL);
}

TEST(LogNames, areExact) {
    EXPECT_STREQ(LogLevel::toString(6), "OFF");
    EXPECT_STREQ(LogLevel::toString(-1), "NOTSET");
    EXPECT_EQ(LogLevel::fromString("WARN"), WARN_LOG_LEVEL);
    EXPECT_EQ(LogLevel::fromString("warn"), -1);
    EXPECT_EQ(Log::getCurrentProcessName("/data/bin/game"), "game");
    EXPECT_EQ(Log::getCurrentProcessName("C:\\bin\\game"), "game");
    EXPECT_EQ(Log::getCurrentProcessName("/data/bin/"), "Server");
    EXPECT_EQ(Log::getCurrentProcessName(""), "Server");
}

}
