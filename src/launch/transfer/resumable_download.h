// Downloads that survive broken connections and the end of the process.
//
// A file has a "brief" beside it: a small text that says from where it comes, how much of it is there
// and the MD5 of that. A later download of the same thing asks for the last 4,096 bytes again and goes
// on only when they, and all before them, are what the server still has; else it starts over.
#pragma once

#include "framework/bytes/digest.h"
#include "launch/transfer/http_transfer.h"

#include <atomic>
#include <cstdio>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

// How the owner of a transfer takes part in it, on the thread that transfers, and how often it is tried
// again. Failures have to go on for a window before they count as one; when more of them count than the
// limit allows, the transfer has failed. The limit is 0 unless the owner sets it.
class DownloadContext {
public:
    using ms = std::chrono::milliseconds;

    virtual ~DownloadContext() = default;

    void resumeRetry(u32 limit); // from now on, and what has counted is forgotten; any thread

    void doInitialForDownloadProgressCreate(ms window); // a transfer begins
    // After a try that has failed; true: try again. It counts as so many failures, or as one when the transfer has got
    // on before.
    bool checkRetryForDownloadProgressInterrupt(u32 failures);
    void noteProgress(double bytes); // what has counted is forgotten, too
    bool hasUsedUpRetries() const { return retryCount > retryLimit; }

    virtual void onCurrentDownloadProgressRatio(double /*total*/, double /*now*/) {} // bytes; both are known
    virtual bool checkCurrentDownloadProgressCustomInterrupt() { return false; }     // true: stop
    virtual void waitForNextAttempt(ms pause);

private:
    ms window{};
    std::chrono::steady_clock::time_point windowStart;
    std::atomic<u32> retryCount{0}, retryLimit{0};
    double furthest = 0; // bytes
};

// Tries until it succeeds, the result is final, or the context has had enough. An attempt may take `patience` times as
// long as the first one: that is 1, and 2 once one has run out of time. When a longer one does so, too, it counts as
// two failures: players shall soon hear of a server that never answers.
HttpTransfer::Result repeatTransfer(DownloadContext& context, std::chrono::milliseconds window,
                                    const std::function<HttpTransfer::Result(int patience)>& attempt);

class FileIncreaseDownloader {
public:
    // Failures within the window, which is also the time to connect in, are tried again unasked.
    FileIncreaseDownloader(HttpTransfer& http, DownloadContext& context, std::chrono::milliseconds window);
    ~FileIncreaseDownloader();

    // The code says which content is wanted: another one behind the same URL starts over. After a success
    // the whole target is on the disk.
    bool progressDownload(const std::string& target, const std::string& brief, const std::string& url,
                          const std::string& identifyCode);
    // True: the brief says that the target is the whole content of the URL, and its MD5 agrees. It counts
    // as downloaded.
    bool acceptIfComplete(const std::string& target, const std::string& brief, const std::string& url,
                          const std::string& identifyCode);
    i64 fetchFileLength(const std::string& url); // -1 when the server doesn't tell

    int getLastCurlCode() const { return lastCurlCode; }   // -1: shorter than what was there before
    long getLastUrlResponse() const { return lastStatus; } // 0: the file was whole already
    u64 getLastContentSize() const { return position; }
    const std::string& getLastContentMD5() const { return checkpointMD5; } // after a success

private:
    struct Brief;
    struct CloseFile {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    using File = std::unique_ptr<std::FILE, CloseFile>;
    enum class Outcome { done, failed, checkpointBroken };

    bool prepareForTargetFile(const std::string& path, const Brief& before);
    bool acceptIfWhole(const Brief& before);
    bool resumeTargetFile(const std::string& path, const Brief& before);
    Outcome transfer(const std::string& url);
    bool isSentFromStart(const std::string& url);
    bool appendContent(std::string_view bytes);
    bool writePending(std::size_t length);
    bool checkPointCheck() const;
    bool startBrief(const std::string& path, const std::string& url, const std::string& identifyCode);
    bool updateBrief(u64 size, const std::string& md5);
    void close();

    HttpTransfer& http;
    DownloadContext& context;
    const std::chrono::milliseconds window;

    File file;
    u64 position = 0;     // within the file, of the next byte; all before it are in the accumulator
    u64 attemptStart = 0; // the blocks count from the first byte that the server sends
    MD5Cumulater cumulater;
    std::string pending;    // received, not yet in the file
    u64 checkpointSize = 0; // 0: none
    std::string checkpointMD5;

    File briefFile;
    long briefStatus = 0; // where its changing lines begin

    int lastCurlCode = 0;
    long lastStatus = 0;
};

class PageContentDownloader {
public:
    static constexpr std::size_t longest = 16 << 20; // a longer text is refused

    PageContentDownloader(HttpTransfer& http, DownloadContext& context, std::chrono::milliseconds window);
    bool progressDownload(const std::string& url, std::string& text);
    long getLastUrlResponse() const { return lastStatus; }

private:
    HttpTransfer& http;
    DownloadContext& context;
    const std::chrono::milliseconds window;
    long lastStatus = 0;
};

std::string generateByteSizeToStringDesc(u64 bytes, int precision); // "1.5K" for 1536 and 1
