#include "launch/transfer/verify_records.h"

#include "engine/files/durable.h"
#include "framework/files.h"
#include "framework/text/text.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

namespace {

using Digest = MD5Cumulater::Digest;

constexpr const char* damaged = "verify_completeness_failed";

class Writer {
public:
    void text(u8 tag, std::string_view value) {
        tooLong |= value.size() > 32'767;
        (bytes += char(tag)) += char(value.size());
        bytes += char(value.size() >> 8);
        bytes += value;
    }
    void digest(u8 tag, const Digest& value) { (bytes += char(tag)).append(value.begin(), value.end()); }
    void byte(u8 tag, u8 value) { (bytes += char(tag)) += char(value); }
    void marker(u8 tag) { bytes += char(tag); }

    bool save(const std::string& path) const { return !tooLong && engine::replaceFile(path, bytes); }

private:
    std::string bytes;
    bool tooLong = false;
};

enum class Kind { unknown, text, digest, byte, marker };
struct Field {
    u8 tag;
    std::string text;
    Digest digest;
    u8 byte;
};

// Calls take(field) for each field; kinds[tag] says how to read it. False at an unknown or cut field.
template<class Take> bool readRecord(const std::string& path, std::span<const Kind> kinds, Take take) {
    const auto bytes = Kelm::readFileOfPath(path);
    if (!bytes)
        return false;
    std::string_view rest = *bytes;
    const auto next = [&rest](std::size_t length) {
        const std::string_view value = rest.substr(0, length);
        rest.remove_prefix(value.size());
        return value;
    };
    while (!rest.empty()) {
        Field field{.tag = u8(next(1)[0])};
        const Kind kind = field.tag < kinds.size() ? kinds[field.tag] : Kind::unknown;
        if (kind == Kind::text) {
            const std::string_view size = next(2);
            const std::size_t length = size.size() == 2 ? u8(size[0]) | u8(size[1]) << 8 : 0x8000;
            if (length > 32'767 || rest.size() < length)
                return false;
            field.text = next(length);
        } else if (kind == Kind::digest) {
            const std::string_view value = next(16);
            if (value.size() < 16)
                return false;
            std::ranges::copy(value, field.digest.begin());
        } else if (kind == Kind::byte) {
            if (rest.empty())
                return false;
            field.byte = u8(next(1)[0]);
        } else if (kind == Kind::unknown) {
            return false;
        }
        take(field);
    }
    return true;
}

void addText(MD5Cumulater& md5, const std::string& text) { md5.append(text.c_str(), text.size() + 1); }

void addFiles(MD5Cumulater& md5, const std::map<std::string, Digest>& files) {
    for (const auto& [path, digest] : files) {
        addText(md5, path);
        md5.append(digest.data(), digest.size());
    }
}

Digest digestOf(const PackageVerifyStatus& status) {
    MD5Cumulater md5;
    for (const std::string* text : {&status.entry.entryName, &status.entry.packageUrl, &status.entry.packageVersion})
        addText(md5, *text);
    addFiles(md5, status.files);
    Digest digest;
    md5.calculateCurrent(digest);
    return digest;
}

Digest digestOf(const PatchExternalVerifyStatus& status) {
    MD5Cumulater md5;
    for (const std::string& text : status.identities)
        addText(md5, text);
    addFiles(md5, status.firstFiles);
    addText(md5, "p");
    addFiles(md5, status.secondFiles);
    Digest digest;
    md5.calculateCurrent(digest);
    return digest;
}

// A pair of path and MD5, until the next one begins.
struct PendingFile {
    std::string path;
    Digest digest{};

    void commit(std::map<std::string, Digest>& files) {
        if (!path.empty())
            files[std::exchange(path, {})] = digest;
    }
};

}

bool writeVerifyRecord(const std::string& path, const PackageVerifyStatus& status) {
    const PackageListEntry& entry = status.entry;
    const std::string md5 = Wrap::pickTinyBinaryData(Wrap::convertHexStringToData(entry.packageMD5));
    Digest packageDigest;
    if (md5.size() != packageDigest.size())
        return false;
    std::ranges::copy(md5, packageDigest.begin());

    Writer writer;
    writer.text(1, entry.groupName);
    writer.text(2, entry.entryName);
    writer.text(3, entry.packageUrl);
    writer.text(4, entry.targetPath);
    writer.text(5, entry.packageMode);
    writer.text(6, entry.packageDesc);
    writer.digest(7, packageDigest);
    writer.text(8, entry.packageVersion);
    for (const auto& [file, digest] : status.files) {
        writer.marker(9);
        writer.text(10, file);
        writer.digest(11, digest);
    }
    writer.digest(12, digestOf(status));
    if (!status.error.empty())
        writer.text(13, status.error);
    return writer.save(path);
}

bool loadVerifyRecord(const std::string& path, PackageVerifyStatus& status) {
    using enum Kind;
    static constexpr Kind kinds[] = {unknown, text, text,   text, text,   text,   text,
                                     digest,  text, marker, text, digest, digest, text};
    PackageVerifyStatus read;
    PackageListEntry& entry = read.entry;
    std::string* const texts[] = {nullptr,
                                  &entry.groupName,
                                  &entry.entryName,
                                  &entry.packageUrl,
                                  &entry.targetPath,
                                  &entry.packageMode,
                                  &entry.packageDesc,
                                  nullptr,
                                  &entry.packageVersion};
    PendingFile pending;
    Digest stored{};
    const bool whole = readRecord(path, kinds, [&](Field& field) {
        switch (field.tag) {
        case 7:
            entry.packageMD5 = Wrap::digestText(field.digest);
            break;
        case 9:
            pending.commit(read.files);
            break;
        case 10:
            pending.path = std::move(field.text);
            break;
        case 11:
            pending.digest = field.digest;
            break;
        case 12:
            stored = field.digest;
            break;
        case 13:
            read.error = std::move(field.text);
            break;
        default:
            *texts[field.tag] = std::move(field.text);
        }
    });
    pending.commit(read.files);
    if (!whole || entry.entryName.empty())
        return false;
    if (read.error.empty() && stored != digestOf(read))
        read.error = damaged;
    status = std::move(read);
    return true;
}

bool writeVerifyRecord(const std::string& path, const PatchExternalVerifyStatus& status) {
    Writer writer;
    writer.text(1, status.identities[0]);
    writer.text(2, status.identities[1]);
    writer.text(4, status.identities[2]);
    for (const bool isFirst : {true, false}) {
        for (const auto& [file, digest] : isFirst ? status.firstFiles : status.secondFiles) {
            writer.byte(6, isFirst);
            writer.text(7, file);
            writer.digest(8, digest);
        }
    }
    writer.digest(9, digestOf(status));
    if (!status.error.empty())
        writer.text(10, status.error);
    return writer.save(path);
}

bool loadVerifyRecord(const std::string& path, PatchExternalVerifyStatus& status) {
    using enum Kind;
    static constexpr Kind kinds[] = {unknown, text, text, digest, text, digest, byte, text, digest, digest, text};
    PatchExternalVerifyStatus read;
    PendingFile pending;
    bool isFirst = true;
    Digest stored{};
    const auto commit = [&] { pending.commit(isFirst ? read.firstFiles : read.secondFiles); };
    const bool whole = readRecord(path, kinds, [&](Field& field) {
        switch (field.tag) {
        case 1:
        case 2:
        case 4:
            read.identities[field.tag / 2] = std::move(field.text);
            break;
        case 6:
            commit();
            isFirst = field.byte != 0;
            break;
        case 7:
            pending.path = std::move(field.text);
            break;
        case 8:
            pending.digest = field.digest;
            break;
        case 9:
            stored = field.digest;
            break;
        case 10:
            read.error = std::move(field.text);
            break;
        default: // 3 and 5 carry nothing that we know
            break;
        }
    });
    commit();
    if (!whole || read.identities[0].empty())
        return false;
    if (read.error.empty() && stored != digestOf(read))
        read.error = damaged;
    status = std::move(read);
    return true;
}
