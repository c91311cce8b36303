#include "framework/log/frame_log.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"

#include <atomic>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

using Kelm::Log;

namespace {

class FrameLog : public testing::Test {
protected:
    FrameLog() {
        Log::create();
        Log::setFileAbsolutePath(folder.path);
        Log::setLogFix("", ".log");
        Kelm::Clock::freeze(1'700'000'000'042);
    }
    ~FrameLog() override {
        logFrame.reset();
        Kelm::Clock::unfreeze();
        Log::destroy();
    }

    // Everything behind the log's own time and level.
    std::string lines() const {
        if (!std::filesystem::exists(folder / "log"))
            return "";
        std::string text;
        for (const auto& file : std::filesystem::directory_iterator(folder / "log"))
            text += folder.read("log/" + file.path().filename().string());
        for (std::size_t at; (at = text.find("[DEBUG] ")) != text.npos;)
            text.erase(at - 12, 12 + 8);
        return text;
    }

    const ScratchFolder folder;
};

TEST_F(FrameLog, writesForcedLinesWhateverTheLevelIs) {
    Log::setLogLevel(0, Kelm::OFF_LOG_LEVEL);
    forceLogExF("before the %s frame", "first");
    logFrame = 7;
    forceLogOverToLevel("text", "tag", Kelm::OFF_LOG_LEVEL);
    overLevelLogExF(Kelm::ERROR_LOG_LEVEL, "lost");
    Log::setLogLevel(0, Kelm::ERROR_LOG_LEVEL);
    overLevelLogExF(Kelm::WARN_LOG_LEVEL, "lost");
    overLevelLogExF(Kelm::ERROR_LOG_LEVEL, "kept");
    EXPECT_EQ(lines(), "[042]before the first frame\r\n\n[042]7,<tag>text\r\n\n[042]7,kept\r\n\n");
    EXPECT_EQ(Log::getLogLevel(0), Kelm::ERROR_LOG_LEVEL);
}

TEST_F(FrameLog, opensTheLogForNoOtherLine) {
    Log::setLogLevel(0, Kelm::OFF_LOG_LEVEL);
    std::atomic<bool> finished = false;
    std::thread other([&] {
        while (!finished)
            Log::logdebug_f("lost");
    });
    for (int i = 0; i < 100; ++i)
        forceLogExF("kept");
    finished = true;
    other.join();
    EXPECT_EQ(lines().find("lost"), std::string::npos);
}

TEST_F(FrameLog, cutsLongTexts) {
    forceLogExF("%s", std::string(2000, 'x').c_str());
    EXPECT_EQ(lines(), "[042]" + std::string(1023, 'x') + "\r\n\n");
}

}
