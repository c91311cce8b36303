#include "model/economy/property_set.h"

#include "model/exchange.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"

void Property_Set::loadPlayerFund_Req() { sendRequest(Proto::CZ_LOADPLAYERFUND_REQ); }
void Property_Set::loadCraftStatus_Req() { sendRequest(Proto::CZ_LOADCRAFTSTATUS_REQ); }
void Property_Set::LoadCooldownStatus_Req() { sendRequest(Proto::CZ_LOADCOOLDOWNSTATUS_REQ); }
void Property_Set::queryMailCount_Req() { sendRequest(Proto::CM_QUERYMAILCOUNT_REQ); }

void Property_Set::LoadCooldownStatus_Ack() {
    Login_Set::getInstance().setLoading(Login_Set::Loading::complete);
    tellScripts(EvSucceedLoadDataMsg());
}

Handlers Property_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Property_Set::LoadCooldownStatus_Ack>(Proto::ZC_LOADCOOLDOWNSTATUS_ACK, "P_ZC_LoadCooldownStatus_Ack"),
    };
    return list;
}
