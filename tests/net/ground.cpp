// Everything that the game stands on, put together like in the game, against a gateway that shares
// no code with it.
#include "framework/bytes/codec.h"
#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"
#include "framework/service/common_config.h"
#include "framework/service/module_init.h"
#include "framework/service/runtime_monitor.h"
#include "framework/service/signal_watcher.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "framework/text/date.h"
#include "net/net_message.h"
#include "net/test_host.h"
#include "practice/gateway.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

// The order of the fields is their order in the message.
struct LoginRequest {
    u8 way;
    std::string account, digest;
};
const LoginRequest alice = {0, "alice", "5eb65d433a752f20d1da4eb86c784c8a"}; // of "secret"

// Read field by field in this order: in the hand-made message below, after the number, code 0, id
// 7, "alice" with its closing zero, then one byte and four bytes of zero.
struct LoginAnswer {
    u16 code;
    u32 id;
    std::string account;
    u8 further;
    u32 time;
};

// The comma fold runs from left to right, so the modules go in the order in which they are named.
template<class... Modules> void destroy() { (Modules::destroy(), ...); }

TEST(Ground, carriesASessionThroughAllThatGoesWrong) {
    const ScratchFolder folder;
    practice::Gateway peer;
    TestHost host;
    host.configured.addresses = "127.0.0.1";
    host.configured.ports = std::to_string(peer.port());
    host.keys = {practice::clientKey(), practice::gatewayKey()};

    // The whole program:
    Kelm::RunTimeMonitor::create();
    Kelm::Log::create();
    Kelm::Log::setFileAbsolutePath(folder.path);
    Kelm::Log::setLogFix("game_", ".log");
    Kelm::Signal::create();
    Kelm::Clock::create();
    Kelm::ProtocolVersion::create();
    Kelm::NetLog::create();
    Kelm::Selector::create();
    CommonConfig::create();
    NetMessage& gateway = NetMessage::create();
    gateway.setHost(host);
    ModuleInit::create();
    Kelm::Service& service = Kelm::Service::getInstance();
    std::string welcomed;
    // 331 is 0x014b, the bytes 4b 01 at the head of the hand-made message below.
    gateway.registerCommand({331, [&](Kelm::Session&, Kelm::Message& message) {
                                 LoginAnswer answer;
                                 read(message, answer);
                                 welcomed += answer.account + " " + std::to_string(answer.code) + ";";
                                 return true;
                             }});
    ASSERT_EQ(service.start(), 0);

    // Gives up after 5000 passes, which take at least five seconds, or as soon as a pass returns
    // an error.
    const auto passUntil = [&](auto reached) {
        for (int i = 0; i < 5000 && service.runOnce() == 0; ++i) {
            if (reached())
                return true;
            usleep(1000);
        }
        return false;
    };
    const auto connect = [&] {
        host.events.clear();
        // A higher count shows that the peer has taken up the new connection and no longer answers
        // for the old one.
        const int before = peer.connections(); // it may still have to learn that the last one is over
        return gateway.tryConnect(std::nullopt) == 0 &&
               passUntil([&] { return host.events == "connected;" && peer.connections() > before; });
    };
    const auto login = [&] {
        welcomed.clear();
        return gateway.sendMessage(324, Kelm::encode(alice)) && passUntil([&] { return welcomed == "alice 0;"; });
    };
    const auto dayFile = [&] { return folder.read("log/game_" + toText(Kelm::Date(Kelm::Clock::getTime())) + ".log"); };
    const auto countDropped = [&] {
        const std::string log = dayFile();
        int count = 0;
        // Each search starts one character behind the last find; without the step it would find
        // the same line forever.
        for (std::size_t at = 0; (at = log.find("[ERROR] Parse Message:", at)) != log.npos; ++at)
            ++count;
        return count;
    };
    const auto wasAsked = [&](int number) {
        const auto requests = peer.requests();
        return !requests.empty() && requests.back().number == number;
    };

    ASSERT_TRUE(connect());
    EXPECT_TRUE(login());
    // A frame starts with its length, which counts its own two bytes: 10 for eight characters, 2
    // for none, 3 for one.
    peer.sendRaw("\x0a\0garbage!"s + "\2\0"s + "\3\0?"s); // none of these can be restored: all are dropped
    EXPECT_TRUE(passUntil([&] { return countDropped() == 3; })) << dayFile();
    // A message that still arrives shows that the connection has outlived the dropped frames.
    EXPECT_TRUE(gateway.sendMessage(0xfffb));
    EXPECT_TRUE(passUntil([&] { return wasAsked(0xfffb); }));
    // Length 1 is less than the two length bytes themselves, so no next frame can be found and the
    // connection has to end.
    peer.sendRaw("\1\0"s); // after this nobody knows where a frame begins
    EXPECT_TRUE(passUntil([&] { return host.events == "connected;offline -6;"; })) << host.events;

    ASSERT_TRUE(connect());
    // The frames are made here and not by the peer, so that they can be sent in pieces.
    practice::Cipher cipher(practice::gatewayKey());
    const auto frame = [&] {
        const std::string body = cipher.hide("\x4b\1\0\0\x07\0\0\0alice\0\0\0\0\0\0"s);
        // The high byte of the length is fixed at 0, so a body must stay under 254 bytes.
        return std::string{char(body.size() + 2), 0} + body;
    };
    welcomed.clear();
    const std::string first = frame(), second = frame();
    // The handler must stay silent until the last byte is there; three passes after each byte give
    // it time to act too early.
    for (const char byte : first) {
        EXPECT_EQ(welcomed, "");
        peer.sendRaw({byte});
        passUntil([n = 0]() mutable { return ++n == 3; });
    }
    EXPECT_TRUE(passUntil([&] { return welcomed == "alice 0;"; })) << welcomed;
    // Nine bytes of an unfinished frame are left when the peer hangs up. If they reached the next
    // connection, its login would fail.
    peer.sendRaw(second.substr(0, 9));
    peer.hangUp();
    EXPECT_TRUE(passUntil([&] { return host.events == "connected;offline -2;"; })) << host.events;

    ASSERT_TRUE(connect());
    EXPECT_TRUE(login());

    EXPECT_TRUE(dayFile().find("[DEBUG] Log Level:0\n") != std::string::npos) << dayFile();
    // Still the three from the beginning: neither the frame in pieces nor the broken one was
    // logged as dropped.
    EXPECT_EQ(countDropped(), 3);
    EXPECT_EQ(service.stop(), 0);
    // The reverse of the order of creation, with the service last, after it has been stopped.
    destroy<ModuleInit, NetMessage, CommonConfig, Kelm::Selector, Kelm::NetLog, Kelm::ProtocolVersion, Kelm::Clock,
            Kelm::Signal, Kelm::Log, Kelm::RunTimeMonitor, Kelm::Singleton<Kelm::Service>>();
}

}
