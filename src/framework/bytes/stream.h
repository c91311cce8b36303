// The one binary encoding of the system: a bounded cursor over bytes that somebody else owns.
// Tables, messages, console records and script values all pass through it. A read or write
// beyond the bytes first asks the stream's ExceptionMethod for help, then throws
// OutOfBoundException. What was read or written before a failure stays consumed.
#pragma once

#include "framework/types.h"

#include <algorithm>
#include <compare>
#include <cstdarg>
#include <cstring>
#include <exception>
#include <string>
#include <string_view>
#include <utility>

namespace Kelm {

class Exception : public std::exception {
public:
    Exception() = default;
    explicit Exception(std::string text) : text(std::move(text)) {}
    const char* what() const noexcept override { return text.c_str(); }

private:
    std::string text;
};

// Bytes are missing or left over, or a size is out of its bounds.
class OutOfBoundException : public Exception {
    using Exception::Exception;
};

// A message number that nobody handles.
class UnhandledMessageException : public Exception {
    using Exception::Exception;
};

// printf into a text. What goes beyond 8,095 characters, or beyond `longest`, is cut.
[[gnu::format(printf, 1, 2)]] std::string formatText(const char* format, ...);
[[gnu::format(printf, 2, 0)]] std::string formatList(std::size_t longest, const char* format, std::va_list arguments);
[[noreturn, gnu::format(printf, 1, 2)]] void throwMessageOutOfBoundException(const char* format, ...);

class BufferStream {
public:
    // Helps a stream that runs out of bytes. It may reset the stream to other memory, as long as
    // the unread bytes stay readable.
    struct ExceptionMethod {
        virtual ~ExceptionMethod() = default;
        virtual bool onWriteOutOfBound(BufferStream&, std::size_t /*missing*/) { return false; } // true: made room
        virtual bool onReadOutOfBound(BufferStream&, std::size_t /*missing*/) { return false; }  // true: brought more
        virtual void onException(BufferStream&, const char* /*text*/) {} // may throw an exception of its own
    };

    BufferStream() = default;
    explicit BufferStream(std::string_view toRead) { resetForReadOnly(toRead.data(), toRead.data() + toRead.size()); }
    BufferStream(char* begin, char* end, std::size_t used = 0); // the first `used` bytes are content already

    void resetEmpty(char* begin, char* end);                   // to write into and read back
    void resetForReadOnly(const char* begin, const char* end); // every write overruns
    void resetForWriteOnly(char* begin, char* end);            // every read overruns
    void setExceptionMethod(ExceptionMethod* method) { exceptionMethod = method; }

    const char* readPosition() const { return read; }
    char* writePosition() const { return const_cast<char*>(write); }
    std::size_t getRemainingReadSize() const { return read ? std::size_t(write - read) : 0; }
    std::size_t getRemainingWriteSize() const { return end ? std::size_t(end - write) : 0; }
    bool checkEndOfStream(); // nothing remains, and nobody can bring more

    void readData(void* destination, std::size_t size) {
        if (getRemainingReadSize() < size)
            bringMore(size);
        if (size)
            std::memcpy(destination, read, size);
        read += size;
    }
    // Numbers that lie side by side, in memory as in the stream: at once when they are all there. Else one
    // by one, since more may arrive, and those before a failure are kept. `sizes` goes on by `step` for each.
    void readPieces(char* destination, std::size_t size, const std::size_t* sizes, std::size_t step) {
        if (getRemainingReadSize() < size)
            return readOneByOne(destination, size, sizes, step);
        if (size)
            std::memcpy(destination, read, size);
        read += size;
    }
    void writeData(const void* source, std::size_t size) {
        if (getRemainingWriteSize() < size)
            makeRoom(size);
        if (size)
            std::memcpy(writePosition(), source, size);
        write += size;
    }
    void skipRead(std::size_t size);
    void skipWrite(std::size_t size); // marks bytes as content

    // `maximum` counts the closing NUL.
    std::string_view readString(std::size_t maximum) { // valid until the next call
        const std::ptrdiff_t length = prepareForString(maximum);
        return length < 0 ? missesNul(maximum) : takeString(length);
    }
    std::string_view readString() { // within 16,384 bytes
        const std::ptrdiff_t length = prepareForString(stringWindow);
        return length < 0 ? missesNul() : takeString(length);
    }
    void fetchString(const char*& text); // the same, as a pointer into the stream's own bytes
    void writeString(std::string_view text, std::size_t maximum);
    void writeString(std::string_view text) {
        if (getRemainingWriteSize() <= text.size()) {
            writeData(text.data(), text.size());
            writeData("", 1);
            return;
        }
        *std::copy(text.begin(), text.end(), writePosition()) = 0;
        write += text.size() + 1;
    }
    std::ptrdiff_t prepareForString(std::size_t maximum) { // index of the closing NUL, or -1
        const std::size_t there = std::min(getRemainingReadSize(), maximum);
        const void* nul = there ? std::memchr(read, 0, there) : nullptr;
        return nul ? static_cast<const char*>(nul) - read : searchFurther(maximum, there);
    }
    void tryPrepareReadBuffer(std::size_t size); // asks for more bytes, never throws

    [[noreturn, gnu::format(printf, 2, 3)]] void onException(const char* format, ...);

private:
    static constexpr std::size_t stringWindow = 16'384;

    std::string_view takeString(std::ptrdiff_t length) {
        const char* begin = std::exchange(read, read + length + 1);
        return {begin, std::size_t(length)};
    }
    std::ptrdiff_t searchFurther(std::size_t maximum, std::size_t searched);
    [[noreturn]] std::string_view missesNul(std::size_t maximum);
    [[noreturn]] std::string_view missesNul();
    void readOneByOne(char* destination, std::size_t size, const std::size_t* sizes, std::size_t step);
    void bringMore(std::size_t size);
    void makeRoom(std::size_t size);

    const char* read = nullptr; // null: nothing to read
    const char* write = nullptr;
    const char* end = nullptr; // null: not writable
    ExceptionMethod* exceptionMethod = nullptr;
};

// A blob of at most 65,535 bytes.
class TinyBinary {
public:
    static constexpr std::size_t maximum = 65'535;

    TinyBinary() = default;
    explicit TinyBinary(std::string bytes) { setData(std::move(bytes)); }

    void setData(std::string bytes); // throws OutOfBoundException, and keeps its content, when there are too many
    u16 getSize() const { return u16(content.size()); }
    const char* getData() const { return content.data(); }
    const std::string& bytes() const { return content; }
    bool empty() const { return content.empty(); }

    auto operator<=>(const TinyBinary&) const = default;

private:
    std::string content;
};

}
