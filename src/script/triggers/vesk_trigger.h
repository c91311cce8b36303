// Triggers, events and messages of the scripts. A trigger X runs the global Lua functions
// X_Conditions and X_Actions of its space. An event tells which messages of its type set off the
// trigger that it is bound to.
#pragma once

#include "script/triggers/trigger.h"
#include "script/vesk_name.h"

#include <deque>
#include <map>
#include <memory>
#include <string>

class VeskSpace;
class VeskTrigger;
class VeskTriggerBank;

// Type 0: a script timer fired. 1000 to 1115: see events.h.
class VeskMessage : public Trigger::Message {
    using Message::Message;
};

class VeskEvent : public Trigger::SpaceEvent {
public:
    using SpaceEvent::SpaceEvent;

    // Each kind answers true only for an event that is on and whose own test passes.
    virtual bool preValidate(const VeskMessage&) const { return on; }
    bool doValidate(const Trigger::Message& message) final;

    void setOnOff(bool value) { on = value; } // off at first
    bool getOnOff() const { return on; }
    const _VeskName& getName() const { return name; }
    u16 getId() const { return id; }
    VeskSpace* getSelfSpace() const; // null outside a bank
    VeskTrigger* getTrigger() const; // null while unbound

private:
    friend VeskTriggerBank;
    _VeskName name;
    VeskTriggerBank* bank = nullptr;
    u16 id = 0;
    bool on = false;
};

// What the runs of a trigger cost. Counted only while the space bank allows tracking.
struct VeskTriggerStat {
    u32 hits = 0;                          // messages that reached its events
    u32 conditions = 0;                    // condition runs
    u32 conditionCost = 0, actionCost = 0; // of the last run, in milliseconds
};

class VeskTrigger : public Trigger::SpaceAction {
public:
    int doAction(Trigger::SpaceEvent&) final { return doAction(); }
    int doAction(); // 0 when it is off or its space forbade the run

    void setOnOff(bool value) { on = value; } // off at first
    bool getOnOff() const { return on; }
    const _VeskName& getName() const { return name; }
    u16 getId() const { return id; }
    VeskSpace* getSelfSpace() const;                                           // null outside a bank
    const VeskTriggerStat* getTriggerStat() const { return statistics.get(); } // null: never tracked

    // Define or remove the Lua functions of a trigger. They answer the Lua status, 0 for success.
    static int setVeskScriptCondition(VeskSpace& space, const std::string& name, const std::string& body);
    static int setVeskScriptAction(VeskSpace& space, const std::string& name, const std::string& body);
    static int cleanVeskScriptCondition(VeskSpace& space, const std::string& name); // always true
    static int cleanVeskScriptAction(VeskSpace& space, const std::string& name);    // does nothing
    static int deleteVeskScriptCondition(VeskSpace& space, const std::string& name);
    static int deleteVeskScriptAction(VeskSpace& space, const std::string& name);

private:
    friend VeskTriggerBank;
    friend VeskEvent;
    VeskTriggerStat& track();
    bool checkCondition(VeskSpace& space);
    void directDoAction(VeskSpace& space);

    _VeskName name;
    VeskTriggerBank* bank = nullptr;
    std::unique_ptr<VeskTriggerStat> statistics;
    u16 id = 0;
    bool on = false;
};

// Hears of every trigger run in a space, and decides about it.
class VeskContext {
public:
    virtual ~VeskContext() = default;
    virtual void onBeforeBurstTrigger(VeskSpace&, VeskTrigger&) {}
    virtual bool onTriggerEventHit(VeskSpace&, VeskTrigger&) { return true; }         // false: don't run it
    virtual bool onTriggerConditionSuccess(VeskSpace&, VeskTrigger&) { return true; } // false: no action
    virtual void onAfterBurstTrigger(VeskSpace&, VeskTrigger&) {}
    virtual bool onVeskException(int code) = 0; // a script of the space failed; false: delete the space
};

// Hears when triggers and events of a space come and go one by one.
class VeskFeedback {
public:
    virtual ~VeskFeedback() = default;
    virtual void onEventAdded(VeskEvent&) {}
    virtual void onEventRemoved(VeskEvent&) {}
    virtual void onTriggerAdded(VeskTrigger&) {}
    virtual void onTriggerRemoved(VeskTrigger&) {}
};

// Owns the triggers and events of one space, by name and by number. Freed numbers are used again,
// oldest first. What is deleted while a message is being delivered lives until the delivery ends.
class VeskTriggerBank {
public:
    explicit VeskTriggerBank(VeskSpace& space) : space(space) {}
    ~VeskTriggerBank() { clear(); }

    // Null, and the newcomer is gone, when the space is closed or the name is empty or taken.
    VeskTrigger* addTrigger(const _VeskName& name, std::unique_ptr<VeskTrigger> trigger);
    VeskEvent* addEvent(const _VeskName& name, std::unique_ptr<VeskEvent> event);
    // The trigger of that name, or a new one, switched on.
    VeskTrigger* obtainTrigger(const _VeskName& name);
    // Adds the event, binds it and switches it on.
    VeskEvent* bindEventToTrigger(const _VeskName& name, std::unique_ptr<VeskEvent> event, VeskTrigger& trigger);

    int deleteTrigger(u16 id); // with the events that are bound to it; 0, or -1 when there is none
    int deleteEvent(u16 id);   // 0, or -1 when there is none
    // These three say no word to the feedback, and numbers begin anew.
    void deleteAllEvent();
    void deleteAllTrigger(); // with all events
    void clear() { deleteAllTrigger(); }

    VeskTrigger* getTrigger(u16 id) const;
    VeskEvent* getEvent(u16 id) const;
    VeskTrigger* getTrigger(const _VeskName& name) const;
    VeskEvent* getEvent(const _VeskName& name) const;
    int bindEvent(u16 eventId, u16 triggerId); // 0, or -1 when one is missing

    std::vector<VeskTrigger*> listTriggers() const; // by number
    std::vector<VeskEvent*> listEvents() const;
    std::vector<VeskEvent*> listEventByTrigger(const VeskTrigger& trigger) const;
    std::vector<VeskEvent*> listEventByType(u16 type) const;

    int onMessage(const VeskMessage& message); // how many triggers ran

    VeskSpace& getSpace() const { return space; }
    void setHook(VeskFeedback* hook) { feedback = hook; }
    VeskFeedback* getHook() const { return feedback; }

    static bool isTrackLogTrigger();     // the space bank allows tracking
    static constexpr u32 costLimit = 10; // milliseconds; a run above it is reported

private:
    friend VeskEvent;
    template<class T> struct Items {
        std::vector<std::unique_ptr<T>> byId;
        std::deque<u16> freeIds;
        std::map<_VeskName, T*> byName;

        T* add(const _VeskName& name, std::unique_ptr<T> item);
        std::unique_ptr<T> take(u16 id);
        T* find(u16 id) const { return id < byId.size() ? byId[id].get() : nullptr; }
        T* find(const _VeskName& name) const;
        std::vector<T*> list() const;
    };
    void retire(std::unique_ptr<VeskEvent> event);
    void retire(std::unique_ptr<VeskTrigger> trigger);

    VeskSpace& space;
    VeskFeedback* feedback = nullptr;
    Trigger::TriggerSpace triggerSpace;
    Items<VeskTrigger> triggers;
    Items<VeskEvent> events;
    int deliveries = 0; // running ones
    std::vector<std::unique_ptr<VeskEvent>> retiredEvents;
    std::vector<std::unique_ptr<VeskTrigger>> retiredTriggers;
};
