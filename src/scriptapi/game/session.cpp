// The way into the game: servers, accounts and players.
#include "host/host.h"
#include "launch/launch_managers.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/groups.h"
#include "tables/texts.h"

namespace {

// Account, server key and player are all kept in this set; only the list of servers comes from the
// launch managers.
Login_Set& login() { return Login_Set::getInstance(); }

// Servers

std::vector<std::string> r_listLoginServerKey() {
    // The keys come in the order of the patch list, and the functions below take them to look up
    // the details.
    std::vector<std::string> keys;
    for (const LoginServerItem& server : launchManagers().patches.getLoginServerList())
        keys.push_back(server.key);
    return keys;
}

// Searches the list at each call and returns a copy, so the caller holds no reference into the
// list. If two servers share a key, the first one is found.
LoginServerItem serverOf(const std::string& key) { // without a name when there is none
    for (const LoginServerItem& server : launchManagers().patches.getLoginServerList())
        if (server.key == key)
            return server;
    return {};
}
// This function and the three after it each search on their own, so a script can ask for one
// detail without the others.
std::string r_getLoginKeyServerName(std::string key) { return serverOf(key).name; }
std::string r_getLoginKeyServerDesc(std::string key) { return serverOf(key).description; }
std::string r_getLoginKeyServerPurchaseUrl(std::string key) { return serverOf(key).purchaseUrl; }
std::string r_getLoginKeyServerPurchaseName(std::string key) { return serverOf(key).purchaseName; }

// Before a key is set the answer is an empty text, as scripts have no optional values here.
std::string r_GetCurrentServerLoginKey() { return login().getLoginServerKey().value_or(""); }
std::string r_GetClientLanderName() { return launchManagers().patches.getClientLanderName(); }

// Accounts

bool r_isNeedSignLogin() { return !launchManagers().installer.getLoginSignValidateMode().empty(); }

void r_LoginBySignValidate(bool useCached) {
    // Leaves here, so the cached sign that this login needs is not cleared below.
    if (useCached)
        return login().tryLoginByCachedSign();
    // Cleared before the host's module is called. The other way round, a sign that the module
    // stores during the call would be lost again.
    login().clearLoginSignCache();
    Host::get().callSignValidateLoginModule();
}

// For hosts whose sign-in takes parameters. This one has none.
void r_LoginBySignValidateWithParam(std::string, std::string, bool) {}
// Does nothing either, but stays in the table so that scripts can call it on this host too.
void r_QuickLogin() {}

// Texts that the server keeps for the account

void r_LoadAccountRegForKeys(std::vector<std::string> keys) {
    // The list was passed by value and is not needed afterwards, so it is moved. Load the keys
    // before reading them with the functions below.
    login().accountKeys().doLoadAccountRegForKeys(std::move(keys));
}
std::vector<std::string> r_getCurrentAccountRegKey() { return login().accountKeys().getLastLoadedKeys(); }
// Tells whether there is a value at all: the pointer turns into a bool. A key with an empty text
// therefore counts as registered.
bool r_isAccountReg(std::string key) { return login().accountKeys().getKeyRegisterValue(key); }

// An absent key and a key with an empty text both give an empty text. Ask r_isAccountReg to tell
// them apart.
std::string r_getAccountReg(std::string key) {
    const std::string* value = login().accountKeys().getKeyRegisterValue(key);
    return value ? *value : "";
}

// Sends the new text as a request, so a script should not count on reading it back straight away.
void r_RegAccountKey(std::string key, std::string value) {
    login().accountKeys().resetAccountStringKey_Req(key, value);
}

// Players

void r_CreatePlayer(std::string nickname) { login().createPlayer_Req(nickname, 0); }

}

// Most of these bind methods of the login set directly; the r_ functions above are for cases that
// need a default, a conversion or several steps. A delayed event gives its script name twice, and
// both must stay alike.
const ScriptTable loginFunctions{
    spaces(0, 1, 10),
    {
        SCRIPT_FN(listLoginServerKey),
        SCRIPT_FN(getLoginKeyServerName),
        SCRIPT_FN(getLoginKeyServerDesc),
        SCRIPT_FN(getLoginKeyServerPurchaseUrl),
        SCRIPT_FN(getLoginKeyServerPurchaseName),
        script<"ConnectServerByKey", on<&Login_Set::doConnectServerWithKey>>(), // "": the server of "login.conf"
        SCRIPT_FN(GetCurrentServerLoginKey),
        SCRIPT_FN(GetClientLanderName),
        script<"ManualDisconnection", on<&NetMessage::setDisconnectReason>>(),

        script<"AccountLogin", on<&Login_Set::accountLogin>>(),
        script<"CreateAccount", on<&Login_Set::createAccount>>(),
        script<"GetAccount", on<&Login_Set::getRememberedAccount>>(),
        script<"GetPassword", on<&Login_Set::getRememberedPassword>>(),
        SCRIPT_FN(isNeedSignLogin),
        SCRIPT_FN(LoginBySignValidate),
        SCRIPT_FN(LoginBySignValidateWithParam),
        script<"getSignLoginUserId", on<&Login_Set::getCachedSignedID>>(),
        SCRIPT_FN(QuickLogin),

        SCRIPT_FN(LoadAccountRegForKeys),
        SCRIPT_FN(getCurrentAccountRegKey),
        SCRIPT_FN(isAccountReg),
        SCRIPT_FN(getAccountReg),
        SCRIPT_FN(RegAccountKey),

        SCRIPT_FN(CreatePlayer),
        script<"ReturnLogin", on<&Login_Set::returnReLogin>>(),
        script<"Logout", on<&Login_Set::logoutPlayer>>(),
        script<"GetCurrentAccountID", on<&Login_Set::getAccountID>>(),
        script<"GetCurrentPlayerID", on<&Login_Set::getPlayerID>>(),

        script<"SendMessageToLogin", &sendEvent<&Login_Set::processLoginCustomEvent>>(),
        script<"SendMessageToLoginDelay",
               &sendEventLater<"SendMessageToLoginDelay", &Login_Set::processLoginCustomEvent>>(),
        script<"GetLoginCustomEventParams", on<&Login_Set::getLoginCustomEventParams>>(),
    },
};

// These are open to every space, unlike the login functions. GetCurPlayerName and GetRoleName are
// two names for the same method, so a change to it reaches the users of both.
const ScriptTable playerFunctions{
    everySpace,
    {
        script<"SelectRoleEnterGame", on<&Login_Set::selectRoleEnterGame>>(),
        script<"LogoutGame", on<&Login_Set::tryLogoutAccountFromServer>>(),
        script<"GetCurPlayerName", on<&Login_Set::getPlayerNickName>>(),
        script<"GetRoleName", on<&Login_Set::getPlayerNickName>>(),
        script<"GetCurTown", on<&Login_Set::getCurTown>>(),
        script<"GetTownName", &text<&Config::TownInfo::nameId>>(),
        script<"GetCurAccountRegTime", on<&Login_Set::getLastAccountRegisterTime>>(),
        script<"GetLastLoginTime", on<&Login_Set::getLastLoginTime>>(),
        script<"GetCurrentTime", on<&Login_Set::getCurTime>>(),
        script<"GetLastErrorString", on<&Login_Set::getLastErrorString>>(),
    },
};
