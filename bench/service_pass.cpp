// bench: script net
// A service pass with all modules that run and no traffic, beside the two calls to the system that
// it can't do without. It must not allocate.
// limit: servicePass allocations 0
#include "allocations.h"
#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/service/common_config.h"
#include "framework/service/module_init.h"
#include "framework/service/runtime_monitor.h"
#include "framework/service/signal_watcher.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "net/net_message.h"
#include "net/test_host.h"
#include "script/console/vesk_script_manager.h"
#include "script/vesk_service.h"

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
    state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(servicePass);
