// The scripts lead a player into the game, against the practice gateway.
#include "model/model_test.h"
#include "scriptapi/functions.h"

#include "script/functions.h"

namespace {

struct WithFunctions { // before the spaces open
    WithFunctions() { setScriptFunctions(gameScriptFunctions()); }
};
class LoginByScript : WithFunctions, public ModelTest {
protected:
    static VeskSpace& script() {
        return *CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::login);
    }
    std::string value(const std::string& expression) { return ScriptTest::value(script(), expression); }
};

TEST_F(LoginByScript, LeadsIntoTheGameAndOut) {
    EXPECT_EQ(value("GetCurrentAccountID() .. GetAccount() .. GetPassword() .. GetCurrentServerLoginKey()"), "-1");
    script().runBuf("ConnectServerByKey('')");
    EXPECT_EQ(host.patchChecks, 1);
    connect();
    script().runBuf("AccountLogin('alice', 'wrong')");
    expectEvents("FailedLogin;");
    EXPECT_EQ(value("GetLastErrorString()"), "error_proto_userpass");
    script().runBuf("AccountLogin('alice', 'secret')");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(value("GetCurPlayerName() .. GetCurrentPlayerID() .. GetAccount() .. GetPassword()"), "Al9alicesecret");

    script().runBuf("SendMessageToLogin(5, {'a', 'b'})");
    expectEvents("LoginCustomEventId(5);");
    EXPECT_EQ(value("table.concat(GetLoginCustomEventParams(), ',')"), "a,b");

    script().runBuf("ManualDisconnection(-500001) ManualDisconnection(-500002)");
    expectEvents("ServiceOffline;");
    EXPECT_EQ(value("GetLastErrorString()"), login.getErrorString(-500'001));
}

}
