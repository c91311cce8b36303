#include "framework/log/shared_buffer.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

using namespace Kelm;
using namespace std::string_literals;

TEST(LogRecord, TravelsAsTheseBytes) {
    const std::string text = "\x10\0\0\0\1f\0d\0\4\0\0\0hi\0"s, binary = "\x13\0\0\0\2f\0d\0\4\0\0\0\2\0\0\0\0x"s;
    EXPECT_EQ((LogRecord{LogRecord::text, "f", "d", 4, "hi"}.encode()), text);
    EXPECT_EQ((LogRecord{LogRecord::binary, "f", "d", 4, "\0x"s}.encode()), binary);
    EXPECT_EQ(LogRecord::decode(text)->body, "hi");
    EXPECT_EQ(LogRecord::decode(binary)->body, "\0x"s);
    for (const std::string& whole : {text, binary})
        for (std::size_t cut = 0; cut < whole.size(); ++cut)
            EXPECT_FALSE(LogRecord::decode(whole.substr(0, cut))) << cut;
}

TEST(SharedBuffer, NoLineIsLostWhenTheReaderIsKilled) {
    const ScratchFolder folder;
    const int key = 0x5A000000 + getpid();
    const pid_t reader = fork();
    if (reader == 0) { // writes 40 lines, far enough to go round the ring, and hangs with the next in its hands
        alarm(60);     // never outlives a test that failed
        SharedBufferReader ring(key, 256, 4);
        for (int count = 0;; usleep(100))
            ring.read([&](const LogRecord& record) {
                if (++count > 40)
                    pause();
                record.appendToFile("reader_");
            });
    }
    Log::create();
    Log::setFileAbsolutePath(folder.path);
    LoggerBufferWriter& writer = LoggerBufferWriter::create();
    EXPECT_TRUE(writer.openSharedBuffer(key, 256, 4));
    writer.setKeepLocalFiles(false);
    const auto numbers = [&](const std::string& file) {
        std::string all;
        std::istringstream lines(folder.read("log/" + file));
        for (std::string line; std::getline(lines, line);)
            all += line.substr(std::min(line.rfind(' '), line.size())); // nothing of "(missing)"
        return all;
    };
    const auto waitUntil = [](auto reached) {
        for (int i = 0; i < 20'000 && !reached(); ++i)
            usleep(500);
    };
    const auto say = [](int number) { Log::_textnetlogger(INFO_LOG_LEVEL, "a", std::to_string(number) + "\n"); };

    waitUntil([&] { return writer.isExist(); });
    std::string expected;
    for (int number = 0; number < 40; ++number) {
        say(number);
        expected += " " + std::to_string(number);
        waitUntil([&] { return numbers("reader_a") == expected; });
    }
    say(40);
    say(41);
    EXPECT_EQ(numbers("a"), "");
    kill(reader, SIGKILL);
    waitpid(reader, nullptr, 0);
    say(42);
    EXPECT_EQ(numbers("reader_a"), expected);
    EXPECT_EQ(numbers("a"), " 40 41 42");
    LoggerBufferWriter::destroy();
    Log::destroy();
}
