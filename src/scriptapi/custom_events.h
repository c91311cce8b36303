// Events that scripts send to the scripts of another area of the game, with a number, a list of values
// and the named parameters that the sender has set.
//
//     script<"SendMessageToUI", &sendEvent<&UIManager::processCustomEvent>>(),
//     script<"SendMessageForUIDelay", &sendEventLater<"SendMessageForUIDelay", &UIManager::processCustomEvent>>(),
#pragma once

#include "script/triggers/vesk_message_param_manager_set.h"
#include "scriptapi/commands.h"

// Its receivers have run when it returns.
template<auto process> void sendEvent(int id, std::vector<Kelm::TinyBinary> list) {
    on<process>(id, std::move(list), VeskMessageParamManager_Set::getInstance().getCurBackList());
}

// Later, with the list and the parameters as they are now.
template<Kelm::Literal name, auto process>
void sendEventLater(int delayMs, int id, std::vector<Kelm::TinyBinary> list) {
    queueCommand(name.text, delayMs,
                 [id, list = std::move(list), params = VeskMessageParamManager_Set::getInstance().getCurBackList()] {
                     on<process>(id, list, params);
                 });
}
