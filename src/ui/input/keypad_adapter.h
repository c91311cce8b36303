// Key signals by priority: the lowest one is asked first, and higher ones only while nobody has
// consumed the signal. Today the mouse wheel is the only source, and scroll views zoom by it.
// Listeners may come and go while a signal is on its way.
#pragma once

#include <vector>

class KeypadAdapter;

class KeypadListener {
public:
    enum KeyType : int { wheelForward = 15, wheelBackward = 16 };

    KeypadListener() = default;
    KeypadListener(const KeypadListener&) = delete;
    virtual ~KeypadListener(); // leaves its adapter

    virtual int onKeypadSignal(KeyType) { return 1; } // not 0: consumed

private:
    friend class KeypadAdapter;

    KeypadAdapter* adapter = nullptr;
    int priority = 0;
};

class KeypadAdapter {
public:
    static KeypadAdapter& getSharedAdapter();
    ~KeypadAdapter();

    bool addListener(KeypadListener& listener, int priority); // false: it has an adapter already
    bool removeListener(KeypadListener& listener);            // false: it isn't here

    // All listeners of one priority are asked, even when one of them consumes the signal. Answers true
    // when nobody did.
    bool onKeySignal(KeypadListener::KeyType key);
    void onKeyPadWheel(int delta); // 120 a notch; one signal for each notch begun

private:
    std::vector<KeypadListener*> listeners;
};
