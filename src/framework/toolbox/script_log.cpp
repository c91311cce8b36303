#include "framework/toolbox/script_log.h"

#include "framework/log/log.h"
#include "framework/service/clock.h"

using Kelm::Log;

void Wrap::doPrintNothingForVesk(const char*) {}

void Wrap::doPrintVeskCommonLog(const char* text) {
    const Kelm::Service& service = Kelm::Service::getInstance();
    const char* process = service.getArgc() > 0 ? service.getArgv()[0] : "";
    const std::string prefix = "VeskLog_" + Log::getCurrentProcessName(process) + "_";
    const bool hasArguments = service.getArgc() > 0;
    Log::flogvesk_f(Kelm::INFO_LOG_LEVEL, 0, prefix.c_str(), ".log", "%s: %s", hasArguments ? process : "(Zone)", text);
}

void Wrap::doPrintVeskErrorLog(const char* text) {
    doPrintVeskCommonLog(text);
    Log::logwarning_f("VeskError:%u:%s", static_cast<u32>(Kelm::Clock::getMilliseconds()), text);
}
