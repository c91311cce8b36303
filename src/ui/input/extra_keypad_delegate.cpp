#include "ui/input/extra_keypad_delegate.h"

#include "host/host.h"
#include "script/spaces/lua_controller.h"
#include "ui/manager/ui_manager.h"
#include "ui/ui_game.h"

void ExtraKeyPadDelegate::backKey() {
    Host* host = Host::find();
    if (host && !CLuaController::getGlobalControler().isInitialed())
        host->platformExitGame();
    if (host && UIGame::get().isPatchShown())
        host->platformExitGame();
    if (host && host->callSDKBackLayer() != 0)
        return;
    UIManager::getInstance().triggerSystemKeyPadEvent(1);
}

void ExtraKeyPadDelegate::menuKey() { UIManager::getInstance().triggerSystemKeyPadEvent(2); }
