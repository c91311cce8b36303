#include "framework/toolbox/work_flow.h"

#include "framework/service/clock.h"

#include <gtest/gtest.h>

using namespace Kelm;

namespace {

std::string done;
struct Note : WorkUnit {
    explicit Note(char name) : name(name) {}
    void run() override { done += name; }
    void release() override { done += '.'; }
    char name;
};

TEST(WorkFlow, runsWhatIsDue) {
    Clock::freeze(1000);
    {
        WorkFlow flow;
        flow.insert(std::make_unique<Note>('b'), 900);
        flow.delay(std::make_unique<Note>('d'), 1);
        flow.insert(std::make_unique<Note>('a'), 100);
        flow.insert(std::make_unique<Note>('c'), 900);
        flow.routine();
        EXPECT_EQ(done, "a.b.c.");
        flow.routine();
        EXPECT_EQ(done, "a.b.c.");
    }
    EXPECT_EQ(done, "a.b.c..") << "released, not run";
    Clock::unfreeze();
}

}
