// A player in a game of four card types: the knight 10, who can evolve, the squires 11 and 13, and the tower 12.
// The server's id of a card is its type plus 0x100.
#pragma once

#include "game_test.h"
#include "model/cards/unit_set.h"
#include "tables/faculties.h"
#include "tables/groups.h"

class CardTest : public GameTest {
protected:
    CardTest();

    void give(const Card& card); // as the server does
    void giveFund(u16 fund, int amount);

    struct Answer {
        std::string expression, value;
    };
    void expect(const std::vector<Answer>& answers); // in the space that has all functions
    std::string hint();                              // the one shown last

    static Config::AttributeFunction times(int factor) { return {1, {{1, {}, factor}}}; }
    static Config::DemandGenerateItem demandsFund(u16 fund, int min) {
        return {5, Config::item::DemandFund{fund, min, 1'000'000}};
    }
    static Config::ConsumeGenerateItem costsFund(u16 fund, int amount) {
        return {{0, Config::item::Fund{fund}}, amount};
    }
};

// How the scripts see an entry of a resource list.
std::string entry(int type, int key1, int value, int key2 = 0, int toplimit = 0, int serverId = 0);

// Adds a record to a table, in the place of the one with its key.
template<class Reader> void putRecord(const typename Reader::Item& record) {
    std::vector<typename Reader::Item> records{record};
    for (const auto& old : Reader::getInstance())
        records.push_back(*old);
    load<Reader>(records);
}
