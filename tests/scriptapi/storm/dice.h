// The chance of the storm. Most numbers are small and most texts are known, so that tables, messages and
// script calls name each other; the rest lie at the limits.
#pragma once

#include "framework/types.h"

#include <array>
#include <random>
#include <string>
#include <vector>

class Dice {
public:
    explicit Dice(u32 seed) : engine(seed) {}

    std::size_t below(std::size_t count) { return engine() % count; }
    bool percent(int chance) { return int(below(100)) < chance; }
    template<class List> auto oneOf(const List& list) { return list[below(std::size(list))]; }

    i64 number() { // who needs fewer bits takes the lowest
        static constexpr i64 limits[] = {-1,         -2,      127,    128,       255,           256,
                                         32'767,     32'768,  65'535, INT32_MAX, INT32_MAX - 1, INT32_MIN,
                                         -INT32_MAX, 1 << 30, -1000,  -100'000,  20'000'000};
        static constexpr i64 measures[] = {6, 7, 8, 9, 10, 11, 20, 50, 100, 1000, 10'000, 300'000, 1'700'000'005};
        if (percent(wildness))
            return oneOf(limits);
        if (percent(12))
            return oneOf(measures);
        if (percent(25))
            return percent(75) ? oneOf(favourites) : oneOf(ids);
        return i64(below(percent(40) ? 2 : 5));
    }
    void pickFavourites() { // for a while, so that calls meet on them
        for (i64& id : favourites)
            id = oneOf(ids);
    }

    std::string text() {
        static const std::string odd[] = {"",
                                          " ",
                                          "\xFF\xFE",
                                          "a\xE2\x82",
                                          "\xF0\x9F\x98\x80\xE4\xB8\xAD",
                                          "%s%n%999d",
                                          "../..",
                                          "/",
                                          "a\nb\n\n",
                                          "{0}{1}{99}",
                                          "[",
                                          "<a",
                                          "a=1|b=2,c",
                                          "-1",
                                          "99999999999",
                                          std::string(300, 'W'),
                                          std::string(20'000, 'x')};
        static constexpr std::array plain{"a", "b", "c", "1"};
        if (percent(wildness))
            return oneOf(odd);
        return percent(50) ? oneOf(words) : oneOf(plain);
    }

    int wildness = 0; // percent
    std::vector<i64> ids{1};
    std::vector<std::string> words{"a"};

private:
    std::mt19937 engine;
    std::array<i64, 3> favourites{};
};

// Fills all tables: the rows of their files, a little changed, and invented ones. Their keys and texts
// are added to those of the dice. Answers the files by their names.
std::vector<std::pair<std::string, std::string>> inventTables(Dice& dice);
