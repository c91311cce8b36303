/*
 * Runs the Lua conditions and actions of triggers, and keeps the triggers and events of a space. A
 * message enters at VeskTriggerBank::onMessage; the trigger space asks the bound events through
 * doValidate, then calls VeskTrigger::doAction, which consults the hooks of the space around the
 * two Lua functions. The bank owns the objects and the trigger space only borrows them, so each
 * must be unbound and released before it is destroyed. Scripts may delete triggers and events
 * during a delivery, so the bank counts running deliveries and holds back what was deleted until
 * the count returns to zero.
 */
#include "script/triggers/vesk_trigger.h"

#include "script/spaces/vesk_space_bank.h"

#include <chrono>
#include <optional>

namespace {

// Times the condition and the action of one run, and reports what took too long.
class CostReport {
public:
    CostReport(VeskSpace& space, const VeskTrigger& trigger, VeskTriggerStat& statistics)
        : space(space),
          trigger(trigger),
          statistics(statistics) {}

    // Called once before the condition and again before the action, so the two costs don't
    // overlap.
    void start() { began = std::chrono::steady_clock::now(); }

    void conditionEnded(bool met) {
        statistics.conditionCost = elapsed();
        ++statistics.conditions;
        // A slow condition that was met isn't reported here, since actionEnded counts it in the
        // sum.
        if (!met && statistics.conditionCost > VeskTriggerBank::costLimit)
            veskLog(" ( ------Warning!------ Handle:%d\"%s\"(%d): \"%s\" failed in Condition, Cost:%d Over Limit(%d) ! "
                    "(Base File: \"%s\")!)",
                    space.getHandle().index, space.getName().c_str(), statistics.conditions, trigger.getName().c_str(),
                    statistics.conditionCost, VeskTriggerBank::costLimit, space.getFileName().c_str());
    }

    void actionEnded() {
        statistics.actionCost = elapsed();
        // The limit is for both parts together: 4 ms and 7 ms make 11 and are reported, while a
        // sum of exactly 10 is not.
        if (statistics.conditionCost + statistics.actionCost > VeskTriggerBank::costLimit)
            veskError(" ( ------Warning!------ Handle:%d\"%s\"(%d): \"%s\" run Action, Cost:<Condition>%d,<Action>%d "
                      "Over Limit(%d) ! (Base File: \"%s\")! )",
                      space.getHandle().index, space.getName().c_str(), statistics.conditions,
                      trigger.getName().c_str(), statistics.conditionCost, statistics.actionCost,
                      VeskTriggerBank::costLimit, space.getFileName().c_str());
        veskLog(" ( Handle:%d(%d): \"%s\" run Action, Cost:<Condition>%d,<Action>%d )", space.getHandle().index,
                statistics.conditions, trigger.getName().c_str(), statistics.conditionCost, statistics.actionCost);
    }

private:
    u32 elapsed() const {
        using namespace std::chrono;
        return u32(duration_cast<milliseconds>(steady_clock::now() - began).count());
    }

    VeskSpace& space;
    const VeskTrigger& trigger;
    VeskTriggerStat& statistics;
    std::chrono::steady_clock::time_point began{};
};

void reportFailure(VeskSpace& space, const VeskTrigger& trigger, const char* part) {
    veskError("Error While Space[Handle(%d,%d)\"%s\"] Running \"%s\" %s! (Base File: \"%s\")!", space.getHandle().index,
              space.getHandle().serial, space.getName().c_str(), trigger.getName().c_str(), part,
              space.getFileName().c_str());
}

int define(VeskSpace& space, const std::string& function, const std::string& body) {
    // The line break before the final end matters: without it, a body whose last line is a Lua
    // comment would swallow the end.
    return space.runBuf("function " + function + "()\n" + body + "\nend");
}

}

bool VeskEvent::doValidate(const Trigger::Message& message) {
    VeskTrigger* trigger = getTrigger();
    // Counted before the event's own test, so a hit is also a message that the event then refuses,
    // or one that comes while it is off.
    if (trigger && VeskTriggerBank::isTrackLogTrigger())
        ++trigger->track().hits;
    return preValidate(static_cast<const VeskMessage&>(message));
}

VeskSpace* VeskEvent::getSelfSpace() const { return bank ? &bank->getSpace() : nullptr; }

VeskTrigger* VeskEvent::getTrigger() const { return static_cast<VeskTrigger*>(getAction()); }

VeskSpace* VeskTrigger::getSelfSpace() const { return bank ? &bank->getSpace() : nullptr; }

int VeskTrigger::doAction() {
    if (!bank || !on)
        return 0;
    VeskSpace& space = bank->getSpace();
    struct Burst { // whatever the scripts do to their space, each beginning has its end
        // The hooks are fetched once, so the beginning and the end reach the same object even if a
        // script exchanges the hooks of the space. That object must therefore outlive the run.
        Burst(VeskSpace& space, VeskTrigger& trigger) : space(space), trigger(trigger), hooks(space.getContextHooks()) {
            if (hooks)
                hooks->onBeforeBurstTrigger(space, trigger);
        }
        Burst(const Burst&) = delete;
        ~Burst() {
            if (hooks)
                hooks->onAfterBurstTrigger(space, trigger);
        }
        VeskSpace& space;
        VeskTrigger& trigger;
        VeskContext* hooks;
    } burst(space, *this);
    // A refusal still goes through the destructor of Burst, so onAfterBurstTrigger is called here
    // too.
    if (burst.hooks && !burst.hooks->onTriggerEventHit(space, *this))
        return 0;

    // Decided once for the whole run, so that switching the tracking during a script can't leave a
    // half-finished measurement.
    std::optional<CostReport> costs;
    if (VeskTriggerBank::isTrackLogTrigger())
        costs.emplace(space, *this, track()).start();

    bool met = checkCondition(space);
    // The hook is asked only when the condition was met, and its time counts as part of the
    // condition's cost.
    if (met && burst.hooks)
        met = burst.hooks->onTriggerConditionSuccess(space, *this);
    if (costs)
        costs->conditionEnded(met);
    if (met) {
        if (costs)
            costs->start();
        directDoAction(space);
        if (costs)
            costs->actionEnded();
    }
    // Read after the scripts have run: a trigger that its own action switched off answers 0, while
    // one whose condition wasn't met still answers 1. The object must still exist here, which is
    // why the bank holds back deleted triggers during a delivery.
    return on;
}

VeskTriggerStat& VeskTrigger::track() {
    if (!statistics)
        statistics = std::make_unique<VeskTriggerStat>();
    return *statistics;
}

bool VeskTrigger::checkCondition(VeskSpace& space) {
    bool met = false;
    // Every failure is reported, but code 2 lets the action go ahead, while other failures hold it
    // back.
    const int code = space.runFunction((name.c_str() + std::string("_Conditions")).c_str(), {}, met);
    if (code == 0)
        return met;
    reportFailure(space, *this, "Condition");
    return code == 2; // without a condition the action always runs
}

void VeskTrigger::directDoAction(VeskSpace& space) {
    if (space.runFunction((name.c_str() + std::string("_Actions")).c_str()) != 0)
        reportFailure(space, *this, "Action");
}

int VeskTrigger::setVeskScriptCondition(VeskSpace& space, const std::string& name, const std::string& body) {
    return define(space, name + "_Conditions", body);
}
int VeskTrigger::setVeskScriptAction(VeskSpace& space, const std::string& name, const std::string& body) {
    return define(space, name + "_Actions", body);
}
// Cleaning leaves a function that can still be called; deletion sets the global to nil.
int VeskTrigger::cleanVeskScriptCondition(VeskSpace& space, const std::string& name) {
    return setVeskScriptCondition(space, name, "return true;");
}
int VeskTrigger::cleanVeskScriptAction(VeskSpace& space, const std::string& name) {
    return setVeskScriptAction(space, name, "");
}
int VeskTrigger::deleteVeskScriptCondition(VeskSpace& space, const std::string& name) {
    return space.runBuf(name + "_Conditions = nil;\n");
}
int VeskTrigger::deleteVeskScriptAction(VeskSpace& space, const std::string& name) {
    return space.runBuf(name + "_Actions = nil;\n");
}

template<class T> T* VeskTriggerBank::Items<T>::add(const _VeskName& name, std::unique_ptr<T> item) {
    constexpr std::size_t maximum = 65'535;
    // Numbers are 16 bits wide, and the highest one given is 65534. A full table still accepts a
    // newcomer as long as a freed number is waiting.
    if (name.empty() || byName.contains(name) || (freeIds.empty() && byId.size() == maximum))
        return nullptr;
    // A new slot is opened only when no number is free: with three slots and number 1 freed, the
    // next item gets 1, and the one after it gets 3.
    if (freeIds.empty()) {
        item->id = u16(byId.size());
        byId.emplace_back();
    } else {
        item->id = freeIds.front();
        freeIds.pop_front();
    }
    item->name = name;
    T* added = item.get();
    byId[added->id] = std::move(item);
    byName[name] = added;
    return added;
}

template<class T> std::unique_ptr<T> VeskTriggerBank::Items<T>::take(u16 id) {
    // The slot stays behind as null, so the other numbers keep their places. The number must be in
    // use, because the name is read from the item; callers look it up first.
    std::unique_ptr<T> item = std::move(byId[id]);
    byName.erase(item->name);
    freeIds.push_back(id);
    return item;
}

template<class T> T* VeskTriggerBank::Items<T>::find(const _VeskName& name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

template<class T> std::vector<T*> VeskTriggerBank::Items<T>::list() const {
    std::vector<T*> living;
    for (const auto& item : byId)
        if (item)
            living.push_back(item.get());
    return living;
}

VeskTrigger* VeskTriggerBank::addTrigger(const _VeskName& name, std::unique_ptr<VeskTrigger> trigger) {
    VeskTrigger* added = space.isOpen() ? triggers.add(name, std::move(trigger)) : nullptr;
    if (!added)
        return nullptr;
    added->bank = this;
    triggerSpace.possessAction(*added);
    if (feedback)
        feedback->onTriggerAdded(*added);
    return added;
}

VeskEvent* VeskTriggerBank::addEvent(const _VeskName& name, std::unique_ptr<VeskEvent> event) {
    VeskEvent* added = space.isOpen() ? events.add(name, std::move(event)) : nullptr;
    if (!added)
        return nullptr;
    added->bank = this;
    triggerSpace.possessEvent(*added);
    // The feedback hears of an event that is in the bank but still unbound and off;
    // bindEventToTrigger does both only afterwards.
    if (feedback)
        feedback->onEventAdded(*added);
    return added;
}

// A known trigger is returned as it is, even when switched off; only a new one is switched on.
// Null when addTrigger refuses the name or the space is closed.
VeskTrigger* VeskTriggerBank::obtainTrigger(const _VeskName& name) {
    if (VeskTrigger* known = getTrigger(name))
        return known;
    VeskTrigger* trigger = addTrigger(name, std::make_unique<VeskTrigger>());
    if (trigger)
        trigger->setOnOff(true);
    return trigger;
}

VeskEvent* VeskTriggerBank::bindEventToTrigger(const _VeskName& name, std::unique_ptr<VeskEvent> event,
                                               VeskTrigger& trigger) {
    VeskEvent* added = addEvent(name, std::move(event));
    if (added) {
        // The trigger must belong to this bank, since the trigger space refuses to bind across
        // owners.
        triggerSpace.bindEventToAction(*added, &trigger);
        added->setOnOff(true);
    }
    return added;
}

int VeskTriggerBank::deleteEvent(u16 id) {
    VeskEvent* event = getEvent(id);
    if (!event)
        return -1;
    // Taken out before the feedback is told, so a lookup no longer finds the event, yet its
    // trigger and space can still be asked for. Retiring cuts those ties and may destroy it, so it
    // comes last.
    std::unique_ptr<VeskEvent> taken = events.take(id);
    if (feedback)
        feedback->onEventRemoved(*event);
    retire(std::move(taken));
    return 0;
}

int VeskTriggerBank::deleteTrigger(u16 id) {
    VeskTrigger* trigger = getTrigger(id);
    if (!trigger)
        return -1;
    // The events go first, because an action with bound events can't be released. The loop runs
    // over a copy, as each deletion shortens the trigger's own list.
    for (const VeskEvent* event : listEventByTrigger(*trigger))
        deleteEvent(event->id);
    std::unique_ptr<VeskTrigger> taken = triggers.take(id);
    if (feedback)
        feedback->onTriggerRemoved(*trigger);
    retire(std::move(taken));
    return 0;
}

void VeskTriggerBank::deleteAllEvent() {
    // The exchange leaves an empty table at once, which is why numbers start again from 0. The
    // loop keeps the old table alive until it ends.
    for (auto& event : std::exchange(events, {}).byId)
        if (event)
            retire(std::move(event));
}

void VeskTriggerBank::deleteAllTrigger() {
    deleteAllEvent();
    for (auto& trigger : std::exchange(triggers, {}).byId)
        if (trigger)
            retire(std::move(trigger));
}

void VeskTriggerBank::retire(std::unique_ptr<VeskEvent> event) {
    // The order is fixed: the trigger space refuses to release an event that is still bound, and
    // would then keep a pointer to a destroyed object.
    triggerSpace.bindEventToAction(*event, nullptr);
    triggerSpace.releaseNonBindEvent(*event);
    event->bank = nullptr;
    // Outside a delivery the event is destroyed on return. During one, the list of hits may still
    // point to it.
    if (deliveries > 0)
        retiredEvents.push_back(std::move(event));
}

void VeskTriggerBank::retire(std::unique_ptr<VeskTrigger> trigger) {
    triggerSpace.releaseNonBindAction(*trigger);
    // Without a bank, a later doAction on this trigger does nothing.
    trigger->bank = nullptr;
    if (deliveries > 0)
        retiredTriggers.push_back(std::move(trigger));
}

VeskTrigger* VeskTriggerBank::getTrigger(u16 id) const { return triggers.find(id); }
VeskEvent* VeskTriggerBank::getEvent(u16 id) const { return events.find(id); }
VeskTrigger* VeskTriggerBank::getTrigger(const _VeskName& name) const { return triggers.find(name); }
VeskEvent* VeskTriggerBank::getEvent(const _VeskName& name) const { return events.find(name); }

int VeskTriggerBank::bindEvent(u16 eventId, u16 triggerId) {
    VeskEvent* event = getEvent(eventId);
    VeskTrigger* trigger = getTrigger(triggerId);
    // An event bound elsewhere moves to the new trigger. Its on/off state is left alone.
    return event && trigger && triggerSpace.bindEventToAction(*event, trigger) ? 0 : -1;
}

std::vector<VeskTrigger*> VeskTriggerBank::listTriggers() const { return triggers.list(); }
std::vector<VeskEvent*> VeskTriggerBank::listEvents() const { return events.list(); }

namespace {

std::vector<VeskEvent*> asVeskEvents(const std::vector<Trigger::SpaceEvent*>& events) {
    std::vector<VeskEvent*> same;
    for (Trigger::SpaceEvent* event : events)
        same.push_back(static_cast<VeskEvent*>(event));
    return same;
}

}

std::vector<VeskEvent*> VeskTriggerBank::listEventByTrigger(const VeskTrigger& trigger) const {
    return asVeskEvents(trigger.getEvents());
}
std::vector<VeskEvent*> VeskTriggerBank::listEventByType(u16 type) const {
    return asVeskEvents(triggerSpace.collectAllEventsByType(type));
}

int VeskTriggerBank::onMessage(const VeskMessage& message) {
    ++deliveries;
    const int ran = triggerSpace.onMessage(message);
    // An action may send another message to the same space, taking the count from 1 to 2 and back
    // to 1. Nothing is destroyed at that point, because the outer delivery still walks its own
    // list of hits.
    if (--deliveries == 0) {
        retiredEvents.clear();
        retiredTriggers.clear();
    }
    return ran;
}

bool VeskTriggerBank::isTrackLogTrigger() { return VeskSpaceBank::getInstance().isAllowTrackTrigger(); }
