// For applications that leave the writing of the log's files to another process; where the system has no
// shared memory nobody can. The log's records then go through a ring in shared memory. When that reader is
// gone or falls behind, the log takes back what wasn't read and writes the files itself again. Each line
// stands once: the one that the reader holds just then may come late, and the one that a side held when it
// died may stand twice. Lines are lost only when the ring is spoilt.
//
//     LoggerBufferWriter::create().openSharedBuffer(key, 4096, 16);                // here
//     LoggerBufferWriter::getInstance().setKeepLocalFiles(false);
//
//     SharedBufferReader reader(key, 4096, 16);                                    // there
//     reader.read([](const LogRecord& record) { record.appendToFile(); });
#pragma once

#include "framework/log/log_record.h"
#include "framework/service/service.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <optional>

namespace Kelm {

// A record in the ring:
//
//     [u32 size of all this][u8 kind][file name, NUL][directory, NUL][i32 level]
//     then [the message, NUL] of a text, or [u32 length][the bytes]
std::string encodeRecord(const LogRecord& record);
std::optional<LogRecord> decodeRecord(std::string_view bytes);

// The ring, for one writer and one reader. Nobody holds a lock, so either may die at any time.
class SharedBufferControl {
public:
    enum Side { writer, reader };

    // Finds it, or makes it. One that another user made, owns or may open is refused.
    SharedBufferControl(Side side, int key, std::size_t blockSize, std::size_t blocks);
    SharedBufferControl(const SharedBufferControl&) = delete;
    ~SharedBufferControl(); // the last one takes it away

    int getErrorCode() const { return error; } // of the system; 0: registered
    int getShmAttachCount() const;             // -1 when not registered

    bool put(std::string_view record); // whole or not at all
    // Hands over the oldest record that no living side holds. It stays in the ring until `use` has
    // returned. False: there was none.
    bool take(const std::function<void(const LogRecord&)>& use);

private:
    struct Header { // positions only grow; in the ring they wrap
        std::atomic<u64> written, taken;
        std::atomic<u64> held[2]; // by side: 1 + the position of the record in its hands, 0 for none
    };
    char* ring() const { return reinterpret_cast<char*>(header + 1); }
    std::string copy(u64 position, std::size_t length) const;
    std::string copyRecord(u64 position, u64 end) const; // empty when positions or size are spoilt
    bool takeAbandoned(Side holder, const std::function<void(const LogRecord&)>& use);

    const Side side;
    std::size_t capacity = 0;
    int id = -1, error = 0;
    Header* header = nullptr;
};

class SharedBufferReader : public SharedBufferControl {
public:
    SharedBufferReader(int key, std::size_t blockSize, std::size_t blocks)
        : SharedBufferControl(reader, key, blockSize, blocks) {}
    void read(const std::function<void(const LogRecord&)>& use); // all that is there
};

class LoggerBufferWriter : public Module<LoggerBufferWriter> {
public:
    LoggerBufferWriter(); // from now on the log asks it
    ~LoggerBufferWriter() override;

    bool openSharedBuffer(int key, std::size_t blockSize, std::size_t blocks);
    void setKeepLocalFiles(bool on) { keepLocalFiles = on; } // as long as it is on, the ring isn't used
    bool isSharedBufferRegister() const;
    bool isExist() const; // a reader is there

    // False: the record is the caller's to write, and all before it are in their files or in the reader's hands.
    bool writeBuf(const LogRecord& record);

private:
    bool hasReader() const { return control && control->getShmAttachCount() > 1; }
    void writeRemain();

    mutable std::mutex mutex;
    std::optional<SharedBufferControl> control;
    std::atomic<bool> keepLocalFiles = true;
};

}
