#include "framework/service/service.h"

#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"
#include "framework/service/module_init.h"
#include "framework/service/signal_watcher.h"

#include <csignal>
#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>
#include <unistd.h>

using namespace Kelm;

namespace {

std::string calls; // one letter for each hook that ran

// Answers what the test has put into its hooks.
template<char letter> class Probe : public Module<Probe<letter>> {
public:
    int initial() { return note("i"); }
    int start() { return note("s"), startAnswer ? startAnswer() : 0; }
    int run() { return note("r"), runAnswer ? runAnswer() : 0; }
    int stop() { return note("x"), stopAnswer; }

    std::function<int()> startAnswer, runAnswer;
    int stopAnswer = 0;

private:
    int note(const char* hook) {
        calls += letter;
        calls += hook;
        calls += ' ';
        return 0;
    }
};
using A = Probe<'A'>;
using B = Probe<'B'>;
using C = Probe<'C'>;

std::string takeCalls() { return std::exchange(calls, {}); }

class ServiceTest : public testing::Test {
protected:
    ServiceTest() {
        setenv("TZ", "UTC", 1);
        tzset();
        Clock::freeze(1709622489'123);
        Log::create();
        Log::setFileAbsolutePath(folder.path);
        Log::setLogFix("", "");
        takeCalls();
    }
    ~ServiceTest() override {
        A::destroy();
        B::destroy();
        C::destroy();
        ModuleInit::destroy();
        ProtocolVersion::destroy();
        Signal::destroy();
        Log::destroy();
        Service::destroy();
        Clock::unfreeze();
    }
    std::string fatalLines() {
        std::string text;
        for (const char* name : {"Fatal_", "Warning_"})
            for (const auto& entry : std::filesystem::directory_iterator(folder / "log"))
                if (entry.path().filename().string().starts_with(name))
                    text += folder.read("log/" + entry.path().filename().string()).substr(12);
        return text;
    }

    ScratchFolder folder;
    Service& service = Service::getInstance();
};

TEST_F(ServiceTest, runsHooksInTheOrderOfCreation) {
    A::create();
    B::create();
    ProtocolVersion::create();
    ModuleInit::create();
    EXPECT_FALSE(service.isStartForRun());
    EXPECT_EQ(service.start(), 0);
    EXPECT_EQ(takeCalls(), "Ai Bi As Bs ");
    EXPECT_EQ(ProtocolVersion::getInstance().getVersion(), 6236u);
    EXPECT_EQ(service.runOnce(), 0);
    EXPECT_EQ(takeCalls(), "Ar Br ");
    EXPECT_EQ(service.getRunSerial(), 2u);
    EXPECT_EQ(service.stop(), 0);
    EXPECT_EQ(takeCalls(), "Bx Ax ");
    EXPECT_EQ(service.runOnce(), -1);
    EXPECT_EQ(takeCalls(), "");
}

TEST_F(ServiceTest, putsTheInitModuleFirstAndStopsItLast) {
    A::create();
    service.setInitModule(&B::create());
    C::create();
    service.start();
    service.stop();
    EXPECT_EQ(takeCalls(), "Bi Ai Ci Bs As Cs Cx Ax Bx ");
}

TEST_F(ServiceTest, startsModulesAgainUntilTheyAreReady) {
    A::create().startAnswer = [] { return B::getInstance().started ? 0 : -1; };
    B::create().startAnswer = [] { return C::getInstance().started ? 0 : -1; };
    C::create();
    EXPECT_EQ(service.start(), 0);
    EXPECT_EQ(takeCalls(), "Ai Bi Ci As Bs Cs As Bs As ");
}

TEST_F(ServiceTest, givesUpWhenNothingComesForward) {
    A::create().startAnswer = [] { return -1; };
    B::create();
    EXPECT_EQ(service.start(), -1);
    EXPECT_EQ(takeCalls(), "Ai Bi As Bs As ");
    EXPECT_EQ(fatalLines(), std::string("[FATAL] [int Kelm::Service::start()]: dependence failed,can't start module[") +
                                A::getInstance().moduleName() + "]\n");
    EXPECT_EQ(service.runOnce(), -1);
}

TEST_F(ServiceTest, reportsAFailedStart) {
    A::create().startAnswer = [] { return 7; };
    B::create();
    EXPECT_EQ(service.start(), 7);
    EXPECT_EQ(takeCalls(), "Ai Bi As ");
    EXPECT_EQ(fatalLines(), std::string("[FATAL] [int Kelm::Service::start()]: module start fail, name[") +
                                A::getInstance().moduleName() + "], code[7]\n");
}

TEST_F(ServiceTest, haltsForGoodWhenAModuleFails) {
    A::create().runAnswer = [] { return 9; };
    B::create();
    EXPECT_EQ(service.runOnce(), -1) << "not started yet";
    service.start();
    takeCalls();
    EXPECT_EQ(service.runOnce(), 9);
    EXPECT_EQ(service.runOnce(), 9);
    EXPECT_EQ(takeCalls(), "Ar ");
}

TEST_F(ServiceTest, answersASecondStartWithAnError) {
    A::create();
    service.start();
    EXPECT_EQ(service.start(), -1);
    EXPECT_EQ(takeCalls(), "Ai As Ai ");
    EXPECT_EQ(service.runOnce(), -1);
}

TEST_F(ServiceTest, neverEntersARunHookTwice) {
    A::create().runAnswer = [] { return Service::getInstance().runOnce(); };
    B::create();
    service.start();
    takeCalls();
    service.runOnce();
    EXPECT_EQ(takeCalls(), "Ar Br Br ");
}

TEST_F(ServiceTest, runsAModuleAgainAfterItThrew) {
    A::create().runAnswer = [] { return throw std::runtime_error("once"), 0; };
    service.start();
    EXPECT_THROW(service.runOnce(), std::runtime_error);
    A::getInstance().runAnswer = nullptr;
    takeCalls();
    EXPECT_EQ(service.runOnce(), 0);
    EXPECT_EQ(takeCalls(), "Ar ");
}

TEST_F(ServiceTest, stopsOnlyWhatIsFree) {
    A::create().stopAnswer = 5;
    B::create().holdCount = 1;
    service.start();
    takeCalls();
    EXPECT_EQ(service.stop(), 5) << "other codes end the stop in silence";
    EXPECT_EQ(takeCalls(), "Ax ");
    A::getInstance().stopAnswer = 0;
    EXPECT_EQ(service.stop(), -1) << "a module is held";
    EXPECT_EQ(service.runOnce(), 0) << "a failed stop doesn't end the service";
}

TEST_F(ServiceTest, haltsWithTheNumberOfASignal) {
    Signal::create();
    service.start();
    raise(SIGPIPE);
    EXPECT_EQ(service.runOnce(), 0) << "ignored";

    Signal::getInstance().resetCustomHandler(SIGUSR1, [](int) { return 0; });
    raise(SIGUSR1);
    EXPECT_EQ(service.runOnce(), 0) << "its handler lets it pass";

    Signal::getInstance().resetCustomHandler(SIGUSR1, nullptr);
    raise(SIGUSR1);
    EXPECT_EQ(service.runOnce(), SIGUSR1);
    EXPECT_EQ(service.runOnce(), SIGUSR1);
    EXPECT_EQ(fatalLines(), "[FATAL] [static void Kelm::Signal::sighandler(int)]: SIGUSR1 [10] received.\n"
                            "[07:08:09]: [FATAL] [static void Kelm::Signal::sighandler(int)]: SIGUSR1 [10] received.\n"
                            "[WARN] [int Kelm::Service::runOnce()]:module [N4Kelm6SignalE] fail, code[10]\n");
}

template<char letter> struct Farewell : Module<Farewell<letter>> {
    ~Farewell() override { std::fputc(letter, stderr); }
};
template<char letter> struct LastFarewell : Singleton<LastFarewell<letter>> {
    ~LastFarewell() { std::fputc(letter, stderr); }
};

TEST(Module, endsInTheOrderOfCreationAndBeforeTheSingletons) {
    const auto run = [] {
        LastFarewell<'1'>::getInstance();
        Farewell<'a'>::create();
        LastFarewell<'2'>::getInstance();
        Farewell<'b'>::create();
        std::exit(0);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "ab12");
}

TEST(Module, tellsWhoForgotToCreateIt) { EXPECT_THROW(ProtocolVersion::getInstance(), std::logic_error); }

TEST(Clock, keepsOneTimeForAPass) {
    Clock::create();
    const i64 before = Clock::getMilliseconds();
    EXPECT_EQ(Clock::getStartMilliseconds(), before);
    usleep(2000);
    EXPECT_EQ(Clock::getMilliseconds(), before);
    Clock::getInstance().run();
    EXPECT_GT(Clock::getMilliseconds(), before);
    Clock::destroy();
}

TEST(Clock, tellsWhatIsLeft) {
    Clock::freeze(1000'999);
    EXPECT_EQ(getExpiredTimeLeft(-1), -1);
    EXPECT_EQ(getExpiredTimeLeft(1010), 10);
    EXPECT_EQ(getExpiredTimeLeft(10), 0);
    EXPECT_EQ(getAge(990), 10);
    EXPECT_GT(getAge(1010), 1'000'000'000) << "the clock has been set back";
    Clock::unfreeze();
}

}
