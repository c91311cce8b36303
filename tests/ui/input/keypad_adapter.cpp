#include "ui/input/keypad_adapter.h"

#include <functional>
#include <gtest/gtest.h>
#include <memory>

namespace {

using Keys = std::vector<int>;

struct Listener : KeypadListener {
    explicit Listener(int answer = 0) : answer(answer) {}
    int onKeypadSignal(KeyType key) override {
        heard.push_back(key);
        if (then)
            then();
        return answer;
    }
    int answer;
    Keys heard;
    std::function<void()> then;
};

TEST(KeypadAdapter, asksOnePriorityAfterTheOther) {
    KeypadAdapter adapter;
    EXPECT_TRUE(adapter.onKeySignal(KeypadListener::wheelForward)) << "nobody is there";

    Listener last, first, second;
    EXPECT_TRUE(adapter.addListener(last, 10));
    EXPECT_TRUE(adapter.addListener(first, 5));
    EXPECT_TRUE(adapter.addListener(second, 5));
    EXPECT_TRUE(adapter.onKeySignal(KeypadListener::wheelForward));
    EXPECT_EQ(first.heard, Keys{15});
    EXPECT_EQ(second.heard, Keys{15});
    EXPECT_EQ(last.heard, Keys{15});

    first.answer = 1;
    EXPECT_FALSE(adapter.onKeySignal(KeypadListener::wheelBackward));
    EXPECT_EQ(second.heard, (Keys{15, 16})) << "all of one priority are asked";
    EXPECT_EQ(last.heard, Keys{15});
}

TEST(KeypadAdapter, keepsAListenerOnce) {
    KeypadAdapter one, other;
    Listener listener;
    EXPECT_TRUE(one.addListener(listener, 1));
    EXPECT_FALSE(one.addListener(listener, 2));
    EXPECT_FALSE(other.addListener(listener, 1));
    EXPECT_FALSE(other.removeListener(listener));
    EXPECT_TRUE(one.removeListener(listener));
    EXPECT_TRUE(other.addListener(listener, 1));
}

TEST(KeypadAdapter, skipsWhoHasLeftMeanwhile) {
    KeypadAdapter adapter;
    Listener first;
    auto doomed = std::make_unique<Listener>();
    adapter.addListener(first, 1);
    adapter.addListener(*doomed, 1);
    first.then = [&] { doomed.reset(); };
    EXPECT_TRUE(adapter.onKeySignal(KeypadListener::wheelForward));
    EXPECT_TRUE(adapter.onKeySignal(KeypadListener::wheelForward));
    EXPECT_EQ(first.heard.size(), 2u);
}

TEST(KeypadAdapter, sendsOneSignalForEachNotchBegun) {
    const std::pair<int, Keys> cases[] = {
        {0, {}}, {1, {15}}, {120, {15}}, {121, {15, 15}}, {-240, {16, 16}},
    };
    for (const auto& [delta, keys] : cases) {
        KeypadAdapter adapter;
        Listener listener;
        adapter.addListener(listener, 0);
        adapter.onKeyPadWheel(delta);
        EXPECT_EQ(listener.heard, keys) << delta;
    }
}

}
