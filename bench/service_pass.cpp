// bench: script net
// A service pass with all modules that run and no traffic, beside the two calls to the system that
// it can't do without. It must not allocate.
#include "allocations.h"
#include "framework/clock.h"
#include "framework/common_config.h"
#include "framework/log.h"
#include "framework/module_init.h"
#include "framework/net_log.h"
#include "framework/protocol_version.h"
#include "framework/runtime_monitor.h"
#include "framework/selector.h"
#include "framework/signal_watcher.h"
#include "net/net_message.h"
#include "net/test_host.h"
#include "script/VeskScriptManager.h"
#include "script/VeskService.h"

#include <benchmark/benchmark.h>
#include <poll.h>
#include <sys/time.h>

static void plainCalls(benchmark::State& state) {
    for (auto _ : state) {
        timeval now;
        gettimeofday(&now, nullptr);
        benchmark::DoNotOptimize(poll(nullptr, 0, 0));
    }
}
BENCHMARK(plainCalls);

static void servicePass(benchmark::State& state) {
    Kelm::RunTimeMonitor::create();
    Kelm::Log::create();
    Kelm::Log::setFileAbsolutePath("/nowhere"); // the benchmark leaves no files
    Kelm::Signal::create();
    Kelm::Clock::create();
    Kelm::ProtocolVersion::create();
    Kelm::NetLog::create();
    Kelm::Selector::create();
    VeskService::create().listenForConsole(0);
    VeskScriptManager::create();
    CommonConfig::create();
    static TestHost host;
    NetMessage::create().setHost(host);
    ModuleInit::create();
    Kelm::Service& service = Kelm::Service::getInstance();
    if (!service.isStartForRun() && service.start() != 0)
        return state.SkipWithError("the service doesn't start");

    const std::size_t before = allocations;
    int result = 0;
    for (auto _ : state)
        result |= service.runOnce();
    if (result != 0)
        return state.SkipWithError("a pass failed");
    if (allocations != before)
        return state.SkipWithError("a pass allocates");
}
BENCHMARK(servicePass);
