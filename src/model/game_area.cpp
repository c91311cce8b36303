#include "model/game_area.h"

#include "bindings/functions.h"
#include "script/spaces/lua_controller.h"
#include "script/triggers/vesk_message_param_manager_set.h"

static SpaceTypes hearersOf(u16 event) {
    switch (event) {
#define EVENT(number, name, matching, spaceTypes, ...)                                                                 \
    case number:                                                                                                       \
        return spaceTypes;
#include "script/triggers/events.inc"
#undef EVENT
    }
    return 0;
}

void tellScripts(const VeskMessage& message) {
    SpaceTypes hearers = hearersOf(message.type);
    for (u8 type = 0; hearers != 0; ++type, hearers >>= 1)
        if (hearers & 1)
            CLuaController::getGlobalControler().ActiveAllMessage(VESK_SPACETYPE(type), message);
}

void tellScripts(const VeskMessage& message, VeskMessageParams params) {
    const VeskMessageParamManager_Set::Incoming incoming(std::move(params));
    tellScripts(message);
}
