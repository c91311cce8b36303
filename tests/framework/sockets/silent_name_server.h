// A host whose name server keeps silent: "silent.test". For one file of a program.
#pragma once

#include <chrono>
#include <dlfcn.h>
#include <netdb.h>
#include <string_view>
#include <thread>

// In place of the system's, also for libcurl.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** found) {
    static const auto ofSystem = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || std::string_view(host) != "silent.test")
        return ofSystem(host, service, hints, found);
    std::this_thread::sleep_for(std::chrono::seconds(3));
    return EAI_AGAIN;
}
