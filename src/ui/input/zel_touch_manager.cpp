#include "ui/input/zel_touch_manager.h"

#include <algorithm>

ZelTouchDelegate::~ZelTouchDelegate() {
    if (registered && ZelTouchManager::exists())
        ZelTouchManager::sharedTouchManager().removeTouchDelegate(*this);
}

void ZelTouchDelegate::orderForDrawing() {
    static std::uint64_t drawings = 0;
    if (registered)
        drawn = ++drawings;
}

void ZelTouchManager::enableDelegate(bool enable, int priority) {
    engine::Touches::get().remove(*this); // so the ends of the touches under way never come
    for (const auto& held : std::exchange(claims, {}))
        for (const Claim& claim : held.second)
            claim.delegate->touchCancelled(claim.touch);
    if (enable)
        engine::Touches::get().add(*this, priority, true);
}

void ZelTouchManager::addTouchDelegate(ZelTouchDelegate& delegate) {
    delegate.askedAt = delegate.priority;
    if (std::exchange(delegate.registered, true))
        return;
    delegate.drawn = 0;
    delegate.slot = delegates.size();
    delegates.push_back(&delegate);
}

void ZelTouchManager::removeTouchDelegate(ZelTouchDelegate& delegate) {
    if (!std::exchange(delegate.registered, false) || delegate.slot >= delegates.size() ||
        delegates[delegate.slot] != &delegate)
        return; // or it was registered with a manager that has gone
    delegates.back()->slot = delegate.slot;
    delegates[delegate.slot] = delegates.back();
    delegates.pop_back();
}

ZelTouchManager::Claims ZelTouchManager::inOrder() const {
    Claims all;
    for (ZelTouchDelegate* delegate : delegates)
        if (delegate->drawn && delegate->getNode().running())
            all.push_back({engine::Ref(&delegate->getNode()), delegate});
    std::ranges::sort(all, [](const Claim& a, const Claim& b) {
        return std::pair(a.delegate->askedAt, b.delegate->drawn) < std::pair(b.delegate->askedAt, a.delegate->drawn);
    });
    return all;
}

bool ZelTouchManager::touchBegan(const engine::Touch& touch) {
    for (const Claim& claim : inOrder()) {
        if (!claim.delegate->registered || // an earlier one may have removed it
            (claim.delegate->isTouchIntercept() && g_NodeCliped(*claim.node, touch.world)) ||
            !claim.delegate->touchBegan(touch))
            continue;
        claims[&touch].push_back({claim.node, claim.delegate, touch});
        if (claim.delegate->isTouchIntercept())
            break;
    }
    return claims.contains(&touch);
}

void ZelTouchManager::touchMoved(const engine::Touch& touch) {
    for (std::size_t i = 0;; ++i) {
        const auto found = claims.find(&touch); // anew for each: the touch may end inside a call
        if (found == claims.end() || i >= found->second.size())
            return;
        if (const Claim claim = found->second[i]; claim.node->running())
            claim.delegate->touchMoved(touch);
    }
}

void ZelTouchManager::finish(const engine::Touch& touch, void (ZelTouchDelegate::*call)(const engine::Touch&)) {
    const auto ended = claims.extract(&touch);
    if (!ended)
        return;
    for (const Claim& claim : ended.mapped())
        (claim.delegate->*(claim.node->running() ? call : &ZelTouchDelegate::touchCancelled))(touch);
}

void ZelTouchManager::touchEnded(const engine::Touch& touch) { finish(touch, &ZelTouchDelegate::touchEnded); }

void ZelTouchManager::touchCancelled(const engine::Touch& touch) { finish(touch, &ZelTouchDelegate::touchCancelled); }
