// HTTP transfers, one after the other, over connections that are kept. Only http and https, also
// after redirects; certificates are checked. Caches on the way are asked for what the server has now.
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
        bool needsContent = true; // false: the page of a busy server is an answer like any other
        u64 resumeFrom = 0;
        ms totalTimeout{0}; // 0: none
        // Replaces it as soon as the length is known. A script names none: until then, each 1,000 bytes bring as much
        // time again. 0: neither.
        ms timeoutForLength{0};
        std::chrono::seconds silence{30};                      // without a single byte, then it's a timeout, too
        std::function<bool(std::string_view bytes)> onContent; // false ends the transfer with writeError
        // Called at least once a second; false ends the transfer. Without a known length total is 0.
        std::function<bool(double total, double now)> onProgress;
    };
    struct Result {
        int curlCode = 0; // 0: the server has answered, whatever the status says
        long status = 0;
        i64 length = -1; // as the server names it; -1: it doesn't
        bool isHtml = false;
        bool isFinal = false; // for whoever repeats transfers: another attempt would end like this one
    };
    // The codes that mean something to us. A busy server may send the content in a moment; its page is dropped. With
    // rangeError another answer has come than the rest that was asked for.
    enum : int {
        noHost = 6,
        noConnection = 7,
        busy = 22,
        writeError = 23,
        timeout = 28,
        rangeError = 33,
        aborted = 42
    };

    explicit HttpTransfer(std::string certificates = ""); // to trust; empty: those of the phone or the system
    ~HttpTransfer();

    // A phone keeps each certificate in a file of its own, under names that libcurl doesn't look for.
    static std::string joinCertificates(const std::string& folder);

    Result perform(const Request& request);

private:
    struct Handle;
    std::unique_ptr<Handle> handle;
    const std::string certificates;
};
