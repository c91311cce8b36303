// Funds, buildings, their production, and the data that the client has the server keep.
#include "realm.h"

#include <bit>
#include <ctime>

namespace practice {

using namespace std::chrono_literals;

namespace {

constexpr int layoutKey = 1; // of the kept data
constexpr int noSuchKey = 58, refused = 60;

// The mine and the mill fill funds of their own, which a harvest empties into gold and grain.
constexpr int stored(int fund) { return fund + 10; }
// An emptied store is full again after five yields, about 15 seconds.
constexpr int yield = 10, fullStore = 50;
constexpr auto yieldTime = 3s, constructionTime = 4s;

// Of cottages (crafts 10 to 19), towers and groves. A craft is built by the rule of the same number.
struct Price {
    int gold, grain;
};
const std::map<int, Price> priceByTens = {{1, {100, 10}}, {2, {200, 30}}, {3, {40, 5}}};

std::string ruleOf(int craft) { return u32(craft) + u32(1); } // and its occupy type
std::string craftAt(int craft, int level) { return u16(craft) + u16(0) + u16(level) + u32(0) + u32(0); }
std::string runningLine(int craft, std::int64_t startTime) {
    return ruleOf(craft) + u8(0) + u32(startTime) + u32(0) + u32(1) + u32(1) + u32(0) + u8(0);
}

std::string blob(const std::string& content) { return u16(std::int64_t(content.size())) + content; }
std::string f32(float value) { return u32(std::bit_cast<std::uint32_t>(value)); }

}

// Adds and reports in one step, so the client gets the new value. With 0 it only reports, which is
// how ask::funds is answered.
void Realm::changeFund(int fund, int by) { send(tell::funds, u8(1) + u16(fund) + u32(funds[fund] += by)); }

// Sends nothing: the client learns of buildings, funds and layout when it asks for them.
// Gateway::selectPlayer() calls this as long as the realm has no buildings.
void Realm::foundCity() {
    const struct {
        int craft;
        float x, y;
    } first[] = {{1, 16, 15}, {2, 14, 20},  {3, 20, 13}, {10, 13, 16},
                 {11, 17, 9}, {30, 18, 20}, {31, 9, 17}, {32, 12, 12}};
    std::string layout = u8(std::size(first));
    for (const auto& [craft, x, y] : first) {
        buildings.insert(craft);
        layout += blob(u32(craft) + f32(x) + f32(y));
    }
    // Each entry is 12 bytes behind a 2-byte length, so the eight of them and their count make 113
    // bytes. The outer blob() puts that length in front, because the answer to ask::keptData sends
    // the kept bytes as they are.
    keptData[layoutKey] = blob(layout);
    funds[stored(gold)] = funds[stored(grain)] = fullStore;
}

void Realm::answerCity(Request request) {
    std::string& rest = request.payload;
    switch (request.number) {
    case ask::keptData: { // kind, player, key
        takeNumber(rest, 5);
        const int key = int(takeNumber(rest, 1));
        return send(tell::keptData,
                    keptData.contains(key) ? u16(0) + u8(key) + keptData[key] : u16(noSuchKey) + u8(key) + u16(0));
    }
    case ask::keepData: { // the same, then the data
        takeNumber(rest, 5);
        const int key = int(takeNumber(rest, 1));
        // Kept byte for byte, whatever it holds, in place of what the key had before.
        keptData[key] = rest;
        return send(tell::dataKept, u16(0));
    }
    case ask::mailCount:
        send(tell::mailCount, u8(0));
        return send(tell::mailCountEnd, u16(0));
    // Finished buildings are reported at level 1, those under construction at level 0.
    case ask::crafts:
        for (const int craft : buildings)
            send(tell::crafts, u8(1) + craftAt(craft, 1));
        for (const auto& [craft, construction] : constructions)
            send(tell::crafts, u8(1) + craftAt(craft, 0));
        return send(tell::craftsEnd, "");
    case ask::funds:
        for (const auto& [fund, value] : funds)
            changeFund(fund, 0);
        return send(tell::fundsEnd, "");
    case ask::productions:
        for (const auto& [craft, construction] : constructions)
            send(tell::productions, u8(1) + runningLine(craft, construction.startTime));
        return send(tell::productionsEnd, "");
    case ask::produce: // the rule first
        return startConstruction(int(takeNumber(rest, 4)));
    case ask::convertFund: // likewise; it has the number of the fund that it fills
        return harvest(int(takeNumber(rest, 4)));
    case ask::cooldowns:
        send(tell::cooldowns, u8(0));
        return send(tell::cooldownsEnd, "");
    }
}

// The tens of the craft select the price: 12 / 10 is 1, so craft 12 costs 100 gold and 10 grain.
// Crafts below 10 have no price and are refused, as is what already stands or is being built. The
// test for a missing price must come first, since the later ones read through the iterator.
void Realm::startConstruction(int craft) {
    const auto price = priceByTens.find(craft / 10);
    if (price == priceByTens.end() || buildings.contains(craft) || constructions.contains(craft) ||
        funds[gold] < price->second.gold || funds[grain] < price->second.grain)
        return send(tell::productionResult, ruleOf(craft) + u16(refused));
    changeFund(gold, -price->second.gold);
    changeFund(grain, -price->second.grain);
    // Two clocks: the client is told the time of day, while the end is measured on the steady
    // clock, which a change of the system's time doesn't move.
    constructions[craft] = {std::time(nullptr), std::chrono::steady_clock::now() + constructionTime};
    send(tell::crafts, u8(1) + craftAt(craft, 0)); // a city that is opened shows only the crafts that were reported
    send(tell::productions, u8(1) + runningLine(craft, constructions[craft].startTime));
    send(tell::productionResult, ruleOf(craft) + u16(0));
}

// Moves the whole store into the fund: 50 stored grain become 0, and grain rises by 50. An empty
// store is no error; both funds are then reported unchanged.
void Realm::harvest(int fund) {
    if (fund != gold && fund != grain)
        return send(tell::convertResult, u32(fund) + u16(refused));
    const int amount = funds[stored(fund)];
    changeFund(stored(fund), -amount);
    changeFund(fund, amount);
    send(tell::convertResult, u32(fund) + u16(0));
}

// Gateway::serve() calls this again and again, but only for the realm in use. A construction that
// ran out while its player was away is therefore finished at the first call after the return.
void Realm::passTime() {
    const auto now = std::chrono::steady_clock::now();
    // Walks over a copy, because erasing from the map that is being walked would invalidate the
    // loop's iterator.
    for (const auto& [craft, construction] : std::map(constructions)) {
        if (now < construction.end)
            continue;
        constructions.erase(craft);
        buildings.insert(craft);
        send(tell::productionDone, ruleOf(craft));
        send(tell::crafts, u8(1) + craftAt(craft, 1));
        send(tell::productionsGone, u8(1) + ruleOf(craft));
    }
    if (now < nextYield || buildings.empty())
        return;
    // Counts from now and not from the time that was due, so a long absence brings one yield and
    // not all that were missed.
    nextYield = now + yieldTime;
    // A full store is skipped, so nothing is sent for it until a harvest empties it.
    for (const int fund : {stored(gold), stored(grain)})
        if (funds[fund] < fullStore)
            changeFund(fund, yield);
}

}
