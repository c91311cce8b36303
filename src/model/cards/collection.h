// The cards that the player owns: at most one of a type. A pointer is valid until the next change.
#pragma once

#include "model/cards/card.h"

#include <map>
#include <set>

class Collection {
public:
    const Proto::CapsuleCarryStatus* byType(u32 type) const;
    const Proto::CapsuleCarryStatus* byServerId(u64 serverId) const; // should two have it, the lower type
    const std::map<u32, Proto::CapsuleCarryStatus>& all() const { return cards; }

    void put(const Proto::CapsuleCarryStatus& status); // in the place of the one of its type
    void remove(u64 serverId);

private:
    std::map<u32, Proto::CapsuleCarryStatus> cards;
    std::set<std::pair<u64, u32>> serverIds; // each with its type
};
