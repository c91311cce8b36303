/*
 * Feeds a byte stream from a file: unread bytes move to the front of the window, and the file is
 * read in behind them. The stream starts out empty, so the first read of a byte already asks for a
 * refill.
 */
#include "framework/bytes/file_stream.h"

#include <algorithm>
#include <cstring>

namespace Wrap {

FileStream::FileStream(Kelm::BufferStream& stream, std::FILE* file) : stream(stream), file(file), window(windowSize) {
    stream.resetForReadOnly(window.data(), window.data());
    stream.setExceptionMethod(this);
}

FileStream::~FileStream() {
    if (const std::size_t unread = stream.getRemainingReadSize())
        std::fseek(file, -static_cast<long>(unread), SEEK_CUR);
    stream.setExceptionMethod(nullptr);
    stream.resetForReadOnly(nullptr, nullptr); // the window goes
}

bool FileStream::onReadOutOfBound(Kelm::BufferStream& stream, std::size_t missing) {
    const std::size_t unread = stream.getRemainingReadSize();
    if (unread)
        std::memmove(window.data(), stream.readPosition(), unread);
    // Runs after the move, since growing may free the old memory. With 10 bytes unread and 70,000
    // missing, the window grows to 131,072: twice its size beats 70,010.
    if (unread + missing > window.size())
        window.resize(std::max(unread + missing, 2 * window.size()));
    const std::size_t brought = std::fread(window.data() + unread, 1, window.size() - unread, file);
    stream.resetForReadOnly(window.data(), window.data() + unread + brought);
    return brought >= missing;
}

}
