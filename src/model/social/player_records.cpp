#include "model/social/player_records.h"

#include "framework/service/clock.h"

bool PlayerSocialStrategy::checkCreateTransaction(u32 playerId, Requirements& requirements, int window) {
    Query& query = queries[playerId];
    const bool fresh = Kelm::getAge(query.time) < window;
    if (fresh && query.answered)
        return false;
    query.time = Kelm::Clock::getTime();
    query.answered = false;
    return query.waiters.join(requirements) || !fresh;
}

bool PlayerSocialStrategy::isAwaited(u32 playerId) const {
    const auto query = queries.find(playerId);
    return query != queries.end() && !query->second.waiters.empty();
}

bool PlayerSocialStrategy::arrive(u32 playerId) {
    const auto query = queries.find(playerId);
    if (query == queries.end())
        return false;
    query->second.time = Kelm::Clock::getTime();
    query->second.answered = true;
    query->second.waiters.resolve(true);
    return true;
}
