/*
 * Files events by type into a keyed and an unkeyed list, and runs the actions of those that a
 * message hits. Objects are possessed first, then bound; they must be unbound again before
 * release, and the owner pointer in each enforces this. A message passes through onMessage to
 * hitEvents, where type, label and the event's own test narrow the choice before an action runs.
 */
#include "script/triggers/trigger.h"

#include <algorithm>

namespace Trigger {

namespace {

struct InFront {
    bool operator()(const SpaceEvent* a, const SpaceEvent* b) const { return (*this)(a, *b->getSortLable()); }
    bool operator()(const SpaceEvent* a, const SortLable& b) const { return a->getSortLable()->sortLableFront(b); }
    bool operator()(const SortLable& a, const SpaceEvent* b) const { return a.sortLableFront(*b->getSortLable()); }
};

}

bool TriggerSpace::possessAction(SpaceAction& action) {
    if (action.owner)
        return false;
    action.owner = this;
    return true;
}

bool TriggerSpace::possessEvent(SpaceEvent& event) {
    if (event.owner)
        return false;
    EventTypeItem& item = eventMap[event.type];
    // upper_bound puts a newcomer behind its equals: a second event keyed 5 in a list keyed 3, 5,
    // 8 lands at index 2. The binary searches need this order, so a label must not change while
    // its event is possessed.
    if (event.getSortLable())
        item.keyed.insert(std::upper_bound(item.keyed.begin(), item.keyed.end(), &event, InFront()), &event);
    else
        item.unkeyed.push_back(&event);
    event.owner = this;
    event.action = nullptr;
    return true;
}

bool TriggerSpace::bindEventToAction(SpaceEvent& event, SpaceAction* action) {
    if (event.owner != this || (action && action->owner != this))
        return false;
    if (event.action == action)
        return true;
    if (event.action)
        std::erase(event.action->events, &event);
    if (action)
        action->events.push_back(&event);
    event.action = action;
    return true;
}

bool TriggerSpace::releaseNonBindAction(SpaceAction& action) {
    if (action.owner != this || !action.events.empty())
        return false;
    action.owner = nullptr;
    return true;
}

bool TriggerSpace::releaseNonBindEvent(SpaceEvent& event) {
    if (event.owner != this || event.action)
        return false;
    const auto item = eventMap.find(event.type);
    std::vector<SpaceEvent*>& list = event.getSortLable() ? item->second.keyed : item->second.unkeyed;
    // Different events can have equal labels, so the search starts at the first equal and then
    // goes by address.
    const auto from =
        event.getSortLable() ? std::lower_bound(list.begin(), list.end(), &event, InFront()) : list.begin();
    list.erase(std::find(from, list.end(), &event));
    if (item->second.keyed.empty() && item->second.unkeyed.empty())
        eventMap.erase(item);
    event.owner = nullptr;
    return true;
}

int TriggerSpace::onMessage(const Message& message) {
    int ran = 0;
    // The hits are a separate list, so actions may add or release events without spoiling the
    // loop. The event objects must outlive it, as their owner is read here.
    for (SpaceEvent* event : hitEvents(message)) // an action before this one may have released or unbound it
        if (event->owner == this && event->action)
            ran += event->action->doAction(*event) != 0;
    return ran;
}

std::vector<SpaceEvent*> TriggerSpace::hitEvents(const Message& message) const {
    std::vector<SpaceEvent*> hits;
    const auto found = eventMap.find(message.type);
    if (found == eventMap.end())
        return hits;
    const EventTypeItem& item = found->second;
    const auto ask = [&](auto first, auto last) {
        std::copy_if(first, last, std::back_inserter(hits),
                     [&](SpaceEvent* event) { return event->action && event->doValidate(message); });
    };
    // A message labelled 5 asks the keyed events equal to 5; one without a label asks all keyed
    // events. The unkeyed ones follow in both cases.
    if (const SortLable* label = message.getSortLable()) {
        const auto [first, last] = std::equal_range(item.keyed.begin(), item.keyed.end(), *label, InFront());
        ask(first, last);
    } else {
        ask(item.keyed.begin(), item.keyed.end());
    }
    ask(item.unkeyed.begin(), item.unkeyed.end());
    return hits;
}

std::vector<SpaceEvent*> TriggerSpace::collectAllEventsByType(u16 type) const {
    const auto found = eventMap.find(type);
    if (found == eventMap.end())
        return {};
    std::vector<SpaceEvent*> all = found->second.keyed;
    all.insert(all.end(), found->second.unkeyed.begin(), found->second.unkeyed.end());
    return all;
}

}
