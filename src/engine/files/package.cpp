#include "engine/files/package.h"

#include "engine/base/log.h"

#include <minizip/unzip.h>

namespace engine {

static constexpr std::string_view root = "assets/";

Package::Package(const std::string& path) : zip(unzOpen64(path.c_str())) {
    if (!zip) {
        logLine("no package at %s", path.c_str());
        return;
    }
    for (int state = unzGoToFirstFile(zip); state == UNZ_OK; state = unzGoToNextFile(zip)) {
        unz_file_info64 info;
        if (unzGetCurrentFileInfo64(zip, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
            break;
        std::string name(info.size_filename, '\0');
        unzGetCurrentFileInfo64(zip, nullptr, name.data(), name.size(), nullptr, 0, nullptr, 0);
        unz64_file_pos place;
        if (name.starts_with(root) && !name.ends_with('/') && unzGetFilePos64(zip, &place) == UNZ_OK)
            places.emplace(name.substr(root.size()),
                           Place{place.pos_in_zip_directory, place.num_of_file, info.uncompressed_size});
    }
}

Package::~Package() {
    if (zip)
        unzClose(zip);
}

std::optional<std::string> Package::read(std::string_view name) const {
    const auto place = places.find(name);
    if (place == places.end())
        return {};
    const unz64_file_pos position{place->second.offset, place->second.number};
    if (unzGoToFilePos64(zip, &position) != UNZ_OK || unzOpenCurrentFile(zip) != UNZ_OK)
        return {};

    std::string bytes;
    char part[65536];
    int count;
    while ((count = unzReadCurrentFile(zip, part, sizeof part)) > 0)
        bytes.append(part, count);
    // Closing compares the checksum, but only of an entry that was read to its end.
    const bool whole = unzCloseCurrentFile(zip) == UNZ_OK && bytes.size() == place->second.size;
    if (count < 0 || !whole)
        return {};
    return bytes;
}

} // namespace engine
