#include "framework/log/shared_buffer.h"

#include "framework/bytes/codec.h"

#include <cerrno>
#include <sys/shm.h>

namespace Kelm {

SharedBufferControl::SharedBufferControl(int key, std::size_t blockSize, std::size_t blocks)
    : capacity(blockSize * blocks) {
    id = shmget(key, sizeof(Header) + capacity, IPC_CREAT | 0600); // new memory is zero: an empty ring
    shmid_ds status{};
    if (id < 0 || shmctl(id, IPC_STAT, &status) != 0)
        error = errno;
    else if (capacity < sizeof(u32) || status.shm_segsz != sizeof(Header) + capacity)
        error = EINVAL;
    else if (void* memory = shmat(id, nullptr, 0); memory == reinterpret_cast<void*>(-1))
        error = errno;
    else
        header = static_cast<Header*>(memory);
}

SharedBufferControl::~SharedBufferControl() {
    if (getShmAttachCount() == 1)
        shmctl(id, IPC_RMID, nullptr);
    if (header)
        shmdt(header);
}

int SharedBufferControl::getShmAttachCount() const {
    shmid_ds status{};
    return header && shmctl(id, IPC_STAT, &status) == 0 ? int(status.shm_nattch) : -1;
}

bool SharedBufferControl::put(std::string_view record) {
    if (!header)
        return false;
    const u64 position = header->written;
    if (position - header->read + record.size() > capacity)
        return false;
    const std::size_t front = record.copy(ring() + position % capacity, capacity - position % capacity);
    record.copy(ring(), record.size() - front, front);
    header->written = position + record.size();
    return true;
}

std::string SharedBufferControl::copy(u64 position, std::size_t length) const {
    const std::string_view all(ring(), capacity);
    std::string bytes(all.substr(position % capacity, length));
    return bytes.append(all.substr(0, length - bytes.size()));
}

bool SharedBufferControl::take(const std::function<void(const LogRecord&)>& use) {
    if (!header)
        return false;
    u64 position = header->read;
    const u64 unread = header->written - position;
    if (unread == 0)
        return false;
    const u64 size = decode<u32>(copy(position, sizeof(u32)));
    const bool fits = size > sizeof(u32) && size <= unread && size <= capacity; // else all that is unread is spoilt
    const auto record = fits ? LogRecord::decode(copy(position, size)) : std::nullopt;
    if (record && header->read == position) // or the other side took it, and it may be overwritten by now
        use(*record);
    header->read.compare_exchange_strong(position, position + (fits ? size : unread));
    return true;
}

void SharedBufferReader::read(const std::function<void(const LogRecord&)>& use) {
    while (take(use)) {
    }
}

LoggerBufferWriter::~LoggerBufferWriter() {
    if (!hasReader())
        writeRemain();
}

bool LoggerBufferWriter::openSharedBuffer(int key, std::size_t blockSize, std::size_t blocks) {
    const std::lock_guard lock(mutex);
    writeRemain();
    if (control.emplace(key, blockSize, blocks).getErrorCode() != 0)
        control.reset();
    return control.has_value();
}

bool LoggerBufferWriter::isSharedBufferRegister() const {
    const std::lock_guard lock(mutex);
    return control.has_value();
}

bool LoggerBufferWriter::isExist() const {
    const std::lock_guard lock(mutex);
    return hasReader();
}

bool LoggerBufferWriter::writeBuf(const LogRecord& record) {
    const std::lock_guard lock(mutex);
    if (!keepLocalFiles && hasReader() && control->put(record.encode()))
        return true;
    writeRemain();
    return false;
}

void LoggerBufferWriter::writeRemain() {
    const auto write = [](const LogRecord& record) {
        if (!record.body.empty())
            record.appendToFile();
    };
    while (control && control->take(write)) {
    }
}

}
