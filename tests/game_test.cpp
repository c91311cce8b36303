#include "game_test.h"

#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "framework/text/text.h"
#include "host/desktop_host.h"
#include "launch/login_config.h"
#include "model/areas.h"
#include "model/city/city_set.h"
#include "model/exchange.h"
#include "model/session/game_gateway.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "script/console/vesk_script_manager.h"
#include "script/functions.h"
#include "script/table_formulas.h"
#include "script/vesk_service.h"
#include "scriptapi/functions.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

std::string notes;
void r_Note(std::string text) { notes += text; }
const ScriptTable noteFunctions{everySpace, {SCRIPT_FN(Note)}};

constexpr const char* probe = R"lua(
    function main() end
    function show(value)
        if type(value) ~= "table" then return tostring(value) end
        local parts = {}
        for key, item in pairs(value) do
            if #value > 0 then parts[key] = show(item) else parts[#parts + 1] = key .. "=" .. show(item) end
        end
        if #value == 0 then table.sort(parts) end
        return "{" .. table.concat(parts, ",") .. "}"
    end)lua";

struct Application : DesktopHost {
    Application(const std::string& storage, std::string& calls) : DesktopHost("dev.zadudazu", storage), calls(calls) {}
    std::string getAppLoginSignValidateMode() override { return "own"; }
    void callSignValidateLogoutModule() override { calls += "signOut "; }
    void onUserTryLogout() override { calls += "logout "; }
    void OnAccountLoginStatusChanged(const AccountStatus& status) override {
        calls += "account(" + std::to_string(status.accountId) + "," + status.accountName + "," +
                 std::to_string(status.playerId) + "," + status.nickname + "," + status.chargeHostKey + "," +
                 status.serverName + ") ";
    }
    std::string& calls;
};

struct Unpatched : GameGateway {
    explicit Unpatched(std::string& calls) : calls(calls) {}
    bool isPatching() const override { return false; }
    bool isLoginServerListInUse() const override { // every key names the same gateway
        return !Login_Set::getInstance().getLoginServerKey().value_or("").empty();
    }
    std::optional<ServerConnectDetail> findLoginServer(const std::string&) const override { return defaultServer(); }
    bool startPatchCheck(u32, bool) override {
        calls += "patchCheck ";
        return true;
    }
    std::string& calls;
};

bool isFromTheGame(const practice::Request& request) { return request.number < Kelm::CommandFactory::SYS_PING_REQ; }

VeskSpace& spaceOf(VESK_SPACETYPE type) {
    VeskSpace* space = CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(type);
    if (!space)
        throw std::runtime_error("no space of type " + std::to_string(int(type)));
    return *space;
}

}

struct GameTest::Parts {
    explicit Parts(const std::string& storage) : application(storage, outerCalls), gateway(outerCalls) {}
    std::string outerCalls;
    Application application;
    Unpatched gateway;
    double seconds = 0;
    std::size_t requestsSeen = 0, logSeen = 0;
};

GameTest::GameTest(bool drawing) : UITest(drawing), parts(new Parts(scratch.path)) {
    notes.clear();
    server.setAnswers(false);
    write("login.conf",
          "PatchVersionUrl=http://127.0.0.1/version\nEnableTraceLog=1\nDefaultIP=127.0.0.1\nDefaultPort=" +
              std::to_string(server.port()) + "\n");
    write("gateway-c2g.key", practice::clientKey());
    write("gateway-g2c.key", practice::gatewayKey());
    for (const char* name : {"ComputeValue", "probe1", "probe2", "probe3", "ui/probe4", "probe5", "probe6", "probe7",
                             "probe8", "probe9", "probe10"})
        write("VeskScripts/" + std::string(name) + ".lua", listener + probe);
    EXPECT_TRUE(loadLoginConfig(true, true));

    Kelm::Log::create();
    Kelm::Clock::create();
    Kelm::NetLog::create();
    Kelm::Selector::create();
    VeskService::create();
    VeskScriptManager::create();
    NetMessage::create().setHost(parts->gateway);
    registerMessageHandlers(NetMessage::getInstance());
    Kelm::Clock::freeze(startTime * i64(1000));
    Kelm::Log::setFileAbsolutePath(scratch.path);
    Kelm::Log::setLogFix("", ".log");
    Kelm::Log::setLogLevel(0, Kelm::WARN_LOG_LEVEL);

    std::vector<const ScriptTable*> functions = gameScriptFunctions();
    functions.push_back(&noteFunctions);
    setScriptFunctions(functions);
    connectTableFormulas();
    CLuaController::getGlobalControler().Initialize(0);
    EXPECT_EQ(Kelm::Service::getInstance().start(), 0);
    reconnect();
    logged();
}

GameTest::~GameTest() {
    Kelm::Service::getInstance().stop();
    CLuaController::getGlobalControler().closeAllSpaces();
    DelayTaskGroupManage::destroy(); // loads that still wait fail into areas that are still connected to their host
}

std::optional<VeskGame::ScriptLists> GameTest::getScriptLists() {
    ScriptLists lists;
    for (std::size_t i = 1; i < lists.size(); ++i)
        lists[i] = {"probe" + std::to_string(i)};
    return lists;
}

void GameTest::triggerTimer(int eventId, const VeskMessageParams& data) { ui().triggerTimer(eventId, data); }

void GameTest::queueTask(std::chrono::milliseconds delay, std::function<void()> task) {
    queueCommand("Test", int(delay.count()), std::move(task));
}

void GameTest::initCity(const std::string& viewName) { City_Set::getInstance().init(viewName); }
void GameTest::notifyCityTouch(bool moved) { City_Set::getInstance().notifyCityTouch(moved); }
void GameTest::clearCity() { City_Set::getInstance().clearAll(); }

void GameTest::reconnect(const std::string& serverKey) {
    const int before = server.connections();
    NetMessage::getInstance().stopConnect();
    Kelm::Service::getInstance().runOnce();
    Login_Set::getInstance().doConnectServerWithKey(serverKey);
    initGameAreas();
    Login_Set::getInstance().connectOrReturnLogin();
    passUntil([&] { return server.connections() > before && NetMessage::getInstance().isConnected(); });
}

void GameTest::selectPlayer(int account) {
    say(GC_LOGIN_ACK, "0000"_hex + Kelm::encode(account) + "alice" + "00 00 00000000"_hex);
    say(LC_SELECTPLAYER_ACK, "0000"_hex + Kelm::encode(account) + Kelm::encode(playerId));
    requests();
}

void GameTest::enterGame(int account) {
    selectPlayer(account);
    for (const char key : {1, 2}) // there is none
        server.send(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00"_hex + key + "0000"_hex);
    say(GC_PLAYERBASEINFO_NTF,
        "Al" + "00 00"_hex + Kelm::encode(startTime + int(parts->seconds)) + Kelm::encode(startTime - 10'000));
    say(ZC_LINKHOWFF_NTF);
    requests();
    logged();
}

void GameTest::passUntil(const std::function<bool()>& reached) {
    for (int i = 0; !reached(); ++i) {
        if (i == 100'000)
            throw std::runtime_error("what the session should reach never comes");
        Kelm::Service::getInstance().runOnce();
        usleep(200);
    }
}

// Messages keep their order, so all before a ping has been dealt with when its answer arrives. If that led to
// more requests, a gateway that answers by itself has more to say.
void GameTest::waitForGateway() {
    const auto isConnected = [] { return NetMessage::getInstance().isConnected(); };
    const auto answers = [&] {
        return std::ranges::count(server.requests(), Kelm::CommandFactory::SYS_PING_ACK, &practice::Request::number);
    };
    const auto asked = [&] { return std::ranges::count_if(server.requests(), isFromTheGame); };

    if (!isConnected())
        throw std::runtime_error("there is no connection");
    for (auto before = asked() - 1; isConnected() && asked() > before;) {
        before = asked();
        const auto answersBefore = answers();
        server.send(Kelm::CommandFactory::SYS_PING_REQ, "");
        passUntil([&] { return answers() > answersBefore || !isConnected(); });
    }
}

void GameTest::say(int number, const std::string& payload) {
    server.send(number, payload);
    waitForGateway();
}

std::vector<practice::Request> GameTest::requests() {
    waitForGateway();
    std::vector<practice::Request> all = server.requests();
    all.erase(all.begin(), all.begin() + std::ptrdiff_t(std::exchange(parts->requestsSeen, all.size())));
    std::erase_if(all, std::not_fn(isFromTheGame));
    return all;
}

std::string GameTest::lastPayload(int number) {
    std::string payload = "(none)";
    for (const practice::Request& request : server.requests())
        if (request.number == number)
            payload = request.payload;
    return payload;
}

std::string GameTest::asked() {
    std::string text;
    for (const practice::Request& request : requests())
        text += messageName(request.number) + ":" + Wrap::convertDataToHexString(request.payload) + " ";
    return text;
}

void GameTest::run(VESK_SPACETYPE space, const std::string& chunk) {
    EXPECT_EQ(value(space, "(function() " + chunk + "\nend)() and nil"), "nil") << chunk;
}

void GameTest::command(VESK_SPACETYPE space, const std::string& chunk) {
    ASSERT_TRUE(queue().createNewDelayTaskGroup("Test", eventGroup));
    run(space, chunk);
    queue().endDelayTaskGroup();
    frames(2);
}

std::string GameTest::value(VESK_SPACETYPE space, const std::string& expression) {
    std::string result = "doesn't compile"; // an error at run time answers its text
    if (spaceOf(space).runBuf("function valueOf() return show((select(2, pcall(function() return " + expression +
                              "\nend)))) end") == 0)
        spaceOf(space).runFunction("valueOf", {}, result);
    return result;
}

std::string GameTest::heard() { return std::exchange(notes, {}); }
std::string GameTest::outerCalls() { return std::exchange(parts->outerCalls, {}); }

void GameTest::frames(int count, float seconds) {
    for (; count > 0; --count) {
        parts->seconds += seconds;
        Kelm::Clock::freeze(startTime * i64(1000) + i64(parts->seconds * 1000 + 0.5));
        if (NetMessage::getInstance().isConnected())
            waitForGateway(); // or a leap in time would end the connection
        else
            Kelm::Service::getInstance().runOnce();
        queue().update(parts->seconds);
        updateGameAreas(seconds);
        driver.step(seconds);
    }
}

std::string GameTest::logged() {
    std::set<std::filesystem::path> days;
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(scratch.path + "log", none))
        if (Wrap::isCharNumerical(entry.path().filename().string()[0]))
            days.insert(entry.path());
    std::ostringstream all;
    for (const auto& day : days)
        all << std::ifstream(day).rdbuf();
    std::string text = all.str();
    std::erase(text, '\r');
    return text.substr(std::exchange(parts->logSeen, text.size()));
}
