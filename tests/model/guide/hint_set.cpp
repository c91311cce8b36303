/*
 * Checks how Hint_Set turns errors, server notices and loud chat into texts and events for the
 * scripts. A table text has its #$n marks filled in and is kept as the current hint, so a trigger
 * can read it while the event runs. Broadcasts pass through a queue with random pauses, which
 * depends on the clock and on update.
 */
#include "model/guide/hint_set.h"

#include "model/cards/quest_set.h"
#include "model/loading_test.h"
#include "tables/system.h"
#include "tables/texts.h"

namespace {

class HintTest : public LoadingTest {
protected:
    HintTest() {
        load<StringTableInfoReader>(
            {{1, {"#$1 lacks #$2"}}, {2, {"#$1/#$2/#$3/#$4/#$5"}}, {3, {"gold"}}, {4, {"#$2"}}});
        load<ClientHintInfoReader>({{1, "LACK", 1, {8, 7}}, {2, "GOLD", 3, {9}}, {3, "QUIET", 3, {}}});
        load<SystemBroadcastInfoReader>({{10, {}, 2}, {11, {}, 3}, {12, {}, 0}, {13, {}, 4}});
        run(hints, "function shown() Note(GetCurErrorHintStr() .. ' ') end");
    }

    void broadcast(const std::string& player, int number) {
        say(GC_SYSTEMBROADCAST_BRD, text(player) + word(number) + "0d000000 00"_hex);
    }
};

TEST_F(HintTest, AnErrorRaisesItsEventsInOrder) {
    // LACK lists event 8 before 7, and so they come. The trigger on 8 sets another hint meanwhile,
    // yet 7 still sees the text of LACK.
    run(hints, "hear('EvErrorHint', 7, shown) hear('EvErrorHint', 8, function() shown() SetErrorHint('GOLD', {}) end)");
    run(city, "SetErrorHint('LACK', {'Al', 'wood'}) SetErrorHint('UNKNOWN', {})");
    EXPECT_EQ(heard(), "EvErrorHint(8) Al lacks wood EvErrorHint(7) Al lacks wood ");
    run(city, "SetErrorHint('QUIET', {})");
    EXPECT_EQ(value(hints, "GetCurErrorHintStr()"), "gold");

    // 500 is in milliseconds, half a second. The missing second argument leaves its mark empty.
    command(uiSpace, "SetErrorHintDelay(500, 'LACK', {'Bo'})");
    EXPECT_EQ(heard(), "");
    frames(1, 0.5f);
    EXPECT_EQ(heard(), "EvErrorHint(8) Bo lacks  EvErrorHint(7) Bo lacks  ");
}

TEST_F(HintTest, AnInformationIsMadeOfTableTexts) {
    run(hints, "hear('EvSystemInform', shown) hear('EvSystemAttention', shown) hear('EvSystemBrd', shown)");
    // The numbers in the list become texts for the marks from #$3 on: 12 has none, 11 gives gold
    // and 99 is unknown, so the third and fifth marks stay empty.
    say(MC_SYSTEMINFORM_NTF, "426f00 feffffff 0a000000 03 0c000000 0b000000 63000000"_hex);
    EXPECT_EQ(heard(), "EvSystemInform() Bo/-2//gold/ ");
    EXPECT_EQ(Hint_Set::getInstance().getInform().id, 0u);
    for (const int number : {GC_SYSTEMBROADCAST_BRD, MC_SYSTEMINFORM_NTF}) {
        say(number, "426f00 01000000 0c000000 00"_hex); // has no text
        say(number, "426f00 01000000 63000000 00"_hex); // is unknown
    }
    say(GC_SYSTEMATTENTION_BRD, "03 6100 00  6200 02 0100 02000000  6300 00"_hex);
    say(MC_ACCOUNTRECHARGEFETCH_NTF, "01 01 7800 01000000 02000000 03000000 04 05000000"_hex);
    EXPECT_EQ(heard() + logged(), "EvSystemAttention() a ");
}

TEST_F(HintTest, AnInformationCountsAmongTheGainsOfABattle) {
    Quest_Set::getInstance().startCollecting();
    say(MC_SYSTEMINFORM_NTF, "00 05000000 63000000 00"_hex);
    EXPECT_EQ(Quest_Set::getInstance().getCollectedGains(), (std::vector<ResourceData>{{15, 99, 0, 0, 0, 5}}));
}

TEST_F(HintTest, BroadcastsComeAfterRandomPauses) {
    run(hints, "hear('EvSystemBrd', shown)");
    srand48(1); // the last digits of its first five numbers make 8493250547, and that % 24001 + 1000 is 17677
    broadcast("Bo", 1);
    broadcast("Bo", 2);
    EXPECT_EQ(heard(), "EvSystemBrd() 1 ");
    // The pause is 17.677 seconds, so one millisecond earlier nothing may come.
    frames(1, 17.676f);
    EXPECT_EQ(heard(), "");
    frames(1, 0.001f);
    EXPECT_EQ(heard(), "EvSystemBrd() 2 ");

    broadcast("Bo", 3);
    setClockBack();
    Hint_Set::getInstance().update(0);
    EXPECT_EQ(heard(), "EvSystemBrd() 3 ") << "a clock that goes back doesn't silence them";
}

TEST_F(HintTest, TheOwnBroadcastJumpsAQueueOf99) {
    // Shown at once, before the trigger is set, so that the following ones have to queue.
    broadcast("Bo", 0);
    run(hints, "hear('EvSystemBrd', shown)");
    // 100 are added to a queue that holds 99, so the oldest, 1, is dropped.
    for (int i = 1; i <= 100; ++i)
        broadcast("Bo", i);
    broadcast("Al", 500);
    EXPECT_EQ(heard(), "EvSystemBrd() 500 ");
    // 25 seconds is the longest pause, 24000 + 1000 milliseconds, so each frame shows one.
    frames(2, 25);
    EXPECT_EQ(heard(), "EvSystemBrd() 2 EvSystemBrd() 3 ");
    reconnect();
    frames(1, 25);
    EXPECT_EQ(heard(), "");
}

TEST_F(HintTest, LoudChatIsSentAndQueued) {
    run(hints, "hear('EvLoudCommitResult', 1, true, shown) "
               "hear('EvLoudCommitResult', 1, false, function() Note(GetLastErrorString()) end) "
               "hear('EvLoudQueueFlash', 1)");
    // An empty text isn't sent, and 65537 is cut to 16 bits, which makes it type 1.
    run(hints, "BroadcastLoudWithType(1, '') BroadcastLoudWithType(65537, 'hi') LoadLoudQueueStatus(1)");
    EXPECT_EQ(asked(), "CZ_LOUDCHAT_REQ:01000168690000 CS_LOUDQUEUECOUNT_REQ:0100 ");
    // The last letter takes two bytes in UTF-8 and no longer fits; it is dropped whole, not cut in
    // half.
    run(hints, "BroadcastLoudWithType(1, ('a'):rep(449) .. 'ä')");
    EXPECT_EQ(requests().at(0).payload, "0100 01"_hex + std::string(449, 'a') + "00 00"_hex);

    // A success is told only when the queue position arrives with the text, so EvLoudQueueFlash
    // comes first; a refusal is told at once.
    say(ZC_LOUDCHAT_ACK, "0100 0000"_hex);
    say(SC_LOUDQUEUECOUNT_ACK, "0100 07000000"_hex);
    EXPECT_EQ(value(hints, "{GetCurLoudCount(65537), GetCurLoudCount(2)}"), "{7,0}");
    say(SC_LOUDCHATPOSTION_NTF, "0100 01 686900 00 08000000"_hex);
    say(ZC_LOUDCHAT_ACK, "0100 4400"_hex);
    EXPECT_EQ(heard(),
              "EvLoudQueueFlash(1) EvLoudCommitResult(1,true) hi EvLoudCommitResult(1,false) error_proto_cooldown");
    EXPECT_EQ(value(hints, "GetCurLoudCount(1)"), "8");
}

TEST_F(HintTest, TitleAndSenderLastAsLongAsTheEvent) {
    run(hints, "function loud() return show{GetCurHintTitle(), GetHintSourcePlayerID(), GetCurErrorHintStr()} end "
               "hear('EvLoudBrd', 2, function() Note(loud()) end)");
    // Title and player are reset after the event, while the text stays until the next broadcast;
    // that one has none and empties it.
    say(SC_LOUDCHAT_BRD, "0200 00000000 01 426f00 01 2a000000  01 686900 00"_hex);
    EXPECT_EQ(value(hints, "loud()"), "{,0,hi}");
    say(SC_LOUDCHAT_BRD, "0200 00000000 02 426f00 00 00 01 2a000000  00"_hex);
    EXPECT_EQ(value(hints, "loud()"), "{,0,}");
    say(SC_LOUDCHAT_BRD, "0200 00000000 00 00"_hex);
    EXPECT_EQ(heard(), "EvLoudBrd(2) {,42,hi}EvLoudBrd(2) {Bo,0,}EvLoudBrd(2) {,0,}");
}

}
