#include "framework/toolbox/shared_buffer.h"

#include "framework/bytes/codec.h"
#include "framework/log/log.h"

#include <cerrno>
#include <limits>
#include <sys/shm.h>
#include <unistd.h>

namespace Kelm {

namespace {

struct Head {
    u32 size{};
    LogRecord::Kind kind{};
    std::string fileName, directory;
    i32 level{};
};

}

std::string encodeRecord(const LogRecord& record) {
    const auto& [kind, fileName, directory, level, body] = record;
    std::string bytes = encode(Head{0, kind, fileName, directory, level});
    bytes += kind == LogRecord::text ? encode(body) : encode(u32(body.size())) + body;
    return bytes.replace(0, sizeof(u32), encode(u32(bytes.size())));
}

std::optional<LogRecord> decodeRecord(std::string_view bytes) {
    BufferStream stream(bytes);
    Head head;
    u32 length = 0;
    try {
        read(stream, head);
        if (head.kind == LogRecord::binary)
            read(stream, length);
    } catch (const OutOfBoundException&) {
        return {};
    }
    std::string_view body = bytes.substr(bytes.size() - stream.getRemainingReadSize());
    if (head.kind == LogRecord::text && body.ends_with('\0'))
        body.remove_suffix(1);
    else if (head.kind != LogRecord::binary || length != body.size())
        return {};
    return LogRecord{head.kind, head.fileName, head.directory, head.level, std::string(body)};
}

// Whoever can write to the ring says what we append to which file, and whoever can read it reads the log.
static bool isOursAlone(const shmid_ds& status) {
    return status.shm_perm.cuid == geteuid() && status.shm_perm.uid == geteuid() && (status.shm_perm.mode & 077) == 0;
}

SharedBufferControl::SharedBufferControl(Side side, int key, std::size_t blockSize, std::size_t blocks) : side(side) {
    if (__builtin_mul_overflow(blockSize, blocks, &capacity) || capacity < sizeof(u32) ||
        capacity > std::numeric_limits<std::size_t>::max() - sizeof(Header)) {
        error = EINVAL;
        return;
    }
    id = shmget(key, sizeof(Header) + capacity, IPC_CREAT | 0600); // new memory is zero: an empty ring
    shmid_ds status{};
    if (id < 0 || shmctl(id, IPC_STAT, &status) != 0)
        error = errno;
    else if (!isOursAlone(status))
        error = EACCES;
    else if (status.shm_segsz != sizeof(Header) + capacity)
        error = EINVAL;
    else if (void* memory = shmat(id, nullptr, 0); memory == reinterpret_cast<void*>(-1))
        error = errno;
    else
        header = static_cast<Header*>(memory);
}

SharedBufferControl::~SharedBufferControl() {
    if (!header)
        return;
    shmdt(header); // first, or two that leave at once each count the other
    if (shmid_ds status{}; shmctl(id, IPC_STAT, &status) == 0 && status.shm_nattch == 0)
        shmctl(id, IPC_RMID, nullptr);
}

int SharedBufferControl::getShmAttachCount() const {
    shmid_ds status{};
    return header && shmctl(id, IPC_STAT, &status) == 0 ? int(status.shm_nattch) : -1;
}

bool SharedBufferControl::put(std::string_view record) {
    if (!header || record.size() > capacity)
        return false;
    const u64 position = header->written;
    const auto overwrites = [&](u64 oldest) { return position - oldest > capacity - record.size(); };
    if (overwrites(header->taken)) // before `held`: a record shows there before it counts as taken
        return false;
    for (const u64 held : header->held)
        if (held != 0 && overwrites(held - 1))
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

std::string SharedBufferControl::copyRecord(u64 position, u64 end) const {
    if (end - position > capacity)
        return {};
    const u64 size = decode<u32>(copy(position, sizeof(u32)));
    return size > sizeof(u32) && size <= end - position ? copy(position, size) : std::string();
}

bool SharedBufferControl::take(const std::function<void(const LogRecord&)>& use) {
    if (!header)
        return false;
    if (takeAbandoned(writer, use) || takeAbandoned(reader, use))
        return true;
    u64 position = header->taken;
    const u64 end = header->written;
    if (position == end)
        return false;
    const std::string bytes = copyRecord(position, end);
    const auto record = decodeRecord(bytes);

    // The record belongs to the side that moves `taken` past it; the other one's copy may be torn.
    // Without a sound size, all that is unread is spoilt.
    header->held[side] = position + 1;
    if (header->taken.compare_exchange_strong(position, bytes.empty() ? end : position + bytes.size()) && record)
        use(*record);
    header->held[side] = 0;
    return true;
}

// What was held by our side's predecessor, or by the other side if that is gone.
bool SharedBufferControl::takeAbandoned(Side holder, const std::function<void(const LogRecord&)>& use) {
    u64 held = header->held[holder];
    if (held == 0 || (holder != side && getShmAttachCount() != 1))
        return false;
    const auto record = decodeRecord(copyRecord(held - 1, header->taken)); // none: it died before it took it
    if (record && header->held[holder] == held)                            // or it finished before it left
        use(*record);
    header->held[holder].compare_exchange_strong(held, 0);
    return true;
}

void SharedBufferReader::read(const std::function<void(const LogRecord&)>& use) {
    while (take(use)) {
    }
}

LoggerBufferWriter::LoggerBufferWriter() {
    Log::handOver = [](const LogRecord& record) { return getInstance().writeBuf(record); };
}

LoggerBufferWriter::~LoggerBufferWriter() {
    Log::handOver = nullptr;
    writeRemain(); // the reader may never look again
}

bool LoggerBufferWriter::openSharedBuffer(int key, std::size_t blockSize, std::size_t blocks) {
    const std::lock_guard lock(mutex);
    writeRemain();
    if (control.emplace(SharedBufferControl::writer, key, blockSize, blocks).getErrorCode() != 0)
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
    if (!keepLocalFiles && hasReader() && control->put(encodeRecord(record)))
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
