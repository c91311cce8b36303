/*
 * Brings the content of a URL into a file or a string, over as many attempts as the context
 * allows. For a file, the old target is first checked against its brief, then a new brief is
 * written, and `repeatTransfer` runs the attempts, whose bytes come in through `appendContent` and
 * `writePending`. Bytes are written first, then hashed and counted, and only then named in the
 * brief, so that a process that ends in between leaves something the next one can check. When the
 * server's content doesn't continue what is there, a second round begins with an empty file. Pages
 * stay in memory and have no brief.
 */
#include "launch/transfer/resumable_download.h"

#include "framework/bytes/stream.h"
#include "framework/durable.h"
#include "framework/text/config_loader.h"
#include "framework/text/text.h"
#include "launch/launch_times.h"

#include <algorithm>
#include <strings.h>
#include <thread>
#include <unistd.h>

using Kelm::formatText;

static constexpr u64 overlap = 4096;
static constexpr std::size_t blockSize = 65'536;

void DownloadContext::resumeRetry(u32 limit) {
    retryLimit = limit;
    retryCount = 0;
}

void DownloadContext::doInitialForDownloadProgressCreate(ms newWindow) {
    window = newWindow;
    windowStart = std::chrono::steady_clock::now();
    retryCount = 0;
    // While this is 0, a timeout of an attempt with doubled patience counts as two failures.
    furthest = 0;
}

bool DownloadContext::checkRetryForDownloadProgressInterrupt(u32 failures) {
    const auto now = std::chrono::steady_clock::now();
    // Failures within the window are free. With a window of 10 seconds, tries that fail after 3
    // and 8 seconds don't count; one after 11 does, and the next window begins there.
    if (now - windowStart <= window)
        return true;
    windowStart = now;
    // With a limit of 2 and a server that never answers, a first timeout that counts adds 1 and a
    // later one 2: 3 is more than 2, and the transfer ends. With a limit of 0, the first failure
    // that counts ends it.
    return (retryCount += furthest > 0 ? 1 : failures) <= retryLimit;
}

void DownloadContext::noteProgress(double bytes) {
    if (bytes <= furthest) // a connection that always breaks at the same place isn't tried for ever
        return;
    furthest = bytes;
    retryCount = 0;
}

void DownloadContext::waitForNextAttempt(ms pause) { std::this_thread::sleep_for(pause); }

HttpTransfer::Result repeatTransfer(DownloadContext& context, std::chrono::milliseconds window,
                                    const std::function<HttpTransfer::Result(int patience)>& attempt) {
    context.doInitialForDownloadProgressCreate(window);
    int patience = 1;
    while (true) {
        const HttpTransfer::Result result = attempt(patience);
        const bool ranOutOfTime = result.curlCode == HttpTransfer::timeout;
        // The retries are asked about last because the question itself may add a failure: a final
        // result or an interrupt leaves the count as it was. A timeout counts with the patience
        // that this attempt had, so the patience is raised only afterwards.
        if (result.curlCode == 0 || result.isFinal || context.checkCurrentDownloadProgressCustomInterrupt() ||
            !context.checkRetryForDownloadProgressInterrupt(ranOutOfTime ? patience : 1))
            return result;
        if (ranOutOfTime)
            patience = 2;
        const LaunchTimes& times = launchTimes();
        // The connection worked, but the server or this side refused the content; that has a pause
        // of its own.
        const bool isRefused = result.curlCode == HttpTransfer::writeError || result.curlCode == HttpTransfer::busy ||
                               result.curlCode == HttpTransfer::rangeError;
        context.waitForNextAttempt(isRefused ? times.afterRefusal : times.betweenAttempts);
    }
}

// Adds what was there before to the progress of a transfer, and lets the context end it.
static auto progressFrom(DownloadContext& context, u64 before) {
    return [&context, before](double total, double now) {
        // Without a known length nothing is noted, and such a transfer doesn't reset the count of
        // failures. With 6,000 bytes there before, a total of 4,000 and 1,000 received are
        // reported as 10,000 and 7,000.
        if (total > 0) {
            context.noteProgress(now + double(before));
            context.onCurrentDownloadProgressRatio(total + double(before), now + double(before));
        }
        return !context.checkCurrentDownloadProgressCustomInterrupt();
    };
}

// What an earlier download has left. It's empty when the brief can't be loaded or belongs to
// another URL or code; then nothing is resumed and nothing counts as whole.
struct FileIncreaseDownloader::Brief {
    u64 size = 0;
    std::string md5;
    u64 expected = 0; // the whole size; 0: unknown

    static Brief read(const std::string& path, const std::string& url, const std::string& identifyCode) {
        Kelm::ConfigLoader loader(Kelm::ConfigLoader::printEmpty);
        if (!loader.load(path))
            return {};
        const auto value = [&](const char* key) {
            const auto found = loader.find(key);
            return found == loader.end() ? std::string() : found->second;
        };
        if (value("sourceUrl") != Common::trimmed(url) || value("expandIdentifyCode") != Common::trimmed(identifyCode))
            return {};
        return {Kelm::ConfigItem{value("cumulatedSize")}.getIntegerU(), value("cumulatedMD5"),
                Kelm::ConfigItem{value("expectSize")}.getIntegerU()};
    }
};

FileIncreaseDownloader::FileIncreaseDownloader(HttpTransfer& http, DownloadContext& context,
                                               std::chrono::milliseconds window)
    : http(http),
      context(context),
      window(window) {}
FileIncreaseDownloader::~FileIncreaseDownloader() = default;

bool FileIncreaseDownloader::progressDownload(const std::string& target, const std::string& brief,
                                              const std::string& url, const std::string& identifyCode) {
    Brief before = Brief::read(brief, url, identifyCode);
    // At most two rounds: the second has an empty `before`, so the target is emptied and asked for
    // from byte 0.
    for (bool mayStartOver = true;; mayStartOver = false, before = {}) {
        lastStatus = 0;
        // Stands until a transfer brings its own code: when the target or the brief can't be
        // prepared, the caller sees a write error.
        lastCurlCode = HttpTransfer::writeError;
        if (!prepareForTargetFile(target, before))
            return false;
        if (acceptIfWhole(before))
            return true;
        // From here until the end, the brief describes a partial file: it has no `expectSize`.
        if (!startBrief(brief, url, identifyCode)) {
            close();
            return false;
        }

        const Outcome outcome = transfer(url);
        if (outcome == Outcome::done) {
            checkpointSize = position;
            checkpointMD5 = cumulater.calculateCurrent();
            // Bytes beyond the end, from a longer file before or a write that failed halfway, are
            // cut off, and the content is synced before the brief calls it finished. The mark for
            // that is `expectSize`, which `acceptIfWhole` compares with the checked size next
            // time.
            const bool whole =
                ftruncate(fileno(file.get()), off_t(position)) == 0 && fdatasync(fileno(file.get())) == 0 &&
                updateBrief(position, checkpointMD5) && std::fseek(briefFile.get(), 0, SEEK_END) == 0 &&
                std::fprintf(briefFile.get(), "expectSize=%-32llu\n", (unsigned long long)position) > 0 &&
                std::fflush(briefFile.get()) == 0;
            if (!whole)
                lastCurlCode = HttpTransfer::writeError;
            close();
            return whole;
        }
        // An empty MD5 matches no content. Should the download end here, by an interrupt or after
        // the second round, a later one fails in `resumeTargetFile` and starts over as well.
        if (outcome == Outcome::checkpointBroken)
            updateBrief(position, "");
        close();
        // After a mere failure, file and brief stay as they are, and a later call can go on from
        // there.
        if (outcome == Outcome::failed || !mayStartOver || context.checkCurrentDownloadProgressCustomInterrupt())
            return false;
    }
}

bool FileIncreaseDownloader::acceptIfComplete(const std::string& target, const std::string& brief,
                                              const std::string& url, const std::string& identifyCode) {
    const Brief before = Brief::read(brief, url, identifyCode);
    // `resumeTargetFile` goes back by the overlap, so a content of 4,096 bytes or less is never
    // accepted here. The server isn't asked, and the brief is only read.
    return before.expected > overlap && resumeTargetFile(target, before) && acceptIfWhole(before);
}

bool FileIncreaseDownloader::acceptIfWhole(const Brief& before) {
    // `checkpointSize` isn't 0 only when `resumeTargetFile` has just confirmed the MD5, so equal
    // sizes mean that the content itself has been checked, too.
    if (before.expected == 0 || before.expected != checkpointSize)
        return false;
    lastCurlCode = 0;
    lastStatus = 0;
    position = checkpointSize;
    context.onCurrentDownloadProgressRatio(double(position), double(position));
    close();
    return true;
}

i64 FileIncreaseDownloader::fetchFileLength(const std::string& url) {
    const auto attempt = [&](int patience) {
        // The silence is rounded up to whole seconds: a window of 1,500 ms gives 2 seconds, and
        // one of 400 ms gives 1 instead of 0. The progress serves only the interrupt here and
        // doesn't reset the count of failures.
        return http.perform(
            {.url = url,
             .connectTimeout = window * patience,
             .onlyHead = true,
             .silence = std::chrono::ceil<std::chrono::seconds>(window * patience),
             .onProgress = [this](double, double) { return !context.checkCurrentDownloadProgressCustomInterrupt(); }});
    };
    const auto result = repeatTransfer(context, window, attempt);
    lastCurlCode = result.curlCode;
    lastStatus = result.status;
    // An error page has a length as well, so only a 200 counts.
    return result.curlCode || result.status != 200 ? -1 : result.length;
}

FileIncreaseDownloader::Outcome FileIncreaseDownloader::transfer(const std::string& url) {
    const auto attempt = [&](int patience) {
        // What the last attempt received but didn't write is dropped: `position` hasn't counted
        // it, and the server is asked for it again.
        pending.clear();
        attemptStart = position;
        HttpTransfer::Request request{.url = url,
                                      .connectTimeout = window * patience,
                                      .resumeFrom = position,
                                      .timeoutForLength = launchTimes().wholeTransfer,
                                      .onContent = [this](std::string_view bytes) { return appendContent(bytes); },
                                      .onProgress = progressFrom(context, position)};
        HttpTransfer::Result result = http.perform(request);
        // The rest that didn't fill a block is still in memory when the server has finished.
        if (result.curlCode == 0 && !writePending(pending.size()))
            result.curlCode = HttpTransfer::writeError;
        // A 416 says that the file ends before, or that the page of a network on the way does.
        const bool hasNoRest =
            result.curlCode == HttpTransfer::rangeError && (result.status == 200 || result.status == 416);
        // Two cases that another attempt can't mend: the server sends everything from the start
        // but not the rest, or the repeated bytes don't lead to the checkpoint's MD5. The first
        // costs a further request, so it's asked only after a 200 or 416.
        result.isFinal = (hasNoRest && isSentFromStart(url)) || !checkPointCheck();
        return result;
    };
    const HttpTransfer::Result result = repeatTransfer(context, window, attempt);
    lastCurlCode = result.curlCode;
    lastStatus = result.status;
    const bool isRefused = result.curlCode == HttpTransfer::rangeError && result.status >= 400;
    if (result.isFinal || (isRefused && isSentFromStart(url))) // one refusal alone may be a passing failure
        return Outcome::checkpointBroken;
    if (result.curlCode)
        return Outcome::failed;
    // An end without an error before the checkpoint means a content shorter than the one in the
    // file, such as 9,000 bytes against 10,000. The MD5 at the checkpoint has not been compared
    // then.
    if (position < checkpointSize) {
        lastCurlCode = -1;
        return Outcome::checkpointBroken;
    }
    return Outcome::done;
}

// A server that doesn't go on from a later byte may still send everything. Only then what is there may go. A page is
// rather the login of a network on the way, unless it's long enough, or begins like the file: scripts name no length.
bool FileIncreaseDownloader::isSentFromStart(const std::string& url) {
    bool isSame = false;
    const auto compare = [&](std::string_view bytes) {
        // Only the first piece is compared, and at most 4,096 bytes of it: a piece of 1,400
        // against the file's first 1,400. When the file is shorter than that, it doesn't count as
        // the same.
        std::string own(std::min<std::size_t>(bytes.size(), overlap), '\0');
        isSame = pread(fileno(file.get()), own.data(), own.size(), 0) == ssize_t(own.size()) && bytes.starts_with(own);
        return false; // that is enough
    };
    const auto goesOn = [this](double, double) { return !context.checkCurrentDownloadProgressCustomInterrupt(); };
    const auto result =
        http.perform({.url = url, .connectTimeout = window, .onContent = compare, .onProgress = goesOn});
    // The curl code is left out because `compare` ends the transfer itself, which makes it a
    // writeError. An unknown length is -1 and doesn't reach `position`.
    return result.status == 200 && (!result.isHtml || isSame || result.length >= i64(position));
}

bool FileIncreaseDownloader::prepareForTargetFile(const std::string& path, const Brief& before) {
    // With a size of 4,096 or less, going back by the overlap would lead to the beginning or
    // before it.
    if (before.size > overlap && resumeTargetFile(path, before))
        return true;
    // An interrupt also makes the check of the old content fail, so it has to be asked for before
    // the file is opened in the mode that empties it.
    if (context.checkCurrentDownloadProgressCustomInterrupt())
        return false; // what is there stays for the next time
    cumulater.clear();
    position = checkpointSize = 0;
    checkpointMD5.clear();
    file.reset(std::fopen(path.c_str(), "wb+"));
    return file != nullptr;
}

bool FileIncreaseDownloader::resumeTargetFile(const std::string& path, const Brief& before) {
    file.reset(std::fopen(path.c_str(), "rb+"));
    if (!file)
        return false;
    cumulater.clear();
    // With 10,000 bytes in the brief, the accumulator takes the first 5,904 and stays there. A
    // copy goes on over the last 4,096 and has to arrive at the brief's MD5. Later the server's
    // own 4,096 bytes take the original to the same point, where `checkPointCheck` compares again.
    position = before.size - overlap;
    const auto goesOn = [this](u64) { return !context.checkCurrentDownloadProgressCustomInterrupt(); };
    if (Wrap::CumulateFileLeftContentMD5(file.get(), cumulater, position, goesOn) != position)
        return false;
    MD5Cumulater whole(cumulater);
    if (Wrap::CumulateFileLeftContentMD5(file.get(), whole, overlap) != overlap ||
        strcasecmp(whole.calculateCurrent().c_str(), before.md5.c_str()) != 0)
        return false;
    checkpointSize = before.size;
    checkpointMD5 = before.md5;
    return true;
}

bool FileIncreaseDownloader::appendContent(std::string_view bytes) {
    // Up to the checkpoint the bytes are in the file already and only go through the accumulator.
    // From 5,904 towards 10,000, a first piece of 3,000 is all known; of a second one 1,096 are,
    // and 1,904 are new. Nothing new is kept before the MD5 agrees.
    if (position < checkpointSize) {
        const std::size_t known = std::min<u64>(bytes.size(), checkpointSize - position);
        cumulater.append(bytes.substr(0, known));
        position += known;
        bytes.remove_prefix(known);
        if (!checkPointCheck())
            return false;
    }
    pending += bytes;
    // Writes end at multiples of 65,536 from the attempt's start: of 70,000 bytes, 4,464 wait.
    // Repeated bytes count in this sum but aren't in `pending`, so the remainder can be larger
    // than it; without the minimum the subtraction would wrap around.
    const std::size_t beyondBlock = (position + pending.size() - attemptStart) % blockSize;
    return writePending(pending.size() - std::min(beyondBlock, pending.size()));
}

bool FileIncreaseDownloader::writePending(std::size_t length) {
    if (length == 0)
        return true;
    const int handle = fileno(file.get());
    // True when this write reaches or passes a multiple of `mostUnsynced`. Were that 1,000, 20
    // bytes from 990 on would end at 1,010, and the remainder 10 is less than 20.
    const bool isSyncDue = (position + length) % Kelm::mostUnsynced < length;
    if (pwrite(handle, pending.data(), length, off_t(position)) != ssize_t(length) ||
        (isSyncDue && fdatasync(handle) != 0))
        return false; // part of it may have come through: the next attempt writes over it
    // Hash, position and brief follow the write, so that the brief names no byte that wasn't
    // written.
    cumulater.append(pending.data(), length);
    position += length;
    pending.erase(0, length);
    return updateBrief(position, cumulater.calculateCurrent());
}

// Also true when there is nothing to compare: without a checkpoint, or while `position` isn't
// exactly at it.
bool FileIncreaseDownloader::checkPointCheck() const {
    return checkpointSize == 0 || position != checkpointSize ||
           strcasecmp(cumulater.calculateCurrent().c_str(), checkpointMD5.c_str()) == 0;
}

// Padded to 32 characters, the length of an MD5 in hex, the lines keep their length, and new ones
// cover the old ones completely. A size of 0 becomes blank.
static std::string briefStatusLines(u64 size, const std::string& md5) {
    return formatText("cumulatedMD5=%-32s\ncumulatedSize=%-32s\n", md5.c_str(),
                      size ? std::to_string(size).c_str() : "");
}

bool FileIncreaseDownloader::startBrief(const std::string& path, const std::string& url,
                                        const std::string& identifyCode) {
    const std::string head = formatText("sourceUrl=%s\nexpandIdentifyCode=%s\n", url.c_str(), identifyCode.c_str());
    // Replacing the whole file also drops the `expectSize` of a finished download. Afterwards only
    // the lines behind the head change, in place, so the file is opened without being emptied.
    if (!Kelm::replaceFile(path, head + briefStatusLines(checkpointSize, checkpointMD5)))
        return false;
    briefFile.reset(std::fopen(path.c_str(), "rb+"));
    briefStatus = long(head.size());
    return briefFile != nullptr;
}

bool FileIncreaseDownloader::updateBrief(u64 size, const std::string& md5) {
    const std::string lines = briefStatusLines(size, md5);
    return pwrite(fileno(briefFile.get()), lines.data(), lines.size(), briefStatus) == ssize_t(lines.size());
}

// Position and MD5 stay, for the getters that are asked after the download.
void FileIncreaseDownloader::close() {
    file.reset();
    briefFile.reset();
    pending.clear();
}

PageContentDownloader::PageContentDownloader(HttpTransfer& http, DownloadContext& context,
                                             std::chrono::milliseconds window)
    : http(http),
      context(context),
      window(window) {}

bool PageContentDownloader::progressDownload(const std::string& url, std::string& text) {
    text.clear();
    const auto attempt = [&](int) {
        // What has come so far stays in `text`, and the next attempt asks only for the rest. The
        // patience isn't used: each attempt has the plain window to connect in.
        HttpTransfer::Request request{.url = url,
                                      .connectTimeout = window,
                                      .resumeFrom = text.size(),
                                      .timeoutForLength = launchTimes().wholeTransfer,
                                      .onContent =
                                          [&](std::string_view bytes) {
                                              text += bytes;
                                              return text.size() <= longest;
                                          },
                                      .onProgress = progressFrom(context, text.size())};
        HttpTransfer::Result result = http.perform(request);
        // Too long a text ends as a writeError, which would otherwise be tried again and end the
        // same way.
        result.isFinal = text.size() > longest;
        if (result.curlCode == HttpTransfer::rangeError)
            text.clear(); // the next attempt starts over
        return result;
    };
    const HttpTransfer::Result result = repeatTransfer(context, window, attempt);
    lastStatus = result.status;
    // True says that the transfer came to its end; the status is for the caller to check. After
    // false, `text` may hold a part.
    return result.curlCode == 0;
}

std::string generateByteSizeToStringDesc(u64 bytes, int precision) {
    static constexpr const char* units[] = {"B", "K", "M", "G", "T"};
    double value = double(bytes);
    int divisions = 0;
    for (; value >= 1024 && divisions < 4; ++divisions)
        value /= 1024;
    // Three decimals at most for each division, so bytes have none: 1,000 is "1000B". Without
    // decimals the value is cut, not rounded: 1,900 gives "1K" with precision 0, but "1.9K" with
    // 1.
    const int digits = std::min(3 * divisions, precision);
    return digits > 0 ? formatText("%.*f%s", digits, value, units[divisions])
                      : formatText("%d%s", int(value), units[divisions]);
}
