#include "sample/package.h"

#include "framework/bytes/digest.h"
#include "practice/cipher.h"
#include "sample/tables.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <minizip/zip.h>
#include <stdexcept>

namespace fs = std::filesystem;

static std::string read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

PackageEntries samplePackage(const std::string& patchVersionUrl) {
    const std::string root = "assets/Resources/";
    PackageEntries entries;
    for (const auto& file : fs::recursive_directory_iterator(SAMPLE_FOLDER)) {
        if (!file.is_regular_file())
            continue;
        fs::path name = file.path().lexically_relative(SAMPLE_FOLDER);
        if (name.extension() == ".png")
            name.replace_extension(".pn_"); // the ending by which the game knows its pictures
        entries[root + name.string()] = read(file.path());
    }
    for (const auto& [name, bytes] : Tables::all())
        entries[root + name] = bytes;
    entries[root + "font/Quicksand-Bold.ttf"] = read(SAMPLE_FONT);
    entries["assets/dimension.conf"] = "DimensionWidth=960\nDimensionHeight=640\n"; // the design of all screens
    entries[root + "gateway-c2g.key"] = practice::clientKey();
    entries[root + "gateway-g2c.key"] = practice::gatewayKey();

    // The game installs itself again when this code is a new one, so it always plays the newest scripts.
    MD5Cumulater digest;
    for (const auto& [name, bytes] : entries)
        digest.append(name + bytes);
    entries[root + "login.conf"] = "PatchVersionUrl=" + patchVersionUrl +
                                   "\nGameBinaryVersion=1.0\nSpecialCustomCode=" + digest.calculateCurrent() + "\n";
    return entries;
}

bool writeZip(const std::string& path, const PackageEntries& entries) {
    const zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    if (!zip)
        return false;
    bool whole = true;
    for (const auto& [name, bytes] : entries)
        whole = whole &&
                zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                    Z_DEFAULT_COMPRESSION) == ZIP_OK &&
                zipWriteInFileInZip(zip, bytes.data(), unsigned(bytes.size())) == ZIP_OK &&
                zipCloseFileInZip(zip) == ZIP_OK;
    return zipClose(zip, nullptr) == ZIP_OK && whole;
}
