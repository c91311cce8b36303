#include "framework/bytes/codec.h"
#include "framework/bytes/protocol_version.h"
#include "framework/service/clock.h"
#include "framework/sockets/loopback.h"
#include "framework/sockets/session_bank.h"
#include "framework/sockets/session_client.h"
#include "framework/sockets/silent_name_server.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::literals;

namespace {

class TestBank : public SessionBank {
    std::unique_ptr<SessionS> createSession() override { return std::make_unique<SessionS>(); }
};

class SessionTest : public testing::Test {
protected:
    SessionTest() {
        Selector::create();
        bank.registerCommands(commands);
        bank.setListenAddress("127.0.0.1", 0);
        EXPECT_TRUE(bank.setMaxSessions(2));
        EXPECT_EQ(bank.start(), 0);
    }
    ~SessionTest() override {
        bank.stop();
        Selector::destroy();
        Clock::unfreeze();
    }

    template<class Condition> bool passUntil(Condition reached) {
        for (int i = 0; i < 5000; ++i) {
            Selector::getInstance().run();
            try {
                bank.run();
            } catch (const Exception& exception) {
                failure = exception.what();
            }
            if (reached())
                return true;
            usleep(1000);
        }
        return false;
    }
    SessionS& accept() {
        const std::size_t before = bank.getActiveSessions().size();
        if (!passUntil([&] { return bank.getActiveSessions().size() > before; }))
            throw std::runtime_error("nobody connected");
        return *bank.getActiveSessions().back();
    }
    bool passUntilClosed() {
        return passUntil([&] { return bank.getActiveSessions().empty(); });
    }

    std::string failure; // what a handler threw last
    std::string texts;   // what arrived as message 7
    const SessionCommand commands[4] = {
        {7,
         [this](Session&, Message& message) {
             std::string text;
             read(message, text);
             texts += text + ";";
             return true;
         }},
        {8, [](Session& session, Message& message) { return session.sendMessage(9, message.frame()); }},
        {10,
         [](Session& session, Message&) {
             session.sendMessage(9, "bye");
             return false;
         }},
        {11,
         [](Session& session, Message&) {
             session.close();
             return true;
         }},
    };
    TestBank bank;
};

const std::string hello = "\x08\0\x07\0Hey\0"s, echo = "\x04\0\x08\0"s;

TEST_F(SessionTest, cutsFramesOutOfTheStream) {
    Peer peer(bank.getListenPort());
    peer.send(hello + hello + hello.substr(0, 1));
    EXPECT_TRUE(passUntil([&] { return texts == "Hey;Hey;"; })) << texts;
    peer.send(hello.substr(1, 4));
    passUntil([n = 0]() mutable { return ++n == 3; });
    peer.send(hello.substr(5) + echo);
    EXPECT_TRUE(passUntil([&] { return texts == "Hey;Hey;Hey;" && peer.hasBytes(); })) << texts;
    EXPECT_EQ(peer.receive(8), "\x08\0\x09\0\x04\0\x08\0"s);
}

TEST_F(SessionTest, answersPings) {
    Peer peer(bank.getListenPort());
    peer.send("\x04\0\xfb\xff\x04\0\xfc\xff\x04\0\xfa\xff"s); // only the last one wants an answer
    EXPECT_TRUE(passUntil([&] { return peer.hasBytes(); }));
    EXPECT_EQ(peer.receive(4), "\x04\0\xfb\xff"s);
    EXPECT_FALSE(peer.hasBytes());
}

TEST_F(SessionTest, tellsItsProtocolVersion) {
    Peer peer(bank.getListenPort());
    SessionS& session = accept();
    ProtocolVersion::create().setVersion(6236);
    EXPECT_TRUE(session.checkVersion());
    ProtocolVersion::destroy();
    EXPECT_TRUE(passUntil([&] { return peer.hasBytes(); }));
    EXPECT_EQ(peer.receive(8), "\x08\0\xfc\xff\x5c\x18\0\0"s);
}

TEST_F(SessionTest, endsForTheFirstReason) {
    struct Case {
        const char* reason;
        std::string bytes;
        int error;
    };
    const Case cases[] = {
        {"a length that doesn't cover itself", "\x01\0"s + hello, BAD_MESSAGE_LENGTH},
        {"one byte too long", "\x01\x40\x07\0"s, BAD_MESSAGE_LENGTH},
        {"a handler that refuses", "\x04\0\x0a\0"s + hello, HANDLER_FAILED},
        {"closed in mid-frame", hello.substr(0, 5), PEER_CLOSED},
    };
    for (const Case& c : cases) {
        Peer peer(bank.getListenPort());
        SessionS& session = accept();
        peer.send(c.bytes);
        if (c.error == PEER_CLOSED)
            peer.close();
        EXPECT_TRUE(passUntilClosed()) << c.reason;
        EXPECT_EQ(session.getError(), c.error) << c.reason;
        if (c.error == HANDLER_FAILED) {
            EXPECT_EQ(peer.receive(7), "\x07\0\x09\0bye"s);
        }
    }
    EXPECT_EQ(texts, "");
}

TEST_F(SessionTest, takesTheLongestFrame) {
    Peer peer(bank.getListenPort());
    const std::string text(16'379, 'x');
    peer.send("\0\x40\x07\0"s + text + '\0');
    EXPECT_TRUE(passUntil([&] { return texts == text + ";"; }));
}

TEST_F(SessionTest, stopsUnpackingWhenAHandlerCloses) {
    Peer peer(bank.getListenPort());
    accept();
    peer.send("\x04\0\x0b\0"s + hello);
    EXPECT_TRUE(passUntilClosed());
    EXPECT_EQ(texts, "");

    Peer next(bank.getListenPort());
    next.send(hello); // the old connection's rest must not come before it
    EXPECT_TRUE(passUntil([&] { return !texts.empty(); }));
    EXPECT_EQ(texts, "Hey;");
}

TEST_F(SessionTest, goesOnAfterAMessageThatThrows) {
    struct Case {
        std::string bytes;
        const char* text;
    };
    const Case cases[] = {
        {"\x07\0\x2a\0abc"s, "unhandled msg ID:42 size:7"},
        {"\x06\0\x07\0Ab"s, "Message[7] >>string: size out of 16384"},
        {"\x03\0\x07"s, "Read Data > Valid Size !"},
    };
    Peer peer(bank.getListenPort());
    accept();
    for (const Case& c : cases) {
        texts.clear();
        peer.send(c.bytes + hello);
        EXPECT_TRUE(passUntil([&] { return texts == "Hey;"; })) << c.text;
        EXPECT_EQ(failure, c.text);
    }
}

TEST_F(SessionTest, tellsItsContextAroundEachHandler) {
    struct Brackets : RunTimeContext<Session> {
        explicit Brackets(std::string& texts) : texts(texts) {}
        void before(Session&) override { texts += "("; }
        void after(Session&) noexcept override { texts += ")"; }
        std::string& texts;
    } brackets(texts);
    bank.registerRunTimeCheck(&brackets);
    Peer peer(bank.getListenPort());
    peer.send(hello + "\x04\0\x2a\0"s + hello); // the second has no handler and throws
    EXPECT_TRUE(passUntil([&] { return texts == "(Hey;)()(Hey;)"; })) << texts;

    bank.registerRunTimeCheck(nullptr);
    peer.send(hello);
    EXPECT_TRUE(passUntil([&] { return texts == "(Hey;)()(Hey;)Hey;"; })) << texts;
}

TEST_F(SessionTest, leavesWhatIsBeyondItsLimitToTheNextPass) {
    const struct {
        const char* reason;
        u32 limit;
        bool closes;
        const char* passes; // how many of five frames each one handles
    } cases[] = {
        {"no limit", 0, false, "5"},
        {"at least one frame", 1, false, "11111"},
        {"reached exactly", 16, false, "221"},
        {"the frame that passes it is whole", 17, false, "32"},
        {"nothing is lost with the connection", 8, true, "14"},
    };
    for (const auto& c : cases) {
        Peer peer(bank.getListenPort());
        accept().setUnpackLimit(c.limit);
        peer.send(hello + hello + hello + hello + hello);
        if (c.closes)
            peer.close();
        std::string passes;
        passUntil([&] {
            if (!texts.empty())
                passes += std::to_string(std::exchange(texts, "").size() / 4);
            return passes == c.passes;
        });
        EXPECT_EQ(passes, c.passes) << c.reason;
        peer.close();
        EXPECT_TRUE(passUntilClosed());
    }
}

TEST_F(SessionTest, asksForASignOfLifeThenGivesUp) {
    Clock::freeze(1'000'000);
    Peer peer(bank.getListenPort());
    SessionS& session = accept();
    const auto isAskedAfter = [&](int seconds) {
        Clock::freeze(1'000'000 + seconds * 1000 - 1);
        passUntil([n = 0]() mutable { return ++n == 3; });
        EXPECT_FALSE(peer.hasBytes()) << seconds;
        Clock::freeze(1'000'000 + seconds * 1000);
        EXPECT_TRUE(passUntil([&] { return peer.hasBytes(); })) << seconds;
        EXPECT_EQ(peer.receive(4), "\x04\0\xfa\xff"s);
    };
    Clock::changeDate(1'100'000);
    passUntil([n = 0]() mutable { return ++n == 5; });
    EXPECT_FALSE(peer.hasBytes()) << "the device's clock was set forward";
    Clock::changeDate(1'000'000);
    isAskedAfter(30);
    isAskedAfter(40);
    peer.send(hello); // any sign of life: the silence begins anew
    EXPECT_TRUE(passUntil([&] { return !texts.empty(); }));
    for (const int seconds : {70, 80, 90})
        isAskedAfter(seconds);
    Clock::freeze(1'100'000);
    EXPECT_TRUE(passUntilClosed());
    EXPECT_EQ(session.getError(), PING_TIMEOUT);
}

TEST_F(SessionTest, survivesAPauseOfTheGame) {
    Clock::freeze(1'000'000);
    Peer peer(bank.getListenPort());
    accept();
    Clock::freeze(1'600'000);
    passUntil([n = 0]() mutable { return ++n == 10; });
    EXPECT_EQ(peer.receive(12), "\x04\0\xfa\xff\x04\0\xfa\xff\x04\0\xfa\xff"s);
    peer.send(hello);
    EXPECT_TRUE(passUntil([&] { return !texts.empty(); }));

    for (const int second : {1645, 1650}) {
        Clock::freeze(second * i64(1000));
        passUntil([n = 0]() mutable { return ++n == 10; });
    }
    Clock::freeze(1'660'000);
    EXPECT_TRUE(passUntilClosed()) << "a short pause ends nothing later than none";
}

TEST_F(SessionTest, servesNoMoreThanItsSessions) {
    Peer first(bank.getListenPort()), second(bank.getListenPort()), third(bank.getListenPort());
    first.send(echo);
    third.send(echo);
    const u32 serial = accept().getSerial();
    const u16 index = bank.getActiveSessions()[0]->getIndex();
    accept();
    EXPECT_FALSE(bank.setMaxSessions(5));
    EXPECT_TRUE(passUntil([&] { return first.hasBytes(); }));
    EXPECT_FALSE(third.hasBytes());

    EXPECT_EQ(bank.findSession(index, serial), bank.getActiveSessions()[0]);
    first.close();
    EXPECT_TRUE(passUntil([&] { return third.hasBytes(); }));
    EXPECT_EQ(bank.findSession(index, serial), nullptr);
    EXPECT_NE(bank.findSession(index, serial + 2), nullptr);
}

TEST_F(SessionTest, broadcastsToAllWhoWantIt) {
    Peer first(bank.getListenPort());
    accept().setBroadcast(false);
    Peer second(bank.getListenPort());
    accept();
    bank.broadcast(9, "all");
    bank.getActiveSessions()[0]->sendMessage(9, "one");
    EXPECT_TRUE(passUntil([&] { return first.hasBytes() && second.hasBytes(); }));
    EXPECT_EQ(first.receive(7), "\x07\0\x09\0one"s);
    EXPECT_EQ(second.receive(7), "\x07\0\x09\0all"s);
}

TEST_F(SessionTest, breaksWhenItsSendBufferIsFull) {
    Peer peer(bank.getListenPort());
    SessionS& session = accept();
    EXPECT_FALSE(session.sendMessage(1, std::string(16'381, 'x'))); // too long for any frame
    EXPECT_EQ(session.getError(), 0);
    for (int i = 0; i < 8; ++i)
        EXPECT_TRUE(session.sendMessage(1, std::string(16'380, 'x')));
    EXPECT_FALSE(session.sendMessage(1));
    EXPECT_EQ(session.getError(), SEND_BUFFER_FULL);
}

TEST_F(SessionTest, reportsAPortInUse) {
    TestBank other;
    other.setListenAddress("127.0.0.1", bank.getListenPort());
    EXPECT_EQ(other.start(), 5);
}

TEST(Message, joinsTwo) {
    const std::string most = "\0\0\1\0"s + std::string(16'374, 'x');
    const Message first(most), second("\x09\0\2\0Hello"sv), third("\x0a\0\3\0Hello!"sv);
    const MessageFrame frame = transferMessageJoinMessage(5, first, second);
    const std::string_view joined = frame;
    EXPECT_EQ(joined.size(), 16'383u);
    EXPECT_EQ(joined.substr(0, 4), "\xff\x3f\5\0"s);
    EXPECT_EQ(joined.substr(16'376), "xxHello");
    try {
        transferMessageJoinMessage(5, first, third);
        ADD_FAILURE() << "must throw";
    } catch (const OutOfBoundException& failure) {
        EXPECT_STREQ(failure.what(), "[ID:5] Transfer Message::OUTPUT_SZIE(16384) > NETWORK_BUF_SIZE");
    }
}

TEST(SysPingTime, leavesRoomBeforeTheEnd) {
    SysPingTime intervals = g_sysPingTime;
    Common::setSysPingTime(intervals, 100);
    EXPECT_EQ(intervals, (SysPingTime{16, 32, 48, 64}));
}

class Client : public SessionC {
public:
    int finishConnecting() {
        int status = 1;
        for (int i = 0; i < 5000 && status == 1; ++i) {
            status = isConnectSuccess();
            usleep(1000);
        }
        return status;
    }
};

TEST_F(SessionTest, connectsAndExchangesMessages) {
    Client client;
    std::string answer;
    client.registerCommand({9, [&](Session&, Message& message) {
                                answer = message.frame();
                                return true;
                            }});
    bank.stop(); // to listen where the name leads to, of whichever family that is
    bank.setListenAddress("localhost", 0);
    bank.setMaxSessions(1);
    ASSERT_EQ(bank.start(), 0);
    ASSERT_EQ(client.connect("localhost", bank.getListenPort(), 5), 0);
    ASSERT_EQ(client.finishConnecting(), 0);
    EXPECT_EQ(client.getPeerAddress(), accept().getLocalAddress());
    EXPECT_EQ(client.getPeerPort(), bank.getListenPort());

    // More than fits into the first send buffer: it grows.
    const std::string payload(16'000, 'x');
    for (int i = 0; i < 100; ++i)
        EXPECT_TRUE(client.sendMessage(0xfffb, payload));
    client.sendMessage(8);
    EXPECT_TRUE(passUntil([&] { return client.run() != 0 || !answer.empty(); }));
    EXPECT_EQ(answer, "\x08\0\x09\0\x04\0\x08\0"s);

    bank.stop();
    EXPECT_TRUE(passUntil([&] { return client.run() == 1; }));
    EXPECT_EQ(client.getError(), PEER_CLOSED);
    EXPECT_FALSE(client.isConnected());
    EXPECT_FALSE(client.sendMessage(8));
}

TEST_F(SessionTest, saysWhyItCannotConnect) {
    Client client;
    const u16 port = PeerListener().port(); // closed again
    EXPECT_EQ(client.connect("127.0.0.1", port, 5), 0);
    EXPECT_EQ(client.finishConnecting(), -500'111);
    EXPECT_EQ(client.connect("no such host", port, 5), 1);
    EXPECT_EQ(client.finishConnecting(), -500'009);

    const PeerListener full(0);
    const Peer first(full.port());
    Clock::freeze(1'000'000);
    EXPECT_EQ(client.connect("127.0.0.1", full.port(), 5), 0);
    Clock::freeze(1'004'999);
    EXPECT_EQ(client.isConnectSuccess(), 1);
    Clock::freeze(1'005'000);
    EXPECT_EQ(client.isConnectSuccess(), -17);
}

TEST_F(SessionTest, waitsForNoNameServer) {
    Client client;
    Clock::freeze(1'000'000);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(client.connect("silent.test", 1, 5), 0);
    EXPECT_EQ(client.isConnectSuccess(), 1);
    Clock::freeze(1'005'000);
    EXPECT_EQ(client.isConnectSuccess(), -17);
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
}

// Without a name, both families' loopback addresses are meant. The bank listens on the second.
TEST_F(SessionTest, connectsToTheNextAddressOfAHost) {
    Client client;
    EXPECT_EQ(client.connect("", bank.getListenPort(), 5), 0);
    EXPECT_EQ(client.finishConnecting(), 0) << "the first address refuses";
    EXPECT_EQ(client.getPeerAddress(), "127.0.0.1");
    client.stop();

    const sockaddr_in6 address{
        .sin6_family = AF_INET6, .sin6_port = htons(bank.getListenPort()), .sin6_addr = in6addr_loopback};
    const auto* first = reinterpret_cast<const sockaddr*>(&address);
    const int full = ::socket(AF_INET6, SOCK_STREAM, 0), guest = ::socket(AF_INET6, SOCK_STREAM, 0);
    const Peer closesFull(full), closesGuest(guest);
    ASSERT_EQ(bind(full, first, sizeof address) + listen(full, 0) + connect(guest, first, sizeof address), 0);
    Clock::freeze(1'000'000);
    EXPECT_EQ(client.connect("", bank.getListenPort(), 5), 0);
    Clock::freeze(1'000'499);
    EXPECT_EQ(client.isConnectSuccess(), 1);
    usleep(10'000);
    EXPECT_EQ(client.isConnectSuccess(), 1);
    Clock::freeze(1'000'500);
    EXPECT_EQ(client.finishConnecting(), 0) << "the first address is silent";
    EXPECT_EQ(client.getPeerAddress(), "127.0.0.1");
}

}
