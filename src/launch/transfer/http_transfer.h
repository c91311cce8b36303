// HTTP transfers, one after the other, over connections that are kept. Only http and https, also
// after redirects; certificates are checked.
#pragma once

#include "framework/types.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

class HttpTransfer {
public:
    using ms = std::chrono::milliseconds;

    struct Request {
        std::string url;
        ms connectTimeout;
        bool onlyHead = false;
        u64 resumeFrom = 0;
        ms totalTimeout{0};                                    // 0: none
        ms timeoutForLength{0};                                // replaces it as soon as the length is known; 0: doesn't
        std::chrono::seconds silence{30};                      // without a single byte, then it's a timeout, too
        std::function<bool(std::string_view bytes)> onContent; // false ends the transfer with writeError
        // Called at least once a second; false ends the transfer. Without a known length total is 0.
        std::function<bool(double total, double now)> onProgress;
    };
    struct Result {
        int curlCode = 0; // 0: the server has answered, whatever the status says
        long status = 0;
        i64 length = -1; // as the server names it; -1: it doesn't
    };
    // The codes that mean something to us.
    enum : int { noHost = 6, noConnection = 7, writeError = 23, timeout = 28, rangeError = 33, aborted = 42 };

    HttpTransfer();
    ~HttpTransfer();

    Result perform(const Request& request);

private:
    struct Handle;
    std::unique_ptr<Handle> handle;
};

// How long failures go on before they count: a failure counts when `window` has passed since the last
// one that did; with countFirst every failure counts at once until the limit is reached. A transfer
// fails when more failures count than the limit allows.
class RetryWindow {
public:
    enum First { waitFirst, countFirst };
    explicit RetryWindow(std::chrono::milliseconds window, First first = waitFirst) : window(window), first(first) {}
    bool counts(bool isBelowLimit); // now

private:
    const std::chrono::milliseconds window;
    const First first;
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};
