#include "framework/service/service.h"

#include "framework/log/log.h"
#include "framework/service/runtime_monitor.h"
#include "framework/service/signal_watcher.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <unistd.h>

namespace Kelm {

void Rleaser::release() {
    for (std::size_t i = 0; i < entries.size(); ++i) // a destructor may create and add one more
        entries[i]();
    entries.clear();
}

// The service is the first singleton and is created before the first module is complete. So the
// list of the singletons is the older one, and the process destroys it last.
Rleaser& getModuleRleaser() {
    static Rleaser rleaser;
    return rleaser;
}

Rleaser& getSingletonRleaser() {
    static Rleaser rleaser;
    return rleaser;
}

void throwModuleMissing(const char* typeName) {
    throw std::logic_error(std::string("used before its create(): ") + typeName);
}

const char* __ModuleContext::moduleName() const {
    const char* name = typeid(*this).name();
    return *name == '*' ? name + 1 : name;
}

void Service::registModule(__ModuleContext* context, HookFunction initial, HookFunction start, HookFunction run,
                           HookFunction stop, HookFunction finish) {
    context->started = !start;
    if (initial)
        initialHooks.push_back({initial, context});
    if (start)
        startHooks.push_back({start, context});
    if (run)
        runHooks.push_back({run, context});
    if (stop)
        stopHooks.insert(stopHooks.begin(), {stop, context});
    if (finish)
        finishHooks.insert(finishHooks.begin(), {finish, context});
}

void Service::unregistModule(__ModuleContext* context) {
    for (Hooks* hooks : {&initialHooks, &startHooks, &runHooks, &stopHooks, &finishHooks})
        std::erase_if(*hooks, [&](const Hook& hook) { return hook.context == context; });
}

void Service::setInitModule(__ModuleContext* context) {
    const auto isOther = [&](const Hook& hook) { return hook.context != context; };
    const auto isIt = [&](const Hook& hook) { return hook.context == context; };
    for (Hooks* hooks : {&initialHooks, &startHooks})
        std::stable_partition(hooks->begin(), hooks->end(), isIt);
    for (Hooks* hooks : {&stopHooks, &finishHooks})
        std::stable_partition(hooks->begin(), hooks->end(), isOther);
}

int Service::initial() {
    status = 0;
    for (const Hook& hook : Hooks(initialHooks)) {
        status = hook.call(hook.context);
        if (status != 0)
            break;
    }
    return status;
}

Service::Outcome Service::callUntilReady(Hooks pending, bool started) {
    while (!pending.empty()) {
        Hooks notReady;
        for (const Hook& hook : pending) {
            const int code = hook.call(hook.context);
            if (code == 0)
                hook.context->started = started;
            else if (code == -1)
                notReady.push_back(hook);
            else
                return {code, hook.context};
        }
        if (notReady.size() == pending.size()) {
            const char* verb = started ? "start" : "stop";
            for (const Hook& hook : pending)
                Log::logfatal_f("[int Kelm::Service::%s()]: dependence failed,can't %s module[%s]", verb, verb,
                                hook.context->moduleName());
            return {-1, nullptr};
        }
        pending = std::move(notReady);
    }
    return {0, nullptr};
}

int Service::start() {
    if (initial() != 0)
        return status;
    if (runSerial != 0)
        return status = -1;
    runSerial = 1;
    if (getArgc() != 0 && RunTimeMonitor::exists())
        RunTimeMonitor::getInstance().setLogName(getArgv()[0]);

    const Outcome outcome = callUntilReady(startHooks, true);
    if (outcome.failed)
        Log::logfatal_f("[int Kelm::Service::start()]: module start fail, name[%s], code[%d]",
                        outcome.failed->moduleName(), outcome.code);
    return status = outcome.code;
}

// However the hook ends, by an exception too, the module can run again.
static int callOnce(Service::HookFunction call, __ModuleContext& module) {
    struct InRun {
        explicit InRun(__ModuleContext& module) : module(module) { module.inRun = true; }
        ~InRun() { module.inRun = false; }
        __ModuleContext& module;
    } inRun(module);
    return call(&module);
}

int Service::runOnce() {
    if (status != 0)
        return status;
    if (runSerial == 0)
        return status = -1;

    RunTimeMonitor::resetCheckStartTime();
    for (std::size_t i = 0; i < runHooks.size(); ++i) { // a hook may create or destroy modules
        const auto [call, context] = runHooks[i];
        const ModuleRunTimeMonitorHelper helper(context->moduleName());
        if (!context->started || context->inRun)
            continue;

        if (const int code = callOnce(call, *context)) {
            status = code;
            if (dynamic_cast<Signal*>(context))
                Log::logwarning_f("[int Kelm::Service::runOnce()]:module [%s] fail, code[%d]", context->moduleName(),
                                  code);
            else
                Log::logfatal_f("[int Kelm::Service::runOnce()]: module run fail, name[%s], code[%d]",
                                context->moduleName(), code);
        }
        if (status != 0) // set by this hook or by a pass that it ran
            return status;
    }
    if (++runSerial == 0)
        runSerial = 1;
    return 0;
}

int Service::run() {
    for (;;) {
        const int result = runOnce();
        RunTimeMonitor::check();
        if (result != 0)
            return result;
        if (sleepSkipRate < 2 || runSerial % sleepSkipRate == 0)
            usleep(1);
    }
}

int Service::stop() {
    const Outcome outcome = callUntilReady(stopHooks, false);
    if (outcome.code != 0)
        return outcome.code;
    finish();
    return 0;
}

int Service::finish() {
    int result = 0;
    for (const Hook& hook : Hooks(finishHooks)) {
        if (const int code = hook.call(hook.context))
            status = result = code;
    }
    if (result == 0)
        status = -1;
    return result;
}

}
