// What widgets and game tell the scripts of the interface.
#include "script/triggers/events.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"
#include "ui/widgets/zel_button.h"

#include <cstdio>

namespace {

// The one way out to the scripts for this code: it adds the event group. `params` stays null
// except for custom events and timers, which bring their own.
void raise(const VeskMessage& message, const std::string& groupName, const VeskMessageParams* params = nullptr) {
    raiseScriptEvent(message, groupName, eventGroup, params);
}

// Keeps six significant digits and drops trailing zeros: 0.5 gives "0.5", where std::to_string
// would give "0.500000".
std::string decimal(float value) {
    char text[32];
    std::snprintf(text, sizeof text, "%g", double(value));
    return text;
}

}

void UIManager::processUIKeyEvent(Name name, int eventType) {
    const std::string trace = "processUIKeyEvent " + name + "   " + std::to_string(eventType) + "   ";
    VeskGame::get().traceLog(trace);
    UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return;
    // Set before the checks below, so an event without an id, a forbidden one or one held back by
    // the click delay still changes whose event came last.
    currentMouseNode = info->name;
    const auto eventId = info->eventIds.find(eventType);
    if (eventId == info->eventIds.end() || info->forbiddenEvents.contains(eventType))
        return;
    // Only a click starts the delay, but while it runs it holds back every event of the button.
    // With a delay of 0.5 a click passes and sets the remainder to 0.5; a touchDown 0.2 seconds
    // later is dropped. A click that has no id or is forbidden never gets here and starts nothing.
    if (info->type == UINodeType::button && info->clickDelay > 0) {
        if (info->remainingClickDelay > 0) {
            VeskGame::get().traceLog(trace + "stop fDelayTime=" + decimal(info->clickDelay) +
                                     " fCurDelayTime=" + decimal(info->remainingClickDelay));
            return;
        }
        if (eventType == touchUpInside) {
            info->remainingClickDelay = info->clickDelay;
            // Puts the entry among those visited in every frame, where a running delay belongs.
            watch(*info);
        }
    }
    VeskGame::get().traceLog(trace + "process");
    // Has to stay last: a script may remove the widget, and with it `info` and even `name`, which
    // can refer to the entry's own string.
    raise(UIObjectMouseEventMsg(eventId->second), "EvUIObjectMouseMsg");
}

void UIManager::processUIKeyEvent(const Node& node, int eventType) {
    if (const UINodeInfo* info = UINodeInfo::of(&node))
        processUIKeyEvent(info->name, eventType);
}

void UIManager::processUIObjectCustomEvent(Name name, int eventType) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    // The faked event takes the usual path, so forbidden events and the click delay hold for it
    // too.
    if (info && info->type == UINodeType::button)
        processUIKeyEvent(name, eventType);
}

void UIManager::processProgressbarMovieDistance(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    if (!info || !info->eventIds.contains(movieDistanceReached) || info->forbiddenEvents.contains(movieDistanceReached))
        return;
    // Unlike in processUIKeyEvent, this changes only when the event is really raised.
    currentMouseNode = info->name;
    raise(UIObjectMouseEventMsg(info->eventIds.at(movieDistanceReached)), "EvUIObjectMouseMsg");
}

// Drag over connected buttons

void UIManager::setDragUINode(const Node* node) {
    const UINodeInfo* info = UINodeInfo::of(node);
    // A node without an entry leaves the name empty, and eachDragButton then visits nothing.
    dragNode = info ? info->name : "";
}

// Every button that takes part in the drag, by name, until `visit` answers false. It may raise events,
// after which the registry is another one.
template<class Visit> void UIManager::eachDragButton(Visit visit) {
    if (dragFunction < 0 || dragNode.empty())
        return;
    // Names are copied and buttons held by reference count, so one that a script removes during a
    // visit stays valid until the loop is over.
    std::vector<std::pair<std::string, engine::Ref<ZelButton>>> buttons;
    for (const auto& [name, info] : registry)
        if (info->type == UINodeType::button && info->functions.contains(dragFunction))
            if (const engine::Ref<ZelButton> button{dynamic_cast<ZelButton*>(info->node.get())})
                buttons.emplace_back(name, button);
    // The registry has no order to rely on, so the names decide, compared as text: "b10" comes
    // before "b2".
    std::sort(buttons.begin(), buttons.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [name, button] : buttons)
        if (!visit(name, *button))
            return;
}

void UIManager::dragMove(Vec2 previous, Vec2 current) {
    bool highlighted = false;
    eachDragButton([&](Name name, ZelButton& button) {
        const bool wasInside = button.bInside(previous, true), isInside = button.bInside(current, true);
        // Where buttons overlap, only the first by name is highlighted, and the others are set
        // back to plain. Entering and leaving are still reported for each of them.
        button.setSpriteState(isInside && !highlighted ? 2 : 0);
        highlighted = highlighted || isInside;
        // No state is kept between moves: a button is entered when the previous point lay outside
        // it and the current one inside.
        if (wasInside != isInside)
            processUIKeyEvent(name, wasInside ? dragLeft : dragEntered);
        return true;
    });
}

void UIManager::dragMoveEnd(Vec2 location) {
    eachDragButton([&](Name name, ZelButton& button) {
        if (!button.bInside(location, true))
            return true;
        button.setSpriteState(0);
        processUIKeyEvent(name, dragEnded);
        // Ends the visits, so only the first button under the point receives the drop.
        return false;
    });
    // Cleared after the visits, so that a script handling the drop can still ask for the dragged
    // widget. The function has to be set again for the next drag.
    dragFunction = -1;
    dragNode.clear();
}

// Events of the game

void UIManager::buttonPressed() { raise(EvButtonClickedMsg(), "EvButtonClickedMsg"); }

void UIManager::processCustomEvent(int id, std::vector<Kelm::TinyBinary> data, const VeskMessageParams& params) {
    // Stored before the event is raised, because the scripts fetch it through getCurCustomData
    // while handling it. It stays until the next custom event.
    currentCustomData = std::move(data);
    raise(EvUICustomMessageMsg(id), "EvUICustomMessageMsg " + std::to_string(id), &params);
}

void UIManager::triggerTimer(int eventId, const VeskMessageParams& params) {
    raise(EvTimerMatureByEventIdMsg(eventId), "EvTimerMatureByEventIdMsg", &params);
}

void UIManager::triggerSystemKeyPadEvent(int signal) { raise(EvExternSignalMsg(signal), "EvExternSignalMsg"); }

void UIManager::coolDownUpdate(int id) { raise(EvCoolDownUpdateMsg(id), "EvTimerMatureByEventIdMsg"); }

void UIManager::beginNovice(int step) { raise(EvNoviceStepBeginMsg(step), "EvNoviceStepBeginMsg"); }

void UIManager::finishNovice(int step) { raise(EvNoviceStepFinishMsg(step), "EvNoviceStepFinishMsg"); }
