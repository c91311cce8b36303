/*
 * Keeps the cards by type, with a second index from server id to type that has to change along
 * with them.
 */
#include "model/cards/collection.h"

const Proto::CapsuleCarryStatus* Collection::byType(u32 type) const {
    const auto found = cards.find(type);
    return found == cards.end() ? nullptr : &found->second;
}

const Proto::CapsuleCarryStatus* Collection::byServerId(u64 serverId) const {
    const auto found = serverIds.lower_bound({serverId, 0});
    return found == serverIds.end() || found->first != serverId ? nullptr : byType(found->second);
}

void Collection::put(const Proto::CapsuleCarryStatus& status) {
    const u32 type = status.card.type;
    // The old card may have another server id, whose entry would still lead here.
    if (const auto* old = byType(type))
        serverIds.erase({old->serverId, type});
    serverIds.insert({status.serverId, type});
    cards[type] = status;
}

void Collection::remove(u64 serverId) {
    const auto* status = byServerId(serverId);
    if (!status)
        return;
    // Copied before the erasing, because status points into the map.
    const u32 type = status->card.type;
    serverIds.erase({serverId, type});
    cards.erase(type);
}
