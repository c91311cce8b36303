#include "launch/transfer/http_transfer.h"

#include "framework/files.h"

#include <curl/curl.h>
#include <new>
#include <strings.h>

struct HttpTransfer::Handle {
    CURL* curl = curl_easy_init();
    // A proxy that has a copy asks whether it's still current. With "no-cache" it would fetch each package anew for
    // each player.
    curl_slist* headers = curl_slist_append(nullptr, "Cache-Control: max-age=0");
    ~Handle() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }
};

namespace {

struct Call {
    const HttpTransfer::Request& request;
    CURL* curl;
    bool isLengthKnown = false;

    long status() const {
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        return status;
    }
    // To a question for the head alone some gateways never say anything else.
    bool isBusy() const {
        const long code = status();
        return (code == 429 || (code >= 502 && code <= 504)) && request.needsContent && !request.onlyHead;
    }
    bool isContent() const { return request.resumeFrom ? status() == 206 : !isBusy(); } // else a page about a failure
};

std::size_t takeContent(char* bytes, std::size_t size, std::size_t count, void* data) {
    const Call& call = *static_cast<Call*>(data);
    const std::size_t length = size * count;
    if (!call.request.onContent || !call.isContent())
        return length;
    return call.request.onContent({bytes, length}) ? length : (length ? 0 : 1);
}

int takeProgress(void* data, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    Call& call = *static_cast<Call*>(data);
    const HttpTransfer::Request& request = call.request;
    if (!call.isContent()) {
        total = 0;
    } else if (request.timeoutForLength.count()) {
        call.isLengthKnown |= total > 0;
        const auto timeout = call.isLengthKnown ? request.timeoutForLength : request.totalTimeout * (1 + now / 1000);
        curl_easy_setopt(call.curl, CURLOPT_TIMEOUT_MS, long(timeout.count()));
    }
    return !request.onProgress || request.onProgress(double(total), double(now)) ? 0 : 1;
}

}

HttpTransfer::HttpTransfer(std::string certificates) : certificates(std::move(certificates)) {
    static const CURLcode initialised = curl_global_init(CURL_GLOBAL_ALL);
    handle = std::make_unique<Handle>();
    if (initialised != CURLE_OK || !handle->curl || !handle->headers)
        throw std::bad_alloc();
}
HttpTransfer::~HttpTransfer() = default;

std::string HttpTransfer::joinCertificates(const std::string& folder) {
    std::string joined;
    for (const std::string& name : Kelm::listFileNames(folder)) {
        if (const auto text = Kelm::readFileOfPath(Kelm::joinRelativePath(folder, name)))
            joined += *text + "\n";
    }
    return joined;
}

static const std::string& certificatesOfPhone() { // none elsewhere
    static const std::string certificates = [] {
        const std::string current = HttpTransfer::joinCertificates("/apex/com.android.conscrypt/cacerts");
        return current.empty() ? HttpTransfer::joinCertificates("/system/etc/security/cacerts") : current;
    }();
    return certificates;
}

HttpTransfer::Result HttpTransfer::perform(const Request& request) {
    CURL* curl = handle->curl;
    Call call{request, curl};
    curl_easy_reset(curl);
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 2L);
    const std::string& trusted = certificates.empty() ? certificatesOfPhone() : certificates;
    if (!trusted.empty()) {
        curl_blob blob{const_cast<char*>(trusted.data()), trusted.size(), CURL_BLOB_NOCOPY};
        curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &blob);
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, handle->headers);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);       // doesn't wait for a name server that keeps silent
    curl_easy_setopt(curl, CURLOPT_BUFFERSIZE, 100'000L); // fewer turns than with the usual 16 KiB
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 20L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(request.connectTimeout.count()));
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(request.totalTimeout.count()));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.silence.count()));
    curl_easy_setopt(curl, CURLOPT_NOBODY, request.onlyHead ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_RESUME_FROM_LARGE, curl_off_t(request.resumeFrom));
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, takeContent);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &call);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, takeProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &call);

    Result result;
    result.curlCode = curl_easy_perform(curl);
    result.status = call.status();
    curl_off_t length = -1;
    curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    result.length = length;
    const char* type = nullptr;
    curl_easy_getinfo(curl, CURLINFO_CONTENT_TYPE, &type);
    result.isHtml = type && strncasecmp(type, "text/html", 9) == 0;

    if (call.isBusy() && result.curlCode != aborted)
        result.curlCode = busy;
    else if (result.curlCode == 0 && request.resumeFrom && result.status != 206)
        result.curlCode = rangeError; // an empty answer or a 416, in which curl sees no fault
    return result;
}
