// Brings touches to the widgets: a lower answer priority is asked first, and among equal ones whoever
// was drawn last, since it lies on top. A widget that claims a touch hears the rest of it, a cancel
// included, and ends the asking unless its intercept flag is off.
//
// None is asked before it was drawn since it entered the scene. Nor is one that ends the asking where its
// ancestors hide it; the others decide that themselves. One that leaves during its touch hears nothing more,
// until the touch is over: then it is cancelled, so that no widget comes back pressed.
#pragma once

#include "engine/input/touches.h"
#include "framework/service/service.h"
#include "ui/zel_node_common_attr.h"

#include <cstdint>
#include <map>

class ZelTouchDelegate {
public:
    ZelTouchDelegate() = default;
    ZelTouchDelegate(const ZelTouchDelegate&) = delete;
    virtual ~ZelTouchDelegate(); // leaves the manager

    virtual engine::Node& getNode() = 0;
    virtual bool touchBegan(const engine::Touch& touch) = 0; // true: the rest of this touch comes here
    virtual void touchMoved(const engine::Touch&) {}
    virtual void touchEnded(const engine::Touch&) {}
    virtual void touchCancelled(const engine::Touch&) {}

    void setTouchIntercept(bool on) { intercept = on; }
    bool isTouchIntercept() const { return intercept; }
    void setPriority(int priority) { this->priority = priority; } // counts from the next registration on
    int getPriority() const { return priority; }
    void setAnswerPriority(int priority) { // counts at once
        setPriority(priority);
        registerWithTouchDispatcher();
    }
    virtual void registerWithTouchDispatcher() {}
    void orderForDrawing(); // call it at the start of each drawing

private:
    friend class ZelTouchManager;

    int priority = 0, askedAt = 0; // askedAt: the priority at the registration
    std::uint64_t drawn = 0;       // greater: later; 0: not since the registration
    std::size_t slot = 0;          // in the manager's list
    bool intercept = true, registered = false;
};

class ZelTouchManager : public Kelm::Singleton<ZelTouchManager>, engine::TouchTarget {
public:
    static ZelTouchManager& sharedTouchManager() { return getInstance(); }

    // Among the engine's touch targets; the game uses -1000. Cancels the touches that widgets hold.
    void enableDelegate(bool enable, int priority);

    void addTouchDelegate(ZelTouchDelegate& delegate); // again: only its priority is read anew
    void removeTouchDelegate(ZelTouchDelegate& delegate);

private:
    struct Claim {
        engine::Ref<engine::Node> node; // keeps the delegate
        ZelTouchDelegate* delegate;
        engine::Touch touch{}; // as it began
    };
    using Claims = std::vector<Claim>;

    std::vector<Claim> inOrder() const;
    void finish(const engine::Touch& touch, void (ZelTouchDelegate::*call)(const engine::Touch&));

    bool touchBegan(const engine::Touch& touch) override;
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override;
    void touchCancelled(const engine::Touch& touch) override;

    std::vector<ZelTouchDelegate*> delegates;
    std::map<const engine::Touch*, Claims> claims;
};

// Makes any node a touchable widget. It answers to touches while it runs and its touch is enabled.
// A class below that paints or enters itself calls these forms first.
template<class Base> class ZelTouchable : public Base, public ZelNodeCommonAttr, public ZelTouchDelegate {
public:
    using Base::Base;

    engine::Node& getNode() final { return *this; }

    void setTouchEnabled(bool on) {
        touchEnabled = on;
        registerWithTouchDispatcher();
    }
    bool isTouchEnabled() const { return touchEnabled; }
    void registerWithTouchDispatcher() override {
        if (touchEnabled && this->running())
            ZelTouchManager::sharedTouchManager().addTouchDelegate(*this);
        else
            ZelTouchManager::sharedTouchManager().removeTouchDelegate(*this);
    }

protected:
    void entered() override {
        Base::entered();
        registerWithTouchDispatcher();
    }
    void leaving() override {
        ZelTouchManager::sharedTouchManager().removeTouchDelegate(*this);
        Base::leaving();
    }
    void paint(engine::Canvas& canvas) override {
        orderForDrawing();
        Base::paint(canvas);
    }

    bool touchEnabled = false;
};
