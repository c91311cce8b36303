#include "launch/transfer/verify_records.h"

#include "framework/durable.h"
#include "framework/files.h"
#include "framework/text/text.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace {

using Digest = MD5Cumulater::Digest;
using FileDigests = std::map<std::string, Digest>;

constexpr const char* damaged = "verify_completeness_failed";
constexpr std::size_t longestText = 32'767;

// Each file begins with the tag of its field. The next two tags are those of its path and its MD5.
struct FileLists {
    FileDigests* first;
    FileDigests* second = nullptr; // with two lists a byte follows the first tag: 1 or 0
};

// One row of a record, for its reader and its writer.
struct Field {
    u8 tag;
    std::variant<std::string*, Digest*, FileLists> value;
    enum { always, unlessEmpty, never } written = always;
};
using Fields = std::vector<Field>;

Fields fieldsOf(PackageVerifyStatus& status, Digest& packageMD5, Digest& whole) {
    PackageListEntry& entry = status.entry;
    return {{1, &entry.groupName},
            {2, &entry.entryName},
            {3, &entry.packageUrl},
            {4, &entry.targetPath},
            {5, &entry.packageMode},
            {6, &entry.packageDesc},
            {7, &packageMD5},
            {8, &entry.packageVersion},
            {9, FileLists{&status.files}},
            {12, &whole},
            {13, &status.error, Field::unlessEmpty}};
}

Fields fieldsOf(PatchExternalVerifyStatus& status, Digest& unknown, Digest& whole) {
    return {{1, &status.identities[0]},
            {2, &status.identities[1]},
            {3, &unknown, Field::never},
            {4, &status.identities[2]},
            {5, &unknown, Field::never},
            {6, FileLists{&status.firstFiles, &status.secondFiles}},
            {9, &whole},
            {10, &status.error, Field::unlessEmpty}};
}

bool writeRecord(const std::string& path, const Fields& fields) {
    std::string bytes;
    bool isTooLong = false;
    const auto addText = [&](u8 tag, std::string_view text) {
        isTooLong |= text.size() > longestText;
        (bytes += char(tag)) += char(text.size());
        bytes += char(text.size() >> 8);
        bytes += text;
    };
    const auto addDigest = [&](u8 tag, const Digest& digest) {
        (bytes += char(tag)).append(digest.begin(), digest.end());
    };
    const auto addFiles = [&](u8 tag, const FileDigests& files, std::string_view list) {
        for (const auto& [file, digest] : files) {
            (bytes += char(tag)) += list;
            addText(tag + 1, file);
            addDigest(tag + 2, digest);
        }
    };
    for (const auto& [tag, value, written] : fields) {
        if (written == Field::never)
            continue;
        if (const auto text = std::get_if<std::string*>(&value)) {
            if (written == Field::always || !(*text)->empty())
                addText(tag, **text);
        } else if (const auto digest = std::get_if<Digest*>(&value)) {
            addDigest(tag, **digest);
        } else if (const auto& [first, second] = std::get<FileLists>(value); second) {
            addFiles(tag, *first, {"\1", 1});
            addFiles(tag, *second, {"\0", 1});
        } else {
            addFiles(tag, *first, "");
        }
    }
    return !isTooLong && Kelm::replaceFile(path, bytes);
}

// False at an unknown or cut field.
bool readRecord(const std::string& path, Fields fields) {
    const auto bytes = Kelm::readFileOfPath(path);
    if (!bytes)
        return false;
    std::string_view rest = *bytes;
    const auto next = [&rest](std::size_t length) {
        const std::string_view value = rest.substr(0, length);
        rest.remove_prefix(value.size());
        return value;
    };

    std::string file; // counts once the next one begins, or the record ends
    Digest fileMD5{};
    const Field lists = *std::ranges::find_if(
        fields, [](const Field& field) { return std::holds_alternative<FileLists>(field.value); });
    const auto [first, second] = std::get<FileLists>(lists.value);
    FileDigests* list = first;
    const auto commitFile = [&] {
        if (!file.empty())
            (*list)[std::exchange(file, {})] = fileMD5;
    };
    fields.push_back({u8(lists.tag + 1), &file});
    fields.push_back({u8(lists.tag + 2), &fileMD5});

    while (!rest.empty()) {
        const auto field = std::ranges::find(fields, u8(next(1)[0]), &Field::tag);
        if (field == fields.end())
            return false;
        if (const auto text = std::get_if<std::string*>(&field->value)) {
            const std::string_view size = next(2);
            const std::size_t length = size.size() == 2 ? u8(size[0]) | u8(size[1]) << 8 : longestText + 1;
            if (length > longestText || rest.size() < length)
                return false;
            **text = next(length);
        } else if (const auto digest = std::get_if<Digest*>(&field->value)) {
            const std::string_view value = next((*digest)->size());
            if (value.size() < (*digest)->size())
                return false;
            std::ranges::copy(value, (*digest)->begin());
        } else {
            commitFile();
            if (second && rest.empty())
                return false;
            if (second)
                list = next(1)[0] ? first : second;
        }
    }
    commitFile();
    return true;
}

void addText(MD5Cumulater& md5, const std::string& text) { md5.append(text.c_str(), text.size() + 1); }

void addFiles(MD5Cumulater& md5, const FileDigests& files) {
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

}

bool writeVerifyRecord(const std::string& path, const PackageVerifyStatus& status) {
    const std::string md5 = Wrap::pickTinyBinaryData(Wrap::convertHexStringToData(status.entry.packageMD5));
    Digest packageMD5, whole = digestOf(status);
    if (md5.size() != packageMD5.size())
        return false;
    std::ranges::copy(md5, packageMD5.begin());
    PackageVerifyStatus written = status;
    return writeRecord(path, fieldsOf(written, packageMD5, whole));
}

bool loadVerifyRecord(const std::string& path, PackageVerifyStatus& status) {
    PackageVerifyStatus read;
    Digest packageMD5{}, whole{};
    if (!readRecord(path, fieldsOf(read, packageMD5, whole)) || read.entry.entryName.empty())
        return false;
    read.entry.packageMD5 = Wrap::digestText(packageMD5);
    if (read.error.empty() && whole != digestOf(read))
        read.error = damaged;
    status = std::move(read);
    return true;
}

bool writeVerifyRecord(const std::string& path, const PatchExternalVerifyStatus& status) {
    PatchExternalVerifyStatus written = status;
    Digest unknown{}, whole = digestOf(status);
    return writeRecord(path, fieldsOf(written, unknown, whole));
}

bool loadVerifyRecord(const std::string& path, PatchExternalVerifyStatus& status) {
    PatchExternalVerifyStatus read;
    Digest unknown{}, whole{};
    if (!readRecord(path, fieldsOf(read, unknown, whole)) || read.identities[0].empty())
        return false;
    if (read.error.empty() && whole != digestOf(read))
        read.error = damaged;
    status = std::move(read);
    return true;
}
