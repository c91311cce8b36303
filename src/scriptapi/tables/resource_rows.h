// Rows for what a record demands and costs: (id, resource type, only what the player lacks).
//
//     script<"GetTacticsDemand", &demandsOf<&Config::FieldTacticsInfo::demandGroupIds>>(),
#pragma once

#include "model/economy/items.h"
#include "scriptapi/tables/rows.h"

template<auto groups> Resources demandsOf(int id, int type, bool failedOnly) {
    const auto record = recordOf<scriptapi::Owner<groups>>(id);
    return record ? demands((*record).*groups).list(type, failedOnly) : Resources();
}

template<auto groups> Resources costsOf(int id, int type, bool failedOnly) {
    const auto record = recordOf<scriptapi::Owner<groups>>(id);
    return record ? costs((*record).*groups).list(type, failedOnly) : Resources();
}
