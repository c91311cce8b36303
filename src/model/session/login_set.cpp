/*
 * Leads from a chosen server through login and selection of a player into the game, and out again.
 * The login answer asks for the list of players, and the first of them is selected without asking;
 * if there is none, scripts are told to create one. The server key, account and player of the last
 * time are kept, and what belongs to them is forgotten only when the new ones differ. Failures
 * mostly set the last error before the event that tells scripts, so that they can read it then.
 */
#include "model/session/login_set.h"

#include "engine/files/store.h"
#include "framework/bytes/digest.h"
#include "framework/bytes/seal.h"
#include "framework/log/frame_log.h"
#include "framework/numbers.h"
#include "framework/service/clock.h"
#include "framework/text/date.h"
#include "host/host.h"
#include "model/areas.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/exchange.h"
#include "model/session/client_customs_set.h"
#include "model/session/town_set.h"
#include "net/net_message.h"
#include "script/triggers/events.h"

#include <map>

using namespace Kelm::fields;

namespace Proto {

// The tag tells the server how the user identifies: 0 with an account name, whose password digest
// travels outside this record, or 2 with a name and a sign from the host.
struct LoginIdentify {
    struct Password {
        Text<129> account;
    };
    struct Sign {
        Text<129> user;
        Text<513> sign;
    };
    Choice<u8, On<Password, 0>, On<Sign, 2>> way;
};

struct P_GC_Login_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 accountId{};
    Text<129> accountName;
    u8 carried1{};
    i32 registerTime{};
};

struct P_LC_RegisterAccount_Ack {
    static constexpr std::size_t onFailure = 2;
    u16 code{};
    Text<129> accountName;
    u32 carried1{};
};

struct P_LC_ListPlayer_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    std::vector<PlayerSnapshot> players;
    std::string traceRest() const { return "  num=" + std::to_string(players.size()); }
};

struct P_LC_CreatePlayer_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    PlayerSnapshot player;
};

struct P_LC_SelectPlayer_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 accountId{};
    u32 playerId{};
};

struct P_GC_PlayerBaseInfo_Ntf {
    Text<49> nickname;
    u8 carried1{};
    i32 serverTime{};
    i32 lastLoginTime{};
};

struct P_GC_LoginRegion_Ntf {
    u8 kind{};
    u32 id{};
    i32 value{};
};

struct P_LC_LastLoginStatusInfo_Ntf {
    i32 carried1{};
    i32 carried2{};
    Text<21> carried3;
    u16 carried4{};
};

struct P_LC_CheckAccountStringKey_Ack {
    struct Entry {
        u8 flags{}; // 0: the account has no such key
        Kelm::fields::Flagged<0xFF, Text<129>> value;
    };
    // Reaches as far as key, which is needed after a failure too, to end the loads that wait for
    // it.
    static constexpr std::size_t onFailure = 2;
    u16 code{};
    Text<65> key;
    Entry entry;
};

struct P_LC_ResetAccountStringKey_Ack {
    u16 code{};
};

struct P_LC_LoginQueue_Ntf {
    u32 carried1{};
    u32 carried2{};
};

}

namespace {

// Errors of our own; the session's are negative too, those of the servers positive.
constexpr int INVALID_SIGN = -500'002, LOGGED_OUT = -500'003, INCOMPLETE_SIGN = -500'006;

// What doesn't fit is cut, byte for byte: the server then refuses the login, and the player learns of it.
template<std::size_t size> Text<size> fitted(const std::string& text) { return text.substr(0, size - 1); }

const std::string signMarker = "#"; // in place of a password, and at the start of a sign login's name

}

// Until the server tells its time, getCurTime counts from the clock of the device.
Login_Set::Login_Set() { setTimeBase(i32(Kelm::Clock::getTime())); }

// Leaves accountId, playerId and the server keys alone: the next login compares with them to see
// whether anything has to be forgotten.
void Login_Set::init() {
    selectedAccountId = -1;
    loading = Loading::none;
    setTimeBase(i32(Kelm::Clock::getTime()));
    nickname.clear();
    keys.clear();
}

void Login_Set::forgetAccount() {
    forgetPlayerInGameAreas();
    players.clear();
    playerId = 0;
    lastLoginTime = 0;
    // A region that came before the login answer already belongs to the new account and has to
    // survive.
    if (!isRegionAhead)
        region = {};
}

// Connection

void Login_Set::doConnectServerWithKey(const std::string& key) {
    // Kept for connectOrReturnLogin, which makes the connection. Here it is only prepared.
    serverKey = key;
    NetMessage::getInstance().tryPrepareForConnect(NetMessage::PATCH_DEFAULT_HANG_MASK, false);
}

void Login_Set::connectOrReturnLogin() {
    if (!serverKey)
        return returnLogin();
    reLoginAsked = false;
    // An empty key means that a server was asked for but not named, and it is passed on as no key.
    // If that gives SERVER_LIST_MISMATCH, the player goes back to choose, and no error is shown.
    const int result = NetMessage::getInstance().tryConnect(serverKey->empty() ? std::nullopt : serverKey);
    if (result == NetMessage::SERVER_LIST_MISMATCH && serverKey->empty()) { // there is a list to choose from
        clearLoginServerKey();
        return returnLogin();
    }
    // An existing connection is as good as a new one. Any other failure goes through
    // serviceOffline, which also drops the key.
    if (result != Proto::ERROR_OK && result != NetMessage::ALREADY_CONNECTED)
        serviceOffline(result);
}

// Not before: a key that is only chosen, or a server that can't be reached, ends nobody's game.
void Login_Set::serverConnected() {
    // Reset before the server is compared: a region from the connection before is no longer ahead,
    // so forgetAccount may clear it.
    isLoginAnswered = isRegionAhead = false;
    const std::string& key = connectDetail.key;
    // At the first connection there is no last key; value_or then yields the new one, the two are
    // equal and nothing is forgotten.
    if (std::exchange(lastServerKey, key).value_or(key) != key)
        forgetAccount();
    tellScripts(EvServerConnectMsg());
}

// Login with a password

void Login_Set::rememberAttempt(const std::string& account, const std::string& password) {
    engine::Store& store = engine::Store::get();
    // Stored under names of its own, so a failed attempt leaves the remembered account as it was.
    // keepAttempt copies it over after a success.
    store.set("trying_account", account);
    store.set("trying_password", password);
    // From now on, a region that arrives counts as ahead of the answer.
    isLoginAnswered = false;
}

// The attempt has succeeded: the login screen will offer it again. Signed-in users aren't remembered;
// their attempts bear the mark in the value of this name.
void Login_Set::keepAttempt(std::string_view marked) {
    engine::Store& store = engine::Store::get();
    // GC_Login_Ack passes "trying_password" here, where sginLogin stores the bare mark. Such an
    // attempt leaves the account remembered from an earlier password login untouched.
    if (!signCache.userId.empty() || store.text(marked).starts_with(signMarker))
        return;
    store.set("account", store.text("trying_account"));
    store.set("password", store.text("trying_password"));
    store.flush(); // a phone may end the game at any time
}

static std::string sealedPassword(const std::string& password) {
    return Wrap::sealText(password, Host::get().getStorageKey());
}

std::string Login_Set::getRememberedAccount() const { return engine::Store::get().text("account"); }

std::string Login_Set::getRememberedPassword() const {
    // A text that can't be opened with this key gives an empty password and no error.
    return Wrap::openSealedText(engine::Store::get().text("password"), Host::get().getStorageKey()).value_or("");
}

void Login_Set::accountLogin(const std::string& account, const std::string& password) {
    // Stored before the request goes out, since the answer carries no password and keepAttempt
    // reads it from the store. The password is sealed there, while the request carries its MD5 as
    // 32 hex digits.
    rememberAttempt(fitted<129>(account), sealedPassword(password));
    const Proto::LoginIdentify identity{{0, Proto::LoginIdentify::Password{fitted<129>(account)}}};
    sendRequest(Proto::CG_LOGIN_REQ, identity, Text<33>(Wrap::GenBufferMD5Str(password)), Text<21>());
}

void Login_Set::createAccount(const std::string& account, const std::string& password) {
    rememberAttempt(fitted<129>(account), sealedPassword(password));
    sendRequest(Proto::CG_REGISTERACCOUNT_REQ, fitted<129>(account), std::vector<Text<57>>(),
                Text<33>(Wrap::GenBufferMD5Str(password)), Text<37>());
}

// Login through the host

void Login_Set::sginLogin(const std::string& name, const std::string& sign, const std::string& code) {
    // The mark takes the place of the password, which tells keepAttempt to leave the remembered
    // account alone.
    rememberAttempt(name, signMarker);
    const Proto::LoginIdentify identity{{2, Proto::LoginIdentify::Sign{fitted<129>(name), fitted<513>(sign)}}};
    sendRequest(Proto::CG_LOGIN_REQ, identity, fitted<33>(code), Text<21>());
}

void Login_Set::tryLoginByCachedSign() {
    // Mode, user and code are required; third and serial may be empty. Without the three the
    // connection is stopped before the error is reported.
    if (signCache.mode.empty() || signCache.userId.empty() || signCache.code.empty()) {
        NetMessage::getInstance().stopConnect();
        forceLogExF("Login Error: Try Login By Cached Sign !");
        return serviceOffline(INVALID_SIGN);
    }
    // Without a chosen server nothing is sent. Mode "m", user "42" and third "t" make the name
    // "#m#42#t"; the serial travels as the sign and the code in the place of a password digest.
    if (serverKey)
        sginLogin(signMarker + signCache.mode + "#" + signCache.userId + "#" + signCache.third, signCache.serial,
                  signCache.code);
}

void Login_Set::clearLoginSignCache() {
    // The host is asked to log out only if somebody had signed in. The mode stays in the cache,
    // the rest is emptied.
    if (!signCache.userId.empty())
        Host::get().callSignValidateLogoutModule();
    signCache = {.mode = signCache.mode};
}

bool Login_Set::setLoginSignCompleted(int code, const std::string& mode, const std::string& userId,
                                      const std::string& third, const std::string& serial,
                                      const std::string& signCode) {
    // A success without a user or a code couldn't be used by tryLoginByCachedSign, so it is turned
    // into an error here and handled like one from the host.
    if (code == Proto::ERROR_OK && (userId.empty() || signCode.empty())) {
        code = INCOMPLETE_SIGN;
        setLastError(code);
    }
    if (code != Proto::ERROR_OK) {
        clearLoginSignCache();
        return false;
    }
    // The values are assigned by position: mode, user, third, serial, code. A mode that wasn't
    // given is asked of the host.
    signCache = {mode.empty() ? Host::get().getAppLoginSignValidateMode() : mode, userId, third, serial, signCode};
    return true;
}

void Login_Set::onSignLoginSuccess() { tellScripts(EvSignLoginSuccessMsg()); }

void Login_Set::GC_Login_Ack(const Proto::P_GC_Login_Ack& ack) {
    if (ack.code == Proto::ERROR_OK) {
        keepAttempt("trying_password");
        // Comes before isRegionAhead is cleared, so a region that arrived ahead of this answer
        // outlives the change of account. At the first login there is no old account, and nothing
        // is forgotten.
        if (std::exchange(accountId, ack.accountId).value_or(ack.accountId) != ack.accountId)
            forgetAccount();
        isLoginAnswered = true;
        isRegionAhead = false;
        accountName = ack.accountName;
        accountRegisterTime = ack.registerTime;
        nickname.clear();
        return listPlayer_Req();
    }

    if (ack.code == Proto::ERROR_USERORPASS) {
        // Of code and serial the log shows only whether they were set.
        forceLogExF("Cached sign[id:%s;code:%s;serial:%s] failed", signCache.userId.c_str(),
                    signCache.code.empty() ? "" : "***", signCache.serial.empty() ? "" : "***");
        // Without user and code, the next tryLoginByCachedSign ends in INVALID_SIGN and doesn't
        // send the refused sign again.
        signCache = {.third = signCache.third, .serial = signCache.serial};
    }
    forceLogExF("Login Failed with errno %d", ack.code);
    setLastError(ack.code);
    tellScripts(EvFailedLoginMsg());
}

void Login_Set::LC_RegisterAccount_Ack(const Proto::P_LC_RegisterAccount_Ack& ack) {
    const bool success = ack.code == Proto::ERROR_OK;
    if (success)
        keepAttempt("trying_account");
    else
        setLastError(ack.code);
    // Told after a failure too; the flag makes the difference. A success doesn't log in by itself:
    // no login request is sent from here.
    tellScripts(EvCreateAccountSuccessMsg(success));
}

// Players

void Login_Set::listPlayer_Req() { sendRequest(Proto::CL_LISTPLAYER_REQ); }

void Login_Set::createPlayer_Req(const std::string& name, u8 choice) {
    sendRequest(Proto::CL_CREATEPLAYER_REQ, shownText<49>(name), choice);
}

void Login_Set::selectPlayer_Req(u32 player) { sendRequest(Proto::CL_SELECTPLAYER_REQ, player); }

void Login_Set::selectRoleEnterGame() {
    // The first player in the list is taken. With an empty list nothing is sent.
    if (!players.empty())
        selectPlayer_Req(players.front().playerId);
}

void Login_Set::LC_ListPlayer_Ack(const Proto::P_LC_ListPlayer_Ack& ack) {
    players = ack.players;
    if (ack.code != Proto::ERROR_OK)
        return;
    if (players.empty())
        tellScripts(EvCreatePlayerMsg());
    else
        selectRoleEnterGame();
}

void Login_Set::LC_CreatePlayer_Ack(const Proto::P_LC_CreatePlayer_Ack& ack) {
    if (ack.code == Proto::ERROR_OK) {
        // The list then holds just the new player, so selectRoleEnterGame is sure to pick it.
        players = {ack.player};
        return selectRoleEnterGame();
    }
    setLastError(ack.code);
    tellScripts(EvFailedCreatePlayerMsg());
}

void Login_Set::LC_SelectPlayer_Ack(const Proto::P_LC_SelectPlayer_Ack& ack) {
    if (ack.code != Proto::ERROR_OK)
        return;
    // Selecting the same player again, as after a reconnect, keeps what the areas have loaded. A
    // playerId of 0 means that nobody was selected before.
    if (playerId != 0 && playerId != ack.playerId)
        forgetPlayerInGameAreas();
    playerId = ack.playerId;
    // An answer for another account gives -1, and GC_PlayerBaseInfo_Ntf then doesn't report the
    // login to the host.
    selectedAccountId = ack.accountId == accountId ? i32(ack.accountId) : -1;
    // Has to follow the assignment of playerId, because each of these requests carries the
    // player's number.
    ClientCustoms_Set::getInstance().QueryAllClientCustomData();
}

// Into the game

void Login_Set::GC_PlayerBaseInfo_Ntf(const Proto::P_GC_PlayerBaseInfo_Ntf& ntf) {
    nickname = ntf.nickname;
    lastLoginTime = ntf.lastLoginTime;
    if (serverKey && selectedAccountId > 0)
        Host::get().OnAccountLoginStatusChanged({*serverKey, selectedAccountId, accountName, getPlayerID(), nickname,
                                                 connectDetail.purchaseName, connectDetail.purchaseUrl});
    // Written once, at the first entry from this device's store; later logins find it there and
    // leave it.
    if (engine::Store& store = engine::Store::get(); store.text("originate-time").empty()) {
        store.set("originate-time", toText(Kelm::DateTime(lastLoginTime)));
        store.flush();
    }
    // From here on getCurTime follows the server's time and no longer the device's.
    setTimeBase(ntf.serverTime);
    Property_Set::getInstance().queryMailCount_Req();
    Town_Set::getInstance().joinTown();
}

void Login_Set::GC_LoginRegion_Ntf(const Proto::P_GC_LoginRegion_Ntf& ntf) {
    region = {ntf.kind, ntf.id, ntf.value};
    // Without a login answer yet, the region belongs to the account that is about to log in, and
    // forgetAccount must not clear it.
    isRegionAhead = !isLoginAnswered;
}

void Login_Set::succeedEnterGame() {
    // The loads are started before the event, so whatever scripts request while handling it comes
    // after them.
    Property_Set::getInstance().loadCraftStatus_Req();
    Property_Set::getInstance().loadPlayerFund_Req();
    Produce_Set::getInstance().loadProduceLine_Req();
    Unit_Set::getInstance().loadPlayerCapsule_Req();
    Unit_Set::getInstance().loadAllCapsuleFormation();
    Quest_Set::getInstance().CZ_LoadAchievementStatus_Req();
    Property_Set::getInstance().LoadCooldownStatus_Req();
    tellScripts(EvSucceedEnterGameMsg());
}

void Login_Set::setTimeBase(i32 serverSeconds) {
    // The steady clock measures the time since the server's, so changing the clock of the device
    // in the middle of a game doesn't shift getCurTime.
    timeBaseMilliseconds = Kelm::Clock::getSteadyMilliseconds();
    timeBaseServer = serverSeconds;
}

int Login_Set::getCurTime() const {
    // Whole seconds are added and the rest is cut: a base of 1000 gives 1002 after 2,500 ms. The
    // sum stops at the limit of its type and doesn't wrap around.
    return saturatedSum(timeBaseServer, (Kelm::Clock::getSteadyMilliseconds() - timeBaseMilliseconds) / 1000);
}

// Leaving

void Login_Set::logoutPlayer() {
    ClientCustoms_Set::getInstance().logout(); // first, while the server still takes what is to be saved
    sendRequest(Proto::CG_LOGOUTPLAYER_NTF);
}

void Login_Set::tryLogoutAccountFromServer() {
    // Comes first, while there is still a connection to save through.
    ClientCustoms_Set::getInstance().saveAll();
    // Gives the coming end of the connection a reason of its own; serviceOffline doesn't log that
    // one as an error.
    if (NetMessage& gateway = NetMessage::getInstance(); gateway.isConnected())
        gateway.setDisconnectReason(LOGGED_OUT);
    clearLoginSignCache();
    Host::get().onUserTryLogout();
}

void Login_Set::returnLogin() { tellScripts(EvReturnLoginMsg()); }

void Login_Set::returnReLogin() {
    // Saved before the connection is stopped, since nothing can be sent afterwards.
    ClientCustoms_Set::getInstance().saveAll();
    NetMessage::getInstance().stopConnect();
    // Picked up by the gateway through GameGateway::takeReconnectRequest; connectOrReturnLogin
    // clears it too.
    reLoginAsked = true;
}

void Login_Set::serviceOffline(int errorCode) {
    doTraceLog("Send Msg Server Offline");
    // With the key gone, connectOrReturnLogin leads to the login screen and doesn't try the same
    // server again.
    clearLoginServerKey();
    setLastError(errorCode);
    loading = Loading::none;
    if (errorCode != LOGGED_OUT)
        forceLogExF("Service Offline with errno %d", errorCode);
    // The two -1 tell the host that nobody is logged in any more.
    Host::get().OnAccountLoginStatusChanged({.accountId = -1, .playerId = -1});
    tellScripts(EvServiceOfflineMsg());
}

void Login_Set::scrambleContendLocked() { tellScripts(EvLoginFailScrambleContendLockedMsg()); }

// Errors and events

std::string Login_Set::getErrorString(int code) {
    // Built once, at the first call. Several codes may share one text, as -2 and -9 do.
    static const std::map<int, const char*> keys = {
        {Proto::ERROR_OK, "result_success"},
        {-2, "error_kelm_remote"},
        {-3, "error_kelm_pingtimeout"},
        {-9, "error_kelm_remote"},
        {-15, "error_kelm_netblock"},
        {-16, "error_kelm_host"},
        {-17, "error_kelm_timeout"},
        {Proto::ERROR_EXPIRED, "error_proto_expired"},
        {Proto::ERROR_PENDING, "error_proto_pending"},
        {Proto::ERROR_USERORPASS, "error_proto_userpass"},
        {Proto::ERROR_INVALID, "error_proto_invalid"},
        {Proto::ERROR_ALREADY, "error_proto_already"},
        {Proto::ERROR_REPEAT, "error_proto_repeat"},
        {Proto::ERROR_FULL, "error_proto_full"},
        {Proto::ERROR_INITIAL, "error_proto_initial"},
        {Proto::ERROR_DUPLICATE, "error_proto_duplicate"},
        {Proto::ERROR_ZONE, "error_proto_zone"},
        {Proto::ERROR_TOWN, "error_proto_town"},
        {Proto::ERROR_CLOSED, "error_proto_closed"},
        {Proto::ERROR_CONFIG, "error_proto_config"},
        {Proto::ERROR_ONLINE, "error_proto_online"},
        {Proto::ERROR_INSUFFICIENCY, "error_proto_insufficiency"},
        {Proto::ERROR_MATCHING, "error_proto_matching"},
        {Proto::ERROR_OCCUPIED, "error_proto_occupied"},
        {Proto::ERROR_IDENTIFY, "error_proto_identify"},
        {Proto::ERROR_COOLDOWN, "error_proto_cooldown"},
        {Proto::ERROR_FORMAT, "error_proto_format"},
        {Proto::ERROR_CONFLICT, "error_proto_conflict"},
        {Proto::ERROR_UNREGISTER, "error_proto_unregister"},
        {SYSTEM_RELEASE_CHANGED, "error_custom_system_release"},
        {INVALID_SIGN, "error_custom_invalid_sign"},
        {LOGGED_OUT, "error_custom_logout"},
        {NetMessage::SERVER_LIST_MISMATCH, "error_custom_serverlist"},
        {NetMessage::UNKNOWN_SERVER_KEY, "error_custom_serverkey"},
        {INCOMPLETE_SIGN, "error_custom_signsdk"},
    };
    // A code that isn't listed still gives a text, "unknown_error_" with its number, so it can be
    // recognized when a player reports it.
    const auto key = keys.find(code);
    return key == keys.end() ? "unknown_error_" + std::to_string(code) : key->second;
}

void Login_Set::processLoginCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments,
                                        VeskMessageParams params) {
    // Stored before the event, so that scripts can fetch the arguments while they handle it. They
    // stay until the next such event replaces them.
    customEventArguments = std::move(arguments);
    tellScripts(EvLoginCustomEventIdMsg(customId), std::move(params));
}

void Login_Set::LC_CheckAccountStringKey_Ack(const Proto::P_LC_CheckAccountStringKey_Ack& ack) {
    // Flags of 0 are passed on as no value, which differs from an empty text: AccountKeys then
    // remembers that the key doesn't exist.
    keys.onAnswer(ack.key, ack.code == Proto::ERROR_OK,
                  ack.entry.flags ? std::optional<std::string>(ack.entry.value.get()) : std::nullopt);
}

Handlers Login_Set::handlers() {
    // Entries made with answer run the method they name. Those made with notice have none here, so
    // nothing in this class changes when they arrive.
    static const Kelm::SessionCommand list[] = {
        answer<&Login_Set::GC_Login_Ack>(Proto::GC_LOGIN_ACK, "GC_LOGIN_ACK,code="),
        answer<&Login_Set::LC_RegisterAccount_Ack>(Proto::LC_REGISTERACCOUNT_ACK, "P_LC_RegisterAccount_Ack,code="),
        answer<&Login_Set::LC_ListPlayer_Ack>(Proto::LC_LISTPLAYER_ACK, "P_LC_ListPlayer_Ack,code="),
        answer<&Login_Set::LC_CreatePlayer_Ack>(Proto::LC_CREATEPLAYER_ACK, "P_LC_CreatePlayer_Ack,code="),
        answer<&Login_Set::LC_SelectPlayer_Ack>(Proto::LC_SELECTPLAYER_ACK, "P_LC_SelectPlayer_Ack,code="),
        answer<&Login_Set::GC_PlayerBaseInfo_Ntf>(Proto::GC_PLAYERBASEINFO_NTF, "P_GC_PlayerBaseInfo_Ntf"),
        answer<&Login_Set::GC_LoginRegion_Ntf>(Proto::GC_LOGINREGION_NTF, "P_GC_LoginRegion_Ntf"),
        answer<&Login_Set::LC_CheckAccountStringKey_Ack>(Proto::LC_CHECKACCOUNTSTRINGKEY_ACK),
        notice<Proto::P_LC_ResetAccountStringKey_Ack>(Proto::LC_RESETACCOUNTSTRINGKEY_ACK,
                                                      "LC_ResetAccountStringKey_Ack,code="),
        notice<Proto::P_LC_LastLoginStatusInfo_Ntf>(Proto::LC_LASTLOGINSTATUSINFO_NTF),
        notice<Proto::P_LC_LoginQueue_Ntf>(Proto::LC_LOGINQUEUE_NTF, "P_LC_LoginQueue_Ntf"),
        notice(Proto::MC_PLAYERLOGOUT_NTF, "P_MC_PlayerLogout_Ntf"),
    };
    return list;
}
