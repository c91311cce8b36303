#include "framework/toolbox/shared_buffer.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>
#include <numeric>
#include <sys/shm.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Kelm;
using namespace std::string_literals;

TEST(SharedBufferRecord, HasTheseBytes) {
    const std::string text = "\x10\0\0\0\1f\0d\0\4\0\0\0hi\0"s, binary = "\x13\0\0\0\2f\0d\0\4\0\0\0\2\0\0\0\0x"s;
    EXPECT_EQ(encodeRecord({LogRecord::text, "f", "d", 4, "hi"}), text);
    EXPECT_EQ(encodeRecord({LogRecord::binary, "f", "d", 4, "\0x"s}), binary);
    EXPECT_EQ(decodeRecord(text)->body, "hi");
    EXPECT_EQ(decodeRecord(binary)->body, "\0x"s);
    for (const std::string& whole : {text, binary})
        for (std::size_t cut = 0; cut < whole.size(); ++cut)
            EXPECT_FALSE(decodeRecord(whole.substr(0, cut))) << cut;
}

namespace {

using Numbers = std::vector<int>;

class SharedBuffer : public testing::Test {
protected:
    SharedBuffer() {
        Log::create();
        Log::setFileAbsolutePath(folder.path);
        writer.setKeepLocalFiles(false);
    }
    ~SharedBuffer() override {
        killChild();
        LoggerBufferWriter::destroy();
        Log::destroy();
        shmctl(segment(), IPC_RMID, nullptr);
    }

    // Repeats the work in another process. It would inherit an open ring and count as two.
    void startChild(const std::function<void()>& work) {
        child = fork();
        ASSERT_GE(child, 0);
        if (child > 0)
            return;
        alarm(60); // never outlives a test that failed
        for (;;)
            work();
    }
    void killChild() {
        if (child <= 0)
            return;
        kill(child, SIGKILL);
        waitpid(std::exchange(child, 0), nullptr, 0);
    }
    static void waitUntil(const std::function<bool()>& reached) {
        for (int i = 0; i < 20'000 && !reached(); ++i)
            usleep(500);
    }

    static void say(int number) { Log::_textnetlogger(INFO_LOG_LEVEL, "a", std::to_string(number) + "\n"); }
    static void append(const LogRecord& record) { record.appendToFile(); }
    Numbers numbers(const std::string& file = "a") const {
        Numbers all;
        std::ifstream lines(folder / ("log/" + file));
        for (std::string line; std::getline(lines, line);)
            all.push_back(std::atoi(line.c_str() + line.rfind(' ') + 1));
        return all;
    }
    static Numbers upTo(int end) {
        Numbers all(end);
        std::iota(all.begin(), all.end(), 0);
        return all;
    }
    int segment() const { return shmget(key, 0, 0); }

    const ScratchFolder folder;
    const int key = 0x5A000000 + getpid();
    LoggerBufferWriter& writer = LoggerBufferWriter::create();
    pid_t child = 0;
};

TEST_F(SharedBuffer, NoLineIsLostWhenTheReaderIsKilled) {
    startChild([&] { // writes 40 lines, far enough to go round the ring, and hangs with the next in its hands
        SharedBufferReader ring(key, 256, 4);
        for (int count = 0;; usleep(100))
            ring.read([&](const LogRecord& record) {
                record.appendToFile(++count > 40 ? "held_" : "reader_");
                if (count > 40)
                    pause();
            });
    });
    EXPECT_TRUE(writer.openSharedBuffer(key, 256, 4));
    waitUntil([&] { return writer.isExist(); });
    for (int number = 0; number < 40; ++number) {
        say(number);
        waitUntil([&] { return numbers("reader_a") == upTo(number + 1); });
    }
    say(40);
    say(41);
    waitUntil([&] { return !numbers("held_a").empty(); });
    EXPECT_EQ(numbers(), Numbers());
    killChild();
    say(42);
    EXPECT_EQ(numbers("reader_a"), upTo(40));
    EXPECT_EQ(numbers(), (Numbers{40, 41, 42}));
}

TEST_F(SharedBuffer, WhatAReaderHoldsIsKeptForItsSuccessor) {
    startChild([&] {
        SharedBufferReader ring(key, 256, 4);
        for (;; usleep(100))
            ring.read([](const LogRecord& record) {
                record.appendToFile("held_");
                pause();
            });
    });
    EXPECT_TRUE(writer.openSharedBuffer(key, 256, 4));
    waitUntil([&] { return writer.isExist(); });
    say(100);
    waitUntil([&] { return !numbers("held_a").empty(); });
    for (int number = 0; number < 100; ++number) // more than the ring holds
        say(number);
    EXPECT_EQ(numbers(), upTo(100)) << "a reader that hangs holds up nothing but its own line";
    killChild();
    SharedBufferReader(key, 256, 4).read(append);
    EXPECT_EQ(numbers(), upTo(101));
}

TEST_F(SharedBuffer, WhatAKilledWriterHeldIsLeftToTheReader) {
    std::filesystem::create_directory(folder / "log");
    const std::string file = folder / "log/a";
    ASSERT_EQ(mkfifo(file.c_str(), 0600), 0); // whoever opens it hangs
    startChild([&] {
        writer.openSharedBuffer(key, 256, 4);
        waitUntil([&] { return writer.isExist(); });
        say(0);
        say(1);
        writer.setKeepLocalFiles(true);
        folder.write("taking", "");
        say(2);
    });
    SharedBufferReader ring(key, 256, 4);
    waitUntil([&] { return folder.read("taking").empty(); });
    usleep(50'000);
    killChild();
    std::filesystem::remove(file);
    ring.read(append);
    EXPECT_EQ(numbers(), upTo(2));
}

TEST_F(SharedBuffer, EachLineStandsOnceWhenTheRingRunsFull) {
    startChild([&] {
        SharedBufferReader ring(key, 4096, 16);
        for (; folder.read("stop") == "(missing)"; usleep(10'000))
            ring.read(append);
        _exit(0);
    });
    EXPECT_TRUE(writer.openSharedBuffer(key, 4096, 16));
    waitUntil([&] { return writer.isExist(); });
    for (int number = 0; number < 20'000; ++number)
        say(number);
    folder.write("stop", "");
    waitpid(std::exchange(child, 0), nullptr, 0);
    say(20'000);
    Numbers all = numbers();
    std::ranges::sort(all);
    EXPECT_EQ(all.size(), 20'001u);
    EXPECT_TRUE(all == upTo(20'001));
}

TEST_F(SharedBuffer, TheWriterLeavesNothingToAReaderThatMayNeverRead) {
    {
        const SharedBufferReader ring(key, 256, 4);
        EXPECT_TRUE(writer.openSharedBuffer(key, 256, 4));
        say(0);
        LoggerBufferWriter::destroy();
    }
    EXPECT_EQ(numbers(), upTo(1));
    EXPECT_EQ(segment(), -1);
}

TEST_F(SharedBuffer, RefusesASegmentThatIsNotOursAlone) {
    const SharedBufferReader maker(key, 256, 4);
    const struct {
        const char* reason;
        uid_t user;
        unsigned short mode;
        bool isTaken;
    } cases[] = {
        {"the group may write", geteuid(), 0620, false},
        {"all may read", geteuid(), 0604, false},
        {"another user's", geteuid() + 1, 0600, false},
        {"ours", geteuid(), 0600, true},
    };
    for (const auto& c : cases) {
        shmid_ds status{};
        status.shm_perm.uid = c.user;
        status.shm_perm.mode = c.mode;
        ASSERT_EQ(shmctl(segment(), IPC_SET, &status), 0);
        EXPECT_EQ(writer.openSharedBuffer(key, 256, 4), c.isTaken) << c.reason;
    }
}

TEST_F(SharedBuffer, MakesNoSegmentOfAnImpossibleSize) {
    constexpr std::size_t most = std::numeric_limits<std::size_t>::max();
    for (const auto& [blockSize, blocks] :
         {std::pair<std::size_t, std::size_t>{3, 1}, {256, 0}, {most, 1}, {most / 2 + 65, 2}}) {
        EXPECT_FALSE(writer.openSharedBuffer(key, blockSize, blocks)) << blockSize;
        EXPECT_EQ(segment(), -1) << blockSize;
    }
}

TEST_F(SharedBuffer, GoesOnWhenItIsSpoilt) {
    const std::size_t size = encodeRecord({LogRecord::text, "a", folder.path, 0, "0\n"}).size();
    // The words before the ring, and the first of it. Records fill it exactly, so stale ones look sound.
    for (int word = 0; word < 5; ++word) {
        for (const u64 value : {u64(1) << 62, ~u64(0), u64(5), u64(2 * size + 1), u64(4000 * size)}) {
            for (const bool readerFirst : {false, true}) {
                SCOPED_TRACE(testing::Message() << word << " " << value << " " << readerFirst);
                std::filesystem::remove(folder / "log/a");
                SharedBufferReader ring(key, size, 4);
                ASSERT_TRUE(writer.openSharedBuffer(key, size, 4));
                for (const int number : {0, 0, 0, 0})
                    say(number);
                void* memory = shmat(segment(), nullptr, 0);
                static_cast<u64*>(memory)[word] = value;
                shmdt(memory);
                if (readerFirst)
                    ring.read(append);
                say(1);
                ring.read(append);
                say(2);
                ring.read([](const LogRecord& record) { record.appendToFile("reader_"); });
                if (readerFirst || value > 4 * size) { // else nobody can know yet that it is spoilt
                    EXPECT_EQ(std::ranges::count(numbers(), 1), 1);
                }
                ASSERT_LE(numbers().size(), 6u);
                EXPECT_EQ(numbers("reader_a"), Numbers{2}) << "the ring works again";
                std::filesystem::remove(folder / "log/reader_a");
                writer.openSharedBuffer(key, 0, 0); // lets go, so that the next round has a new segment
            }
        }
    }
}

}
