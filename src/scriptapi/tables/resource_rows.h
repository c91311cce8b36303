// Rows for what a record demands and costs: (id, resource type, only what the player lacks). And for its awards
// whose amounts depend on a role property: (id, property, resource type).
//
//     script<"GetTacticsDemand", &demandsOf<&Config::FieldTacticsInfo::demandGroupIds>>(),
#pragma once

#include "model/economy/items.h"
#include "scriptapi/tables/rows.h"
#include "tables/groups.h"

template<auto groups> Resources demandsOf(int id, int type, bool failedOnly) {
    const auto record = recordOf<scriptapi::Owner<groups>>(id);
    return record ? demands((*record).*groups).list(type, failedOnly) : Resources();
}

template<auto groups> Resources costsOf(int id, int type, bool failedOnly) {
    const auto record = recordOf<scriptapi::Owner<groups>>(id);
    return record ? costs((*record).*groups).list(type, failedOnly) : Resources();
}

template<auto awardTables> Resources awardsByProperty(int id, int property, int type) {
    Groups groups, depending;
    if (const auto record = recordOf<scriptapi::Owner<awardTables>>(id))
        groups = getAwardGroups((*record).*awardTables);
    for (const auto& award : AwardGroupInfoReader::getInstance().getAwardItemVec(groups))
        if (const auto* ratio = award.key.get_if<Config::item::AwardGroupByProperties>();
            ratio && (ratio->property1 == u32(property) || ratio->property2 == u32(property)))
            depending.push_back(ratio->awardGroup);
    return awards(depending).list(type);
}
