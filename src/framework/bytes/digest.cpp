/*
 * Computes MD5 digests with libcrypto. A cumulater holds one running context; the file functions
 * read through a stream window, append piece by piece and take the digest at the end, while the
 * buffer functions append once. Digesting itself doesn't report read errors: digestFile() looks at
 * the file's error state afterwards and hands the digest out only when there was none. Texts are
 * made from the 16 bytes by digestText().
 */
#include "framework/bytes/digest.h"

#include "framework/bytes/file_stream.h"
#include "framework/log/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <openssl/evp.h>
#include <stdexcept>

struct MD5Cumulater::Context {
    EVP_MD_CTX* evp = EVP_MD_CTX_new();
    ~Context() { EVP_MD_CTX_free(evp); }
};

// libcrypto answers 1 for success.
static void check(int result) {
    if (result != 1)
        throw std::runtime_error("libcrypto refuses MD5");
}

MD5Cumulater::MD5Cumulater() : context(std::make_unique<Context>()) { clear(); }
// The fresh context needs no clear(): the copy brings the other's state with it.
MD5Cumulater::MD5Cumulater(const MD5Cumulater& other) : context(std::make_unique<Context>()) { *this = other; }
// Defined here because unique_ptr needs the complete Context to delete it.
MD5Cumulater::~MD5Cumulater() = default;

MD5Cumulater& MD5Cumulater::operator=(const MD5Cumulater& other) {
    if (this != &other)
        check(EVP_MD_CTX_copy_ex(context->evp, other.context->evp));
    return *this;
}

void MD5Cumulater::append(const void* bytes, std::size_t length) {
    check(EVP_DigestUpdate(context->evp, bytes, length));
}

void MD5Cumulater::calculateCurrent(Digest& digest) const {
    // Finishing ends a context, so a copy is finished and this one can still take more bytes.
    const MD5Cumulater copy(*this);
    check(EVP_DigestFinal_ex(copy.context->evp, digest.data(), nullptr));
}

std::string MD5Cumulater::calculateCurrent() const {
    Digest digest;
    calculateCurrent(digest);
    return Wrap::digestText(digest);
}

void MD5Cumulater::clear() { check(EVP_DigestInit_ex(context->evp, EVP_md5(), nullptr)); }

namespace Wrap {

u64 cumulateBufferStreamMD5(Kelm::BufferStream& stream, MD5Cumulater& cumulater, u64 limit,
                            const DigestProgress& progress) {
    u64 done = 0;
    while (limit == 0 || done < limit) {
        const u64 wanted = limit == 0 ? FileStream::windowSize : std::min<u64>(FileStream::windowSize, limit - done);
        stream.tryPrepareReadBuffer(wanted);
        // The buffer may hold more than is wanted, or less. With windows of 64 KiB, a limit of
        // 100,000 takes 65,536 bytes and then 34,464. No bytes at all mean the end.
        const std::size_t size = std::min<u64>(stream.getRemainingReadSize(), wanted);
        if (size == 0)
            break;
        cumulater.append(stream.readPosition(), size);
        stream.skipRead(size);
        done += size;
        if (progress && !progress(done))
            break;
    }
    return done;
}

u64 CumulateFileLeftContentMD5(std::FILE* file, MD5Cumulater& cumulater, u64 limit, const DigestProgress& progress) {
    Kelm::BufferStream stream;
    // Declared behind the stream, so it is destroyed before it.
    const FileStream window(stream, file);
    return cumulateBufferStreamMD5(stream, cumulater, limit, progress);
}

void GenFileLeftContentMD5(std::FILE* file, Digest& digest, const DigestProgress& progress) {
    MD5Cumulater cumulater;
    CumulateFileLeftContentMD5(file, cumulater, 0, progress);
    cumulater.calculateCurrent(digest);
}

std::string GenFileLeftContentMD5Str(std::FILE* file, const DigestProgress& progress) {
    Digest digest;
    GenFileLeftContentMD5(file, digest, progress);
    return digestText(digest);
}

static bool digestFile(const char* caller, const std::string& path, Digest& digest) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), &std::fclose);
    if (!file) {
        Kelm::Log::loginfo_f("%s Load\"%s\" Failed:can't open file", caller, path.c_str());
        return false;
    }
    Digest read;
    GenFileLeftContentMD5(file.get(), read);
    if (std::ferror(file.get())) // a folder, or a broken storage: the digest is that of a part
        return false;
    // Assigned last, so a failure leaves the caller's digest as it was.
    digest = read;
    return true;
}

// These two differ only in the name they log.
bool GenFileMD5(const std::string& path, Digest& digest) { return digestFile("GenFileMD5", path, digest); }
bool getFileMD5(const std::string& path, Digest& digest) { return digestFile("getFileMD5", path, digest); }

bool GenFileMD5Str(const std::string& path, std::string& text) {
    Digest digest;
    if (!GenFileMD5(path, digest))
        return false;
    text = digestText(digest);
    return true;
}

// Only the expected text is lowered, as digestText() gives lowercase: 'C' becomes 'c'. Texts of
// different length are unequal. When the file can be read, text gets its digest even if the two
// differ.
bool EqualFileMD5(const std::string& path, std::string_view expected, std::string& text) {
    return GenFileMD5Str(path, text) && std::ranges::equal(text, expected, [](char digit, char other) {
               return digit == (other >= 'A' && other <= 'F' ? other - 'A' + 'a' : other);
           });
}

void GenBufferMD5(std::string_view bytes, Digest& digest) {
    MD5Cumulater cumulater;
    cumulater.append(bytes);
    cumulater.calculateCurrent(digest);
}

std::string GenBufferMD5Str(std::string_view bytes) {
    Digest digest;
    GenBufferMD5(bytes, digest);
    return digestText(digest);
}

std::string digestText(const Digest& digest) {
    return convertDataToHexString({reinterpret_cast<const char*>(digest.data()), digest.size()});
}

}
