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

    void sayAnew(const std::string& keptData) { // to a new question
        server.setAnswers(false);
        customs.CA_QueryClientCustomData_Req(u8(keptData.at(2)));
        requests();
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, keptData);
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
    sayAnew("\0\0\3\x0b\0"s + blob);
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

    customs.getLoadedCustomData(3)->replaceParam({9, {Kelm::TinyBinary("ab")}});
    NetMessage::getInstance().stopConnect();
    EXPECT_FALSE(customs.commmitCustomDataToServer(3));
    EXPECT_FALSE(customs.commmitCustomDataToServer(3)) << "it doesn't count as stored";
}

TEST_F(ClientCustomsTest, dropsBrokenData) {
    sayAnew("\0\0\3\x0b\0\1\0\0\0\x09\0\1\2\0ab"s);
    sayAnew("\1\0\3\0\0"s); // a failure changes nothing
    EXPECT_EQ(customs.getLoadedCustomData(3)->size(), 1u);
    sayAnew("\0\0\3\5\0\1\0\0\0\xab"s);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_NE(logged().find("Client Custom Data 3 format error!( 01000000AB )"), std::string::npos);
    sayAnew("\0\0\3\x0c\0\1\0\0\0\x09\0\1\2\0abX"s); // a byte too many
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

// With a gateway that is slow to answer.
class KeptDataTest : public GameTest {
protected:
    KeptDataTest() {
        load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1}});
        enterGame();
    }

    const std::string question = "CA_QUERYCLIENTCUSTOMDATA_REQ:010900000003 ";
    const std::string blob = "0b00 01000000 0900 01 0200 6162"_hex;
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
    const std::string nothing = "3a00 03 0000"_hex;
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
    customs.getLoadedCustomData(3)->replaceParam({9, {Kelm::TinyBinary("ab")}});
    EXPECT_TRUE(customs.commmitCustomDataToServer(3));
    const std::string save = asked();
    for (const bool confirmed : {false, true}) {
        reconnect();
        selectPlayer();
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, nothing);
        EXPECT_EQ(customs.getLoadedCustomData(3)->size(), confirmed ? 0u : 1u);
        EXPECT_EQ(asked(), confirmed ? "" : save);
        say(AC_UPDATECLIENTCUSTOMDATA_ACK, "0000"_hex);
    }
}

TEST_F(KeptDataTest, isNotMixedUpWhenAnotherPlayerFollows) {
    enterGame(accountId + 1);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob); // of the first one
    EXPECT_EQ(customs.getLoadedCustomData(3), nullptr);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 03 0000"_hex);
    ASSERT_NE(customs.getLoadedCustomData(3), nullptr);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

}
