// A folder of its own for a test, removed at its end.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

struct ScratchFolder {
    ScratchFolder() {
        if (!mkdtemp(path.data()))
            std::abort();
        path += "/";
    }
    ~ScratchFolder() { std::filesystem::remove_all(path); }
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    std::string operator/(const std::string& name) const { return path + name; }

    std::string write(const std::string& name, const std::string& bytes) const { // its full path
        const std::filesystem::path file(*this / name);
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary) << bytes;
        return file;
    }
    std::string read(const std::string& name) const { // "(missing)" when there is no such file
        std::ifstream file(*this / name, std::ios::binary);
        return file ? std::string(std::istreambuf_iterator<char>(file), {}) : "(missing)";
    }

    std::string path = std::filesystem::temp_directory_path() / "test-XXXXXX"; // ends in a slash
};
