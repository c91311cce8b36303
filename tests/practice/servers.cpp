#include "practice/gateway.h"
#include "practice/patch_server.h"

#include <gtest/gtest.h>

using namespace practice;
using namespace std::literals;

namespace {

std::string hex(const std::string& bytes) {
    std::string text;
    for (unsigned char byte : bytes)
        for (int half : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[half];
    return text;
}

// The bytes were computed with the openssl command from the two keys.
TEST(Cipher, hidesTheFirstMessagesOfAConnection) {
    Cipher cipher(gatewayKey());
    EXPECT_EQ(hex(cipher.hide("\x4b\x01\x00\x00\x07\x00\x00\x00"
                              "alice\0\0\0\0\0\0"s)),
              "048f8cd652592abf6ea70243c9790c7d6172ed982ccb921c9f");
    EXPECT_EQ(hex(cipher.hide("\x36\x01\x00\x00\x01\x09\x00\x00\x00"
                              "Al\0\x01\0\0\0\0"s)),
              "79c369ec5a2ff2565300d15892fc170db28021d9670ec82194");
}

TEST(Cipher, revealsWhatItsTwinHid) {
    Cipher one(clientKey()), other(clientKey());
    for (int length = 2; length < 60; ++length)
        EXPECT_EQ(other.reveal(one.hide(std::string(std::size_t(length), 'x'))), std::string(std::size_t(length), 'x'));
    EXPECT_FALSE(other.reveal("too short"));
}

TEST(PatchServer, failsAsAsked) {
    PatchServer server;
    server.put("/whole", {"0123456789"});
    server.put("/cut", {.bytes = "0123456789", .cutAfter = 4});
    server.put("/stubborn", {.bytes = "0123456789", .ranges = false});
    httplib::Client client("127.0.0.1", server.port());
    const httplib::Headers rest = {{"Range", "bytes=7-"}};

    EXPECT_EQ(client.Get("/whole", rest)->body, "789");
    EXPECT_EQ(client.Head("/whole")->get_header_value("Content-Length"), "10");
    EXPECT_EQ(client.Get("/stubborn", rest)->body, "0123456789");
    EXPECT_FALSE(client.Get("/cut"));
    EXPECT_EQ(client.Get("/absent")->status, 404);
    EXPECT_EQ(server.requests()[0], "GET /whole bytes=7-");
}

// Of a player's first hundred battles, each with dice of its own.
int victories(Realm realm) {
    int count = 0;
    realm.send = [&](int number, const std::string& payload) {
        count += number == tell::battleStars && payload[1] > 0;
    };
    for (int battle = 0; battle < 100; ++battle)
        realm.answerBattle({ask::challenge, u32(2001)});
    return count;
}

TEST(Battle, isWonByTraining) {
    Realm realm;
    realm.send = [](int, const std::string&) {};
    const auto train = [&](int card) {
        realm.answerCards({ask::train, u64(card) + u32(1000 + realm.cards.at(card).level)});
    };
    const int untrained = victories(realm);
    EXPECT_GT(untrained, 10) << "who has no gold left gets on all the same";
    EXPECT_LT(untrained, 40);
    train(1001);
    EXPECT_GT(victories(realm), untrained + 30) << "one training is felt";
    for (const int card : {1002, 1003, 1004})
        train(card);
    EXPECT_GT(victories(realm), 90);
    EXPECT_GE(realm.funds[Realm::gold], 200) << "a new player can pay for that";
}

}
