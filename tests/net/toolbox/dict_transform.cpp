#include "net/toolbox/dict_transform.h"

#include "framework/bytes/stream.h"
#include "framework/hex.h"
#include "net/toolbox/gateway_sides.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

TEST(DictTransform, compressesWhileThereIsADictionary) {
    CodeTrans::VariableDictStep step("key42");
    CodeTrans::MaskDesStep other("key42");
    const auto tree = std::make_shared<Fernholt::BaseTreeDictionary>();
    tree->reconstructBase();
    tree->addLemma("ab", 300);
    const auto entry = std::make_shared<Fernholt::BaseEntryDictionary>(301);
    ASSERT_TRUE(Fernholt::BaseProcessor(Fernholt::Strategy_WordCompress()).convertToEntry(*tree, *entry));

    char room[100], plain[100];
    step.resetDict(tree);
    step.resetDict(entry);
    ASSERT_EQ(step.encode("abc", room), 4);
    EXPECT_EQ(std::string(room, 4), "\x2c\x01\x63\0"s);
    ASSERT_EQ(step.decode({room, 4}, plain), 3);
    EXPECT_EQ(std::string(plain, 3), "abc");

    step.open(); // a new connection has none
    const int length = step.encode("abc", room);
    ASSERT_EQ(other.decode({room, std::size_t(length)}, plain), 3);
    EXPECT_EQ(std::string(plain, 3), "abc");
}

TEST(DictTransform, theGatewayKeepsTheChoiceOfADictionaryToItself) {
    auto client = GatewayVariableDictionaryStrategy::ClientSide("up", "down");
    auto server = GatewayVariableDictionaryStrategy::ServerSide("up", "down");
    const std::string choice = "06007d006100"_hex;
    EXPECT_TRUE(server.parseMessageDecrypted(server.receiver->decode(client.sender->encode(choice))));
    EXPECT_THROW(server.parseMessageDecrypted("05007d0061"_hex), Kelm::OutOfBoundException);
    EXPECT_TRUE(server.parseMessageDecrypted(choice)) << "the lock is open again";
    EXPECT_FALSE(server.parseMessageDecrypted("04007e00"_hex));
    EXPECT_FALSE(client.parseMessageDecrypted(client.receiver->decode(server.sender->encode(choice))));
}

TEST(DictTransform, aFinishedStrategyTakesADictionary) {
    const auto strategy = makeDictMaskStrategy("\1");
    EXPECT_EQ(strategy->encode("04006162"_hex), "04006063"_hex);
    const auto tree = std::make_shared<Fernholt::BaseTreeDictionary>();
    tree->addLemma("ab", 300);
    strategy->resetDict(tree);
    EXPECT_EQ(strategy->encode("04006162"_hex), "04002d00"_hex);
}

TEST(DictTransform, carriesARandomKey) {
    CodeTrans::RandomDesStep::Table table;
    for (int i = 0; i < 16; ++i)
        table[i] = static_cast<char>(0x11 * i);
    CodeTrans::RandomDesStep step(table, 1);
    // "abcdefgh" with first block and key 01..08
    const std::string packet = "102030405060708098a8b8c8d8e8f808"
                               "7881617bb3ec44f4"
                               "0800000008000000"
                               "7881617bb3ec44f4"_hex;
    char room[100], plain[100];
    ASSERT_EQ(step.decode(packet, room), 8);
    EXPECT_EQ(std::string(room, 8), "abcdefgh");

    const int length = step.encode("hello", room);
    ASSERT_EQ(length, 40);
    EXPECT_EQ(std::string(room + 24, 8), "\5\0\0\0\x8\0\0\0"s);
    ASSERT_EQ(step.decode({room, 40}, plain), 5);
    EXPECT_EQ(std::string(plain, 5), "hello");
    EXPECT_THROW(step.decode({room, 39}, plain), Kelm::OutOfBoundException);
    EXPECT_THROW(step.decode({room, 31}, plain), Kelm::OutOfBoundException);
}

}
