// What the gateway keeps of one player for as long as it runs, and how it answers in the game. Each theme
// has a file, takes the requests that it knows, and passes over the others.
#pragma once

#include "bytes.h"
#include "messages.h"

#include <chrono>
#include <functional>
#include <map>
#include <set>

namespace practice {

struct Realm {
    static constexpr int gold = 1, grain = 2; // funds

    int playerId = 0;
    std::string name;
    std::function<void(int number, const std::string& payload)> send;

    std::map<int, int> funds{{gold, 500}, {grain, 40}};
    void changeFund(int fund, int by); // and tells the client

    // city.cpp
    void answerCity(Request request);
    void passTime(); // about fifty times a second, while the player is there
    void foundCity();
    void startConstruction(int craft);
    void harvest(int fund);
    struct Construction {
        std::int64_t startTime; // as the client is told
        std::chrono::steady_clock::time_point end;
    };
    std::set<int> buildings;                   // their crafts
    std::map<int, Construction> constructions; // by craft
    std::chrono::steady_clock::time_point nextYield;
    std::map<int, std::string> keptData; // for the client, by key

    // cards.cpp
    struct Card {
        enum Kind { knight, archer, mage } kind;
        int level;

        int life() const { return grown(120, 80, 70); }
        int attack() const { return grown(14, 20, 24); }
        int defence() const { return grown(8, 4, 3); }
        int grown(int ofKnight, int ofArcher, int ofMage) const; // from level 1 on, a tenth with each
    };
    void answerCards(Request request);
    std::map<int, Card> cards{{1001, {Card::knight, 3}}, {1002, {Card::archer, 2}}, {1003, {Card::mage, 2}},
                              {1004, {Card::knight, 1}}, {1005, {Card::archer, 1}}, {1006, {Card::mage, 3}},
                              {1007, {Card::knight, 2}}, {1008, {Card::archer, 1}}}; // by type
    std::map<int, int> formation{{1, 1001}, {2, 1004}, {3, 1002}, {4, 1003}};        // by position; 1 and 2 in front

    // others.cpp
    void answerOthers(Request request);

    // battle.cpp
    void answerBattle(Request request);
    void challenge(int level);
    void tellAchievements();
    std::map<int, int> achievements; // of the level, by counter
};

}
