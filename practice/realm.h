// What the gateway keeps of one player for as long as it runs, and how it answers in the game. Each theme
// has a file, takes the requests that it knows, and passes over the others.
#pragma once

#include "bytes.h"

#include <functional>
#include <map>

namespace practice {

struct Realm {
    static constexpr int gold = 1; // a fund

    int playerId = 0;
    std::string name;
    std::function<void(int number, const std::string& payload)> send;

    std::map<int, int> funds{{gold, 500}};
    void changeFund(int fund, int by); // and tells the client

    // city.cpp
    void answerCity(Request request);
    void passTime();                     // about fifty times a second, while the player is there
    std::map<int, std::string> keptData; // for the client, by key

    // cards.cpp
    void answerCards(Request request);

    // others.cpp
    void answerOthers(Request request);

    // battle.cpp
    void answerBattle(Request request);
};

}
