// Fingers, and whoever wants them. Each new touch is offered by priority, lower numbers first,
// equal ones in the order of add(). Each target may claim it; a claimer that swallows ends the
// asking. Only claimers hear the rest of the touch, a cancel included.
//
// Targets may come and go during a call. One that left hears nothing more; one that came gets
// the next touch.
#pragma once

#include "engine/base/current.h"
#include "engine/base/types.h"

#include <memory>
#include <vector>

namespace engine {

enum class TouchPhase { began, moved, ended, cancelled };

struct Touch { // stays at its address and up to date until it has ended
    int finger;
    Vec2 world, inView; // inView: design points from the window's top left, y down
};

class TouchTarget {
public:
    virtual ~TouchTarget();                          // leaves the dispatcher
    virtual bool touchBegan(const Touch& touch) = 0; // true: the rest of this touch comes here
    virtual void touchMoved(const Touch&) {}
    virtual void touchEnded(const Touch&) {}
    virtual void touchCancelled(const Touch&) {}
};

class Touches : public Current<Touches> {
public:
    Touches();
    ~Touches();
    void add(TouchTarget& target, int priority, bool swallows); // again: moves it, and it keeps its touches
    void remove(TouchTarget& target);
    void clear();                                             // all targets leave
    void feed(TouchPhase phase, int finger, Vec2 framePixel); // from the top left
    void cancelAll();                                         // the application goes to the background

private:
    struct Slot;
    struct Active;

    void begin(int finger, Vec2 framePixel);
    void finish(std::shared_ptr<Active> active, void (TouchTarget::*call)(const Touch&));

    std::vector<std::shared_ptr<Slot>> slots;
    std::vector<std::shared_ptr<Active>> active;
};

} // namespace engine
