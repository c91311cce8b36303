// Where the time of a service pass goes: for each module, message and marked stretch of code. Off
// unless a developer calls setEnabled(true); while off, nothing is measured and nothing allocated.
#pragma once

#include "framework/service/service.h"
#include "framework/types.h"

#include <string>
#include <vector>

namespace Kelm {

class RunTimeMonitor : public Module<RunTimeMonitor> {
public:
    struct Info {
        const char* name;
        int number; // of the message or the line; 0 for a module
        i64 cost;
    };

    static bool isEnabled() { return enabled; }
    static void setEnabled(bool on) { enabled = on; }

    static void resetCheckStartTime() { // a new pass begins
        if (enabled)
            setCheckStartTime(getRunMilliseconds());
    }
    static void check() { // the pass is over: logs what took too long
        if (enabled)
            logPass();
    }
    static void insertModuleInfo(const Info& info);
    static i64 getRunMilliseconds(); // the system's time, not the clock's

    // The program's name goes before the names of the log files "runtime_all_" and "runtime_one_".
    void setLogName(const std::string& program);

private:
    static void setCheckStartTime(i64 milliseconds);
    static void logPass();

    static inline bool enabled = false;
    i64 checkStart = 0;
    std::vector<Info> infos;
    std::string logName;
};

// Measures its own scope.
class RunTimeMonitorHelper {
public:
    RunTimeMonitorHelper(const char* name, int number)
        : name(name),
          number(number),
          start(RunTimeMonitor::isEnabled() ? RunTimeMonitor::getRunMilliseconds() : -1) {}
    ~RunTimeMonitorHelper() {
        if (start >= 0)
            RunTimeMonitor::insertModuleInfo({name, number, RunTimeMonitor::getRunMilliseconds() - start});
    }
    RunTimeMonitorHelper(const RunTimeMonitorHelper&) = delete;
    RunTimeMonitorHelper& operator=(const RunTimeMonitorHelper&) = delete;

private:
    const char* name;
    int number;
    i64 start;
};

struct ModuleRunTimeMonitorHelper : RunTimeMonitorHelper {
    explicit ModuleRunTimeMonitorHelper(const char* module) : RunTimeMonitorHelper(module, 0) {}
};
struct MessageRunTimeMonitorHelper : RunTimeMonitorHelper {
    explicit MessageRunTimeMonitorHelper(int number) : RunTimeMonitorHelper("message", number) {}
};
struct FileRunTimeMonitorHelper : RunTimeMonitorHelper {
    FileRunTimeMonitorHelper(const char* file, int line) : RunTimeMonitorHelper(file, line) {}
};

}
