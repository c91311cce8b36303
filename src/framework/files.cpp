#include "framework/files.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <dirent.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

namespace Kelm {
namespace {

std::vector<std::string> namesIn(const std::string& path, int mask) {
    std::vector<std::string> names;
    for (FILE_ENTRY_PAIR& entry : listEntriesInDirectory(path, mask))
        names.push_back(std::move(entry.name));
    return names;
}

}

std::string joinRelativePath(const std::string& directory, const std::string& relative) {
    return directory.empty() || directory.ends_with('/') ? directory + relative : directory + "/" + relative;
}

std::optional<std::string> innerPath(std::string_view path) {
    std::string fenced = "/" + std::string(path) + "/";
    std::replace(fenced.begin(), fenced.end(), '\\', '/');
    if (fenced.find("/../") != std::string::npos || fenced.find('\0') != std::string::npos)
        return {};
    std::string inner;
    while (!path.empty()) {
        const std::string_view element = path.substr(0, std::min(path.find('/'), path.size() - 1) + 1);
        if (element != "/" && element != "./" && element != ".")
            inner += element;
        path.remove_prefix(element.size());
    }
    return inner;
}

bool statEntryOfPath(const std::string& path, FILE_ENTRY_STAT& stat) {
    stat.kind = FILE_ENTRY_STAT::other;
    struct stat status {};
    if (lstat(path.c_str(), &status) != 0)
        return false;
    if (S_ISDIR(status.st_mode))
        stat.kind = FILE_ENTRY_STAT::directory;
    else if (S_ISREG(status.st_mode))
        stat.kind = FILE_ENTRY_STAT::file;
    stat.size = status.st_size;
    stat.modificationTime = status.st_mtime;
    return true;
}

std::optional<std::string> readFileOfPath(const std::string& path, std::size_t most) {
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rb"), &std::fclose);
    if (!file)
        return {};
    std::string bytes;
    struct stat status {};
    if (fstat(fileno(file.get()), &status) == 0 && S_ISREG(status.st_mode))
        bytes.reserve(std::min(std::size_t(status.st_size), most));
    char block[65'536];
    while (const std::size_t count = std::fread(block, 1, std::min(sizeof block, most - bytes.size()), file.get()))
        bytes.append(block, count);
    if (std::ferror(file.get()))
        return {};
    return bytes;
}

bool removeFileOfPath(const std::string& path) { return unlink(path.c_str()) == 0; }
bool removeDirectoryOfPath(const std::string& path) { return rmdir(path.c_str()) == 0; }

std::vector<FILE_ENTRY_PAIR> listEntriesInDirectory(const std::string& path, int mask) {
    std::vector<FILE_ENTRY_PAIR> entries;
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(path.c_str()), &closedir);
    if (!directory)
        return entries;
    while (const dirent* entry = readdir(directory.get())) {
        const std::string name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        int kind = entry->d_type == DT_DIR   ? FILE_ENTRY_STAT::directory
                   : entry->d_type == DT_REG ? FILE_ENTRY_STAT::file
                                             : FILE_ENTRY_STAT::other;
        if (entry->d_type == DT_UNKNOWN) { // some storages don't tell
            FILE_ENTRY_STAT stat;
            statEntryOfPath(joinRelativePath(path, name), stat);
            kind = stat.kind;
        }
        if ((kind == FILE_ENTRY_STAT::directory && mask & LIST_DIRECTORIES) ||
            (kind == FILE_ENTRY_STAT::file && mask & LIST_FILES))
            entries.push_back({kind == FILE_ENTRY_STAT::file, name});
    }
    return entries;
}

std::vector<std::string> listDirectories(const std::string& path) { return namesIn(path, LIST_DIRECTORIES); }

std::vector<std::string> listFileNames(const std::string& path, bool recursive) {
    if (!recursive)
        return namesIn(path, LIST_FILES);
    std::vector<std::string> names;
    for (const auto& [isFile, name] : listEntriesInDirectory(path, LIST_BOTH)) {
        if (isFile) {
            names.push_back(name);
            continue;
        }
        for (const std::string& below : listFileNames(joinRelativePath(path, name), true))
            names.push_back(name + "/" + below);
    }
    return names;
}

int truncateDirectory(const std::string& path, bool removeSelf) {
    int removed = 0;
    for (const auto& [isFile, name] : listEntriesInDirectory(path, LIST_BOTH)) {
        const std::string entry = joinRelativePath(path, name);
        removed += isFile ? removeFileOfPath(entry) : truncateDirectory(entry, true);
    }
    return removed + (removeSelf && removeDirectoryOfPath(path));
}

}
