// Funds, buildings, their production, and the data that the client has the server keep.
#include "realm.h"

namespace practice {

void Realm::changeFund(int fund, int by) { send(401, u8(1) + u16(fund) + u32(funds[fund] += by)); }

void Realm::answerCity(Request request) {
    constexpr int noSuchKey = 58;
    std::string& rest = request.payload;
    switch (request.number) {
    case 456: { // kind, player, key
        takeNumber(rest, 5);
        const int key = int(takeNumber(rest, 1));
        return send(458, keptData.contains(key) ? u16(0) + u8(key) + keptData[key] : u16(noSuchKey) + u8(key) + u16(0));
    }
    case 457: { // the same, then the data
        takeNumber(rest, 5);
        const int key = int(takeNumber(rest, 1));
        keptData[key] = rest;
        return send(454, u16(0));
    }
    case 79:
        send(82, u8(0));
        return send(85, u16(0));
    case 398:
        send(314, u8(0));
        return send(400, "");
    case 326:
        for (const auto& [fund, value] : funds)
            changeFund(fund, 0);
        return send(404, "");
    case 412:
        send(406, u8(0));
        return send(405, "");
    case 511:
        send(508, u8(0));
        return send(505, "");
    }
}

void Realm::passTime() {}

}
