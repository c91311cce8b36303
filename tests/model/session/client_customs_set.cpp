/*
 * Checks how parameter sets are kept in step with the server: they are loaded at login, changed
 * locally, saved by commmitCustomDataToServer() and confirmed by a later question. The first
 * fixture looks at the format and the limits of single messages. The second plays a server that
 * may refuse a save, leave a question open or lose the connection, and writes the traffic down as
 * a timetable in seconds. A set stays unconfirmed until an answer shows its content, and a key
 * whose save was open when a connection ended is held back on the next one.
 */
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
    // After the first byte come player 9, key 3 and the length 0c00, which is 12 as "xyz" is one
    // byte longer than "ab".
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000030c0001000000090001030078797a ");
}

TEST_F(ClientCustomsTest, refusesWhatTheServerWouldNotTake) {
    EXPECT_FALSE(customs.commmitCustomDataToServer(5)); // isn't kept by the server
    EXPECT_FALSE(customs.commmitCustomDataToServer(9)); // unknown
    // An empty value still takes 4 + 2 + 1 + 2 = 9 bytes, just the maxLength of key 4, so a single
    // character is too much.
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
    // The blob promises one parameter but ends after a single byte of it, so the set is emptied,
    // not left with its former content.
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\5\0\1\0\0\0\xab"s);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_NE(logged().find("Client Custom Data 3 format error!( 01000000AB )"), std::string::npos);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "\0\0\3\x0c\0\1\0\0\0\x09\0\1\2\0abX"s); // a byte too many
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

// The server keeps two keys, and says nothing by itself.
class KeptDataTest : public GameTest {
protected:
    KeptDataTest() {
        load<ClientCustomKeyInfoReader>({{.customKey = 3, .commitToServer = 1}, {.customKey = 4, .commitToServer = 1}});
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
    // Code 3a00 tells that nothing is stored, which counts as loaded and empty. Code 0b00, used
    // elsewhere, is a failure and leaves the key not loaded.
    void tell(char key) {
        const std::string& blob = stored[key];
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, blob.empty() ? "3a00"_hex + key + "0000"_hex : "0000"_hex + key + blob);
    }
    void loginAgain() {
        reconnect();
        enterGame();
        tell(3);
        tell(4);
    }
    // The requests of so many seconds, and the server answers them: "0=3 5?3 " is a save of key 3 at once, and a
    // question five seconds later. A key that ends connections does so once it is saved.
    std::string follow(int seconds) {
        std::string requestsSeen;
        for (int second = 0; second < seconds; ++second) {
            for (const practice::Request& request : requests()) {
                // This request is passed over before its payload is read for a key at byte 5.
                if (request.number == CG_LOGOUTPLAYER_NTF)
                    continue;
                const char key = request.payload.at(5);
                const bool isSave = request.number == CA_UPDATECLIENTCUSTOMDATA_REQ;
                requestsSeen += std::to_string(second) + (isSave ? "=" : "?") + std::to_string(key) + " ";
                // Returns before the save is stored or answered, so to the client it stays open,
                // and requests later in the same batch are dropped.
                if (isSave && key == ending)
                    return requestsSeen;
                // Byte 6 onwards is the length and the blob, the same form that tell() sends back.
                if (isSave && key != refused)
                    stored[key] = request.payload.substr(6);
                if (isSave)
                    say(AC_UPDATECLIENTCUSTOMDATA_ACK, key == refused ? "0b00"_hex : "0000"_hex);
                else if (key != untold)
                    tell(key);
            }
            customs.update(1);
        }
        return requestsSeen;
    }

    std::map<char, std::string> stored; // by key, with its length
    // 0 stands for no key, as the tests use keys 3 and 4. A refused key is answered with an error
    // and not stored, an untold one gets no answer to its questions.
    char refused = 0, untold = 0, ending = 0;
    const std::string question = "CA_QUERYCLIENTCUSTOMDATA_REQ:010900000003 ";
    const std::string blob = "0b00 01000000 0900 01 0200 6162"_hex,
                      theirs = "0b00 01000000 0900 01 0200 7879"_hex; // "xy"
    ClientCustoms_Set& customs = ClientCustoms_Set::getInstance();
};

TEST_F(KeptDataTest, isAskedForUntilTheServerTellsIt) {
    tell(4);
    // The question of the login is still open for key 3. It is repeated after 5 seconds and, once
    // that fails, after 10 more.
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

    // The local change is newer than this late second answer, which must not bring parameter 9
    // back.
    customs.getLoadedCustomData(3)->eraseParam(9);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob); // to the first question
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
    EXPECT_TRUE(customs.commmitCustomDataToServer(3));
}

TEST_F(KeptDataTest, isSavedUntilTheServerTellsIt) {
    const struct {
        const char* reason;
        char refused, untold;
        // Each save is checked by a question 5 seconds later. For the refused key 4 the answer
        // shows other content, so it is saved a second later and checked at 15 and 35, with the
        // pause doubling from 5 to 10 to 20. An answer that never comes brings only more
        // questions, no save.
        std::string requests;
    } cases[] = {
        {"both are stored", 0, 0, "0=3 0=4 5?3 5?4 "},
        {"one never is", 4, 0, "0=3 0=4 5?3 5?4 6=4 15?4 16=4 35?4 36=4 "},
        {"one is never told", 0, 3, "0=3 0=4 5?3 5?4 15?3 35?3 "},
    };
    loginAgain();
    for (const auto& c : cases) {
        refused = untold = 0;
        follow(50); // until nothing of the last case is left
        refused = c.refused;
        untold = c.untold;
        commit(c.reason, 3);
        commit(c.reason, 4);
        EXPECT_EQ(follow(61), c.requests) << c.reason;
    }
}

TEST_F(KeptDataTest, isAskedForOnceAfterManyChanges) {
    loginAgain();
    std::string requests;
    for (const char* text : {"a", "b", "ab"}) {
        commit(text);
        requests += follow(2);
    }
    // The saves go out at 0, 2 and 4 seconds, and the one question at 5, second 1 of the third
    // follow(2). Later saves do not push it back.
    EXPECT_EQ(requests + follow(60), "0=3 0=3 0=3 1?3 ");

    commit("a");
    frames(6, 1);
    for (const char* text : {"b", "ab"}) // while the question is on its way
        commit(text);
    // The batch at second 0 holds the save of "a", the question, and the saves of "b" and "ab".
    // The answer tells "a", which must not be taken for a lost save, so a new question follows at
    // 5.
    EXPECT_EQ(follow(60), "0=3 0?3 0=3 0=3 5?3 ") << "the answer tells what was there before";
}

TEST_F(KeptDataTest, isSavedAgainAfterALostConnection) {
    loginAgain();
    commit("ab");
    requests();
    loginAgain();
    // The save was open when the connection ended, so it may have been the cause. The key waits 5
    // seconds, is asked for again and only then saved.
    EXPECT_EQ(committed() + " " + follow(60), "ab 5?3 6=3 10?3 ");
    stored.clear(); // by somebody else
    loginAgain();
    // The save had been confirmed, so the server's empty state now replaces the local one.
    EXPECT_EQ(committed() + " " + follow(60), " ");

    NetMessage::getInstance().stopConnect();
    commit("a");
    loginAgain();
    // Nothing had been sent before the login, so no suspicion falls on the key and it is saved at
    // once.
    EXPECT_EQ(committed() + " " + follow(60), "a 0=3 5?3 ") << "there was no connection";

    commit("b");
    frames(16, 1);
    requests();
    loginAgain();
    EXPECT_EQ(committed() + " " + follow(60), "b 0=3 5?3 ") << "two questions had no answer: the line was dead";

    commit("c");
    follow(1);
    loginAgain();
    commit("d");
    EXPECT_EQ(follow(60), "0=3 5?3 ") << "the save has arrived";
}

TEST_F(KeptDataTest, isSavedAgainAfterTheSamePlayerIsSelected) {
    loginAgain();
    commit("ab");
    requests();
    enterGame();
    tell(3);
    // The player was selected anew on the same connection, so there is no wait.
    EXPECT_EQ(committed() + " " + follow(4), "ab 0=3 ");
}

TEST_F(KeptDataTest, isSavedOnceMoreWhenThePlayerLeaves) {
    loginAgain();
    commit("a", 3);
    follow(1);
    commit("a", 4);
    run(login, "Logout()");
    commit("b", 3);
    // Logout() sends the unconfirmed "a" of key 3 a second time, but not key 4, which has just
    // gone out. "b" comes after the player has left and waits for enterGame().
    EXPECT_EQ(follow(60), "0=4 0=3 ") << "nothing goes twice at once, or without a player";
    enterGame();
    tell(3);
    refused = 3;
    EXPECT_EQ(committed() + " " + follow(1), "b 0=3 ");

    loginAgain(); // from now on key 3 is a suspect
    commit("b", 4);
    follow(1);
    run(login, "Logout()");
    // The suspect key 3 goes last, so key 4 is out before the connection can end.
    EXPECT_EQ(follow(60), "0=4 0=3 ") << "this may end the connection";
}

TEST_F(KeptDataTest, isNotSavedOverWhatAnotherDeviceHasStored) {
    loginAgain();
    refused = 4;
    commit("ab");
    commit("ab", 4);
    follow(20);
    stored[3] = theirs;
    follow(60);
    EXPECT_EQ(stored[3], theirs) << "another key is saved again and again";
    loginAgain();
    EXPECT_EQ(committed(), "xy");
    stored.clear();
    // With no local change open, even an answer that nobody asked for is taken over.
    tell(3); // nobody has asked for it
    EXPECT_EQ(committed(), "");

    commit("ab");
    reconnect();
    enterGame();
    asked();
    // Saving now could overwrite what another device has stored since.
    customs.saveAll(); // the phone is put away before the server has said what it keeps
    EXPECT_EQ(asked(), "");
}

TEST_F(KeptDataTest, isHeldBackEverLongerWhenSavingItEndsTheConnection) {
    loginAgain();
    ending = 3;
    // The wait grows fourfold with each connection that ends on the key: 5, 20, 80 and then 300
    // seconds, where it stops.
    for (const char* requests : {"0=3 ", "5?3 6=3 ", "20?3 21=3 ", "80?3 81=3 "}) {
        commit(requests); // something new at each login
        EXPECT_EQ(follow(100), requests);
        loginAgain();
    }
    commit("ab", 4);
    EXPECT_EQ(follow(60), "0=4 5?4 ") << "no other key waits for it";
    ending = 0;
    // 60 seconds have passed in the call above, so 240 here is 300 after the login. The answer at
    // 245 confirms the save and clears the key, which is why the next commit goes out at once.
    EXPECT_EQ(follow(300), "240?3 241=3 245?3 ");
    commit("ab");
    EXPECT_EQ(follow(10), "0=3 5?3 ");
}

TEST_F(KeptDataTest, isHeldBackUntilOneKeyAfterTheOtherIsCleared) {
    loginAgain();
    commit("ab", 3);
    commit("ab", 4);
    requests();
    ending = 4;
    loginAgain();
    // Suspects are tried one at a time: key 4 has its turn only after key 3 is confirmed at 10, so
    // a lost connection points to one key.
    EXPECT_EQ(follow(60), "5?3 6=3 10?3 25?4 26=4 ");
    reconnect();
    enterGame();
    frames(6, 1); // both are asked for a second time
    requests();
    for (const char key : {3, 4, 3, 4})
        tell(key);
    commit("b", 3);
    // Key 3 was cleared before and goes at once. Key 4 now waits 20 seconds, counted from the
    // answers and not from the login.
    EXPECT_EQ(follow(60), "0=3 5?3 20?4 21=4 ");
}

TEST_F(KeptDataTest, isSavedThoughAnotherKeyAlwaysEndsTheConnection) {
    loginAgain();
    for (const char* text : {"a", "b", "c", "d"}) {
        commit(text, 3);
        commit(text, 4);
        // Four rounds, each ending with both keys unconfirmed, bring the wait of both to 300
        // seconds.
        customs.saveAll(); // the phone is put away
        requests();
        loginAgain();
    }
    ending = 3;
    EXPECT_EQ(follow(400), "300?3 301=3 ");
    loginAgain();
    // Key 3 ended the last connection, so key 4 goes first this time and is confirmed before key 3
    // gets another turn.
    EXPECT_EQ(follow(310), "300?4 301=4 305?4 ");
}

TEST_F(KeptDataTest, isSavedAgainAfterManyAnswersWereLost) {
    loginAgain();
    untold = 3;
    for (const char* text : {"a", "b", "c", "d", "e", "f"}) {
        commit(text);
        follow(6);
    }
    untold = 0;
    refused = 3;
    commit("ab");
    follow(1);
    refused = 0;
    // An answer without "ab" may belong to one of the questions left open before, so four of them
    // change nothing and only the one at 154 leads to a save. The pauses between the questions
    // double from 10 to 80.
    EXPECT_EQ(follow(200), "4?3 14?3 34?3 74?3 154?3 155=3 ");
}

TEST_F(KeptDataTest, goesWithItsCharacter) {
    loginAgain();
    commit("ab");
    requests();
    reconnect();
    say(GC_LOGIN_ACK, "0000 07000000 00 00 00000000"_hex);
    // The same account 7 now selects player 10, so the unsaved change of the former player must be
    // neither shown nor sent.
    say(LC_SELECTPLAYER_ACK, "0000 07000000 0a000000"_hex);
    for (const char key : {1, 2, 3, 4})
        tell(key);
    requests();
    EXPECT_EQ(committed() + follow(60), "");
}

TEST_F(KeptDataTest, isNotMixedUpWhenAnotherPlayerFollows) {
    enterGame(accountId + 1);
    // The first player's question was still open, so the first answer for key 3 is counted as his
    // and only the second one is taken.
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 03"_hex + blob); // of the first one
    EXPECT_EQ(customs.getLoadedCustomData(3), nullptr);
    tell(3);
    ASSERT_NE(customs.getLoadedCustomData(3), nullptr);
    EXPECT_TRUE(customs.getLoadedCustomData(3)->empty());
}

}
