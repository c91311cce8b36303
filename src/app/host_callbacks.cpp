/*
 * Passes what the host reports on to the login state and the scripts; a login attempt follows only
 * a sign-in that setLoginSignCompleted() accepts.
 */
#include "app/host_callbacks.h"

#include "model/messages.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"

void onSignValidateLoginCallback(const std::array<std::string, 5>& texts, int code) {
    const int result = code == 1 ? Proto::ERROR_OK : code == -1 ? Proto::ERROR_CANCEL : Proto::ERROR_FAIL;
    Login_Set& login = Login_Set::getInstance();
    const bool accepted = login.setLoginSignCompleted(result, texts[0], texts[1], texts[2], texts[3], texts[4]);
    // Scripts hear of a refusal too, and of a success before the login starts.
    tellScripts(EvLoginSignValidateResultMsg(accepted));
    if (!accepted)
        return;
    login.onSignLoginSuccess();
    login.tryLoginByCachedSign();
}

void onRequestIapInfoCallback(bool ready) { tellScripts(EvRequiredIAPInfoMsg(ready)); }
