// A folder of its own for a test, with the files that it asks for. It goes with the test.
#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <minizip/zip.h>
#include <stdlib.h>
#include <string>

struct Scratch {
    std::string path;

    Scratch() {
        std::string pattern = (std::filesystem::temp_directory_path() / "engine-XXXXXX").string();
        path = std::string(mkdtemp(pattern.data())) + "/";
    }
    ~Scratch() { std::filesystem::remove_all(path); }
    Scratch(const Scratch&) = delete;

    std::string write(const std::string& name, const std::string& bytes) const { // its full path
        std::filesystem::create_directories(std::filesystem::path(path + name).parent_path());
        std::ofstream(path + name, std::ios::binary) << bytes;
        return path + name;
    }
    std::string read(const std::string& name) const {
        std::ifstream file(path + name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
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
