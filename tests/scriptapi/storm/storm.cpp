// The storm: all script functions with nasty arguments, also from inside events, and all messages whole,
// cut and mutated, among frames and touches, on the files of the sample, some spoiled, and on invented tables. Nothing
// may crash, hang or trip a check. If something does, the seed and the last steps are printed.
//
//     STORM_SEED=7 STORM_STEPS=50000 test-scriptapi --gtest_filter=Storm.*     (or DrawnStorm.*)
#include "dice.h"
#include "framework/bytes/codec.h"
#include "framework/service/clock.h"
#include "framework/sockets/command.h"
#include "framework/text/text.h"
#include "launch/launch_managers.h"
#include "model/areas.h"
#include "net/net_message.h"
#include "practice/realm.h"
#include "sample/package.h"
#include "script/functions.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/battle_test.h"
#include "tables/drama.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/reading/reader_manager.h"
#include "ui/input/zel_touch_manager.h"

#include <csignal>
#include <cstdlib>
#include <deque>
#include <map>
#include <sys/time.h>
#include <unistd.h>

extern "C" [[gnu::weak]] void __sanitizer_print_stack_trace();

namespace {

int setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

// The last words.

std::string heading; // empty while no storm rages
std::deque<std::string> lastSteps;

void remember(const std::string& step) {
    lastSteps.push_back(step.substr(0, 400) + "\n");
    if (lastSteps.size() > std::size_t(setting("STORM_MEMORY", 40)))
        lastSteps.pop_front();
}

void tellLastSteps() {
    if (heading.empty())
        return;
    const auto tell = [](const std::string& text) { std::ignore = ::write(STDERR_FILENO, text.data(), text.size()); };
    tell(heading);
    for (const std::string& step : lastSteps)
        tell(step);
    heading.clear();
}

void die(int signal) {
    tellLastSteps();
    std::fputs(signal == SIGPROF ? "The last step doesn't end.\n" : "The last step was fatal.\n", stderr);
    if (__sanitizer_print_stack_trace)
        __sanitizer_print_stack_trace();
    _exit(1);
}

void allowSeconds(int seconds) { // of the processor, so a busy machine doesn't matter; 0: any number
    const itimerval timer{{}, {seconds, 0}};
    setitimer(ITIMER_PROF, &timer, nullptr);
}

// Script calls.

struct Function {
    const char *name, *signature;
    SpaceTypes spaceTypes;
};
const Function allFunctions[] = {
#include "scriptapi/functions.inc"
};

// These would reach beyond this machine, or take the ground from under the storm.
bool isSpared(std::string_view name) {
    return name == "DataPackageCheckGroupList" || name == "DownloadStorageForceDownloadEntry" ||
           name == "RemoveEntryForPath" || name == "SetPriorResourcePath" || name.ends_with("StorgeSearchList");
}

struct Event {
    const char *name, *keys;
    SpaceTypes spaceTypes;
};
const Event allEvents[] = {
#define EVENT(number, name, spaceTypes, ...) {#name, #__VA_ARGS__, spaceTypes},
#include "script/triggers/events.inc"
#undef EVENT
};

// What functions answer is kept by its kind, and given to others.
constexpr const char* stormScript = R"lua(
    local results, count = {}, 0
    function keep(kind, value)
        if kind:sub(1, 8) == "list of " then
            for i = 1, math.min(#value, 4) do keep(kind:sub(9), value[i]) end
        elseif value ~= nil and value ~= 0 and value ~= -1 and value ~= "" then
            results[kind] = results[kind] or {}
            table.insert(results[kind], 1, value)
            results[kind][17] = nil
        end
    end
    function kept(kind, place, otherwise) return results[kind] and results[kind][place] or otherwise end
    function makeCallsAt(event, ...)
        listen(event, {...}, function()
            for call in function() return NextCall() end do
                if call == "" then break end
                pcall(load(call))
            end
        end)
    end
    local values = {1, 2, 100, 0, 3, 50, -1, 7, "12", 2^31, 5, 1e300, 10, 0/0, "x", -2^31}
    function evaluate__value() count = count + 1 return values[count % #values + 1] end)lua";

// One widget of each kind.
struct Widget {
    const char* name;
    const char* word; // in the names of the functions that are meant for it
    const char *creator, *arguments;
};
const Widget widgets[] = {
    {"city", "City", "CreateCity", "'main', 960000, 640000"},
    {"layer", "Layer", "CreateLayer", "'main', 'white', 200000, 200000"},
    {"sprite", "Sprite", "CreateUINodeSprite", "'main', 'ui/plate.pn_'"},
    {"button", "Button", "CreateUINodeButton", "'main', 'ui/button.pn_', 'Go', 'Quicksand-Bold', 20"},
    {"label", "Label", "CreateUINodeLabel", "'layer', 'Some words', 'Quicksand-Bold', 20"},
    {"input", "Input", "CreateInputLabel", "'main', 'plain', 20, 200000, 40000"},
    {"rich", "Rich", "CreateRichText", "'main', 'Some words', 200000, 0"},
    {"frames", "rame", "CreateUINodeListFrameByResourceTag", "'main', 'film'"},
    {"masked", "Mask", "CreateMaskedSprite", "'main', 'ui/plate.pn_', 'ui/field.pn_'"},
    {"drawing", "DrawNode", "CreateDrawNode", "'main'"},
    {"bar", "Bar", "CreateProgressBar", "'main', 'ui/plate.pn_', 'ui/field.pn_'"},
    {"maskBar", "Bar", "CreateProgressBarWithMask",
     "'main', 'ui/plate.pn_', 'ui/field.pn_', 'ui/field.pn_', 'ui/plate.pn_'"},
    {"timer", "ProgressTimer", "CreateProgressTimerObject", "'main', 'plate'"},
    {"particles", "Particle", "CreateParticleSystem", "'main', 'Particles/sparks.plist'"},
    {"scroll", "Scroll", "CreateScrollView", "'main', 300000, 200000, 'plate', 900000, 900000"},
    {"pages", "Page", "CreatePageView", "'main', 300000, 200000, 3"},
    {"list", "Page", "CreatePageListView", "'main', 300000, 200000, 5, 100000, 1"},
    {"tiles", "Tile", "CreateTileView", "'scroll', 200000, 200000"},
    {"route", "Routed", "CreateRoutedNode",
     "'main', CreateUIActionMove(500, 0, 90000, 90000, false), CreatePoint2D(0, 0), 5"},
    {"line", "Line", "CreateDifussionLineUINode", "'main', 0, 50, 90000, 50, 0, 360"},
    {"figure", "Armature", "CreateCompetitionUnit", "'main', 1001"},
    {"head", "Head", "CreateHeadRole2", "'main', 1001, 200000, 200000, 100"},
    {"guide", "Live2d", "CreateHeadRole2", "'main', 100, 0, 0, 50"},
};

std::string literal(const std::string& text) {
    if (text.size() > 100 && text.find_first_not_of(text[0]) == text.npos)
        return "('" + text.substr(0, 1) + "'):rep(" + std::to_string(text.size()) + ")";
    std::string lua = "'";
    for (const unsigned char c : text)
        lua += c < ' ' || c > '~' || c == '\'' || c == '\\' ? Kelm::formatText("\\%03d", c) : std::string(1, char(c));
    return lua + "'";
}

std::string widgetName(Dice& dice, std::string_view function = {}) {
    for (int tries = 0; tries < 40; ++tries)
        if (const Widget widget = dice.oneOf(widgets); function.find(widget.word) != function.npos)
            return literal(widget.name);
    static constexpr std::array others{"a", "b", "c", "main", "loading"};
    return literal(dice.percent(80) ? dice.oneOf(widgets).name : dice.oneOf(others));
}

std::string argument(Dice& dice, const std::string& kind);

// # stands for a number, $ for a blob, @ for a widget, and ? for a step of a movement.
std::string filledIn(Dice& dice, std::string_view pattern) {
    std::string lua;
    for (const char c : pattern)
        lua += c == '#'   ? std::to_string(dice.number())
               : c == '$' ? argument(dice, "EncryptData")
               : c == '@' ? widgetName(dice)
               : c == '?' ? argument(dice, "UIActionVeskData")
                          : std::string(1, c);
    return lua;
}

// What leads into states that single calls seldom reach.
constexpr const char* openings[] = {
    "SelectBuilding(#)",
    "SelectBuilding(#) LvUpCurBuilding()",
    "local all = GetAllCommodity(GetAllShop()[1 + # % 3] or 0) BuyCommodity(all[1 + # % 4] or 0)",
    "BeginFormation(1, #) AddFormationCard(1001 + # % 8, #)",
    "BeginAbsorbeCapsule(1001 + # % 8) AbsorbeCapsule(1001 + # % 8, #)",
    "StartOneTimer('a', true, #) SetTimerMatureEventId('a', 1) BindTimerToUINode(0, @, 'a')",
    "SetUIObjectFunction(0, @, {#, #, #})",
    "SetUINodeAction(0, @, {?, ?}, #)",
    "SetUINodeAction(0, @, {?, ?, CreateUIActionRepeat(#, true)}, #)",
    "RefatherUINode(0, @, @)",
    "PlayArmatureActionWithPriority(0, @, #, #, # > 0, # > 0, true, #)",
    ("CreateRichText(0, 'rich', @, "
     "'<p align=right><font size=#>Some <img src=plate width=#% height=#></br>words', #, #)"),
};

std::string argument(Dice& dice, const std::string& kind) {
    static const std::map<std::string, std::string> records{
        {"ResourceData", "{type=#,key1=#,key2=#,toplimit=#,contextid={low=#,high=0},value=#}"},
        {"AbsorbedCapsule", "{id=#,generate=#}"},
        {"Point2D", "{x=#,y=#}"},
        {"UnlockBuildingInfo", "{buildingId=#,count=#,bNewBuilding=#}"},
        {"UIActionVeskData", "{type=#,time=#,targetType=#,p1=#,p2=#,p3=#,reverse=#}"},
        {"CapsuleDeployPair", "{capsuleID=#,deployIndex=#}"},
        {"CompetitionParseProgress", "{protoIndex=#,innerIndex=#}"},
        {"OccupyInputItem", "{channelType=#,occupyItem={type=2,body={counting={countValue=#}}}}"},
        {"BinaryParamSet", "{[#]={$,$},[#]={}}"},
    };
    if (kind == "bool")
        return dice.percent(50) ? "true" : "false";
    std::string lua;
    if (kind.starts_with("list of ")) {
        for (std::size_t left = dice.below(dice.percent(3) ? 300 : 5); left > 0; --left)
            lua += argument(dice, kind.substr(8)) + ",";
        return "{" + lua + "}";
    }
    const auto record = records.find(kind);
    if (record != records.end()) {
        lua = filledIn(dice, record->second);
    } else if (kind == "string") {
        lua = dice.percent(20) ? widgetName(dice) : literal(dice.text());
    } else if (kind == "EncryptData") {
        lua = dice.percent(50) ? "IntDataToEncrypt(" + std::to_string(dice.number()) + ")" : literal(dice.text());
    } else {
        lua = std::to_string(dice.number());
    }
    if (!dice.percent(record != records.end() || kind == "EncryptData" ? 70 : 8))
        return lua;
    return "kept('" + kind + "'," + std::to_string(1 + dice.below(16)) + "," + lua + ")";
}

std::vector<std::string> split(std::string_view list) {
    std::vector<std::string> items;
    for (std::size_t end = 0; !list.empty() && list != "none"; list.remove_prefix(std::min(end + 2, list.size())))
        items.emplace_back(list.substr(0, end = std::min(list.find(", "), list.size())));
    return items;
}

std::string callOf(Dice& dice, const Function& function) {
    const std::string_view signature = function.signature;
    const std::size_t arrow = signature.find(" -> ");
    bool needsWidget = function.spaceTypes == spaces(0, 3, 10);
    std::string arguments;
    for (const std::string& kind : split(signature.substr(0, arrow))) {
        const bool isDelay = needsWidget && signature.starts_with("int, string") && arguments.empty();
        arguments += arguments.empty() ? "" : ", ";
        if (isDelay && dice.percent(90))
            arguments += "0";
        else if (kind == "string" && std::exchange(needsWidget, false) && dice.percent(95))
            arguments += widgetName(dice, function.name);
        else
            arguments += argument(dice, kind);
    }
    const std::string call = std::string(function.name) + "(" + arguments + ")";
    const std::vector<std::string> results = split(signature.substr(arrow + 4));
    return results.empty() ? call : "keep('" + results[0] + "', " + call + ")";
}

// Messages.

// Makes up a payload while its handler reads it: each number as wide as it is asked for.
struct PayloadInventor : Kelm::BufferStream::ExceptionMethod {
    explicit PayloadInventor(Dice& dice) : dice(dice) {}

    bool onReadOutOfBound(Kelm::BufferStream& stream, std::size_t missing) override {
        const std::size_t done = bytes.size() - stream.getRemainingReadSize();
        if (done < bytes.size()) // only a text leaves bytes unread and asks for more
            bytes.replace(done, bytes.npos, dice.text().substr(0, 24) + '\0');
        else if (done > 2000 || (done == 0 && missing == 2 && dice.percent(60))) // lists end; the code of success
            bytes.append(missing, '\0');
        else if (missing == 1)
            bytes += char(dice.percent(80) ? i64(dice.below(4)) : dice.number());
        else
            for (const std::size_t width = missing % 4                        ? 2
                                           : missing == 8 && dice.percent(70) ? 8
                                                                              : 4;
                 bytes.size() < done + missing;)
                bytes += Kelm::encode(dice.number()).substr(0, std::min(width, done + missing - bytes.size()));
        stream.resetForReadOnly(bytes.data() + done, bytes.data() + bytes.size());
        lastSteps.back().insert(lastSteps.back().size() - 1,
                                done < 150 ? " " + Wrap::convertDataToHexString(bytes.substr(done)) : "");
        return true;
    }

    Dice& dice;
    std::string bytes;
};

std::string mutated(Dice& dice, std::string payload) {
    if (payload.empty() || dice.percent(30))
        return payload.substr(0, dice.below(payload.size() + 1));
    for (std::size_t left = 1 + dice.below(3); left > 0; --left) {
        const std::string number = Kelm::encode(dice.number()).substr(0, 1u << dice.below(3));
        payload.replace(dice.below(payload.size()), number.size(), number);
    }
    return payload;
}

// A file of text with some of its numbers at their limits.
std::string spoiled(Dice& dice, std::string text) {
    static constexpr std::array extremes{"0", "1e38", "1e-38", "1e999", "0.0001", "4294967296"};
    constexpr const char* digits = "-.0123456789";
    for (std::size_t left = 1 + dice.below(6); left > 0; --left)
        if (const std::size_t begin = text.find_first_of(digits, dice.below(text.size())); begin != text.npos)
            text.replace(begin, text.find_first_not_of(digits, begin) - begin,
                         dice.percent(50) ? dice.oneOf(extremes) : std::to_string(dice.number()));
    return text;
}

std::function<std::string()> nextCall;
std::string r_NextCall() { return nextCall(); }
const ScriptTable stormFunctions{everySpace, {SCRIPT_FN(NextCall)}};

class Storm : public BattleTest {
protected:
    explicit Storm(bool drawing = false) : BattleTest(drawing) {
        for (const auto& [path, bytes] : samplePackage("")) {
            const std::string name = path.substr(path.find('/', path.find('/') + 1) + 1);
            if (name.find('/') != name.npos && !name.starts_with("VeskScripts/")) {
                write(name, bytes);
                if (!name.starts_with("config/"))
                    files.push_back(name);
            }
        }
        dice.words = files;
        writeSheet("film"); // for the widgets that the sample doesn't have
        write("config/DiffusionLineInfo.dat",
              Kelm::writeTable<Config::DiffusionLineInfo>({{0, "film", 0, {{9, {"red"}}}}}));
        write("config/UIListFrame.dat",
              Kelm::writeTable<Config::UIListFrame>({{{1}, "film", "film", 1'000'000, 0, {"red", "blue"}}}));
        ReaderManager::reload();

        std::vector<const ScriptTable*> functions = gameScriptFunctions();
        functions.push_back(&stormFunctions);
        setScriptFunctions(functions);
        CLuaController::getGlobalControler().reloadAllSpaces();
        nextCall = [this] { return callsLeft > 0 && dice.percent(60) ? --callsLeft, pickCall(*GVeskSpace, "  ") : ""; };
        realm.foundCity();
        realm.send = [this](int number, const std::string& payload) {
            payloads.emplace_back(number, payload);
            deliver(number, payload);
        };
        for (const int signal : {SIGPROF, SIGABRT})
            std::signal(signal, die);
    }
    ~Storm() override {
        callsLeft = 0;
        closeLaunch(); // the scripts have started downloads
    }

    void rage(int steps) {
        heading = "The storm with STORM_SEED=" + std::to_string(seed) + " ends here. Its last steps:\n";
        allowSeconds(patience);
        dice.wildness = dice.oneOf(std::array{1, 3, 7, 15});
        for (const auto& [name, bytes] : inventTables(dice))
            write(name, bytes);
        ReaderManager::reload();
        const int share = 4 * std::exchange(dice.wildness, 60);
        for (const std::string& name : files) {
            const std::string bytes = engine::Files::get().read(name);
            if (!name.ends_with(".pn_") && !name.ends_with(".ttf") && dice.percent(share))
                write(name, name.ends_with(".rmc") ? mutated(dice, bytes) : spoiled(dice, bytes));
        }
        for (int step = 0; step < steps; ++step) {
            allowSeconds(patience);
            if (step % 250 == 0)
                rebuild();
            callsLeft = 8;
            dice.wildness = dice.oneOf(std::array{0, 5, 25, 50});
            const std::size_t what = dice.below(100);
            dice.percent(messageShare) ? message() : what < 84 ? call() : what < 93 ? touch() : frame();
        }
        allowSeconds(0);
        heading.clear();
    }

    // What the storm has torn down comes back: scripts, connection, widgets, city and battle.
    void rebuild() {
        remember("-- all is built again");
        callsLeft = 0;
        dice.pickFavourites();
        theme = dice.percent(30) ? std::size(allFunctions) - themeSize // those of the widgets
                                 : dice.below(std::size(allFunctions));
        messageShare = dice.oneOf(std::array{2, 10, 50});
        for (int type = 0; type <= 10; ++type)
            if (value(VESK_SPACETYPE(type), "makeCallsAt") == "nil")
                listenIn(type);
        if (!NetMessage::getInstance().isConnected() || seconds == 0 || dice.percent(10))
            enter();
        script(invoke, "SetSystemLanguage(0)"); // the only one that has files
        RoleModelCacheManager::sharedManager() = {};
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
        if (!ui().getNode("_building_1"))
            make(widgets[0]);
        for (const Widget& widget : widgets)
            if (!ui().getNode(widget.name) || dice.percent(20))
                make(widget);
        frame();

        callsLeft = 100;
        deliver(ZC_PRODUCELINEUPDATED_NTF,
                "01"_hex + Kelm::encode(i32(dice.number())) + "01000000 00"_hex + // a production begins
                    Kelm::encode(startTime + int(seconds)) + "00000000 01000000 01000000 00000000 00"_hex);
        if (dice.percent(30)) {
            for (const auto& [number, payload] : stream())
                deliver(number, dice.percent(3) ? mutated(dice, payload) : payload);
        } else if (dice.percent(50)) {
            script(cards, "SetCurChapterLevel(2001) AttackCurChapterLevel()");
            ask(CZ_CHALLENGECHAPTER_REQ, Kelm::encode(2001));
        }
        script(scramble, "StartBattleReplay()");
    }

private:
    void enter() {
        using Kelm::encode;
        reconnect();
        deliver(GC_LOGIN_ACK, "0000"_hex + encode(accountId) + "alice" + "00 00 00000000"_hex);
        deliver(LC_SELECTPLAYER_ACK, "0000"_hex + encode(accountId) + encode(playerId));
        deliver(GC_PLAYERBASEINFO_NTF,
                "Al" + "00 00"_hex + encode(startTime + int(seconds)) + encode(startTime - 10'000));
        deliver(ZC_LINKHOWFF_NTF, "");
        for (const int load : {CM_QUERYMAILCOUNT_REQ, CZ_LOADPLAYERFUND_REQ, CZ_LOADCRAFTSTATUS_REQ,
                               CZ_LOADPRODUCELINE_REQ, CZ_LOADCOOLDOWNSTATUS_REQ, CZ_LOADPLAYERCAPSULE_REQ,
                               CZ_LOADCAPSULEFORMATION_REQ, CZ_LOADFORMATIONTACTICS_REQ, CZ_LOADACHIEVEMENTSTATUS_REQ})
            ask(load);
        for (const auto& [key, data] : realm.keptData)
            ask(CA_QUERYCLIENTCUSTOMDATA_REQ, "00 00000000"_hex + char(key));
    }

    // The answers of the practice gateway.
    void ask(int number, const std::string& payload = "") {
        using practice::Realm;
        for (const auto answer : {&Realm::answerCity, &Realm::answerCards, &Realm::answerBattle})
            (realm.*answer)({number, payload});
    }

    void make(const Widget& widget) {
        const std::string head = "(0, '" + std::string(widget.name) + "', ";
        script(uiSpace, widget.creator + head + widget.arguments + ")");
        for (int event = 0; event <= 12; ++event)
            script(uiSpace, "SetUINodeEventId" + head + std::to_string(event) + ", 1)");
        if (&widget != &widgets[0]) // the city fills the screen
            script(uiSpace,
                   "SetUINodePos" + head + Kelm::formatText("%zu000, %zu000)", dice.below(900), dice.below(600)));
    }

    // Every event with the smallest keys makes more calls.
    void listenIn(int type) {
        std::string chunk = stormScript;
        for (const Event& event : allEvents) {
            const std::vector<std::string> kinds = split(event.keys);
            for (int keys = 0; event.spaceTypes & spaces(type) && keys < 1 << 2 * kinds.size(); ++keys) {
                chunk += "\nmakeCallsAt('" + std::string(event.name) + "'";
                for (std::size_t i = 0; i < kinds.size(); ++i)
                    chunk += ", " + std::to_string(keys >> 2 * i & 3) + (kinds[i] == "bool" ? " > 1" : "");
                chunk += ")";
            }
        }
        run(VESK_SPACETYPE(type), chunk);
    }

    std::string pickCall(const VeskSpace& space, const std::string& indent) {
        for (;;) {
            const std::size_t place =
                dice.percent(70) ? theme + dice.below(themeSize) : dice.below(std::size(allFunctions));
            const Function& function = allFunctions[place % std::size(allFunctions)];
            const bool acts = std::string_view(function.signature).ends_with("none"); // these change most
            if (function.spaceTypes & spaces(int(space.getType())) && !isSpared(function.name) &&
                (acts || dice.percent(50))) {
                std::string chunk;
                for (int left = acts || !indent.empty() ? 1 : 10; left > 0; --left) { // questions are cheap
                    const std::string call = callOf(dice, function);
                    remember(indent + call);
                    chunk += call + "\n";
                }
                return chunk;
            }
        }
    }

    static VeskSpace& spaceOf(VESK_SPACETYPE type) {
        return *CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(type);
    }

    void script(VESK_SPACETYPE type, const std::string& chunk, int groupType = eventGroup) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Storm", groupType));
        spaceOf(type).runBuf(chunk);
        queue().endDelayTaskGroup();
    }

    void call() {
        if (dice.percent(8)) {
            const std::string chunk = filledIn(dice, dice.oneOf(openings));
            remember(chunk);
            return script(invoke, chunk);
        }
        static constexpr std::array types{uiSpace, login, competition, effects, hints, cards, city, scramble, social};
        const VESK_SPACETYPE type = dice.percent(60) ? invoke : dice.oneOf(types); // that one has nearly all functions
        const std::string chunk = pickCall(spaceOf(type), "");
        script(type, chunk, dice.percent(5) ? competitionEffectGroup : eventGroup);
    }

    // Past the socket, so that a seed always takes the same course.
    void deliver(int number, const std::string& payload, PayloadInventor* inventor = nullptr) {
        remember("message " + std::to_string(number) + ": " + Wrap::convertDataToHexString(payload));
        const Kelm::MessageFrame frame(u16(number), payload);
        Kelm::Message message(frame);
        message.setExceptionMethod(inventor);
        const auto row = std::ranges::find(handlers, number, &Kelm::SessionCommand::number);
        try {
            if (row != handlers.end())
                row->handler(NetMessage::getInstance(), message);
        } catch (const Kelm::OutOfBoundException&) { // the session drops such a message
        }
    }

    void message() {
        if (!payloads.empty() && dice.percent(30)) {
            const auto [number, payload] = dice.oneOf(payloads);
            return deliver(number, dice.percent(80) ? mutated(dice, payload) : payload);
        }
        const int number = dice.oneOf(handlers).number;
        PayloadInventor inventor(dice);
        deliver(number, "", &inventor);
        payloads.emplace_back(number, inventor.bytes.substr(0, 16'000));
    }

    void touch() {
        const int finger = dice.percent(75) ? 0 : 1;
        const std::string aim =
            dice.percent(60) ? dice.oneOf(widgets).name : "_building_" + std::to_string(dice.number());
        engine::Vec2 place{float(dice.below(960)), float(dice.below(640))};
        if (ui().getNode(aim) && dice.percent(70))
            if (const engine::Vec2 there = ui().nodePosConvertToWorldSpaceAR(aim);
                std::abs(there.x) + std::abs(there.y) < 2000)
                place = there + place / 64.0f;
        remember(Kelm::formatText("finger %d at %g, %g", finger, place.x, place.y));
        if (!std::exchange(isDown[finger], true)) {
            driver.press(place, finger);
            if (dice.percent(50))
                return;
        } else if (dice.percent(70)) {
            return driver.drag(place, finger);
        }
        isDown[finger] = false;
        dice.percent(85) ? driver.release(finger) : driver.cancel(finger);
        if (dice.percent(30))
            driver.type(dice.percent(70) ? dice.text() : "\b\n");
    }

    void frame() {
        const float length = dice.percent(90) ? 1 / 30.0f : dice.oneOf(std::array{0.0f, 0.5f, 3.0f, 100.0f});
        remember(Kelm::formatText("a frame of %g s", length));
        seconds += length;
        Kelm::Clock::freeze(startTime * i64(1000) + i64(seconds * 1000));
        Kelm::Service::getInstance().runOnce();
        queue().update(seconds);
        updateGameAreas(length);
        driver.step(length);
    }

    const int seed = setting("STORM_SEED", 1), patience = setting("STORM_PATIENCE", 20); // seconds for one step
    Dice dice{u32(seed)};
    const std::vector<Kelm::SessionCommand> handlers = messageHandlers();
    std::vector<std::pair<int, std::string>> payloads = stream(); // that were delivered
    int callsLeft = 0;                                            // from inside events, in this step
    static constexpr std::size_t themeSize = 200;
    std::size_t theme = 0;          // most calls are of the functions that follow this one
    int messageShare = 0;           // percent of the steps
    std::vector<std::string> files; // of the sample, but for its tables
    practice::Realm realm;
    bool isDown[2]{};
    double seconds = 0;
};

struct DrawnStorm : Storm {
    DrawnStorm() : Storm(true) {}
};

TEST_F(Storm, HasWidgetsOfAllKinds) {
    rebuild();
    for (const Widget& widget : widgets)
        EXPECT_TRUE(ui().getNode(widget.name)) << widget.name;
    EXPECT_NE(value(city, "GetBuildingUINodeName(1)"), "");
}

TEST_F(Storm, BreaksNothing) { rage(setting("STORM_STEPS", 6000)); }
TEST_F(DrawnStorm, BreaksNothing) { rage(setting("STORM_STEPS", 1000)); }

}

// The checks call these before they end the process.
extern "C" void __asan_on_error() { tellLastSteps(); }
extern "C" void __ubsan_on_report() { tellLastSteps(); }
