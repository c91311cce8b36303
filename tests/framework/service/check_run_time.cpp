#include "framework/service/check_run_time.h"
#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"
#include "framework/service/runtime_monitor.h"
#include "framework/sockets/vector_sender.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::string_literals;

namespace {

struct RunTimeTest : testing::Test {
    RunTimeTest() {
        setenv("TZ", "UTC", 1);
        tzset();
        Clock::freeze(1709622489'123);
        Log::create();
        Log::setFileAbsolutePath(folder.path);
    }
    ~RunTimeTest() override {
        Log::destroy();
        Clock::unfreeze();
    }
    ScratchFolder folder;
};

TEST_F(RunTimeTest, reportsSlowSteps) {
    const i64 now = CheckRunTime::getRunTime();
    { const CheckRunTime fast("fast", "a.cpp", 1, 60'000, now); }
    { const CheckRunTime off("off", "a.cpp", 2, 0, now, false); }
    const CheckRunTime check("quiet", "a.cpp", 3, 1'000'000, now - 500'000);
    check.checkTimeOut(400'000, [](const CheckRunTime&, i64 cost) { return cost >= 500'000; });
    EXPECT_EQ(folder.read("log/time2024-03-05.log"), "(missing)");
    check.checkTimeOut(400'000, [](auto&, i64) { return 0; });
    EXPECT_TRUE(folder.read("log/time2024-03-05.log").starts_with("[07:08:09]: [WARN] a.cpp:3:(quiet) cost:500"));
}

TEST_F(RunTimeTest, monitorsWhenSwitchedOn) {
    RunTimeMonitor::create().setLogName("game");
    const auto runPass = [] {
        RunTimeMonitor::resetCheckStartTime();
        const i64 start = RunTimeMonitor::getRunMilliseconds();
        {
            const MessageRunTimeMonitorHelper message(324);
            while (RunTimeMonitor::getRunMilliseconds() < start + 11)
                ;
        }
        RunTimeMonitor::check();
    };
    runPass();
    EXPECT_EQ(folder.read("log/game_runtime_one_2024-03-05.log"), "(missing)");
    RunTimeMonitor::setEnabled(true);
    runPass();
    RunTimeMonitor::setEnabled(false);
    EXPECT_TRUE(folder.read("log/game_runtime_one_2024-03-05.log").starts_with("[07:08:09]: [WARN] message:324 cost:"));
    EXPECT_TRUE(folder.read("log/game_runtime_all_2024-03-05.log").starts_with("[07:08:09]: [WARN] message:324 cost:"));
    RunTimeMonitor::destroy();
}

struct Sent {
    u16 number;
    std::string payload;
    bool operator==(const Sent&) const = default;
};

TEST(VectorSender, sendsInBatches) {
    std::vector<Sent> sent;
    const auto send = [&](u16 number, const std::string& payload) { sent.push_back({number, payload}); };
    {
        VectorSender<u16> sender(send, 28, 2);
        for (const u16 id : {1, 2, 3})
            sender(id);
        EXPECT_EQ(sent, (std::vector<Sent>{{28, "\2\1\0\2\0"s}}));
    }
    EXPECT_EQ(sent, (std::vector<Sent>{{28, "\2\1\0\2\0"s}, {28, "\1\3\0"s}}));
    { VectorSender<u16> nothing(send, 28, 2); }
    EXPECT_EQ(sent.size(), 2u);
}

TEST(VectorSender, sendsTooLongBatchesOneByOne) {
    std::vector<std::size_t> sizes;
    const auto send = [&](u16, const std::string& payload) { sizes.push_back(payload.size()); };
    {
        VectorSender<std::string> sender(send, 1, 50);
        sender(std::string(9000, 'a'));
        sender(std::string(9000, 'b'));
        sender.sendElements();
        EXPECT_EQ(sizes, (std::vector<std::size_t>{9002, 9002}));

        sender(std::string(16'380, 'c'));
        EXPECT_THROW(sender.sendElements(), OutOfBoundException);
        sender(std::string(16'380, 'c')); // its end must not throw
    }
    EXPECT_EQ(sizes.size(), 2u);
}

TEST(VectorSender, leavesRoomForTheCipher) {
    std::vector<std::size_t> sizes;
    for (const std::size_t payload : {16'372, 16'373}) {
        VectorSender<std::string> sender([&](u16, const std::string& sent) { sizes.push_back(sent.size()); }, 1, 50);
        sender("");
        sender(std::string(payload - 3, 'a'));
    }
    EXPECT_EQ(sizes, (std::vector<std::size_t>{16'372, 2, 16'372}));
}

}
