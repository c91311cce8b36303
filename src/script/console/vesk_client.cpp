#include "script/console/vesk_client.h"

#include "engine/files/files.h"
#include "framework/bytes/codec.h"
#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/sockets/net_log.h"
#include "script/console/vesk_proto.h"
#include "script/console/vesk_script_manager.h"
#include "script/spaces/lua_controller.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/vesk_game.h"
#include "script/vesk_service.h"

#include <filesystem>
#include <fstream>

using namespace VeskProto;

namespace {

constexpr u16 loginRequest = 2;
constexpr std::size_t chunkSize = 3000, listedPathSize = 100, listedTitleSize = 50;
constexpr u32 uploadLimit = 199'999'999;

// A text that arrives in chunks, of the length that was announced.
struct Upload {
    u32 length = 0;
    std::string text;

    bool add(const std::string& chunk) { // false: it is longer than announced
        if (chunk.size() > length - text.size())
            return false;
        text += chunk;
        return true;
    }
    bool isComplete() const { return text.size() == length; }
};

struct ScriptUpload {
    std::string path, title;
    u8 type;
    Upload script, save;
};

struct ActionUpload {
    Item trigger;
    Upload text;
};

class VeskClient : public Kelm::SessionS {
public:
    VeskClient() : SessionS({131'072, true, 536'870'912}) {
        Kelm::SysPingTime intervals;
        for (u32 i = 0; i < 255; ++i)
            intervals.push_back(50'000 + 16'666 * i);
        setSysPingTime(std::move(intervals));
    }

    bool open() override {
        if (!SessionS::open())
            return false;
        forget();
        logName = "VeskClient_" + getPeerAddress();
        logPeer("open");
        return true;
    }

    void close() override {
        if (isSocketValid())
            logPeer("close");
        forget();
        SessionS::close();
    }

    u32 rights = 0; // 0: not logged in
    std::optional<ScriptUpload> scriptUpload;
    std::optional<ActionUpload> actionUpload;

protected:
    bool sendFrame(std::string_view frame) override {
        record(frame, false);
        return SessionS::sendFrame(frame);
    }

    bool parseFrame(std::string_view frame) override {
        record(frame, true);
        try {
            return SessionS::parseFrame(frame);
        } catch (const std::exception&) { // broken, unknown or too large: ends the connection
            return false;
        }
    }

private:
    void forget() { // sessions are used again: nothing may stay for the next developer
        rights = 0;
        scriptUpload.reset();
        actionUpload.reset();
    }

    void logPeer(const char* event) const {
        Kelm::Log::logdebug_f("VeskClient[%d,%d] %s on %s:%d\n", getIndex(), getSerial(), event,
                              getPeerAddress().c_str(), getPeerPort());
    }

    void record(std::string_view frame, bool received) const {
        const bool secret = received && frame.size() >= 4 && Kelm::Message(frame).ID() == loginRequest;
        Kelm::NetLog::netlog(logName, getPeerPort(), "", getLocalPort(), frame, received, Kelm::DEBUG_LOG_LEVEL,
                             secret);
    }

    std::string logName;
};

// What a request is answered with: the result, the fields after it, and messages that follow.
struct Reply {
    Reply(Result result, std::string fields = "") : result(result), fields(std::move(fields)) {}
    Result result;
    std::string fields;
    std::vector<std::pair<u16, std::string>> following{};
};

template<class T> Reply listed(u16 bodyNumber, const std::vector<T>& items) {
    constexpr std::size_t bodySize = 20;
    Reply reply(done, Kelm::encode(u16(items.size())));
    for (std::size_t i = 0; i < items.size(); i += bodySize)
        reply.following.emplace_back(
            bodyNumber,
            Kelm::encode(std::vector<T>(items.begin() + i, items.begin() + std::min(i + bodySize, items.size()))));
    return reply;
}

template<class F> Reply withSpace(u16 index, F answer) {
    VeskSpace* space = VeskSpaceBank::getInstance().forceFindSpaceByIndex(index);
    return space ? answer(*space) : Reply(noSpace);
}
template<class F> Reply withTrigger(const Item& item, F answer) {
    return withSpace(item.space, [&](VeskSpace& space) {
        VeskTrigger* trigger = space.getTriggerBank().getTrigger(item.id);
        return trigger ? answer(space, *trigger) : Reply(noItem);
    });
}
template<class F> Reply withEvent(const Item& item, Result missing, F answer) {
    return withSpace(item.space, [&](VeskSpace& space) {
        VeskEvent* event = space.getTriggerBank().getEvent(item.id);
        return event ? answer(space, *event) : Reply(missing);
    });
}

// Spends the same time on every wrong text of the same length.
bool isSecret(const std::string& given, const std::string& secret) {
    if (secret.empty() || given.size() != secret.size())
        return false;
    int difference = 0;
    for (std::size_t i = 0; i < secret.size(); ++i)
        difference |= given[i] ^ secret[i];
    return difference == 0;
}

Reply login(VeskClient& client, const Login& request) {
    const bool account = isSecret(request.account, VeskGame::get().getConsoleAccount());
    const bool password = isSecret(request.password, VeskGame::get().getConsolePassword());
    if (!account || !password)
        return failed;
    client.rights = 0xFFFFFFFF;
    return done;
}

// Script files.

std::string fileBelowScripts(const std::string& name) { return VeskService::getInstance().getBaseScriptPath() + name; }

bool hasAny(const std::string& text, const char* characters) {
    return text.find_first_of(characters) != std::string::npos;
}
// Stricter than innerPath(): developers are answered with a failure to any ".." and to any drive.
bool leavesFolder(const std::string& name) { return name.find("..") != std::string::npos || hasAny(name, ":"); }

Reply beginScript(VeskClient& client, const BeginScript& request) {
    std::string path = request.path;
    std::replace(path.begin(), path.end(), '\\', '/');
    const VeskScriptManager::VeskScriptType* known = VeskScriptManager::getInstance().find(path);
    if (client.scriptUpload || leavesFolder(path) || hasAny(path, "~@=\r\n") || hasAny(request.title, ":\r\n") ||
        (known && known->type != request.type) || request.scriptLength > uploadLimit ||
        request.saveLength > uploadLimit)
        return failed;
    client.scriptUpload = {path,
                           request.title.substr(0, listedTitleSize),
                           request.type,
                           {request.scriptLength, {}},
                           {request.saveLength, {}}};
    return done;
}

template<Upload ScriptUpload::*part> void addScriptChunk(VeskClient& client, const Chunk& chunk) {
    if (client.scriptUpload && !(*client.scriptUpload.*part).add(chunk.text))
        client.scriptUpload.reset();
}

bool writeFile(const std::string& path, const std::string& content) {
    std::ofstream file(path, std::ios::binary);
    if (!file) {
        std::error_code ignored;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
        file.open(path, std::ios::binary);
    }
    file << content;
    file.close();
    engine::Files::forgetLookups();
    return bool(file);
}

Reply saveScript(VeskClient& client, const Nothing&) {
    const std::optional<ScriptUpload> upload = std::exchange(client.scriptUpload, {});
    const bool saved = upload && upload->script.isComplete() && upload->save.isComplete() &&
                       writeFile(fileBelowScripts(upload->path + ".lua"), upload->script.text) &&
                       writeFile(fileBelowScripts(upload->path + ".xml"), upload->save.text) &&
                       VeskScriptManager::getInstance().setScriptInfo(upload->path, upload->title, upload->type);
    return saved ? done : failed;
}

Reply loadFile(const std::string& name, u16 chunkNumber) {
    if (leavesFolder(name))
        return failed;
    const std::string content = Kelm::readFileOfPath(fileBelowScripts(name)).value_or("");
    Reply reply(done, Kelm::encode(u32(content.size())));
    for (std::size_t i = 0; i < content.size(); i += chunkSize) // a text ends at its first zero byte
        reply.following.emplace_back(chunkNumber, Kelm::encode(std::string(content.substr(i, chunkSize).c_str())));
    return reply;
}
Reply loadScript(VeskClient&, const FileName& request) { return loadFile(request.name + ".lua", 11); }
Reply loadSave(VeskClient&, const FileName& request) { return loadFile(request.name + ".xml", 63); }

Reply listScripts(VeskClient&, const SpaceType& request) {
    std::vector<ScriptItem> items;
    for (const std::string& path : VeskScriptManager::getInstance().getPaths(request.type))
        items.push_back({path, VeskScriptManager::getInstance().find(path)->title, request.type});
    return listed(60, items);
}

// Spaces.

Reply reloadSpace(VeskClient&, const ReloadSpace& request) {
    return withSpace(request.space, [&](VeskSpace& space) {
        const std::string file = fileBelowScripts(request.script + ".lua");
        if (leavesFolder(request.script) ||
            VeskSpaceBank::getInstance().reloadSpace(space.getHandle(), file, request.closeOnFailure) != 0)
            return noSpace;
        CLuaController::getGlobalControler().onSpaceReloaded(space);
        return done;
    });
}

// As a client names it, to have it uploaded, loaded and run again.
std::string listedScript(const VeskSpace& space) {
    std::string file = space.getFileName();
    const std::string& base = VeskService::getInstance().getBaseScriptPath();
    if (!file.starts_with(base))
        return std::string("~:") + space.getName().c_str();
    file.erase(0, base.size());
    if (file.starts_with('/'))
        file.erase(0, 1);
    if (file.ends_with(".lua"))
        file.resize(file.size() - 4);
    return file.substr(0, listedPathSize);
}

Reply listSpaces(VeskClient&, const SpaceType& request) {
    std::vector<SpaceItem> items;
    for (const auto& [name, space] : VeskSpaceBank::getInstance().listSpaces(VESK_SPACETYPE(request.type)))
        items.push_back({space->getHandle().index, name.c_str(), listedScript(*space)});
    return listed(16, items);
}

Reply runText(VeskClient&, const RunText& request) {
    return withSpace(request.space, [&](VeskSpace& space) { return space.runBuf(request.text) == 0 ? done : failed; });
}

// Triggers.

template<bool on> Reply switchTriggers(VeskClient&, const Space& request) {
    return withSpace(request.space, [&](VeskSpace& space) {
        for (VeskTrigger* trigger : space.getTriggerBank().listTriggers())
            trigger->setOnOff(on);
        return done;
    });
}

template<bool on> Reply switchTrigger(VeskClient&, const Item& request) {
    return withTrigger(request, [&](VeskSpace&, VeskTrigger& trigger) {
        trigger.setOnOff(on);
        return done;
    });
}

Reply listTriggers(VeskClient&, const Space& request) {
    return withSpace(request.space, [&](VeskSpace& space) {
        std::vector<TriggerItem> items;
        for (const VeskTrigger* trigger : space.getTriggerBank().listTriggers())
            items.push_back({trigger->getId(), trigger->getName().c_str(), trigger->getOnOff()});
        return listed(23, items);
    });
}

void deleteFunctions(VeskSpace& space, const std::string& trigger) {
    VeskTrigger::deleteVeskScriptCondition(space, trigger);
    VeskTrigger::deleteVeskScriptAction(space, trigger);
}

Reply createTrigger(VeskClient&, const CreateTrigger& request) {
    return withSpace(request.space, [&](VeskSpace& space) -> Reply {
        const _VeskName name(request.name);
        if (space.getTriggerBank().getTrigger(name))
            return nameTaken;
        VeskTrigger* trigger = nullptr;
        if (VeskTrigger::cleanVeskScriptCondition(space, name.c_str()) == 0 &&
            VeskTrigger::cleanVeskScriptAction(space, name.c_str()) == 0)
            trigger = space.getTriggerBank().obtainTrigger(name);
        if (!trigger) {
            deleteFunctions(space, name.c_str());
            return failed;
        }
        return {done, Kelm::encode(trigger->getId())};
    });
}

Reply deleteTrigger(VeskClient&, const Item& request) {
    return withTrigger(request, [&](VeskSpace& space, VeskTrigger& trigger) {
        const std::string name = trigger.getName().c_str();
        space.getTriggerBank().deleteTrigger(request.id);
        deleteFunctions(space, name);
        return done;
    });
}

Reply listEventsOfTrigger(VeskClient&, const Item& request) {
    return withSpace(request.space, [&](VeskSpace& space) -> Reply {
        std::vector<u16> ids;
        if (const VeskTrigger* trigger = space.getTriggerBank().getTrigger(request.id))
            for (const VeskEvent* event : space.getTriggerBank().listEventByTrigger(*trigger))
                ids.push_back(event->getId());
        return {done, Kelm::encode(ids)};
    });
}

Reply setCondition(VeskClient&, const SetCondition& request) {
    return withTrigger({request.space, request.trigger}, [&](VeskSpace& space, VeskTrigger& trigger) {
        return VeskTrigger::setVeskScriptCondition(space, trigger.getName().c_str(), request.body) == 0 ? done : failed;
    });
}

Reply beginAction(VeskClient& client, const BeginAction& request) {
    if (!VeskSpaceBank::getInstance().forceFindSpaceByIndex(request.space) || request.length > uploadLimit)
        return failed;
    client.actionUpload = {{request.space, request.trigger}, {request.length, {}}};
    return done;
}

void addActionChunk(VeskClient& client, const Chunk& chunk) {
    if (client.actionUpload && !client.actionUpload->text.add(chunk.text))
        client.actionUpload.reset();
}

Reply commitAction(VeskClient& client, const Nothing&) {
    const std::optional<ActionUpload> upload = std::exchange(client.actionUpload, {});
    if (!upload || !upload->text.isComplete())
        return failed;
    Reply reply = withTrigger(upload->trigger, [&](VeskSpace& space, VeskTrigger& trigger) {
        return VeskTrigger::setVeskScriptAction(space, trigger.getName().c_str(), upload->text.text) == 0 ? done
                                                                                                          : failed;
    });
    reply.following.emplace_back(40, Kelm::encode(u16(done))); // clients wait for a second answer
    return reply;
}

// Events.

Vesk_EventType typeOf(const VeskEvent& event) {
    Vesk_EventType type;
    const char* name = ENS_VeskEvent::getVeskEventNameFromEnum(event.type);
    type.tag = name ? 1 : 0;
    if (name)
        type.fields = ByName{name};
    else
        type.fields = ByNumber{event.type};
    return type;
}

u16 triggerOf(const VeskEvent& event) {
    const VeskTrigger* trigger = event.getTrigger();
    return trigger ? trigger->getId() : 0xFFFF;
}

Reply listEvents(VeskClient&, const Space& request) {
    return withSpace(request.space, [&](VeskSpace& space) {
        std::vector<EventItem> items;
        for (const VeskEvent* event : space.getTriggerBank().listEvents())
            items.push_back(
                {event->getId(), event->getName().c_str(), typeOf(*event), triggerOf(*event), event->getOnOff()});
        return listed(43, items);
    });
}

template<bool on> Reply switchEvent(VeskClient&, const Item& request) {
    return withEvent(request, noItem, [&](VeskSpace&, VeskEvent& event) {
        event.setOnOff(on);
        return done;
    });
}

Reply createEvent(VeskClient&, const P_TS_CreateEvent_Req& request) {
    return withTrigger({request.space, request.trigger}, [&](VeskSpace& space, VeskTrigger& trigger) -> Reply {
        std::optional<u16> type;
        if (const ByNumber* number = request.type.get_if<ByNumber>())
            type = number->type;
        else if (const ByName* name = request.type.get_if<ByName>())
            type = ENS_VeskEvent::getVeskEventEnumFromName(name->name);
        const std::vector<std::string> arguments(request.arguments.begin(), request.arguments.end());
        const VeskEvent* event =
            type ? ENS_VeskEvent::createEvent(space, *type, request.name, arguments, trigger.getName().c_str())
                 : nullptr;
        if (!event)
            return noEvent;
        return {done, Kelm::encode(event->getId())};
    });
}

Reply deleteEvent(VeskClient&, const Item& request) {
    return withEvent(request, noEvent, [&](VeskSpace& space, VeskEvent&) {
        space.getTriggerBank().deleteEvent(request.id);
        return done;
    });
}

Reply describeEvent(VeskClient&, const Item& request) {
    return withEvent(request, noEvent, [&](VeskSpace&, VeskEvent& event) -> Reply {
        return {done, Kelm::encode(EventInformation{event.getName().c_str(), typeOf(event), event.getOnOff(),
                                                    triggerOf(event)})};
    });
}

// Rows of the request table.

enum class Echo { nothing, subject }; // the space or type of the request, after the result

template<class Request> std::string subjectOf(const Request& request) {
    if constexpr (requires { request.space; })
        return Kelm::encode(request.space);
    else if constexpr (requires { request.type; })
        return Kelm::encode(request.type);
    else
        return "";
}

template<class Request> Kelm::SessionCommand
answered(u16 number, u16 replyNumber, Reply (*handler)(VeskClient&, const Request&), Echo echo = Echo::nothing) {
    return {number, [=](Kelm::Session& session, Kelm::Message& message) {
                VeskClient& client = static_cast<VeskClient&>(session);
                Request request;
                Kelm::read(message, request);
                const Reply reply =
                    client.rights || number == loginRequest ? handler(client, request) : Reply(notLoggedIn);
                client.sendMessage(replyNumber, Kelm::encode(u16(reply.result)) +
                                                    (echo == Echo::subject ? subjectOf(request) : "") + reply.fields);
                for (const auto& [next, payload] : reply.following)
                    client.sendMessage(next, payload);
                return true;
            }};
}

Kelm::SessionCommand unanswered(u16 number, void (*handler)(VeskClient&, const Chunk&)) {
    return {number, [=](Kelm::Session& session, Kelm::Message& message) {
                VeskClient& client = static_cast<VeskClient&>(session);
                Chunk chunk;
                Kelm::read(message, chunk);
                if (client.rights)
                    handler(client, chunk);
                return true;
            }};
}

}

std::unique_ptr<Kelm::SessionS> createVeskClient() { return std::make_unique<VeskClient>(); }

std::span<const Kelm::SessionCommand> getVeskClientCommands() {
    static const Kelm::SessionCommand commands[] = {
        answered(loginRequest, 1, login),
        answered(3, 4, beginScript),
        unanswered(5, addScriptChunk<&ScriptUpload::script>),
        unanswered(6, addScriptChunk<&ScriptUpload::save>),
        answered(7, 8, saveScript),
        answered(9, 10, loadScript),
        answered(61, 62, loadSave),
        answered(12, 13, reloadSpace),
        answered(14, 15, listSpaces, Echo::subject),
        answered(17, 18, switchTriggers<false>),
        answered(19, 20, switchTriggers<true>),
        answered(21, 22, listTriggers, Echo::subject),
        answered(24, 25, switchTrigger<false>),
        answered(26, 27, switchTrigger<true>),
        answered(28, 29, createTrigger, Echo::subject),
        answered(30, 31, deleteTrigger),
        answered(32, 33, listEventsOfTrigger),
        answered(34, 35, setCondition),
        answered(36, 37, beginAction),
        unanswered(38, addActionChunk),
        answered(39, 40, commitAction),
        answered(41, 42, listEvents, Echo::subject),
        answered(44, 45, switchEvent<false>),
        answered(46, 47, switchEvent<true>),
        answered(48, 49, createEvent, Echo::subject),
        answered(50, 51, deleteEvent),
        answered(52, 53, describeEvent),
        answered(56, 57, runText),
        answered(58, 59, listScripts, Echo::subject),
    };
    return commands;
}
