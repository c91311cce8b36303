#include "framework/service/signal_watcher.h"

#include "framework/log/log.h"

#include <atomic>
#include <csignal>

namespace Kelm {
namespace {

constexpr int caught[] = {SIGHUP, SIGINT,  SIGALRM, SIGTERM,   SIGURG,  SIGCONT, SIGTTIN, SIGTTOU,
                          SIGIO,  SIGXCPU, SIGXFSZ, SIGVTALRM, SIGPROF, SIGUSR1, SIGUSR2};
constexpr int ignored[] = {SIGBUS, SIGPIPE, SIGWINCH};

struct SignalName {
    int number;
    const char* name;
};
constexpr SignalName names[] = {
    {SIGHUP, "SIGHUP"},   {SIGINT, "SIGINT"},     {SIGQUIT, "SIGQUIT"}, {SIGILL, "SIGILL"},   {SIGTRAP, "SIGTRAP"},
    {SIGABRT, "SIGABRT"}, {SIGFPE, "SIGFPE"},     {SIGKILL, "SIGKILL"}, {SIGBUS, "SIGBUS"},   {SIGSEGV, "SIGSEGV"},
    {SIGSYS, "SIGSYS"},   {SIGPIPE, "SIGPIPE"},   {SIGALRM, "SIGALRM"}, {SIGTERM, "SIGTERM"}, {SIGURG, "SIGURG"},
    {SIGSTOP, "SIGSTOP"}, {SIGTSTP, "SIGTSTP"},   {SIGCONT, "SIGCONT"}, {SIGCHLD, "SIGCHLD"}, {SIGTTIN, "SIGTTIN"},
    {SIGTTOU, "SIGTTOU"}, {SIGIO, "SIGIO"},       {SIGXCPU, "SIGXCPU"}, {SIGXFSZ, "SIGXFSZ"}, {SIGVTALRM, "SIGVTALRM"},
    {SIGPROF, "SIGPROF"}, {SIGWINCH, "SIGWINCH"}, {SIGUSR1, "SIGUSR1"}, {SIGUSR2, "SIGUSR2"},
};

const char* nameOf(int signal) {
    for (const SignalName& row : names)
        if (row.number == signal)
            return row.name;
    return "UNKNOWN";
}

// All that a signal handler may touch.
std::atomic<int> pending = 0;
std::atomic<int> unlogged = 0;
static_assert(std::atomic<int>::is_always_lock_free);

}

Signal::Signal() {
    for (const int signal : caught)
        ::signal(signal, &Signal::sighandler);
    for (const int signal : ignored)
        ::signal(signal, SIG_IGN);
}

void Signal::sighandler(int signal) {
    pending = signal;
    unlogged = signal;
}

void Signal::resetCustomHandler(int signal, int (*handler)(int)) {
    if (handler)
        customHandlers[signal] = handler;
    else
        customHandlers.erase(signal);
}

int Signal::run() {
    if (const int signal = unlogged.exchange(0))
        Log::logfatal_f("[static void Kelm::Signal::sighandler(int)]: %s [%d] received.", nameOf(signal), signal);

    const int signal = pending;
    if (signal == 0)
        return 0;
    const auto custom = customHandlers.find(signal);
    if (custom == customHandlers.end())
        return signal;
    const int answer = custom->second(signal);
    if (answer < 0)
        return 0;
    int expected = signal; // a signal that came meanwhile must not get lost
    pending.compare_exchange_strong(expected, answer);
    return answer;
}

}
