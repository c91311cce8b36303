/*
 * Drives the file downloader, the text loader and the transfer below them against a local server
 * that breaks off, refuses, stalls or sends something else. A download leaves two files: the
 * content, and a brief with its address, identify code, MD5 and size so far. A later call with the
 * same address and code reads both to decide whether to go on or start over. The tests swap the
 * page with server.put between calls, or from a second thread during one, then check the bytes on
 * disk, the requests sent and the curl code.
 */
#include "launch/transfer/resumable_download.h"

#include "framework/sockets/silent_name_server.h"
#include "launch/game.h"
#include "practice/patch_server.h"

#include <gtest/gtest.h>

using practice::Page;
using Requests = std::vector<std::string>;

namespace {

// Stands in for the launcher's side of a download: it decides when to stop, and records the pause
// asked for before another try and the final progress report.
struct Context : DownloadContext {
    std::string ratios;
    bool stop = false, failsAtOnce = false;
    std::chrono::milliseconds lastPause{0};

    void onCurrentDownloadProgressRatio(double total, double now) override {
        // Earlier reports are dropped and a later one overwrites the text, so it shows the end of
        // a transfer: 200000 of 200000 bytes becomes "200000/200000".
        if (now >= total)
            ratios = std::to_string(int(now)) + "/" + std::to_string(int(total));
    }
    bool checkCurrentDownloadProgressCustomInterrupt() override { return stop; }
    void waitForNextAttempt(std::chrono::milliseconds pause) override {
        lastPause = pause;
        // With failsAtOnce the first pause sets stop, and the interrupt check then ends the call,
        // so a download gives up after one failure. Without it this line clears stop again.
        stop = failsAtOnce;
        doInitialForDownloadProgressCreate(ms(0)); // the second failure counts, however fast the machine is
        // The window was just set to 0 ms, so one millisecond is enough to be past it at the next
        // failure.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
};

struct ResumableDownload : testing::Test {
    practice::PatchServer server;
    Scratch folder;
    Context context;
    HttpTransfer http;
    // Members are built in the order of their declaration, so http and context have to stand above
    // the downloader that is given both.
    FileIncreaseDownloader downloader{http, context, std::chrono::minutes(1)};
    const std::string bytes = noise(200'000);

    // The default code stays the same from call to call, so a second call is about the same
    // content and may go on with the part that is there.
    bool download(const std::string& code = "1") {
        return downloader.progressDownload(folder.path + "file", folder.path + "brief", server.url("/file"), code);
    }
    // Breaks off after so many bytes; what was in the last block of 64 KiB is lost.
    void downloadPart(std::size_t length) {
        // Without a brief the downloader can't go on with an older part, so what is on disk
        // afterwards comes from this page alone. Cut after 150,000 bytes, it leaves two whole
        // blocks: 2 * 65,536 = 131,072.
        std::filesystem::remove(folder.path + "brief");
        server.put("/file", {.bytes = bytes, .cutAfter = length});
        context.failsAtOnce = true;
        ASSERT_FALSE(download());
        // Both flags have to go back: the failure has set stop, and the next download would be
        // interrupted by it.
        context.failsAtOnce = context.stop = false;
    }
};

// The brief keeps its sizes 32 characters wide: "200000" gets 26 spaces. The text must not be
// longer than 32, since the unsigned subtraction would wrap around to a huge count.
std::string padded(const std::string& text) { return text + std::string(32 - text.size(), ' '); }

}

TEST_F(ResumableDownload, WritesTheBriefOfAWholeFile) {
    server.put("/file", {bytes});
    ASSERT_TRUE(download("1.0"));
    EXPECT_TRUE(folder.read("file") == bytes);
    EXPECT_EQ(folder.read("brief"), "sourceUrl=" + server.url("/file") + "\nexpandIdentifyCode=1.0\ncumulatedMD5=" +
                                        Wrap::GenBufferMD5Str(bytes) + "\ncumulatedSize=" + padded("200000") +
                                        "\nexpectSize=" + padded("200000") + "\n");
    EXPECT_EQ(downloader.getLastContentMD5(), Wrap::GenBufferMD5Str(bytes));
    EXPECT_EQ(downloader.getLastUrlResponse(), 200);
    EXPECT_EQ(context.ratios, "200000/200000");

    ASSERT_TRUE(download("1.0"));
    // No request was made in this call, so there is no status: 0 instead of the 200 of the call
    // before.
    EXPECT_EQ(downloader.getLastUrlResponse(), 0);
    EXPECT_EQ(server.requests().size(), 1u); // it was whole
    ASSERT_TRUE(download("1.1"));
    EXPECT_EQ(server.requests(), (Requests{"GET /file", "GET /file"})); // another content

    std::string damaged = bytes;
    // One flipped bit leaves the size as the brief has it, so only a look at the content can tell
    // that the file isn't whole any more.
    damaged[5] ^= 1;
    folder.write("file", damaged);
    ASSERT_TRUE(download("1.1"));
    EXPECT_TRUE(folder.read("file") == bytes) << "the brief alone doesn't make it whole";
}

TEST_F(ResumableDownload, GoesOnBehindWhatIsThere) {
    downloadPart(150'000);
    EXPECT_EQ(folder.read("file").size(), 131'072u);
    server.put("/file", {bytes});
    // The size in the brief counts, not that of the file: the surplus bytes have to be dropped. It
    // goes on 4,096 bytes before the recorded end, 131,072 - 4,096 = 126,976, and compares this
    // overlap with what is there.
    folder.write("file", folder.read("file") + "written, but not yet in the brief");
    ASSERT_TRUE(download());
    EXPECT_EQ(server.requests().back(), "GET /file bytes=126976-");
    EXPECT_TRUE(folder.read("file") == bytes);
    EXPECT_EQ(context.ratios, "200000/200000");
}

TEST_F(ResumableDownload, BlocksCountFromTheOverlap) {
    downloadPart(150'000);
    server.put("/file", {.bytes = bytes, .cutAfter = 199'000});
    context.failsAtOnce = true;
    ASSERT_FALSE(download());
    // The first block of the continued download starts at the overlap, not at the end of the part:
    // 126,976 + 65,536 = 192,512. The next one would end at 258,048, so what came of it before the
    // cut at 199,000 is lost.
    EXPECT_EQ(folder.read("file").size(), 192'512u);
}

TEST_F(ResumableDownload, StartsOverWhenTheOverlapDiffers) {
    downloadPart(150'000);
    const std::string other = noise(180'000, 2);
    server.put("/file", {other});
    ASSERT_TRUE(download());
    EXPECT_TRUE(folder.read("file") == other);

    downloadPart(150'000);
    // The continued request would start at 126,976, behind the end of this content.
    server.put("/file", {bytes.substr(0, 100'000)}); // shorter than what is there
    ASSERT_TRUE(download());
    EXPECT_TRUE(folder.read("file") == bytes.substr(0, 100'000));

    downloadPart(150'000);
    std::string damaged = folder.read("file");
    // Byte 5 lies far before the overlap, which therefore matches. The damage has to be found by
    // other means, and the last request must be one for the whole file, without a range.
    damaged[5] ^= 1;
    folder.write("file", damaged);
    server.put("/file", {bytes});
    ASSERT_TRUE(download());
    EXPECT_EQ(server.requests().back(), "GET /file");
    EXPECT_TRUE(folder.read("file") == bytes);
}

TEST_F(ResumableDownload, StartsOverOnAServerWithoutRanges) {
    const char* const html = "text/html; charset=utf-8";
    const struct {
        const char* reason;
        Page page;
        std::size_t requests;
    } cases[] = {{"sends everything at once", {.bytes = bytes, .ranges = false}, 3},
                 {"calls its files pages", {.bytes = bytes, .ranges = false, .type = html}, 3},
                 {"a script sends the file", {.bytes = bytes, .ranges = false, .length = false, .type = html}, 3},
                 {"says that nothing follows", {.bytes = bytes, .ranges = false, .rangeStatus = 416}, 3},
                 {"refuses to go on, but not at once", {.bytes = bytes, .ranges = false, .rangeStatus = 403}, 4}};
    // Each case gets a fresh part, and only requests made after it are counted. A 403 costs one
    // request more than a 416, which says clearly that the range can't be had.
    for (const auto& [reason, page, requests] : cases) {
        downloadPart(150'000);
        server.put("/file", page);
        const std::size_t before = server.requests().size();
        EXPECT_TRUE(download()) << reason;
        EXPECT_TRUE(folder.read("file") == bytes) << reason;
        EXPECT_EQ(server.requests().size() - before, requests) << reason;
    }
}

// Counterpart of the test above: these answers aren't the file, so starting over would throw away
// 131,072 good bytes for nothing. A busy server ends as 22, curl's code for an HTTP error, and the
// others as 33, its code for a range that failed.
TEST_F(ResumableDownload, KeepsThePartWhenSomethingElseComes) {
    const std::string login = "<html>Room number?</html>";
    const struct {
        const char* reason;
        Page page;
        int code;
    } cases[] = {{"a busy server", {.bytes = "try later", .status = 503, .ranges = false}, 22},
                 {"a busy server without words", {.bytes = "", .status = 429}, 22},
                 {"a file that is gone for a moment", {.bytes = "no such file", .status = 404, .ranges = false}, 33},
                 {"a refusal without words", {.bytes = "", .status = 403}, 33},
                 {"the login page of a network", {.bytes = login, .ranges = false, .type = "text/html"}, 33},
                 {"one without a length", {.bytes = login, .ranges = false, .length = false, .type = "text/html"}, 33},
                 {"a short one", {.bytes = login, .ranges = false, .rangeStatus = 416, .type = "text/html"}, 33}};
    // Made once for all cases: each works on what the ones before have left, so the last download
    // proves that 14 failed calls did no harm.
    downloadPart(150'000);
    for (const auto& [reason, page, code] : cases) {
        server.put("/file", page);
        // The part has to survive both ways out: running out of tries, and being interrupted,
        // which shows as 23, curl's code for a failed write.
        for (const bool stop : {false, true}) {
            context.stop = stop;
            EXPECT_FALSE(download());
            EXPECT_TRUE(folder.read("file") == bytes.substr(0, 131'072)) << reason << stop;
            EXPECT_EQ(downloader.getLastCurlCode(), stop ? 23 : code) << reason;
        }
        context.stop = false;
        EXPECT_EQ(context.lastPause, launchTimes().afterRefusal) << reason;
    }
    server.put("/file", {bytes});
    ASSERT_TRUE(download());
    EXPECT_EQ(server.requests().back(), "GET /file bytes=126976-");
    EXPECT_TRUE(folder.read("file") == bytes);
}

TEST_F(ResumableDownload, SurvivesBreaksWithinOneCall) {
    // So many tries that the count can't end the call before the other thread has repaired the
    // page.
    context.resumeRetry(~0u);
    const Page pages[] = {{bytes},
                          {.bytes = bytes, .ranges = false, .rangeStatus = 416},
                          {.bytes = bytes, .ranges = false, .length = false, .type = "text/html"}};
    for (const Page& page : pages) {
        std::filesystem::remove(folder.path + "brief");
        server.put("/file", {.bytes = bytes, .cutAfter = 150'000});
        const std::size_t before = server.requests().size();
        std::thread repair([&] {
            // Three requests have to arrive at the broken page first, so the call has met more
            // than one break before the good page appears.
            waitWhile([&] { return server.requests().size() < before + 3; });
            server.put("/file", page);
        });
        EXPECT_TRUE(download());
        // The thread uses page and before by reference, so it must end before the next round
        // changes them.
        repair.join();
        EXPECT_TRUE(folder.read("file") == bytes) << page.rangeStatus << page.type;
    }
}

// The number handed to each try is how many windows it may last. It goes from 1 to 2 after a
// timeout and stays there, even after progress; progress only gives back the tries. A silent
// server thus costs 1 + 2 + 2 = 5 windows, while failures without a connection use the first try
// and all 3 repeats.
TEST(RepeatTransfer, HasMorePatienceAfterATryThatRanOutOfTime) {
    using Transfer = HttpTransfer;
    struct : DownloadContext {
        void waitForNextAttempt(ms) override {}
    } context;
    context.resumeRetry(3);
    struct Case {
        const char* reason;
        std::vector<int> codes, patience;
    };
    const int none = Transfer::noConnection, late = Transfer::timeout, brokenOff = -1; // after some progress
    const Case cases[] = {
        {"a silent server is told after five times the window", {late, late, late}, {1, 2, 2}},
        {"who has no connection gets all tries", {none, none, none, none}, {1, 1, 1, 1}},
        {"a lost connection doesn't count twice, and the line is still slow", {none, late, none, 0}, {1, 1, 2, 2}},
        {"a download survives a second tunnel", {late, brokenOff, late, late, 0}, {1, 2, 2, 2, 2}},
    };
    for (const Case& c : cases) {
        std::vector<int> patience;
        repeatTransfer(context, std::chrono::milliseconds(0), [&](int times) {
            patience.push_back(times);
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // longer than the window: each failure counts
            // Behind the end of the list a try succeeds, so a loop that goes on too long ends
            // anyway and shows up as one number too many.
            const int code = patience.size() > c.codes.size() ? 0 : c.codes[patience.size() - 1];
            // A broken transfer is a timeout that had brought something: the progress is noted
            // first, then the timeout returned.
            if (code == brokenOff)
                context.noteProgress(1);
            return Transfer::Result{.curlCode = code == brokenOff ? late : code};
        });
        EXPECT_EQ(patience, c.patience) << c.reason;
    }
}

TEST_F(ResumableDownload, NamesTheFailure) {
    // Curl's codes tell the causes apart: 23 for a file that can't be written, as its folder is
    // missing, 7 for a refused connection, and 1 for a protocol that isn't allowed, so an address
    // can't name a local file.
    EXPECT_FALSE(downloader.progressDownload(folder.path + "no/folder", folder.path + "b", server.url("/file"), ""));
    EXPECT_EQ(downloader.getLastCurlCode(), 23);
    EXPECT_FALSE(downloader.progressDownload(folder.path + "f", folder.path + "b", "http://127.0.0.1:1/", ""));
    EXPECT_EQ(downloader.getLastCurlCode(), 7);
    EXPECT_FALSE(downloader.progressDownload(folder.path + "f", folder.path + "b", "file:///etc/passwd", ""));
    EXPECT_EQ(downloader.getLastCurlCode(), 1);

    server.put("/file", {bytes});
    {
        // Holds only for this block: 100,000 bytes of room are too few for the 200,000 of the
        // file, and the download after the block finds room again.
        const FullStorage full(100'000);
        EXPECT_FALSE(download());
        EXPECT_EQ(downloader.getLastCurlCode(), 23);
        EXPECT_EQ(context.lastPause, launchTimes().afterRefusal);
    }
    ASSERT_TRUE(download()); // there is room again
    EXPECT_TRUE(folder.read("file") == bytes);
}

TEST_F(ResumableDownload, AsksForSizes) {
    server.put("/file", {bytes});
    server.put("/moved", {.redirect = server.url("/file")});
    // The size and the status are those of the page that the redirect leads to.
    EXPECT_EQ(downloader.fetchFileLength(server.url("/moved")), 200'000);
    EXPECT_EQ(downloader.getLastUrlResponse(), 200);
    downloader.fetchFileLength(server.url("/missing"));
    EXPECT_EQ(downloader.getLastUrlResponse(), 404);
    server.put("/busy", {.bytes = "later", .status = 503}); // some gateways say so to every question for a size
    EXPECT_EQ(downloader.fetchFileLength(server.url("/busy")), -1) << "that of a page";
    EXPECT_EQ(server.requests().back(), "HEAD /busy");
    // An answer with an error status is still a complete transfer, so the curl code is 0 and only
    // the -1 tells that there is no size.
    EXPECT_EQ(downloader.getLastCurlCode(), 0);
    EXPECT_EQ(downloader.fetchFileLength("http://127.0.0.1:1/"), -1);
    server.put("/slow", {.bytes = bytes, .delayMs = 3000});
    FileIncreaseDownloader hasty(http, context, std::chrono::milliseconds(100));
    EXPECT_EQ(hasty.fetchFileLength(server.url("/slow")), -1) << "a size isn't worth the wait";
}

TEST_F(ResumableDownload, LoadsTextsWithAndWithoutRanges) {
    context.resumeRetry(~0u);
    PageContentDownloader page(http, context, std::chrono::milliseconds(100));
    // The first pair spells out its type, so the others can be plain braces. Each holds whether
    // the server knows ranges and the status with which it refuses one.
    for (const auto& [ranges, refusal] : {std::pair(true, 0), {false, 0}, {false, 403}, {false, 416}}) {
        server.put("/file", {.bytes = bytes, .cutAfter = 50'000, .ranges = ranges});
        const std::size_t before = server.requests().size();
        std::thread repair([&] {
            waitWhile([&] { return server.requests().size() < before + 2; });
            server.put("/file", {.bytes = bytes, .ranges = ranges, .rangeStatus = refusal});
        });
        // The old text must be gone afterwards, and parts from several tries must not be doubled.
        std::string text = "old";
        EXPECT_TRUE(page.progressDownload(server.url("/file"), text));
        repair.join();
        EXPECT_TRUE(text == bytes);
    }
}

TEST_F(ResumableDownload, RefusesATextWithoutEnd) {
    context.resumeRetry(~0u);
    PageContentDownloader page(http, context, std::chrono::milliseconds(100));
    server.put("/file", {std::string(PageContentDownloader::longest + 1, 'x')});
    std::string text;
    EXPECT_FALSE(page.progressDownload(server.url("/file"), text));
    // One byte over the limit ends it for good: despite nearly endless tries there is no second
    // request, as the same text would come again.
    EXPECT_EQ(server.requests().size(), 1u);
}

TEST_F(ResumableDownload, ALongTransferMayTakeItsTimeButNoTrickle) {
    server.put("/file", {.bytes = bytes, .msPerBlock = 100}); // about 1.3 s
    HttpTransfer::Request request{
        .url = server.url("/file"), .connectTimeout = std::chrono::seconds(1), .totalTimeout = std::chrono::seconds(1)};
    EXPECT_EQ(http.perform(request).curlCode, 28);
    // The same 1.3 s now pass, though the total is still one second: an answer with much to send
    // is given longer.
    request.timeoutForLength = std::chrono::seconds(10);
    EXPECT_EQ(http.perform(request).curlCode, 0);

    server.put("/file", {.bytes = bytes, .length = false, .msPerBlock = 100});
    EXPECT_EQ(http.perform(request).curlCode, 0) << "a script names no length";
    // A few bytes that take 2 s are a trickle, and end in curl's timeout, 28. The large answer
    // before had no length either and got through with the same request.
    server.put("/file", {.bytes = "a few bytes", .length = false, .msPerBlock = 2000});
    EXPECT_EQ(http.perform(request).curlCode, 28);
}

// The connection itself is quick, so the 100 ms for it don't help here; the limit of one second on
// silence has to end the wait before the 3 s are over.
TEST_F(ResumableDownload, ASilentServerIsGivenUp) {
    server.put("/file", {.bytes = bytes, .delayMs = 3000});
    EXPECT_EQ(http.perform({.url = server.url("/file"),
                            .connectTimeout = std::chrono::milliseconds(100),
                            .silence = std::chrono::seconds(1)})
                  .curlCode,
              28);
}

TEST_F(ResumableDownload, ASilentNameServerIsGivenUp) {
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(http.perform({.url = "http://silent.test/", .connectTimeout = std::chrono::milliseconds(100)}).curlCode,
              28);
    // The code alone would also be right after a long wait for the name, so the time is measured
    // too.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

TEST(HttpTransfer, TrustsTheCertificatesOfAPhone) {
    const Scratch folder;
    // Files are joined into one text: without a line break added here, the BEGIN line of a
    // certificate put behind this one would stick to its last line and not be recognised.
    folder.write("cacerts/0a1b2c3d.0", "Certificate:\n    Data: of another one, without an end of the line");
    const std::string certificate = folder.path + "cacerts/9f8e7d6c.0", key = folder.path + "key";
    // The address has to be in subjectAltName, because the client compares it with the host it
    // asked for. The key has no passphrase, so the server can open it unattended.
    const std::string command = "openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=test -days 2 -addext "
                                "subjectAltName=IP:127.0.0.1 -keyout " +
                                key + " -out " + certificate + " 2>/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    httplib::SSLServer server(certificate.c_str(), key.c_str());
    server.Get("/", [](const httplib::Request& request, httplib::Response& response) {
        // Sends the header back as content, so the client's text shows what it had asked of caches
        // on the way.
        response.set_content(request.get_header_value("Cache-Control"), "text/plain");
    });
    const int port = server.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { server.listen_after_bind(); });

    std::string text;
    const HttpTransfer::Request request{.url = "https://127.0.0.1:" + std::to_string(port) + "/",
                                        .connectTimeout = std::chrono::seconds(10),
                                        .onContent = [&](std::string_view bytes) { return text += bytes, true; }};
    EXPECT_EQ(HttpTransfer().perform(request).curlCode, 60) << "nobody knows it";
    // The only difference to the try before is the joined certificates, so they are what makes the
    // server known. The first try failed before any content, so the text holds one answer.
    EXPECT_EQ(HttpTransfer(HttpTransfer::joinCertificates(folder.path + "cacerts")).perform(request).curlCode, 0);
    EXPECT_EQ(text, "max-age=0") << "else a company's proxy goes on with an old version";
    // The thread returns from listening only after the stop, so joining it first would wait
    // forever.
    server.stop();
    thread.join();
}

// Decimals are cut, not rounded, and there are at most three: 1536 is 1.5K, but 1K without
// decimals and 1.500K when nine are asked for. Plain bytes have none, and T is the last unit, so
// its number may grow beyond 1023. The cast to u64 comes before the shift, as an int can't be
// shifted by 40.
TEST(SizeText, UsesTheLargestUnit) {
    const struct {
        u64 bytes;
        int precision;
        const char* text;
    } cases[] = {{500, 1, "500B"},
                 {1023, 1, "1023B"},
                 {1536, 1, "1.5K"},
                 {1536, 0, "1K"},
                 {1536, 9, "1.500K"},
                 {1 << 20, 1, "1.0M"},
                 {u64(5000) << 40, 1, "5000.0T"}};
    for (const auto& [bytes, precision, text] : cases)
        EXPECT_EQ(generateByteSizeToStringDesc(bytes, precision), text);
}
