#include "model/cards/quest_set.h"

#include "model/exchange.h"

void Quest_Set::CZ_LoadAchievementStatus_Req() { sendRequest(Proto::CZ_LOADACHIEVEMENTSTATUS_REQ); }
