#include "ui/tasks/transaction_task.h"
#include "ui/ui_test.h"

#include <lua.hpp>

namespace {

class Tasks : public UITest {
protected:
    void command(const std::string& name, int delayMs = 0) {
        queueCommand("Command", delayMs, [this, name] { done += name; });
    }
    template<class Call> void group(int type, Call call) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Group", type));
        call();
        queue().endDelayTaskGroup();
    }
    std::string doneBy(double clock) {
        queue().update(clock);
        return std::exchange(done, "");
    }

    std::string done;
};

TEST_F(Tasks, WaitForTheirDelayFromTheirFirstTick) {
    group(eventGroup, [&] {
        command("a");
        command("b", 1000);
        queue().queueTask(makeCommandTask(
            "C", 0, [&] { done += "c"; }, FCommandTask::End::nextTick));
    });
    EXPECT_EQ(doneBy(5), "ac");
    EXPECT_EQ(doneBy(6), "") << "not exceeded yet";
    EXPECT_EQ(doneBy(6.0002), "b");
    EXPECT_EQ(doneBy(7), "");

    group(eventGroup, [&] { queue().queueTask(makeCommandTask("D", 0, [&] { command("e"); })); });
    EXPECT_EQ(doneBy(8), "") << "no group is open while the queue ticks";
}

TEST_F(Tasks, StayExactAfterDays) {
    const double days = 30 * 86'400;
    group(eventGroup, [&] { command("a", 100); });
    EXPECT_EQ(doneBy(days), "");
    EXPECT_EQ(doneBy(days + 0.09), "");
    EXPECT_EQ(doneBy(days + 0.11), "a");
}

TEST_F(Tasks, FollowThePlaybackSpeedInTheirGroupOnly) {
    queue().setCurCompetitionAccelerate(200);
    queue().setCurCompetitionAccelerate(0);
    EXPECT_EQ(queue().getCompetitionAccelerateMultiplyValue(), 200);
    const auto queueOne = [&](const char* name) {
        queue().queueTask(makeCommandTask(name, 1000, [&, name] {
            done += name;
            done += queue().getCurIsCompetitionEffect() ? "!" : ".";
        }));
    };
    group(competitionEffectGroup, [&] { queueOne("fast"); });
    group(eventGroup, [&] { queueOne("slow"); });
    EXPECT_EQ(doneBy(0), "");
    EXPECT_EQ(doneBy(0.6), "fast!");
    EXPECT_EQ(doneBy(1.1), "slow.");
}

TEST_F(Tasks, NeedAnOpenGroup) {
    command("lost");
    EXPECT_EQ(doneBy(0), "");

    ASSERT_TRUE(queue().createNewDelayTaskGroup("Outer", eventGroup));
    EXPECT_FALSE(queue().createNewDelayTaskGroup("Inner", eventGroup));
    ASSERT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(driver.window().messages[0].text, "not create task group = Inner");
    EXPECT_EQ(driver.window().messages[0].title, "ERROR");
    queue().forceAppendCustomTask(makeCommandTask("A", 0, [&] { done += "a"; }), "Own", 1);
    command("b");
    queue().endDelayTaskGroup();
    queue().forceAppendCustomTask(makeCommandTask("C", 0, [&] { done += "c"; }), "Own", 1);
    command("lost");
    queue().CleanupQueueHandle(-1);
    EXPECT_EQ(doneBy(0), "ab") << "the first custom task went into the open group";
}

TEST_F(Tasks, GoByTagOrByGroup) {
    group(eventGroup, [&] {
        command("a");
        GCommandPRIString = "tag";
        command("b");
        GCommandPRIString.clear();
    });
    queue().CleanupQueuePRI("tag");
    EXPECT_EQ(doneBy(0), "a");

    group(competitionEffectGroup, [&] { command("a"); });
    ASSERT_TRUE(queue().createNewDelayTaskGroup("Open", eventGroup));
    queue().CleanupQueueHandle(competitionEffectGroup);
    command("b");
    queue().endDelayTaskGroup();
    EXPECT_EQ(doneBy(0), "b") << "an open group without tasks is still wanted";
}

TEST_F(Tasks, MayClearTheQueueThatTicksThem) {
    for (const bool all : {true, false}) {
        group(3, [&] {
            queue().queueTask(makeCommandTask("Clear", 0, [&, all] {
                all ? queue().clearAll() : queue().CleanupQueueHandle(3);
                group(eventGroup, [&] { command("new"); });
            }));
            command("old");
        });
        group(3, [&] { command("older"); });
        EXPECT_EQ(doneBy(0), "new");
        EXPECT_EQ(doneBy(0), "");
    }
}

TEST_F(Tasks, RememberTheTriggerThatAskedForThem) {
    static VeskSpace* space;
    static std::string context;
    context.clear();
    space = &runScript("listen('EvLoadingBegin', {}, function() ask() end)");
    lua_register(space->getLuaState(), "ask", [](lua_State*) {
        queueCommand("Ask", 0, [] {
            const FDelayTask& task = *queue().getTickingTask();
            context += task.getContextSpace() ? task.getContextSpace()->getName().c_str() : "gone";
            context += task.getContextTrigger() ? task.getContextTrigger()->getName().c_str() : "gone";
        });
        return 0;
    });
    const auto raise = [] { raiseScriptEvent(EvLoadingBeginMsg(), "EvLoadingBeginMsg"); };
    raise();
    queue().update(0);
    EXPECT_EQ(std::exchange(context, ""), "testt1");
    EXPECT_EQ(queue().getTickingTask(), nullptr);

    raise();
    CLuaController::getGlobalControler().reloadAllSpaces();
    queue().update(0);
    EXPECT_EQ(context, "gonegone") << "the new space of that name is another one";
}

TEST_F(Tasks, KeepTheOuterGroupOfNestedEvents) {
    static std::string* log;
    log = &done;
    VeskSpace& space = runScript("listen('EvLoadingBegin', {}, function() raise() tag() end)");
    lua_register(space.getLuaState(), "raise", [](lua_State*) {
        GCommandPRIString = "outer";
        raiseScriptEvent(EvButtonClickedMsg(), "Inner");
        return 0;
    });
    lua_register(space.getLuaState(), "tag", [](lua_State*) {
        queueCommand("Tag", 0, [tag = GCommandPRIString] { *log += tag; });
        return 0;
    });
    raiseScriptEvent(EvLoadingBeginMsg(), "Outer");
    EXPECT_EQ(GCommandPRIString, "");
    EXPECT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(doneBy(0), "outer");
}

class Transactions : public Tasks {
protected:
    struct Query : FTransactionRequire {};
    using Queries = std::vector<std::shared_ptr<Query>>;

    Queries start(int count, float timeout, bool failEarly) {
        const auto self = std::make_shared<FTransactionTask*>();
        const auto end = [this, self](bool ok) {
            done += ok ? "done" : "failed";
            if (ok)
                return;
            (*self)->forceFinish(true);
            raiseScriptEvent(EvLoadingBeginMsg(), "Result");
        };
        auto task = std::make_unique<FTransactionTask>(end, timeout, failEarly);
        *self = task.get();
        Queries queries;
        for (int i = 0; i < count; ++i) {
            queries.push_back(std::make_shared<Query>());
            EXPECT_TRUE(task->attachToucher(*queries.back()));
            EXPECT_FALSE(task->attachToucher(*queries.back()));
        }
        queue().forceAppendCustomTask(std::move(task), "Transaction", 1);
        return queries;
    }
};

TEST_F(Transactions, EndOnceTheLastAnswerIsThere) {
    Queries queries = start(3, 5, false);
    EXPECT_EQ(doneBy(0), "");
    queries[0]->onResulted(true);
    queries[1]->onResulted(false);
    EXPECT_EQ(doneBy(0.1), "");
    queries[2].reset();
    EXPECT_EQ(doneBy(0.2), "done") << "a query that has gone is no longer awaited";
    queries[0]->onResulted(false);
    EXPECT_EQ(doneBy(6), "");

    start(0, 0, true);
    EXPECT_EQ(doneBy(7), "done");
}

TEST_F(Transactions, FailEarlyOrEndByTheirTimeOut) {
    Queries queries = start(2, 5, true);
    queries[0]->onResulted(false);
    EXPECT_EQ(std::exchange(done, ""), "failed") << "at once, and once only";
    EXPECT_EQ(doneBy(0), "");
    EXPECT_EQ(doneBy(6), "");

    for (const bool failEarly : {true, false}) {
        queries = start(1, 5, failEarly);
        EXPECT_EQ(doneBy(10), "");
        EXPECT_EQ(doneBy(16), failEarly ? "failed" : "done");
    }
}

TEST_F(Transactions, FailWhenTheQueueIsCleared) {
    const Queries queries = start(1, 5, false);
    start(1, 5, false);
    queue().clearAll();
    EXPECT_EQ(done, "failedfailed");
    EXPECT_FALSE(queries[0]->isAttached());
}

TEST_F(Transactions, AnswerAWholeList) {
    Queries queries = start(2, 5, false);
    const Queries copy = queries;
    FTransactionRequire::cleanResultSharedList(queries, true);
    EXPECT_TRUE(queries.empty());
    EXPECT_EQ(doneBy(0), "done");
}

TEST_F(Tasks, AChainThatNeverEndsLeavesTheFrame) {
    int links = 0;
    std::function<void()> link = [&] { // as a handler that sends its own event, twice
        ++links;
        group(eventGroup, [&] {
            queueCommand("Link", 0, link);
            queueCommand("Link", 0, link);
        });
    };
    link();
    queue().update(0);
    const int first = links;
    EXPECT_LT(first, 2000);
    queue().update(0);
    EXPECT_EQ(links - first, 1000);
}

TEST_F(Tasks, ADelayThatThePlaybackShrinksAwayStillMakesAChain) {
    queue().setCurCompetitionAccelerate(5000);
    int links = 0;
    std::function<void()> link = [&] {
        if (++links < 5000)
            group(competitionEffectGroup, [&] { queueCommand("Link", 1, link); });
    };
    link();
    queue().update(0);
    EXPECT_GT(links, 1);
    EXPECT_LT(links, 2000);
}

TEST_F(Tasks, ManyFollowUpsAreOnePass) {
    std::function<void(int)> nest = [&](int depth) {
        group(eventGroup, [&] {
            if (depth > 0)
                return queueCommand("Nest", 0, [&, depth] { nest(depth - 1); });
            for (int i = 0; i < 20'000; ++i)
                command("a");
        });
    };
    nest(50);
    EXPECT_EQ(doneBy(0).size(), 20'000u);
}

}
