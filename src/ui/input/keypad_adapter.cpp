#include "ui/input/keypad_adapter.h"

#include <algorithm>
#include <cstdlib>

KeypadListener::~KeypadListener() {
    if (adapter)
        adapter->removeListener(*this);
}

KeypadAdapter& KeypadAdapter::getSharedAdapter() {
    static KeypadAdapter adapter;
    return adapter;
}

KeypadAdapter::~KeypadAdapter() {
    for (KeypadListener* listener : listeners)
        listener->adapter = nullptr;
}

bool KeypadAdapter::addListener(KeypadListener& listener, int priority) {
    if (listener.adapter)
        return false;
    listener.adapter = this;
    listener.priority = priority;
    listeners.push_back(&listener);
    return true;
}

bool KeypadAdapter::removeListener(KeypadListener& listener) {
    if (listener.adapter != this)
        return false;
    listener.adapter = nullptr;
    std::erase(listeners, &listener);
    return true;
}

bool KeypadAdapter::onKeySignal(KeypadListener::KeyType key) {
    struct Asked {
        int priority;
        KeypadListener* listener;
    };
    std::vector<Asked> asked;
    for (KeypadListener* listener : listeners)
        asked.push_back({listener->priority, listener});
    std::ranges::stable_sort(asked, {}, &Asked::priority);

    bool consumed = false;
    int level = 0;
    for (const auto& [priority, listener] : asked) {
        if (consumed && priority != level)
            break;
        level = priority;
        if (std::ranges::count(listeners, listener)) // it hasn't left meanwhile
            consumed |= listener->onKeypadSignal(key) != 0;
    }
    return !consumed;
}

void KeypadAdapter::onKeyPadWheel(int delta) {
    const auto key = delta < 0 ? KeypadListener::wheelBackward : KeypadListener::wheelForward;
    for (long long left = std::llabs(delta); left > 0 && !listeners.empty(); left -= 120)
        onKeySignal(key);
}
