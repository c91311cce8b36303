/*
 * Puts the game together before it runs. It creates the modules, directs the engine's log into the
 * game's own, and hands the network, the scripts and the interface the objects through which they
 * reach the rest of the game. Those adapters hold no state: each call is passed on to a singleton,
 * the world or a free function. The modules have to come first, since the later steps already use
 * some of them.
 */
#include "app/assembly.h"

#include "app/zadudazu_world.h"
#include "engine/base/log.h"
#include "engine/scene/stage.h"
#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/service/common_config.h"
#include "framework/service/module_init.h"
#include "framework/service/runtime_monitor.h"
#include "framework/service/signal_watcher.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "launch/shown_progress.h"
#include "model/areas.h"
#include "model/city/city_set.h"
#include "model/session/game_gateway.h"
#include "model/trace_log.h"
#include "net/net_message.h"
#include "script/console/vesk_script_manager.h"
#include "script/functions.h"
#include "script/spaces/lua_controller.h"
#include "script/table_formulas.h"
#include "script/vesk_game.h"
#include "script/vesk_service.h"
#include "scriptapi/functions.h"
#include "tables/reading/reader_manager.h"
#include "tables/system.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"
#include "ui/ui_game.h"

#include <csignal>

namespace {

// Modules start and run in this order, and stop in the opposite one. The last one makes itself the first.
template<class... Modules> void create() { (Modules::create(), ...); }
// The comma fold calls create() from left to right, so the order of this list is the order of
// creation. A new module belongs behind those it needs, which then also stop after it.
void createModules() {
    create<Kelm::RunTimeMonitor, Kelm::Log, Kelm::Signal, Kelm::Clock, Kelm::ProtocolVersion, Kelm::NetLog,
           Kelm::Selector, VeskService, VeskScriptManager, CommonConfig, ReaderManager, NetMessage, ModuleInit>();
}

// What the scripts ask.
struct GameForScripts : VeskGame {
    std::optional<ScriptLists> getScriptLists() override {
        // Without this row of the table the answer is no value at all, which the caller can tell
        // from lists that are empty.
        const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
        if (!settings)
            return {};
        ScriptLists lists;
        for (std::size_t i = 0; i < lists.size(); ++i)
            lists[i].assign(settings->custom.scriptLists[i].begin(), settings->custom.scriptLists[i].end());
        return lists;
    }
    // The leading :: reaches the free function of the same name; without it the method would call
    // itself without end.
    bool isTimeOutCheckerEnabled() override { return ::isTimeOutCheckerEnabled(); }
    std::string getConsoleAccount() override { return getLoginInfo().veskClientAccount; }
    std::string getConsolePassword() override { return getLoginInfo().veskClientPassword; }
    void traceLog(const std::string& text) override { doTraceLog(text); }
    void triggerTimer(int eventId, const VeskMessageParams& data) override {
        UIManager::getInstance().triggerTimer(eventId, data);
    }
    void queueTask(std::chrono::milliseconds delay, std::function<void()> task) override {
        // The delay is narrowed to an int of milliseconds, which holds a little under 25 days.
        queueCommand("SendMessageToHintDelay", int(delay.count()), std::move(task));
    }
};

// What the interface asks.
struct GameForInterface : UIGame {
    engine::Node* getRoot(const std::string& name) override {
        // There may be no world yet, or none any more. The questions about it then answer null, an
        // empty list or false, so the interface can ask at any time.
        const ZadudazuWorld* world = ZadudazuWorld::getBase();
        return world ? world->getRoot(name) : nullptr;
    }
    std::vector<engine::Ref<engine::Node>> getRoots() override {
        const ZadudazuWorld* world = ZadudazuWorld::getBase();
        return world ? world->getRoots() : std::vector<engine::Ref<engine::Node>>();
    }
    engine::Node* getBaseLayer() override { return ZadudazuWorld::getBase(); }
    void showNewScene() override { engine::Stage::get().show(ZadudazuWorld::scene()); }
    void setWorldScaleRatio(float ratio) override { ZadudazuWorld::setGlobalScaleRatio(ratio); }
    bool hasJustResumed() override {
        const ZadudazuWorld* world = ZadudazuWorld::getBase();
        return world && world->hasJustResumed();
    }
    void initCity(const std::string& viewName) override { City_Set::getInstance().init(viewName); }
    void notifyCityTouch(bool moved) override { City_Set::getInstance().notifyCityTouch(moved); }
    void clearCity() override { City_Set::getInstance().clearAll(); }
    std::string getPackageStatus() override {
        // Joins the two versions with a dot: a binary version 1.2 and a patch 34 read "1.2.34".
        // The text is empty unless the login settings ask for it.
        const LaunchManagers& managers = launchManagers();
        return getLoginInfo().showPackageStatus
                   ? managers.installer.getBinaryReleaseVersion() + "." + managers.patches.getRecordedPatchVersion()
                   : "";
    }
    bool isPatchShown() override {
        // Both have to hold: a patch is running, and nothing else has taken over showing its
        // progress.
        return launchManagers().patches.isPatching() && !shownProgress.takeoverPatchProgress;
    }
};

}

void assembleGame() {
    // Stands before everything else because the log, the signals and the network used below are
    // created here.
    createModules();
    // With no external folder the log keeps the path it has.
    if (const std::string folder = Host::get().getAppExternalRootPath(); !folder.empty())
        Kelm::Log::setFileAbsolutePath(folder);
    // Only lines that begin with "fault: " get through, and they arrive as warnings; the rest are
    // dropped here.
    engine::setLogSink([](const std::string& line) {
        if (line.starts_with("fault: ")) // the others say what goes on, and some come with every frame
            Kelm::Log::logwarning_f("%s", line.c_str());
    });
    // Whoever lets a stopped process go on wants the game to go on as well.
    Kelm::Signal::getInstance().resetCustomHandler(SIGCONT, [](int) { return 0; });

    // This object and the two adapters below are static because they are used long after this
    // function has returned.
    static GameGateway gateway;
    // The host is in place before the handlers are registered, so no message can reach a handler
    // while the gateway is still absent.
    NetMessage::getInstance().setHost(gateway);
    registerMessageHandlers(NetMessage::getInstance());

    setScriptFunctions(gameScriptFunctions());
    static GameForScripts forScripts;
    VeskGame::install(&forScripts);
    static GameForInterface forInterface;
    UIGame::install(&forInterface);
    connectTableFormulas();
}
