#include "model/cards/unit_set.h"

#include "model/exchange.h"
#include "tables/formations.h"

void Unit_Set::loadPlayerCapsule_Req() { sendRequest(Proto::CZ_LOADPLAYERCAPSULE_REQ); }

void Unit_Set::loadCapsuleFormation_Req(u32 formationType) {
    sendRequest(Proto::CZ_LOADCAPSULEFORMATION_REQ, formationType);
}

void Unit_Set::loadFormationTactics_Req(u32 formationType) {
    sendRequest(Proto::CZ_LOADFORMATIONTACTICS_REQ, formationType);
}

void Unit_Set::loadAllCapsuleFormation() {
    for (const auto& type : FormationTypeInfoReader::getInstance()) {
        loadCapsuleFormation_Req(type->formationTypeId);
        loadFormationTactics_Req(type->formationTypeId);
    }
}
