/*
 * Does the work of a stream whose bytes or room run short, and formats its messages. Reads and
 * writes that don't fit ask the ExceptionMethod once and then measure again, while the search for
 * a NUL asks as long as new bytes arrive. What still fails ends in onException, where the method
 * may throw first.
 */
#include "framework/bytes/stream.h"

#include <cstdio>

namespace Kelm {

static constexpr std::size_t longestText = 8095;

std::string formatList(std::size_t longest, const char* format, std::va_list arguments) {
    std::va_list again;
    // The first vsnprintf uses up `arguments`, and a long text needs a second pass over them.
    va_copy(again, arguments);
    char shortText[1024];
    const int size = std::vsnprintf(shortText, sizeof shortText, format, arguments);
    // vsnprintf answers the full length even when it had to cut, and a negative number on failure,
    // which becomes an empty text. A text of 3,000 characters finds only 1,023 in shortText, so it
    // is formatted again at its full length.
    const std::size_t length = std::min<std::size_t>(std::max(size, 0), longest);
    std::string text(shortText, std::min(length, sizeof shortText - 1));
    if (length > text.size()) {
        text.resize(length);
        // The size includes the NUL, which lands on the string's own terminator.
        std::vsnprintf(text.data(), length + 1, format, again);
    }
    va_end(again);
    return text;
}

std::string formatText(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatList(longestText, format, arguments);
    va_end(arguments);
    return text;
}

void throwMessageOutOfBoundException(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatList(longestText, format, arguments);
    va_end(arguments);
    throw OutOfBoundException(std::move(text));
}

BufferStream::BufferStream(char* begin, char* end, std::size_t used) {
    resetEmpty(begin, end);
    // Throws when `used` is larger than the memory: no ExceptionMethod is set yet that could make
    // room.
    skipWrite(used);
}

void BufferStream::resetEmpty(char* begin, char* newEnd) {
    read = write = begin;
    end = newEnd;
}

void BufferStream::resetForReadOnly(const char* begin, const char* newEnd) {
    read = begin;
    write = newEnd;
    end = nullptr;
}

void BufferStream::resetForWriteOnly(char* begin, char* newEnd) {
    read = nullptr;
    write = begin;
    end = newEnd;
}

void BufferStream::onException(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatList(longestText, format, arguments);
    va_end(arguments);
    if (exceptionMethod)
        exceptionMethod->onException(*this, text.c_str());
    // Reached when there is no method or it returned. The function is noreturn, so it must not end
    // without a throw.
    throw OutOfBoundException(std::move(text));
}

void BufferStream::bringMore(std::size_t size) {
    if (exceptionMethod)
        exceptionMethod->onReadOutOfBound(*this, size - getRemainingReadSize());
    // The method's answer isn't used; what counts is how many bytes are there now.
    if (getRemainingReadSize() < size)
        onException("Read Data > Valid Size !");
}

void BufferStream::readOneByOne(char* destination, std::size_t size, const std::size_t* sizes, std::size_t step) {
    // `destination` must move by the present size before `sizes` goes on. Sizes 4 and 2 with step
    // 1 read six bytes as 4 and 2; with step 0 each piece has the first size.
    for (const char* const end = destination + size; destination < end; destination += *sizes, sizes += step)
        readData(destination, *sizes);
}

void BufferStream::makeRoom(std::size_t size) {
    if (exceptionMethod)
        exceptionMethod->onWriteOutOfBound(*this, size - getRemainingWriteSize());
    if (getRemainingWriteSize() < size)
        onException("Write Data > Buffer Size !");
}

void BufferStream::skipRead(std::size_t size) {
    if (getRemainingReadSize() < size)
        bringMore(size);
    read += size;
}

void BufferStream::skipWrite(std::size_t size) {
    if (getRemainingWriteSize() < size)
        makeRoom(size);
    write += size;
}

void BufferStream::tryPrepareReadBuffer(std::size_t size) {
    if (!exceptionMethod || getRemainingReadSize() >= size)
        return;
    bool brought = exceptionMethod->onReadOutOfBound(*this, size - getRemainingReadSize());
    // The first call names the whole gap. A method that brought only a part is asked for 1 byte at
    // a time, until there is enough or it gives up.
    while (brought && getRemainingReadSize() < size)
        brought = exceptionMethod->onReadOutOfBound(*this, 1);
}

bool BufferStream::checkEndOfStream() {
    tryPrepareReadBuffer(1);
    return getRemainingReadSize() == 0;
}

// The first `searched` bytes hold no NUL and aren't looked at again. They are remembered as a
// number, not a pointer, because a refill may move the stream to other memory.
std::ptrdiff_t BufferStream::searchFurther(std::size_t maximum, std::size_t searched) {
    while (searched < maximum && exceptionMethod && exceptionMethod->onReadOutOfBound(*this, 1)) {
        const std::size_t there = std::min(getRemainingReadSize(), maximum);
        // The method said yes but no byte within `maximum` is new, so another round could go on
        // forever.
        if (there <= searched)
            break;
        if (const void* nul = std::memchr(read + searched, 0, there - searched))
            return static_cast<const char*>(nul) - read;
        searched = there;
    }
    return -1;
}

std::string_view BufferStream::missesNul(std::size_t maximum) {
    const std::size_t there = std::min(getRemainingReadSize(), maximum);
    std::string preview(read ? read : "", std::min<std::size_t>(there, 36));
    if (maximum > 36)
        preview += "...";
    onException("::readString(over %d):%s", int(maximum), preview.c_str());
}

std::string_view BufferStream::missesNul() { onException(">>string: size out of %d", int(stringWindow)); }

void BufferStream::fetchString(const char*& text) {
    const std::ptrdiff_t length = prepareForString(stringWindow);
    // Set before the throw, so a caller who catches it holds a readable text and not a stale
    // pointer.
    text = length < 0 ? "(null)" : takeString(length).data();
    if (length < 0)
        onException("fetchString PCSTR: size out of %d", int(stringWindow));
}

void BufferStream::writeString(std::string_view text, std::size_t maximum) {
    // `maximum` counts the NUL: with 16, a text of 15 characters passes and one of 16 throws.
    if (text.size() >= maximum)
        onException("::<< String size(%d) larger than %d", int(text.size()), int(maximum) - 1);
    writeString(text);
}

void TinyBinary::setData(std::string bytes) {
    if (bytes.size() > maximum)
        throwMessageOutOfBoundException("::<< Binary size(%d) larger than %d", int(bytes.size()), int(maximum));
    content = std::move(bytes);
}

}
