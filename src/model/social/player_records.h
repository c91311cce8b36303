// What we keep of other players, by kind: their crafts, cards and so on. Each kind has a bit in the masks of the
// queries and in the flags of the answers. A record exists once somebody has asked for it, and stays.
#pragma once

#include "framework/types.h"
#include "model/loading.h"

#include <map>

constexpr u8 briefBit = 0x01, nicknameBit = 0x04, guildBit = 0x80;                                    // of briefs
constexpr u8 fundsBit = 0x01, craftsBit = 0x02, cardsBit = 0x04, tacticsBit = 0x08, questsBit = 0x10; // of details

constexpr int freshSeconds = 30;        // so long an answer of the social server is good enough, as a rule
constexpr std::size_t idsPerQuery = 50; // longer lists go in several messages

// When one kind of record was asked for, and who waits for it.
class PlayerSocialStrategy {
public:
    explicit PlayerSocialStrategy(u8 bit) : bit(bit) {}

    // Unless the record has come within the last `window` seconds, the caller waits for it. True when the server has
    // to be asked: no query is on its way, or the last load began to wait for it longer ago than that.
    bool checkCreateTransaction(u32 playerId, Requirements& requirements, int window);
    bool isAwaited(u32 playerId) const;

    u8 getBit() const { return bit; }

protected:
    bool arrive(u32 playerId); // false: nobody has asked

private:
    struct Query {
        i64 time = 0; // seconds: of the answer, or of the last one who began to wait for it
        bool answered = false;
        Waiters waiters;
    };

    u8 bit;
    std::map<u32, Query> queries;
};

template<class Data> class PlayerSocialRecords : public PlayerSocialStrategy {
public:
    using PlayerSocialStrategy::PlayerSocialStrategy;

    void updateFromPackage(u32 playerId, u8 flags, const Data& data) {
        if (flags & getBit() && arrive(playerId))
            records[playerId] = data;
    }

    const Data& of(u32 playerId) const { // empty until it has come
        static const Data none{};
        const auto record = records.find(playerId);
        return record == records.end() ? none : record->second;
    }

private:
    std::map<u32, Data> records;
};

template<class Entry> std::vector<u32> playerIdsOf(const std::vector<Entry>& entries) {
    std::vector<u32> ids;
    for (const Entry& entry : entries)
        ids.push_back(entry.playerId);
    return ids;
}
