// The game areas with a real script space of type 1 that writes down the events it hears, a real
// session, and the practice gateway at its other end. Only the patch updater is left out.
#pragma once

#include "engine/files/files.h"
#include "engine/files/store.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "framework/text/text.h"
#include "host/desktop_host.h"
#include "launch/login_config.h"
#include "model/areas.h"
#include "model/session/client_customs_set.h"
#include "model/session/game_gateway.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "practice/gateway.h"
#include "script/console/vesk_script_manager.h"
#include "script/script_test.h"
#include "script/spaces/lua_controller.h"
#include "script/vesk_service.h"
#include "tables/formations.h"
#include "tables/system.h"

#include <unistd.h>

using namespace std::string_literals;

class ModelTest : public ScriptTest, public VeskGame {
protected:
    ModelTest() {
        write("resources/login.conf", "PatchVersionUrl=http://127.0.0.1/version\nDefaultIP=127.0.0.1\nDefaultPort=" +
                                          std::to_string(server.port()) + "\nEnableTraceLog=1\n");
        write("resources/gateway-c2g.key", practice::clientKey());
        write("resources/gateway-g2c.key", practice::gatewayKey());
        write("resources/VeskScripts/login.lua", R"lua(
            function main() end
            events = ""
            for name, key in pairs{EvFailedLogin = {}, EvSucceedEnterGame = {}, EvSucceedLoadData = {},
                                   EvReturnLogin = {}, EvCreatePlayer = {}, EvFailedCreatePlayer = {},
                                   EvServerConnect = {}, EvServiceOffline = {}, EvSignLoginSuccess = {},
                                   EvLoginCustomEventId = {5}, EvCreateAccountSuccess = {true, false}} do
                for i = 1, math.max(#key, 1) do
                    local trigger = name .. (key[i] == nil and "" or "(" .. tostring(key[i]) .. ")")
                    _G[trigger .. "_Conditions"] = function() return true end
                    _G[trigger .. "_Actions"] = function() events = events .. trigger:sub(3) .. ";" end
                    _G["TriggerRegister" .. name .. "Event"](trigger, trigger, key[i])
                end
            end)lua");
        write("resources/VeskScripts/ComputeValue.lua", "function main() end");
        files.setSearchPaths({folder / "resources"});
        EXPECT_TRUE(loadLoginConfig(true, true));
        Kelm::Log::setFileAbsolutePath(folder.path);
        Kelm::Log::setLogFix("", ".log");
        Kelm::Log::setLogLevel(0, Kelm::ERROR_LOG_LEVEL);

        VeskGame::install(this);
        CLuaController::getGlobalControler().Initialize(0);
        gateway.setHost(host);
        registerMessageHandlers(gateway);
        EXPECT_EQ(Kelm::Service::getInstance().start(), 0);
        initGameAreas();
    }
    ~ModelTest() override {
        Kelm::Service::getInstance().stop();
        CLuaController::getGlobalControler().closeAllSpaces();
        VeskGame::install(nullptr);
    }

    std::optional<ScriptLists> getScriptLists() override {
        ScriptLists lists;
        lists[1] = {"login"};
        return lists;
    }

    // Frames until the condition holds, or 5 seconds.
    template<class Condition> bool passUntil(Condition reached) {
        for (int i = 0; i < 5000; ++i) {
            EXPECT_EQ(Kelm::Service::getInstance().runOnce(), 0);
            updateGameAreas(0.001f);
            if (reached())
                return true;
            usleep(1000);
        }
        return false;
    }
    std::string events() {
        return value(*CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::login), "events");
    }
    // Passes until the scripts have heard all of these, and forgets them.
    void expectEvents(const std::string& expected) {
        passUntil([&] { return events().size() >= expected.size(); });
        EXPECT_EQ(events(), expected) << login.getLastErrorString();
        CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::login)->runBuf("events = ''");
    }

    // As after a patch check: "" is the default server.
    void connect() {
        const int before = server.connections();
        login.doConnectServerWithKey("");
        login.connectOrReturnLogin();
        expectEvents("ServerConnect;");
        EXPECT_TRUE(passUntil([&] { return server.connections() > before; }));
    }
    // The numbers of what the server was asked, once the last one has arrived.
    std::string requestsUntil(int last) {
        const auto requests = [&] { return server.requests(); };
        passUntil([&] { return !requests().empty() && requests().back().number == last; });
        std::string numbers;
        for (const practice::Request& request : requests())
            numbers += std::to_string(request.number) + ' ';
        return numbers;
    }
    std::string lastPayload(int number) {
        std::string payload = "(none)";
        for (const practice::Request& request : server.requests())
            if (request.number == number)
                payload = request.payload;
        return payload;
    }
    std::string logText() {
        std::string text;
        for (const auto& entry : std::filesystem::directory_iterator(folder / "log"))
            if (const std::string name = entry.path().filename(); std::isdigit(static_cast<unsigned char>(name[0])))
                text += folder.read("log/" + name);
        return text;
    }

    struct TestGateway : GameGateway {
        bool isPatching() const override { return false; }
        bool isLoginServerListInUse() const override { return false; }
        std::string operatePath() const override { return "/data/"; }
        std::string recordedVersionUrl() const override { return ""; }
        bool startPatchCheck(const PatchCheckConfig&, u32, bool, int) override { return ++patchChecks; }
        int patchChecks = 0;
    };
    struct TestApplication : DesktopHost {
        using DesktopHost::DesktopHost;
        std::string getAppLoginSignValidateMode() override { return "own"; }
        void callSignValidateLogoutModule() override { calls += "signOut;"; }
        void onUserTryLogout() override { calls += "logout;"; }
        void OnAccountLoginStatusChanged(const AccountStatus& status) override {
            calls += std::to_string(status.accountId) + "," + status.accountName + "," +
                     std::to_string(status.playerId) + "," + status.nickname + "," + status.chargeHostKey + "," +
                     status.serverName + ";";
        }
        std::string calls;
    };

    practice::Gateway server;
    engine::Files files{""};
    engine::Store store{folder / "store"};
    TestApplication application{"dev.zadudazu", folder.path};
    TestGateway host;
    Kelm::Log& log = Kelm::Log::create();
    Kelm::Clock& clock = Kelm::Clock::create();
    Kelm::NetLog& netLog = Kelm::NetLog::create();
    Kelm::Selector& selector = Kelm::Selector::create();
    VeskService& scriptService = VeskService::create();
    VeskScriptManager& scripts = VeskScriptManager::create();
    NetMessage& gateway = NetMessage::create();
    Login_Set& login = Login_Set::getInstance();
};
