// A folder of its own for a test that also needs packages.
#pragma once

#include "framework/scratch_folder.h"

#include <map>
#include <minizip/zip.h>

struct Scratch : ScratchFolder {
    std::string zip(const std::string& name, const std::map<std::string, std::string>& entries) const {
        const zipFile file = zipOpen64((path + name).c_str(), APPEND_STATUS_CREATE);
        for (const auto& [entry, bytes] : entries) {
            zipOpenNewFileInZip(file, entry.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6);
            zipWriteInFileInZip(file, bytes.data(), unsigned(bytes.size()));
            zipCloseFileInZip(file);
        }
        zipClose(file, nullptr);
        return path + name;
    }
};
