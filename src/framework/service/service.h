// The modules of the system and the loop that runs them.
//
// A module is a long-lived object with up to four hooks: initial(), start(), run() and stop(), each
// answering 0 for success. Nothing registers itself before main: one list at start-up calls
// create() of every module, and the order of that list is the order of their hooks (stop: reversed).
// Then the owner of the frame calls Service::start() once, runOnce() every frame, stop() at the end.
//
//     class Selector : public Kelm::Module<Selector> {
//     public:
//         int run(); // the hooks are public and found by their names
//     };
//
// A Singleton is created at its first use. At the end of the process the modules go first, in the
// order of their creation, then the singletons, in theirs. All of this belongs to the main thread.
#pragma once

#include "framework/types.h"

#include <utility>
#include <vector>

namespace Kelm {

// What has to be destroyed at the end of the process, oldest first.
class Rleaser {
public:
    ~Rleaser() { release(); }
    void add(void (*destroy)()) { entries.push_back(destroy); }
    void release();

private:
    std::vector<void (*)()> entries;
};
Rleaser& getModuleRleaser();
Rleaser& getSingletonRleaser();

template<class T> class Singleton {
public:
    static T& getInstance() {
        if (!m_instance) {
            Rleaser& rleaser = getSingletonRleaser(); // outlives whatever the constructor of T creates
            m_instance = new T;
            rleaser.add(&Singleton::destroy);
        }
        return *m_instance;
    }
    static bool exists() { return m_instance; }
    static void destroy() { delete std::exchange(m_instance, nullptr); }

private:
    static inline T* m_instance = nullptr;
};

class __ModuleContext {
public:
    __ModuleContext() = default;
    __ModuleContext(const __ModuleContext&) = delete;
    __ModuleContext& operator=(const __ModuleContext&) = delete;
    virtual ~__ModuleContext() = default;

    const char* moduleName() const; // for log lines

    bool started = false;
    bool inRun = false; // a run hook is never entered twice at once
    u32 holdCount = 0;  // while it is above 0 the module refuses to stop
};

class Service : public Singleton<Service> {
public:
    using HookFunction = int (*)(__ModuleContext*);

    // Any hook may be nullptr. A module without a start hook counts as started at once.
    void registModule(__ModuleContext* context, HookFunction initial, HookFunction start, HookFunction run,
                      HookFunction stop, HookFunction finish = nullptr);
    void unregistModule(__ModuleContext* context);
    // Makes a registered module the first to initialise and start, the last to stop and finish.
    void setInitModule(__ModuleContext* context);

    // Each answers 0 for success. A hook of start() or stop() that answers -1 isn't ready: it is
    // called again after the others, until a whole pass brings nothing forward.
    int initial();
    int start();
    int runOnce(); // any other answer of a run hook than 0 halts the service with that code for good
    int run();     // runOnce() until it fails
    int stop();
    int finish();

    void setArgs(int argc, char** argv) { arguments = {argc, argv}; }
    int getArgc() const { return arguments.first; }
    char** getArgv() const { return arguments.second; }

    u32 getRunSerial() const { return runSerial; } // 0 before start(), then the number of the pass
    bool isStartForRun() const { return runSerial != 0; }
    void setSleepSkipRate(u32 rate) { sleepSkipRate = rate; } // run() sleeps once in so many passes
    u32 getSleepSkipRate() const { return sleepSkipRate; }

private:
    struct Hook {
        HookFunction call;
        __ModuleContext* context;
    };
    using Hooks = std::vector<Hook>;
    struct Outcome {
        int code;
        const __ModuleContext* failed; // nullptr when nothing failed or nothing came forward
    };
    Outcome callUntilReady(Hooks pending, bool started);

    Hooks initialHooks, startHooks, runHooks; // in the order of registration
    Hooks stopHooks, finishHooks;             // in the reversed order
    u32 runSerial = 0;
    u32 sleepSkipRate = 0;
    std::pair<int, char**> arguments{0, nullptr};
    int status = -1; // 0 while running, -1 while not, else the code that halted the service
};

[[noreturn]] void throwModuleMissing(const char* typeName);

template<class T> class Module : public __ModuleContext {
public:
    // Creates the module unless it lives already.
    static T& create() {
        if (!m_instance)
            m_instance = new T;
        return *m_instance;
    }
    // Throws std::logic_error when nobody created the module.
    static T& getInstance() {
        if (!m_instance)
            throwModuleMissing(__PRETTY_FUNCTION__);
        return *m_instance;
    }
    static bool exists() { return m_instance; }
    static void destroy() { delete std::exchange(m_instance, nullptr); }

protected:
    Module() {
        Service::HookFunction initialHook = nullptr, startHook = nullptr, runHook = nullptr;
        if constexpr (requires(T & t) { t.initial(); })
            initialHook = [](__ModuleContext* context) -> int { return static_cast<T*>(context)->initial(); };
        if constexpr (requires(T & t) { t.start(); })
            startHook = [](__ModuleContext* context) -> int { return static_cast<T*>(context)->start(); };
        if constexpr (requires(T & t) { t.run(); })
            runHook = [](__ModuleContext* context) -> int { return static_cast<T*>(context)->run(); };
        Service::getInstance().registModule(this, initialHook, startHook, runHook, &Module::stopHook);
        getModuleRleaser().add(&Module::destroy);
    }
    ~Module() override {
        if (Service::exists())
            Service::getInstance().unregistModule(this);
    }

private:
    static int stopHook(__ModuleContext* context) {
        if (!context->started)
            return 0;
        if (context->holdCount != 0)
            return -1;
        if constexpr (requires(T & t) { t.stop(); })
            return static_cast<T*>(context)->stop();
        else
            return 0;
    }

    static inline T* m_instance = nullptr;
};

}
