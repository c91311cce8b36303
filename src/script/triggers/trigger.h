// The dispatcher under the scripts. It knows nothing of Lua: events of a 16-bit type are bound to
// at most one action each, and a message runs the actions of the events that it hits.
#pragma once

#include "framework/types.h"

#include <unordered_map>
#include <vector>

namespace Trigger {

class SpaceAction;
class TriggerSpace;

// The key of an event or a message. Two labels are equal when neither stands in front of the other.
class SortLable {
public:
    virtual ~SortLable() = default;
    virtual bool sortLableFront(const SortLable& /*other*/) const { return false; }
};

class Message {
public:
    explicit Message(u16 type) : type(type) {}
    virtual ~Message() = default;
    virtual const SortLable* getSortLable() const { return nullptr; } // null: reaches every event of its type

    const u16 type;
};

class SpaceEvent {
public:
    explicit SpaceEvent(u16 type) : type(type) {}
    SpaceEvent(const SpaceEvent&) = delete;
    virtual ~SpaceEvent() = default;

    virtual const SortLable* getSortLable() const { return nullptr; } // null: hears every message of its type
    virtual bool doValidate(const Message&) { return true; }

    SpaceAction* getAction() const { return action; }

    const u16 type;

private:
    friend TriggerSpace;
    TriggerSpace* owner = nullptr;
    SpaceAction* action = nullptr;
};

class SpaceAction {
public:
    SpaceAction() = default;
    SpaceAction(const SpaceAction&) = delete;
    virtual ~SpaceAction() = default;

    virtual int doAction(SpaceEvent&) { return 0; } // non-zero: it ran

    const std::vector<SpaceEvent*>& getEvents() const { return events; } // those bound to it

private:
    friend TriggerSpace;
    TriggerSpace* owner = nullptr;
    std::vector<SpaceEvent*> events;
};

// Borrows its events and actions: whoever made them unbinds and releases them before deleting them.
// Misuse (a wrong owner, possessing twice, releasing what is still bound) answers false and changes nothing.
class TriggerSpace {
public:
    bool possessAction(SpaceAction& action);
    bool possessEvent(SpaceEvent& event);                           // the event begins unbound
    bool bindEventToAction(SpaceEvent& event, SpaceAction* action); // null unbinds
    bool releaseNonBindAction(SpaceAction& action);
    bool releaseNonBindEvent(SpaceEvent& event);

    // Asks all events first, then runs the actions of those that agreed. Answers how many ran.
    int onMessage(const Message& message);

    // Keyed events in the order of their labels, then the others; equals in the order of their arrival.
    std::vector<SpaceEvent*> collectAllEventsByType(u16 type) const;

private:
    struct EventTypeItem {
        std::vector<SpaceEvent*> keyed, unkeyed;
    };
    std::vector<SpaceEvent*> hitEvents(const Message& message) const;

    std::unordered_map<u16, EventTypeItem> eventMap;
};

}
