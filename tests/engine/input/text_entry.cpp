/*
 * Checks how typed text reaches a single listener at a time, and how back presses and wheel turns
 * reach key targets. The feed functions play the keyboard's part, and the listeners write their
 * callbacks into a shared log, so one comparison covers the calls, their order and the absence of
 * others. Several tests act from inside a callback, by opening another entry or destroying a
 * target, because the state must hold while such a call is still under way.
 */
#include "engine/input/text_entry.h"

#include "engine/app/platform.h"
#include "engine/input/keys.h"

#include <functional>
#include <gtest/gtest.h>

using namespace engine;

namespace {

using Log = std::vector<std::string>;

// The hooks run after the line is logged, so whatever they set off appears in the log behind its
// cause.
struct Field : EntryListener {
    Field(std::string name, Log& log) : name(std::move(name)), log(log) {}
    void entryBegan() override { log.push_back(name + " began"); }
    void entryChanged(const std::string& text) override { log.push_back(name + ": " + text); }
    void entryReturned(const std::string& text) override {
        log.push_back(name + " returned " + text);
        if (returned)
            returned();
    }
    void entryEnded() override {
        log.push_back(name + " ended");
        if (ended)
            ended();
    }

    std::string name;
    Log& log;
    std::function<void()> returned, ended;
};

// Members are destroyed in reverse order: the fields go first, while the log they refer to and the
// entry still exist.
struct TextEntryTest : testing::Test {
    TextEntry entry;
    Log log;
    Field a{"a", log}, b{"b", log};
};

struct BackTarget : KeyTarget {
    void backKey() override { ++backs; }
    void wheel(int delta) override { wheeled += delta; }
    int backs = 0, wheeled = 0;
};

} // namespace

TEST_F(TextEntryTest, reportsTheWholeTextWithinTheLimit) {
    entry.open(a, "", {.maxCharacters = 4});
    // The limit counts characters, not bytes: four fit although they take 9 bytes in UTF-8, and
    // xyz is cut off. Erasing likewise takes one whole character, and feedWhole() replaces the
    // text and cuts five to four.
    entry.feedText("añ漢字xyz");
    entry.feedText("z"); // full: nothing changes
    entry.feedErase();
    entry.feedErase();
    entry.feedWhole("字字字字字");
    EXPECT_EQ(log, (Log{"a began", "a: añ漢字", "a: añ漢", "a: añ", "a: 字字字字"}));
}

TEST_F(TextEntryTest, returnsOrBreaksTheLine) {
    entry.open(a, "x", {});
    entry.feedReturn();
    EXPECT_EQ(log, (Log{"a began", "a returned x", "a ended"}));
    EXPECT_EQ(entry.listener(), nullptr);

    log.clear();
    // With mode 0, return adds a line break and the entry stays open; with the default rules it
    // ends the entry.
    entry.open(a, "x", {.mode = 0});
    entry.feedReturn();
    EXPECT_EQ(log, (Log{"a began", "a: x\n"}));
}

TEST_F(TextEntryTest, hasOneEntryAtATime) {
    a.ended = [&] { entry.open(a, "", {}); }; // clings to the keyboard
    entry.open(a, "", {});
    // Opening b ends a, whose hook asks for the keyboard again. The entry of b wins, and a hears
    // no second beginning.
    entry.open(b, "", {});
    EXPECT_EQ(log, (Log{"a began", "a ended", "b began"}));
    EXPECT_EQ(entry.listener(), &b);

    log.clear();
    a.ended = nullptr;
    b.returned = [&] { entry.open(a, "", {}); }; // on to the next field
    // The hook opens a while the return is still being handled. Only b may be ended after that,
    // not the entry that has just begun.
    entry.feedReturn();
    EXPECT_EQ(log, (Log{"b returned ", "b ended", "a began"}));
    EXPECT_EQ(entry.listener(), &a);
}

TEST_F(TextEntryTest, opensAnOpenEntryWithoutACall) {
    // The phone is not handed to the entry; constructing it is enough for the calls to arrive. It
    // shares the log, which shows that the keyboard opens before the listener hears of it.
    struct Phone : Platform {
        explicit Phone(Log& log) : log(log) {}
        void showMessage(const std::string&, const std::string&) override {}
        void openKeyboard(const std::string& text, const EntryRules&) override { log.push_back("keyboard: " + text); }
        Log& log;
    } phone(log);
    entry.open(a, "", {});
    entry.feedText("x");
    entry.open(a, "x", {});
    EXPECT_EQ(log, (Log{"keyboard: ", "a began", "a: x", "keyboard: x"}));
}

TEST_F(TextEntryTest, closesWithItsListener) {
    {
        Field gone("gone", log);
        entry.open(gone, "", {});
    }
    EXPECT_EQ(entry.listener(), nullptr);
    // The field was destroyed while its entry was open, so this text has nowhere to go and the log
    // stays as it was.
    entry.feedText("x");
    EXPECT_EQ(log, Log{"gone began"});
}

TEST_F(TextEntryTest, takesTheBackKeyFirst) {
    Keys keys;
    BackTarget target;
    keys.add(target);
    entry.open(a, "", {});
    // The open entry uses up the first press by closing; the target gets the next one.
    keys.feedBack();
    EXPECT_EQ(target.backs, 0);
    EXPECT_EQ(log, (Log{"a began", "a ended"}));
    keys.feedBack();
    EXPECT_EQ(target.backs, 1);
}

TEST(Keys, forgetTargetsThatLeaveInsideACall) {
    Keys keys;
    auto second = std::make_unique<BackTarget>();
    // Destroys the second target while the wheel turn is being passed round. The round must skip
    // the dead one and still reach the third.
    struct First : KeyTarget {
        explicit First(std::unique_ptr<BackTarget>& other) : other(other) {}
        void wheel(int) override { other = nullptr; }
        std::unique_ptr<BackTarget>& other;
    } first(second);
    BackTarget third;
    keys.add(first);
    keys.add(*second);
    keys.add(third);
    keys.feedWheel(-120);
    EXPECT_EQ(third.wheeled, -120);
}
