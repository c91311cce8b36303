/*
 * Covers the way of a message through the game: a request is written field by field, an answer is
 * read, handed to its handler and traced, and events reach the scripts. Brief and Area stand in
 * for a real message and its receiver under number 3, and the handler is registered anew for each
 * form of trace.
 */
#include "model/exchange.h"

#include "game_test.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "script/triggers/events.h"

using namespace Kelm::fields;

namespace {

// flags says which optional fields follow: bit 1 for level, bit 4 for name. A field that is left
// out reads as 0 or empty.
struct Brief {
    u16 code{};
    u8 flags{};
    Flagged<1, u16> level;
    Flagged<4, Text<5>> name;
    u8 last{};
};

struct Area : Kelm::Singleton<Area> {
    void onBrief(const Brief& brief) {
        doTraceLog("got " + std::to_string(brief.level) + brief.name.get() + std::to_string(brief.last));
    }
};

using Exchange = GameTest;

TEST_F(Exchange, ARequestThatCantBeWrittenCostsOneLine) {
    EXPECT_FALSE(sendRequest(3, std::vector<u8>(256)));
    EXPECT_NE(logged().find("Message[3] is not sent"), std::string::npos);
    // Flags 4 leaves out the level of 7. The last character takes 3 bytes and, with the closing
    // zero, doesn't fit in 4 beside the a, so it is dropped whole.
    EXPECT_TRUE(sendRequest(3, Brief{1, 4, {{7}}, {"ab"}, 9}, shownText<4>("a\xE4\xB8\xAD")));
    EXPECT_EQ(asked(), "3:010004616200096100 ");
}

TEST_F(Exchange, TraceLinesComeInEveryForm) {
    const struct {
        Trace trace;
        std::string payload, first, second;
    } cases[] = {
        {"code=", "0300 05 0700 616200 09"_hex, "code=3\n", "got 7ab9\n"},
        {{"bare", Trace::withoutCode}, "0300 00 09"_hex, "bare\n", "got 09\n"},
        {{"late", Trace::afterWork}, "0300 01 0700 09"_hex, "got 79\n", "late\n"},
        {{[] { return std::string("12"); }, ",n="}, "0300 04 6100 09"_hex, "12,n=3\n", "got 0a9\n"},
    };
    for (const auto& c : cases) {
        NetMessage::getInstance().registerCommand(answer<&Area::onBrief>(3, c.trace));
        say(3, c.payload);
        const std::string log = logged();
        // The second text is searched from where the first was found, which checks the order of
        // trace and handler.
        EXPECT_NE(log.find(c.second, log.find(c.first)), std::string::npos) << log;
    }
}

TEST_F(Exchange, EventsReachTheSpacesThatMayHearThem) {
    enterGame();
    run(city, "hear('EvFundUpdate', 2)");
    run(login, "hear('EvLoginCustomEventId', 5, function() Note(GetMessageParam('who')) end)");
    tellScripts(EvFundUpdateMsg(2));
    tellScripts(EvLoginCustomEventIdMsg(5), {{"who", Kelm::TinyBinary("me")}});
    EXPECT_EQ(heard(), "EvFundUpdate(2) EvLoginCustomEventId(5) me");

    frames(1, 3600);
    EXPECT_EQ(Login_Set::getInstance().getCurTime(), startTime + 3600);
    reconnect("other");
    enterGame(8);
    EXPECT_EQ(Login_Set::getInstance().getAccountID(), 8);
    command(uiSpace, "CreateDrawNode(0, 'a', 'main')");
    EXPECT_EQ(value(uiSpace, "GetNodeAllChildren('main', true)"), "{a}");
}

}
