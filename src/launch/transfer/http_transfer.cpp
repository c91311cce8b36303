#include "launch/transfer/http_transfer.h"

#include <curl/curl.h>
#include <new>

struct HttpTransfer::Handle {
    CURL* curl = curl_easy_init();
    ~Handle() { curl_easy_cleanup(curl); }
};

namespace {

struct Call {
    const HttpTransfer::Request& request;
    CURL* curl;
    bool isLengthKnown = false;
};

std::size_t takeContent(char* bytes, std::size_t size, std::size_t count, void* call) {
    const auto& request = static_cast<Call*>(call)->request;
    const std::size_t length = size * count;
    return !request.onContent || request.onContent({bytes, length}) ? length : (length ? 0 : 1);
}

int takeProgress(void* data, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    Call& call = *static_cast<Call*>(data);
    if (total > 0 && !call.isLengthKnown) {
        call.isLengthKnown = true;
        if (call.request.timeoutForLength.count())
            curl_easy_setopt(call.curl, CURLOPT_TIMEOUT_MS, long(call.request.timeoutForLength.count()));
    }
    return !call.request.onProgress || call.request.onProgress(double(total), double(now)) ? 0 : 1;
}

}

HttpTransfer::HttpTransfer() {
    static const CURLcode initialised = curl_global_init(CURL_GLOBAL_ALL);
    handle = std::make_unique<Handle>();
    if (initialised != CURLE_OK || !handle->curl)
        throw std::bad_alloc();
}
HttpTransfer::~HttpTransfer() = default;

HttpTransfer::Result HttpTransfer::perform(const Request& request) {
    CURL* curl = handle->curl;
    Call call{request, curl};
    curl_easy_reset(curl);
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 2L);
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
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &result.status);
    curl_off_t length = -1;
    curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    result.length = length;
    return result;
}
