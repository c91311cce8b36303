/*
 * Tests the gateway connection against a listener on the local machine: hidden frames both ways,
 * broken input, the record of messages, reasons for ending, choice of servers, retries and the
 * order in which hosts are tried. The fixture starts the service with its singletons, and the
 * tests drive it pass by pass, since nothing arrives or is reported unless runOnce() is called.
 * What the gateway reports gathers in host.events and host.lines, and message 7 adds its text to
 * texts.
 */
#include "net/net_message.h"

#include "framework/bytes/codec.h"
#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"
#include "framework/sockets/loopback.h"
#include "framework/sockets/net_log.h"
#include "framework/text/date.h"
#include "net/test_host.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

class NetMessageTest : public testing::Test {
protected:
    NetMessageTest() {
        Kelm::Log::setFileAbsolutePath(folder.path);
        Kelm::Log::setLogFix("", ".log");
        // The members below are built before this body runs, so the log and the gateway already
        // exist here.
        gateway.setHost(host);
        gateway.registerCommand({7, [this](Kelm::Session&, Kelm::Message& message) {
                                     std::string text;
                                     read(message, text);
                                     texts += text + ";";
                                     return true;
                                 }});
        host.configured.addresses = "127.0.0.1";
        host.configured.ports = std::to_string(listener.port());
        EXPECT_EQ(Kelm::Service::getInstance().start(), 0);
    }
    ~NetMessageTest() override {
        EXPECT_EQ(Kelm::Service::getInstance().stop(), 0);
        // The members are mere references, so the singletons have to be destroyed by hand, in
        // reverse order of creation. Each test then starts with new ones.
        NetMessage::destroy();
        Kelm::Selector::destroy();
        Kelm::NetLog::destroy();
        Kelm::Clock::destroy();
        Kelm::Log::destroy();
        // Some tests freeze the clock, and it would stay frozen for the next one.
        Kelm::Clock::unfreeze();
        Kelm::Singleton<Kelm::Service>::destroy();
    }

    template<class Condition> bool passUntil(Condition reached) {
        for (int i = 0; i < 5000; ++i) {
            EXPECT_EQ(Kelm::Service::getInstance().runOnce(), 0);
            if (reached())
                return true;
            usleep(1000);
        }
        return false;
    }
    // Clears the events afterwards, so each call has to name only what is new since the last one.
    // On failure the host's lines are shown.
    bool passUntilEvents(const std::string& events) {
        const bool reached = passUntil([&] { return host.events == events; });
        EXPECT_EQ(host.events, events) << host.lines;
        host.events.clear();
        return reached;
    }

    static std::string today() { return toText(Kelm::Date(Kelm::Clock::getTime())); }

    const ScratchFolder folder;
    TestHost host;
    PeerListener listener;
    std::string texts;
    Kelm::Log& log = Kelm::Log::create();
    Kelm::Clock& clock = Kelm::Clock::create();
    Kelm::NetLog& netLog = Kelm::NetLog::create();
    Kelm::Selector& selector = Kelm::Selector::create();
    NetMessage& gateway = NetMessage::create();
};

// First and second frame of a connection under the key "key42", made with the openssl tool.
const std::string hey = "\x0b\0\x69\xe3\x4c\x77\xa1\x44\x04\x60\x60"s;       // message 7, "Hey"
// Takes the place of hey as the first frame; a frame can be restored only at the place in the
// connection for which it was made.
const std::string unhandled = "\x0b\0\x68\xd3\xc9\xdc\x18\xcf\xc7\xd1\xaf"s; // message 42
// As a second frame it has to follow hey or unhandled.
const std::string thenYou = "\x0b\0\x30\xd7\x38\x36\x1e\xb9\x47\xeb\xed"s;   // message 7, "You"

TEST_F(NetMessageTest, exchangesTransformedMessages) {
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    EXPECT_EQ(gateway.tryConnect(std::nullopt), NetMessage::ALREADY_CONNECTED);

    Peer peer = listener.accept();
    EXPECT_TRUE(gateway.sendMessage(0xfffb));
    // If the refused message used up a key, the second frame checked below would have other bytes.
    EXPECT_FALSE(gateway.sendMessage(1, std::string(16'373, 'x'))); // too long, and costs no key
    EXPECT_TRUE(gateway.sendMessage(0x013c, "\x09\0\0\0\1\2"s));
    EXPECT_TRUE(passUntil([&] { return peer.hasBytes(); }));
    EXPECT_EQ(peer.receive(11), "\x0b\0\x6d\x02\xe6\x21\x39\xa0\xfd\x71\xf2"s);
    EXPECT_EQ(peer.receive(11), "\x0b\0\x32\xb9\x66\xc0\xa3\x2f\x11\xcd\xa6"s);

    // The first piece ends inside a frame, the second brings its rest together with a whole frame,
    // so both joining and splitting are needed.
    peer.send(hey.substr(0, 5));
    passUntil([n = 0]() mutable { return ++n == 3; });
    peer.send(hey.substr(5) + thenYou);
    EXPECT_TRUE(passUntil([&] { return texts == "Hey;You;"; })) << texts;
}

TEST_F(NetMessageTest, survivesGarbageAndStartsAnew) {
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    Peer peer = listener.accept();
    // The log writes to the standard output as well as to its file, and both are checked.
    testing::internal::CaptureStdout();
    // A message without a handler is logged, and the connection goes on to the next one.
    peer.send(unhandled + thenYou);
    EXPECT_TRUE(passUntil([&] { return texts == "You;"; }));
    for (const std::string& lines : {testing::internal::GetCapturedStdout(), folder.read("log/" + today() + ".log")})
        EXPECT_NE(lines.find("[ERROR] Parse Message:unhandled msg ID:42 size:7\n"), lines.npos) << lines;

    peer.send("\2\0"s + "\x0a\0garbage!"s + "\1\0"s); // two frames that can't be restored, then no frame at all
    passUntilEvents("offline -6;");
    // The logged number is -500000 minus the reason: -500000 + 6 = -499994.
    EXPECT_NE(host.lines.find("Connection Disconnected: NetMessage disconnected with errno -499994(-6)"),
              std::string::npos);

    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    Peer next = listener.accept();
    next.send(hey + thenYou.substr(0, 7));
    next.close(); // in mid-frame
    passUntilEvents("offline -2;");
    // The whole frame before the break is still handled, the seven bytes of the next one are not.
    EXPECT_EQ(texts, "You;Hey;");
    EXPECT_FALSE(gateway.sendMessage(7));
}

TEST_F(NetMessageTest, recordsMessagesInClearButNoSecrets) {
    host.recording = true;
    netLog.config("game", "", "");
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    listener.accept().send(hey);
    for (const u16 number : {324, 141}) // login and registration
        EXPECT_TRUE(gateway.sendMessage(number, "password"));
    EXPECT_TRUE(passUntil([&] { return texts == "Hey;"; }));
    const std::string record = folder.read("log/game/" + today() + "/NetMesage__" + std::to_string(listener.port()) +
                                           "__" + std::to_string(gateway.getLocalPort()) + ".bin");
    // An entry is 12 bytes not checked here, one byte for the direction (0 sent, 1 received), four
    // for the length, then the frame in clear. For "password" the frame is 2 + 2 + 8 = 12 bytes,
    // for "Hey" and its zero 2 + 2 + 4 = 8.
    ASSERT_EQ(record.size(), 2 * (17 + 12) + 17 + 8u);
    // 0x0144 is 324. The length is true, but the eight characters of the password are written as
    // zeros.
    EXPECT_EQ(record.substr(12, 17), "\0\x0c\0\0\0\x0c\0\x44\1\0\0\0\0\0\0\0\0"s);
    EXPECT_EQ(record.substr(29 + 12, 17), "\0\x0c\0\0\0\x0c\0\x8d\0\0\0\0\0\0\0\0\0"s);
    EXPECT_EQ(record.substr(2 * 29 + 12), "\1\x08\0\0\0\x08\0\7\0Hey\0"s);
}

TEST_F(NetMessageTest, mayBeStoppedByAHandler) {
    // Takes the place of the fixture's handler for 7, so only "x" is added.
    gateway.registerCommand({7, [this](Kelm::Session&, Kelm::Message&) {
                                 texts += "x";
                                 gateway.stopConnect();
                                 return gateway.tryConnect(std::nullopt) == 0;
                             }});
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    Peer peer = listener.accept();
    // Both frames may be read together. The first ends the connection from inside its handler, so
    // the second must not be handled any more.
    peer.send(hey + thenYou);
    passUntilEvents("connected;"); // again, and never offline
    // Leaves time for a leftover frame to show itself.
    passUntil([n = 0]() mutable { return ++n == 3; });
    EXPECT_EQ(texts, "x");
    EXPECT_EQ(folder.read("log/" + today() + ".log").find("Parse Message"), std::string::npos)
        << "the rest of the old connection comes in the new one";
}

TEST_F(NetMessageTest, endsForAGivenReason) {
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    gateway.setDisconnectReason(-500'003);
    // The first reason given stays.
    gateway.setDisconnectReason(-500'001);
    passUntilEvents("offline -500003;");
}

TEST_F(NetMessageTest, endsForAnyNumberThatAScriptGives) {
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    passUntilEvents("connected;");
    gateway.setDisconnectReason(2'147'483'647);
    passUntilEvents("offline 2147483647;");
    // -500000 - 2147483647 = -2147983647 is below the smallest 32-bit int, so it has to be worked
    // out in a wider type.
    EXPECT_NE(host.lines.find("disconnected with errno -2147983647("), std::string::npos) << host.lines;
}

TEST_F(NetMessageTest, findsTheServerOfAKey) {
    // A key without a server list doesn't fit, and neither does a list without a key. Only with
    // both can a key be unknown.
    EXPECT_EQ(gateway.tryConnect("a"), NetMessage::SERVER_LIST_MISMATCH);
    host.servers = {{"a", {"127.0.0.1", std::to_string(listener.port()), "url", "name"}}};
    EXPECT_EQ(gateway.tryConnect(std::nullopt), NetMessage::SERVER_LIST_MISMATCH);
    EXPECT_EQ(gateway.tryConnect("b"), NetMessage::UNKNOWN_SERVER_KEY);
    EXPECT_FALSE(gateway.isRunning());
    EXPECT_EQ(gateway.tryConnect("a"), 0);
    EXPECT_EQ(host.detail.purchaseName, "name");
    passUntilEvents("connected;");
}

TEST_F(NetMessageTest, triesAgainForAWhile) {
    struct Case {
        const char* reason;
        std::string addresses;
        std::optional<std::string> key;
        std::string events;
        u32 passes; // at least; the frozen clock leaves the window to them
    };
    // The listener is gone at the end of this line, so connecting to its port is refused with
    // errno 111 on Linux, reported as -500000 - 111 = -500111.
    const std::string refused = std::to_string(PeerListener().port());
    const Case cases[] = {
        {"no key, no second round", "127.0.0.1", std::nullopt, "offline -500111;", 2},
        {"an empty key", "127.0.0.1", "", "offline -500111;", 90},
        {"no hosts", " ; ,", "", "offline -500111;", 90}, // the last reason known
    };
    host.configured.ports = refused;
    for (const Case& c : cases) {
        host.configured.addresses = c.addresses;
        host.key = c.key;
        // With a key, giving up takes both 90 passes and 5 seconds. The clock stands still, so the
        // passes can run out alone.
        Kelm::Clock::freeze(1'000'000);
        const u32 start = Kelm::Service::getInstance().getRunSerial();
        EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
        if (c.key) {
            Kelm::Clock::changeDate(2'000'000); // by the player: no time passes
            for (int i = 0; i < 100; ++i)
                Kelm::Service::getInstance().runOnce();
            host.lines.clear(); // until the end of a round: an attempt that is under way would run out of time
            // Takes the lines away after each pass, so the message has to be the last thing that
            // one pass has written.
            EXPECT_TRUE(passUntil([&] { return std::exchange(host.lines, "").ends_with("again with errno 111\n"); }));
            EXPECT_EQ(host.events, "") << c.reason << ": 90 passes are over, 5 seconds are not";
            Kelm::Clock::changeDate(1'000'000);
            // 5000 ms after the start: now the second condition is met too.
            Kelm::Clock::freeze(1'005'000);
        }
        passUntilEvents(c.events);
        EXPECT_GE(Kelm::Service::getInstance().getRunSerial() - start, c.passes) << c.reason;
        if (!c.key) {
            const std::string failed = "Connection 127.0.0.1:" + refused + " Failed with kelm errno -500111\n";
            EXPECT_TRUE(host.lines.starts_with(failed + failed)) << "the first host gets a second try\n" << host.lines;
        }
    }

    // The other way round, with the last case's settings: the time is over at once and the passes
    // are what is waited for.
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    Kelm::Clock::freeze(1'010'000);
    for (int i = 0; i < 90; ++i)
        Kelm::Service::getInstance().runOnce();
    EXPECT_EQ(host.events, "") << "5 seconds are over, 90 passes are not";
    passUntilEvents("offline -500111;");
}

TEST_F(NetMessageTest, needsBothMaskKeys) {
    host.keys.gatewayToClient.clear();
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    // tryConnect() has returned 0; the missing key is reported later, as an event.
    passUntilEvents("offline -16;");
    EXPECT_EQ(host.lines, "Connection Error: gateway-c2g.key or gateway-g2c.key is missing or empty\n");
}

TEST_F(NetMessageTest, checksForPatchesBeforeItConnects) {
    host.reconnect = true;
    passUntilEvents("patch 8;");
    host.patching = true;
    EXPECT_FALSE(gateway.tryPrepareForConnect(0, true));
    host.patching = false;
    EXPECT_TRUE(gateway.tryPrepareForConnect(0, true));
    EXPECT_FALSE(gateway.startConnect()) << "it only starts the check";
    // While the connection is being made, the next request to prepare is refused.
    EXPECT_EQ(gateway.tryConnect(std::nullopt), 0);
    EXPECT_FALSE(gateway.tryPrepareForConnect(0, true));
    // The first "patch 8;" was cleared above, so these two come from the later calls, and the
    // refused ones have left no event.
    EXPECT_EQ(host.events, "patch 0 forced;patch 8;");
}

TEST(HostList, triesEveryAddressBeforeAnySecondPort) {
    for (int seed = 0; seed < 20; ++seed) {
        // The order of the hosts is drawn at random, so 20 seeds are tried to show that the rule
        // doesn't hold by luck.
        srand48(seed);
        std::deque<HostListItem> hosts;
        // Brackets, blanks and the empty port between the commas are skipped, which leaves 2 x 2 =
        // 4 pairs.
        NetMessage::scanHostList("[10.0.0.1 ; 10.0.0.2]", "80,, 90", hosts);
        ASSERT_EQ(hosts.size(), 4u);
        // The first two entries cover both addresses and so do the next two, so a dead address
        // costs one attempt before the other gets its turn.
        EXPECT_NE(hosts[0].host, hosts[1].host);
        EXPECT_NE(hosts[2].host, hosts[3].host);
        for (const HostListItem& item :
             {HostListItem{"10.0.0.1", 80}, {"10.0.0.1", 90}, {"10.0.0.2", 80}, {"10.0.0.2", 90}})
            EXPECT_EQ(std::count(hosts.begin(), hosts.end(), item), 1) << item.host << item.port;
    }
    std::deque<HostListItem> hosts;
    NetMessage::scanHostList(" ;\t,", "80", hosts);
    NetMessage::scanHostList(std::string(999, ' ') + "10.0.0.1", "80", hosts);
    EXPECT_TRUE(hosts.empty()) << "blanks, and what stands behind 999 characters";
    // 5 x 5 would be 25 pairs, but four rounds of five make 20 and the fifth adds one: 21.
    NetMessage::scanHostList("a,b,c,d,e", "1,2,3,4,5", hosts);
    EXPECT_EQ(hosts.size(), 21u) << "from 20 on each round brings just one more";
}

}
