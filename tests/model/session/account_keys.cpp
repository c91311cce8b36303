/*
 * Plays the server with say() while Lua scripts load and write account keys, then compares the
 * requests sent and the events the script heard. A load may name several keys, fails as a whole
 * and ends in one event. Reading heard(), asked() or requests() empties it, so the order of these
 * calls matters.
 */
#include "model/loading_test.h"

namespace {

class AccountKeyTest : public LoadingTest {
protected:
    AccountKeyTest() {
        // The listener notes the keys of the load that ended and then calls the global act, if
        // set, so a test can run script from inside the event.
        run(login, R"(
            local function keys() Note(show(getCurrentAccountRegKey())) if act then act() end end
            hear('EvLoadAccountRegOver', true, keys) hear('EvLoadAccountRegOver', false, keys))");
    }
};

TEST_F(AccountKeyTest, AsksOnceForEachKey) {
    run(login, "LoadAccountRegForKeys{'b', 'a'} LoadAccountRegForKeys{'a'}");
    EXPECT_EQ(asked(), "CL_CHECKACCOUNTSTRINGKEY_REQ:6200 CL_CHECKACCOUNTSTRINGKEY_REQ:6100 ");
    // The answer holds a result code, the key with its closing zero, a byte that is 0 when the
    // account lacks the key, and the value. It completes {'a'} alone, as the other load still
    // waits for b.
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000 6100 02 787900"_hex);
    EXPECT_EQ(heard(), "");
    frames();
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(true) {a}");
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000 6200 00"_hex);
    frames();
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(true) {b,a}");
    EXPECT_EQ(value(login, "{isAccountReg('a'), getAccountReg('a'), isAccountReg('b'), getAccountReg('b'), "
                           "getCurrentAccountRegKey()}"),
              "{true,xy,false,,{}}");

    run(login, "LoadAccountRegForKeys{'a', 'b'}");
    EXPECT_EQ(asked() + heard(), "") << "a key that the account lacks is known, too";
    frames();
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(true) {a,b}");
}

TEST_F(AccountKeyTest, FailsAtOnceOrAtTheTimeOut) {
    run(login, "LoadAccountRegForKeys{'a', 'b'}");
    // Code 1 for a fails the load of both keys, and does so without a frame, while a success is
    // told on the next one.
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0100 6100"_hex);
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(false) {a,b}");
    requests();

    // act clears itself first, or the second failure would start a third load.
    run(login, "LoadAccountRegForKeys{'c'} function act() act = nil LoadAccountRegForKeys{'c'} end");
    expectAfter(15, "EvLoadAccountRegOver(false) {c}");
    EXPECT_EQ(asked(), "CL_CHECKACCOUNTSTRINGKEY_REQ:6300 CL_CHECKACCOUNTSTRINGKEY_REQ:6300 ")
        << "a script that tries again is served";
}

TEST_F(AccountKeyTest, WritingForgetsTheValueAndFailsItsLoads) {
    const std::string key(64, 'k');
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000"_hex + text(key) + "01 7800"_hex);
    // Keys are cut to 64 characters, so 70 find the value stored under 64. The value of 130 goes
    // out as 128.
    run(login, "long = ('k'):rep(70)");
    EXPECT_EQ(value(login, "getAccountReg(long)"), "x");
    run(login, "RegAccountKey(long, ('v'):rep(130))");
    EXPECT_EQ(requests().at(0).payload, text(key) + text(std::string(128, 'v')));
    EXPECT_EQ(value(login, "isAccountReg(long)"), "false");

    run(login, "LoadAccountRegForKeys{'a'} LoadAccountRegForKeys{'b'}");
    // Writing a fails its load, and the handler then writes b, which fails another load inside the
    // first event. The last {a} shows that the outer event gets its own keys back afterwards.
    run(login, R"(function act()
        act = function() act = nil LoadAccountRegForKeys{'b'} end
        RegAccountKey('b', '2') Note(show(getCurrentAccountRegKey()))
    end RegAccountKey('a', '1'))");
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(false) {a}EvLoadAccountRegOver(false) {b}{a}");
    EXPECT_EQ(
        asked(),
        "CL_CHECKACCOUNTSTRINGKEY_REQ:6100 CL_CHECKACCOUNTSTRINGKEY_REQ:6200 CL_RESETACCOUNTSTRINGKEY_REQ:61003100 "
        "CL_RESETACCOUNTSTRINGKEY_REQ:62003200 CL_CHECKACCOUNTSTRINGKEY_REQ:6200 ");
    say(LC_RESETACCOUNTSTRINGKEY_ACK, "0300"_hex);
    EXPECT_NE(logged().find("LC_ResetAccountStringKey_Ack,code=3\n"), std::string::npos);
}

TEST_F(AccountKeyTest, WhatWasWrittenLastHolds) {
    run(login, "LoadAccountRegForKeys{'k'} RegAccountKey('k', 'new') LoadAccountRegForKeys{'k'}");
    EXPECT_EQ(asked(), "CL_CHECKACCOUNTSTRINGKEY_REQ:6b00 CL_RESETACCOUNTSTRINGKEY_REQ:6b006e657700 "
                       "CL_CHECKACCOUNTSTRINGKEY_REQ:6b00 ");
    heard();
    // This answers the question sent before the write, so it must neither finish the second load
    // nor bring the old value back.
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000 6b00 01"_hex + text("old"));
    frames();
    EXPECT_EQ(heard() + value(login, "isAccountReg('k')"), "false");
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000 6b00 01"_hex + text("new"));
    frames();
    EXPECT_EQ(heard() + value(login, "getAccountReg('k')"), "EvLoadAccountRegOver(true) {k}new");
}

TEST_F(AccountKeyTest, ANewConnectionFailsEachLoadOnce) {
    say(LC_CHECKACCOUNTSTRINGKEY_ACK, "0000 6200 01 7800"_hex);
    run(login, "function act() LoadAccountRegForKeys{'a'} end act()");
    reconnect();
    EXPECT_EQ(heard(), "EvLoadAccountRegOver(false) {a}");
    EXPECT_EQ(value(login, "isAccountReg('b')"), "false");

    requests();
    run(login, "act = nil LoadAccountRegForKeys{'a'}");
    EXPECT_EQ(asked(), "CL_CHECKACCOUNTSTRINGKEY_REQ:6100 ")
        << "the load that began between the connections has asked nobody";
}

}
