// From no server at all into the entered game: the chosen server, the login by password or through
// the host application, the players of the account, and the steps after one is selected. Each step
// reaches the login scripts as an event (1010 to 1021). Keeps what others ask about the session:
// who plays, the server's time, the last error.
#pragma once

#include "framework/bytes/record.h"
#include "model/game_area.h"
#include "model/session/account_keys.h"
#include "net/gateway_host.h"

#include <optional>
#include <string>
#include <vector>

namespace Proto {

struct PlayerSnapshot {
    u32 playerId{};
    Kelm::fields::Text<49> nickname;
    u8 carried1{};
    i32 carried2{};
};

struct P_GC_Login_Ack;
struct P_LC_RegisterAccount_Ack;
struct P_LC_ListPlayer_Ack;
struct P_LC_CreatePlayer_Ack;
struct P_LC_SelectPlayer_Ack;
struct P_GC_PlayerBaseInfo_Ntf;
struct P_GC_LoginRegion_Ntf;
struct P_LC_CheckAccountStringKey_Ack;

}

class Login_Set : public GameArea<Login_Set> {
public:
    Login_Set();
    void init(); // keeps the players, the signed-in user and the server key

    // The login server that the player chose. None: not yet; empty: the default one.
    void doConnectServerWithKey(const std::string& key); // remembers it and starts the patch check
    void clearLoginServerKey() { serverKey.reset(); }
    const std::optional<std::string>& getLoginServerKey() const { return serverKey; }
    void connectOrReturnLogin(); // after a patch check: to the chosen server, or back to the login screen
    ServerConnectDetail& getServerConnectDetail() { return connectDetail; }

    // Login with a password.
    void accountLogin(const std::string& account, const std::string& password);
    void createAccount(const std::string& account, const std::string& password);
    std::string getRememberedAccount() const;  // the last one that logged in
    std::string getRememberedPassword() const; // as the player typed it

    // Login through the host application, which signs its user in and delivers a sign.
    void sginLogin(const std::string& name, const std::string& sign, const std::string& code);
    void tryLoginByCachedSign();
    void clearLoginSignCache(); // signs the user out of the host, too
    // What the host delivered. False: the sign can't be used, so no login may follow.
    bool setLoginSignCompleted(int code, const std::string& mode, const std::string& userId, const std::string& third,
                               const std::string& serial, const std::string& signCode);
    void onSignLoginSuccess();
    const std::string& getCachedSignedID() const { return signCache.userId; }

    // Players of the account.
    void listPlayer_Req();
    void createPlayer_Req(const std::string& nickname, u8 choice);
    void selectPlayer_Req(u32 playerId);
    void selectRoleEnterGame(); // with the first one, if there is any
    void succeedEnterGame();    // asks for everything that the game starts with

    AccountKeys& accountKeys() { return keys; }

    // Leaving.
    void logoutPlayer();
    void tryLogoutAccountFromServer(); // the account too, and the user of the host
    void returnLogin();
    void returnReLogin();                                                    // and then to the same server again
    bool takeReLoginRequest() { return std::exchange(reLoginAsked, false); } // answers the request and clears it
    void serverConnected();
    void serviceOffline(int errorCode);
    void scrambleContendLocked();

    static constexpr int SYSTEM_RELEASE_CHANGED = -500'001; // a patch needs a newer application
    // The text key of an error code, for the scripts' string tables.
    static std::string getErrorString(int code);
    void setLastError(int code) { lastError = getErrorString(code); }
    const std::string& getLastErrorString() const { return lastError; }

    // An event that the scripts raise themselves, with a list of values and with named parameters.
    void processLoginCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params);
    const std::vector<Kelm::TinyBinary>& getLoginCustomEventParams() const { return customEventArguments; }

    int getPlayerID() const { return int(playerId); }
    int getAccountID() const { return selectedAccountId; } // -1: unknown
    const std::string& getPlayerNickName() const { return nickname; }
    const std::string& getLastAccountName() const { return accountName; }
    int getLastAccountRegisterTime() const { return accountRegisterTime; }
    int getLastLoginTime() const { return lastLoginTime; }
    int getCurTown() const { return region.kind == 1 ? int(region.id) : 0; }
    int getCurTime() const; // the server's, in seconds

    enum class Loading { none, homeBaseLinked, complete };
    void setLoading(Loading stage) { loading = stage; }
    bool isLoginLoadingComplete() const { return loading == Loading::complete; }
    bool isPreparedForCollectUpdate() const { return loading != Loading::none; }

    static Handlers handlers();

private:
    struct SignCache { // what the host delivered about its user
        std::string mode, userId, third, serial, code;
    };
    struct Region {
        u8 kind = 0;
        u32 id = 0;
        i32 value = 0;
    };

    void rememberAttempt(const std::string& account, const std::string& password);
    void keepAttempt(std::string_view marked);
    void setTimeBase(i32 serverSeconds);
    void forgetAccount(); // with its player

    void GC_Login_Ack(const Proto::P_GC_Login_Ack& ack);
    void LC_RegisterAccount_Ack(const Proto::P_LC_RegisterAccount_Ack& ack);
    void LC_ListPlayer_Ack(const Proto::P_LC_ListPlayer_Ack& ack);
    void LC_CreatePlayer_Ack(const Proto::P_LC_CreatePlayer_Ack& ack);
    void LC_SelectPlayer_Ack(const Proto::P_LC_SelectPlayer_Ack& ack);
    void GC_PlayerBaseInfo_Ntf(const Proto::P_GC_PlayerBaseInfo_Ntf& ntf);
    void GC_LoginRegion_Ntf(const Proto::P_GC_LoginRegion_Ntf& ntf);
    void LC_CheckAccountStringKey_Ack(const Proto::P_LC_CheckAccountStringKey_Ack& ack);

    std::optional<std::string> serverKey;
    std::optional<std::string> lastServerKey; // of the latest connection; whoever played there is known
    ServerConnectDetail connectDetail;
    bool reLoginAsked = false;
    SignCache signCache;
    std::string lastError;
    std::vector<Kelm::TinyBinary> customEventArguments;

    std::optional<u32> accountId; // that logged in last
    std::string accountName;
    i32 accountRegisterTime = 0;
    std::vector<Proto::PlayerSnapshot> players;
    AccountKeys keys;

    i32 selectedAccountId = -1; // that the selected player belongs to
    u32 playerId = 0;
    std::string nickname;
    i32 lastLoginTime = 0;
    Region region;
    bool isLoginAnswered = false; // on this connection, and nobody has tried another since
    bool isRegionAhead = false;   // the region came before the answer to the login that it belongs to
    Loading loading = Loading::none;

    i64 timeBaseMilliseconds = 0; // our clock when the server's showed timeBaseServer
    i32 timeBaseServer = 0;
};
