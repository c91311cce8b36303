// MD5 digests of files and bytes, as 16 bytes or as 32 lowercase hexadecimal characters.
#pragma once

#include "framework/bytes/stream.h"
#include "framework/types.h"

#include <array>
#include <cstdio>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

// Digests what comes piece by piece. A copy continues on its own.
class MD5Cumulater {
public:
    using Digest = std::array<u8, 16>;

    MD5Cumulater();
    MD5Cumulater(const MD5Cumulater& other);
    MD5Cumulater& operator=(const MD5Cumulater& other);
    ~MD5Cumulater();

    void append(const void* bytes, std::size_t length);
    void append(std::string_view bytes) { append(bytes.data(), bytes.size()); }
    void calculateCurrent(Digest& digest) const; // of everything so far; more may follow
    std::string calculateCurrent() const;
    void clear();

private:
    struct Context;
    std::unique_ptr<Context> context;
};

namespace Wrap {

using Digest = MD5Cumulater::Digest;
// Called after every 64 KiB with the bytes so far; false ends it there.
using DigestProgress = std::function<bool(u64 bytes)>;

// Appends the rest of the stream or file, or `limit` bytes of it unless that is 0. Answers how many
// bytes that was; a file stands right behind them.
u64 cumulateBufferStreamMD5(Kelm::BufferStream& stream, MD5Cumulater& cumulater, u64 limit = 0,
                            const DigestProgress& progress = nullptr);
u64 CumulateFileLeftContentMD5(std::FILE* file, MD5Cumulater& cumulater, u64 limit = 0,
                               const DigestProgress& progress = nullptr);

void GenFileLeftContentMD5(std::FILE* file, Digest& digest, const DigestProgress& progress = nullptr);
std::string GenFileLeftContentMD5Str(std::FILE* file, const DigestProgress& progress = nullptr);

// False, with the result unchanged, when the file can't be read.
bool GenFileMD5(const std::string& path, Digest& digest);
bool getFileMD5(const std::string& path, Digest& digest);
bool GenFileMD5Str(const std::string& path, std::string& text);
bool EqualFileMD5(const std::string& path, std::string_view expected, std::string& text); // ignores case

void GenBufferMD5(std::string_view bytes, Digest& digest);
std::string GenBufferMD5Str(std::string_view bytes);

std::string digestText(const Digest& digest);

}
