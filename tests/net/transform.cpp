#include "net/transform.h"

#include "framework/bytes/stream.h"
#include "framework/hex.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

std::string testKey(int factor, int start, int length) {
    std::string key;
    for (int i = 0; i < length; ++i)
        key += static_cast<char>(factor * i + start);
    return key;
}

struct Frame {
    const char *clear, *onTheWire; // the latter computed with the openssl tool
};
const Frame toGateway[] = {
    {"0400fbff", "0b0005a59f5b9ffe17d547"},
    {"0a003c01090000000102", "0b004250e4984ec44cedda"},
    {"0c003c010900000001020304", "1300874689b5a42534df82beb516b097135964"},
};
const Frame shortKey[] = {
    {"0400fbff", "0b006d02e62139a0fd71f2"},
    {"0a003c01090000000102", "0b0032b966c0a32f11cda6"},
    {"0c003c010900000001020304", "130032fbd3e98319bf6fb2d913f79e72aa05fb"},
};
const Frame fromGateway[] = {
    {"15004b01000007000000616c6963650000"
     "00000000",
     "1b00048f8cd652592abf6ea70243c9790c7d6172ed982ccb921c9f"},
    {"1300360100000109000000416c000100000000", "1b0079c369ec5a2ff2565300d15892fc170db28021d9670ec82194"},
};

template<std::size_t n> void check(const std::string& key, const Frame (&frames)[n]) {
    const auto sender = makeDesMaskStrategy(key), receiver = makeDesMaskStrategy(key);
    for (int connection = 0; connection < 2; ++connection) { // every connection begins its key anew
        sender->open();
        receiver->open();
        for (const Frame& frame : frames) {
            EXPECT_EQ(sender->encode(fromHex(frame.clear)), fromHex(frame.onTheWire)) << frame.clear;
            EXPECT_EQ(receiver->decode(fromHex(frame.onTheWire)), fromHex(frame.clear)) << frame.clear;
        }
    }
}

TEST(Transform, makesTheBytesOfTheGateway) {
    check(testKey(7, 3, 574), toGateway);
    check(testKey(5, 1, 695), fromGateway);
    check("key42", shortKey); // wraps within one message
}

TEST(Transform, refusesTooLongBodiesWithoutTouchingTheKey) {
    const auto sender = makeDesMaskStrategy("key42");
    try {
        sender->encode(std::string(2 + 16'375, 'x'));
        ADD_FAILURE() << "must throw";
    } catch (const Kelm::OutOfBoundException& failure) {
        EXPECT_STREQ(failure.what(), "MessageTransStrategyOwner::sendMessage(index:0) < 0");
    }
    EXPECT_EQ(sender->encode(fromHex(shortKey[0].clear)), fromHex(shortKey[0].onTheWire));
    EXPECT_EQ(sender->encode(std::string(2 + 16'374, 'x')).size(), 2 + 1 + 16'376u);
}

TEST(Transform, rejectsBodiesThatCannotBeRestored) {
    struct Case {
        std::string body;
        const char* text;
        bool takesKey; // whether the next message is then one ahead
    };
    const Case cases[] = {
        {"\x08"s + std::string(8, 'x'), "DesEncryptor::Decode Pack Size error!", false},
        {"", "MessageTransStrategyEncode::packSize(-1) < 0", true},
        {"\x01"s, "DesDecryptor::in.realsize:-1,in.EncryptedData.size:0", true},
        {"\x01"s + std::string(9, 'x'), "DesDecryptor::Decode error!", true},
    };
    for (const Case& c : cases) {
        CodeTrans::MaskDesStep receiver("0123456789abcdefghijklmnop"), sender("0123456789abcdefghijklmnop");
        char room[100], plain[100];
        try {
            receiver.decode(c.body, room);
            ADD_FAILURE() << "must throw: " << c.text;
        } catch (const Kelm::OutOfBoundException& failure) {
            EXPECT_STREQ(failure.what(), c.text);
        }
        if (c.takesKey)
            sender.encode("lost", room);
        const int length = sender.encode("next", room);
        ASSERT_EQ(receiver.decode({room, std::size_t(length)}, plain), 4) << c.text;
        EXPECT_EQ(std::string(plain, 4), "next") << c.text;
    }
}

}
