// Files and folders of the native file system. Nothing is logged: the results tell all.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kelm {

struct FILE_ENTRY_STAT {
    enum Kind { directory, file, other };
    int kind = other;
    u64 size = 0;
    i64 modificationTime = 0; // seconds since 1970
};

struct FILE_ENTRY_PAIR {
    bool isFile;
    std::string name; // without its directory
};

enum : int { LIST_DIRECTORIES = 1, LIST_FILES = 2, LIST_BOTH = 3 };

// The one spelling of a path from outside, to be joined to a folder: without "." and empty elements; a
// closing "/" stays. None when it could lead out of the folder. Only this result may be used.
std::optional<std::string> innerPath(std::string_view path);

std::string joinRelativePath(const std::string& directory, const std::string& relative);
bool statEntryOfPath(const std::string& path, FILE_ENTRY_STAT& stat); // a link is itself, of the kind `other`
// All bytes, or the first `most`; none when it can't be read, as a folder.
std::optional<std::string> readFileOfPath(const std::string& path, std::size_t most = SIZE_MAX);
bool removeFileOfPath(const std::string& path);
bool removeDirectoryOfPath(const std::string& path); // an empty one

// In the order that the system gives. Links and devices are left out; a directory that can't be
// opened is empty.
std::vector<FILE_ENTRY_PAIR> listEntriesInDirectory(const std::string& path, int mask);
std::vector<std::string> listDirectories(const std::string& path);
std::vector<std::string> listFileNames(const std::string& path, bool recursive = false); // "below/name" when recursive

// Removes everything below the path, and the path itself if asked to; answers how many entries went.
int truncateDirectory(const std::string& path, bool removeSelf);

}
