/*
 * Enlarges a stream's buffer when a write finds no room, hands out what was written, and reports
 * bytes left unread.
 */
#include "framework/bytes/codec.h"

#include <utility>

namespace Kelm {

bool GrowingStream::Growth::onWriteOutOfBound(BufferStream& stream, std::size_t missing) {
    const std::size_t used = bytes.empty() ? 0 : std::size_t(stream.writePosition() - bytes.data());
    const std::size_t needed = used + stream.getRemainingWriteSize() + missing;
    // At least doubles, so that many small writes seldom resize: 0, 256, 768, 1792 bytes. The
    // resize may move the bytes, so the stream is pointed at them anew.
    bytes.resize(std::max(needed, 2 * bytes.size() + 256));
    stream.resetForWriteOnly(bytes.data() + used, bytes.data() + bytes.size());
    return true;
}

std::string GrowingStream::take() {
    growth.bytes.resize(growth.bytes.size() - getRemainingWriteSize());
    resetForWriteOnly(nullptr, nullptr);
    return std::exchange(growth.bytes, {});
}

void checkAllRead(const BufferStream& stream, std::size_t size, const char* type) {
    if (const std::size_t left = stream.getRemainingReadSize())
        throwMessageOutOfBoundException("TinyBinary Message ReadData %d < %d (%s)!", int(size - left), int(size), type);
}

}
