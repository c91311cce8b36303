#include "model/session/client_customs_set.h"

#include "model/session/session_test.h"
#include "net/net_message.h"
#include "tables/system.h"

namespace {

class ClientCustomsTest : public SessionTest {
protected:
    ClientCustomsTest() {
        load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1},
                                         {.customKey = 4, .maxLength = 9, .commitToServer = 1},
                                         {.customKey = 5}});
        session.accountLogin("alice", "secret");
        requests(); // the gateway has no data of this player
    }

    ClientCustoms_Set& customs = ClientCustoms_Set::getInstance();
};

TEST_F(ClientCustomsTest, readsAndWritesParameterSets) {
    ASSERT_NE(customs.getLoadedCustomData(3), nullptr);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_EQ(customs.getLoadedCustomData(1), nullptr);
    EXPECT_EQ(customs.getLoadedCustomData(5), nullptr);

    // One parameter, number 9, with the blob "ab".
    const std::string blob = "\1\0\0\0\x09\0\1\2\0ab"s;
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\x0b\0"s + blob);
    ASSERT_EQ(customs.getLoadedCustomData(3)->size(), 1u);
    EXPECT_EQ(customs.getLoadedCustomData(3)->findParam(9)->values, std::vector{Kelm::TinyBinary("ab")});
    EXPECT_TRUE(customs.commmitCustomDataToServer(3)); // nothing is new
    EXPECT_EQ(asked(), "");

    customs.getLoadedCustomData(3)->replaceParam({9, {Kelm::TinyBinary("xyz")}});
    EXPECT_TRUE(customs.commmitCustomDataToServer(3));
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000030c0001000000090001030078797a ");
}

TEST_F(ClientCustomsTest, refusesWhatTheServerWouldNotTake) {
    EXPECT_FALSE(customs.commmitCustomDataToServer(5)); // isn't kept by the server
    EXPECT_FALSE(customs.commmitCustomDataToServer(9)); // unknown
    customs.getLoadedCustomData(4)->replaceParam({9, {Kelm::TinyBinary("")}});
    EXPECT_TRUE(customs.commmitCustomDataToServer(4)); // 9 bytes
    customs.getLoadedCustomData(4)->replaceParam({9, {Kelm::TinyBinary("a")}});
    EXPECT_FALSE(customs.commmitCustomDataToServer(4));
    EXPECT_NE(logged().find("Client Custom Data 4 length overflow( 10 bytes )"), std::string::npos);
}

TEST_F(ClientCustomsTest, dropsBrokenData) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\x0b\0\1\0\0\0\x09\0\1\2\0ab"s);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\1\0\3\0\0"s); // a failure changes nothing
    EXPECT_EQ(customs.getLoadedCustomData(3)->size(), 1u);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\5\0\1\0\0\0\xab"s);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_NE(logged().find("Client Custom Data 3 format error!( 01000000AB )"), std::string::npos);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\x0c\0\1\0\0\0\x09\0\1\2\0abX"s); // a byte too many
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

// With a gateway that is slow to answer.
class KeptDataTest : public GameTest {
protected:
    KeptDataTest() {
        load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1}});
        enterGame();
    }

    void commit(const std::string& text, u8 key = 3) {
        customs.getLoadedCustomData(key)->replaceParam({9, {Kelm::TinyBinary(text)}});
        EXPECT_TRUE(customs.commmitCustomDataToServer(key));
    }
    std::string committed() {
        const Proto::BinaryParam* param = customs.getLoadedCustomData(3)->findParam(9);
        return param ? param->values.at(0).bytes() : "";
    }
    void loginAgain(const std::string& told) {
        reconnect();
        enterGame();
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, told);
    }
    std::string askedLater() {
        frames(6, 1);
        return asked();
    }

    const std::string question = "CA_QUERYCLIENTCUSTOMDATA_REQ:010900000003 ";
    const std::string save = "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000030b000100000009000102006162 ";
    const std::string blob = "0b00 01000000 0900 01 0200 6162"_hex;
    const std::string nothing = "3a00 03 0000"_hex, theirs = "0000 03 0b00 01000000 0900 01 0200 7879"_hex; // "xy"
    ClientCustoms_Set& customs = ClientCustoms_Set::getInstance();
};

TEST_F(KeptDataTest, isAskedForUntilTheServerTellsIt) {
    frames(4, 1);
    EXPECT_EQ(asked(), "");
    frames(2, 1);
    EXPECT_EQ(asked(), question) << "no answer at all";
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0b00 03 0000"_hex); // the database fails
    EXPECT_EQ(customs.getLoadedCustomData(3), nullptr);
    frames(8, 1);
    EXPECT_EQ(asked(), "") << "each pause is longer than the last";
    frames(2, 1);
    EXPECT_EQ(asked(), question);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob);
    ASSERT_NE(customs.getLoadedCustomData(3), nullptr);
    frames(60, 1);
    EXPECT_EQ(asked(), "");

    customs.getLoadedCustomData(3)->eraseParam(9);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob); // to the first question
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_TRUE(customs.commmitCustomDataToServer(3));
}

TEST_F(KeptDataTest, isSavedAgainAfterALostConnection) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    commit("ab");
    EXPECT_EQ(asked(), save);
    for (const bool confirmed : {false, true}) {
        loginAgain(nothing);
        EXPECT_EQ(committed(), confirmed ? "" : "ab");
        EXPECT_EQ(askedLater(), confirmed ? "" : save);
        say(AC_UPDATECLIENTCUSTOMDATA_ACK, "0000"_hex);
    }

    NetMessage::getInstance().stopConnect();
    commit("ab");
    loginAgain(nothing);
    EXPECT_EQ(committed() + askedLater(), "ab" + save) << "there was no connection";
}

TEST_F(KeptDataTest, isNotSavedOverWhatAnotherDeviceHasStored) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    commit("ab");
    asked();
    loginAgain(theirs);
    EXPECT_EQ(committed() + askedLater(), "xy");
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing); // that nobody has asked for
    EXPECT_EQ(committed(), "");
}

TEST_F(KeptDataTest, isHeldBackWhenItMayBeWhatEndsTheConnections) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    commit("ab");
    EXPECT_EQ(asked(), save);
    for (const std::string& sent : {save, save, std::string()}) {
        loginAgain(nothing);
        EXPECT_EQ(committed() + askedLater(), "ab" + sent);
    }
    loginAgain(nothing);
    commit("ab");
    EXPECT_EQ(askedLater(), "");
    commit("");
    commit("ab");
    EXPECT_EQ(requests().size(), 2u) << "it has changed";
}

TEST_F(KeptDataTest, isHeldBackAlone) {
    load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1}, {.customKey = 4, .commitToServer = 1}});
    const auto loginAgainWithoutData = [this] {
        loginAgain(nothing);
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 04 0000"_hex);
    };
    const std::string first = save, second = "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000040b000100000009000102006162 ";
    const struct {
        const char* reason;
        bool isFirstRefused;
        std::vector<std::string> sent; // after each login
    } cases[] = {{"each may end the connections", false, {first, second, first, second, ""}},
                 {"only the second may", true, {first + second, first + second, first, first}}};
    for (const auto& c : cases) {
        loginAgainWithoutData();
        for (const char* text : {"", "ab"})
            for (const u8 key : {3, 4})
                commit(text, key);
        for (int answer = 0; answer < 2; ++answer)
            say(AC_UPDATECLIENTCUSTOMDATA_ACK, "0000"_hex);
        asked();
        for (const std::string& sent : c.sent) {
            if (c.isFirstRefused)
                say(AC_UPDATECLIENTCUSTOMDATA_ACK, "0b00"_hex);
            loginAgainWithoutData();
            EXPECT_EQ(askedLater(), sent) << c.reason;
        }
    }
}

TEST_F(KeptDataTest, isSavedAgainUntilTheServerTakesIt) {
    load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1}, {.customKey = 4, .commitToServer = 1}});
    const std::string taken = "0000"_hex, refused = "0b00"_hex;
    const struct {
        const char* reason;
        std::vector<std::string> answers; // to a save of key 3, then to one of key 4
        bool isRepeated;
    } cases[] = {{"both are stored", {taken, taken}, false},
                 {"the first is not", {refused, taken}, true},
                 {"the second is not", {taken, refused}, true},
                 {"one answer is missing", {refused}, true}};
    for (const auto& c : cases) {
        loginAgain(nothing);
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 04 0000"_hex);
        commit("ab", 3);
        commit("ab", 4);
        EXPECT_EQ(requests().size(), 2u);
        for (const std::string& answer : c.answers)
            say(AC_UPDATECLIENTCUSTOMDATA_ACK, answer);
        const std::string repeated = askedLater();
        EXPECT_EQ(repeated.find(save) != repeated.npos, c.isRepeated) << c.reason;
        EXPECT_EQ(repeated.find("0109000000040b") != repeated.npos, c.isRepeated) << c.reason;
        for (int answer = 0; answer < 3; ++answer)
            say(AC_UPDATECLIENTCUSTOMDATA_ACK, taken);
    }
}

TEST_F(KeptDataTest, isSavedEverLessOftenWhileTheServerRefusesIt) {
    constexpr int delay = 11; // of its answers, in seconds
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    commit("ab");
    std::string saves;
    for (int second = 0, answer = 0; second < 160; ++second) {
        frames(1, 1);
        if (second == answer)
            say(AC_UPDATECLIENTCUSTOMDATA_ACK, "0b00"_hex);
        if (const std::string sent = asked(); !sent.empty()) {
            saves += sent;
            answer = second + delay;
        }
    }
    EXPECT_EQ(saves, save + save + save + save + save);
}

TEST_F(KeptDataTest, goesWithItsCharacter) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    commit("ab");
    asked();
    reconnect();
    say(GC_LOGIN_ACK, "0000 07000000 00 00 00000000"_hex);
    say(LC_SELECTPLAYER_ACK, "0000 07000000 0a000000"_hex);
    for (const char key : {1, 2, 3})
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00"_hex + key + "0000"_hex);
    asked();
    EXPECT_EQ(committed() + askedLater(), "");
}

TEST_F(KeptDataTest, isNotMixedUpWhenAnotherPlayerFollows) {
    enterGame(accountId + 1);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob); // of the first one
    EXPECT_EQ(customs.getLoadedCustomData(3), nullptr);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    ASSERT_NE(customs.getLoadedCustomData(3), nullptr);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

}
