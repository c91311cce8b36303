#include "script/spaces/lua_controller.h"
#include "engine/app/platform.h"
#include "script/console/vesk_script_manager.h"
#include "script/listener.h"
#include "script/script_test.h"
#include "script/triggers/vesk_message_param_manager_set.h"
#include "script/vesk_service.h"

namespace {

constexpr const char* emptyMain = "function main() end\n";

class Host : public ScriptTest, public VeskGame {
protected:
    Host() {
        VeskGame::install(this);
        VeskService::create();
        VeskScriptManager::create();
        files.setSearchPaths({folder / "patch", folder / "installed"});
    }
    ~Host() override {
        host().closeAllSpaces();
        VeskGame::install(nullptr);
    }

    static CLuaController& host() { return CLuaController::getGlobalControler(); }
    void script(const std::string& name, const std::string& text) {
        write("installed/VeskScripts/" + name + ".lua", emptyMain + listener + text);
    }
    void initialize() {
        host().Initialize(0);
        bank().setErrorFunc([this](const char* line) { errors.push_back(line); });
    }
    VeskSpace& first(VESK_SPACETYPE type) { return *host().GetPrimSpace_BySpaceType(type); }

    std::optional<ScriptLists> getScriptLists() override { return lists; }
    void queueTask(std::chrono::milliseconds delay, std::function<void()> task) override {
        delays.push_back(int(delay.count()));
        tasks.push_back(std::move(task));
    }
    void traceLog(const std::string& text) override { traces.push_back(text); }

    struct Screen : engine::Platform {
        double seconds() const override { return 0; }
        void showMessage(const std::string& text, const std::string& title) override {
            messages.push_back(title + ": " + text);
        }
        std::vector<std::string> messages;
    } screen;
    engine::Files files{""};
    std::optional<ScriptLists> lists{std::in_place};
    std::vector<int> delays;
    std::vector<std::function<void()>> tasks;
    std::vector<std::string> traces;
};

TEST_F(Host, LoadsTheListedScriptsAndNamesThoseThatFail) {
    (*lists)[4] = {"main", "main", "lost"};
    (*lists)[7] = {"town"};
    script("ui/main", "listen('EvGlobelParamInit', {}, function() initialised = true end)");
    script("town", "error('broken')");
    script("ComputeValue", "order = ''");
    script("luaFunction/AttributeManager", "order = order .. 'a'");
    script("luaFunction/unit", "order = order .. 'u'");
    write("patch/VeskScripts/ComputeValue.lua", "function main() end order = 'patched '");
    initialize();

    EXPECT_EQ(screen.messages, std::vector<std::string>{"ERROR: Failed to load trigger:\nmain\nlost\ntown"});
    EXPECT_EQ(value(first(VESK_SPACETYPE::ui), "initialised"), "true");
    EXPECT_EQ(host().GetPrimSpace_BySpaceType(VESK_SPACETYPE::city), nullptr);
    EXPECT_EQ(value(first(VESK_SPACETYPE::formulas), "order"), "patched au");
    EXPECT_EQ(VeskService::getInstance().getBaseScriptPath(), folder / "installed/VeskScripts/");

    const VeskSpaceHandle before = first(VESK_SPACETYPE::ui).getHandle();
    lists.reset();
    EXPECT_EQ(host().reloadAllSpaces(), 0);
    EXPECT_NE(bank().getLuaSpace(before), nullptr);
    lists.emplace();
    EXPECT_EQ(host().reloadAllSpaces(), 1);
    EXPECT_EQ(bank().getLuaSpace(before), nullptr);
}

TEST_F(Host, ASingleReloadBringsBackWhatTheHostGave) {
    (*lists)[7] = {"town"};
    script("town", "listen('EvGlobelParamInit', {}, function() initialised = true end)");
    script("ComputeValue", "order = ''");
    script("luaFunction/unit", "order = order .. 'u'");
    initialize();
    VeskSpace& formulas = first(VESK_SPACETYPE::formulas);
    bank().reloadSpace(formulas.getHandle(), formulas.getFileName(), true);
    EXPECT_EQ(value(formulas, "order"), "");
    host().onSpaceReloaded(formulas);
    EXPECT_EQ(value(formulas, "order"), "u");

    VeskSpace& town = first(VESK_SPACETYPE::city);
    bank().reloadSpace(town.getHandle(), town.getFileName(), true);
    EXPECT_EQ(value(town, "initialised"), "nil");
    host().onSpaceReloaded(town);
    EXPECT_EQ(value(town, "initialised"), "true");
}

TEST_F(Host, ParametersTravelWithCustomEvents) {
    (*lists)[5] = {"hints", "other"};
    script("other", "listen('EvHintCustomEventId', {7}, function() SendMessageToHint(9, {}) end)");
    script("hints", R"(
        heard = ""
        listen("EvHintCustomEventId", {7}, function()
            heard = heard .. "(" .. GetMessageParam("who") .. tostring(HasMessageParam("what"))
            if not HasMessageParam("what") then
                CloneAllMessageParam()
                SetMessageParam("what", "x")
                SendMessageToHint(7, {})
                SendMessageToHintDelay(0, 8, {})
                SetMessageParam("what", "y")
            end
            heard = heard .. GetMessageParam("who") .. ')'
        end)
        listen("EvHintCustomEventId", {8}, function() late = GetMessageParam("what") end)
        listen("EvHintCustomEventId", {9}, function() foreign = HasMessageParam("what") end)
        SetMessageParam("who", "nobody")
        GetMessageParam("who")
        SendMessageToHintDelay(1500, 7, {}))");
    initialize();
    ASSERT_EQ(delays, std::vector<int>{1500});
    EXPECT_EQ(traces, std::vector<std::string>{"ERROR  key = who VeskMessageParamManager_Set Empty"});

    {
        const VeskMessageParamManager_Set::Incoming incoming({{"who", Kelm::TinyBinary("Ann")}});
        host().ActiveAllMessage(VESK_SPACETYPE::hints, EvHintCustomEventIdMsg(7));
    }
    EXPECT_EQ(value(first(VESK_SPACETYPE::hints), "heard"), "(Annfalse(AnntrueAnn)Ann)");
    EXPECT_EQ(value(first(VESK_SPACETYPE::hints), "foreign"), "false") << "each space has a list of its own";
    tasks.back()();
    EXPECT_EQ(value(first(VESK_SPACETYPE::hints), "late"), "x") << "as it was when it was sent";
    tasks[0]();
    EXPECT_EQ(traces.back(), "ERROR  key = who has not param");
    EXPECT_TRUE(VeskMessageParamManager_Set::getInstance().getCurBackList().empty());
}

TEST_F(Host, ScriptsThatAnswerEachOtherForEverAreCutOff) {
    (*lists)[5] = {"a", "b"};
    for (const char* name : {"a", "b"})
        script(name, R"(
            count = 0
            listen("EvHintCustomEventId", {1}, function()
                count = count + 1
                SendMessageToHint(1, {})
                SendMessageToHint(1, {})
            end))");
    initialize();
    for (int i = 0; i < 3; ++i) {
        errors.clear();
        host().ActiveAllMessage(VESK_SPACETYPE::hints, EvHintCustomEventIdMsg(1));
        EXPECT_NE(std::find(errors.begin(), errors.end(),
                            "Message(1090) to Space [a] dropped: scripts answer each other without end."),
                  errors.end());
        EXPECT_TRUE(host().getTriggerStack().empty());
    }
    EXPECT_EQ(value(first(VESK_SPACETYPE::hints), "1 + 1"), "2");
}

}
