/*
 * Makes changes to files last through a power cut by their order. New bytes are written and synced
 * under a second name, then renamed over the old file, and the folder is synced so that the rename
 * lasts too; a removal syncs its folder likewise. syncStorage instead flushes the whole storage
 * that a folder lies on.
 */
#include "framework/durable.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace Kelm {

static int openFolder(const std::string& path) { return open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); }

static std::string folderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    // The slash is kept, so "/a" gives "/" and not an empty path. A bare name gives the current
    // folder.
    return slash == std::string::npos ? "." : path.substr(0, slash + 1);
}

static bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        if (count < 0)
            return false;
        // write() may take fewer bytes than it was given, so the loop goes on with the rest.
        bytes.remove_prefix(std::size_t(count));
    }
    return fsync(file) == 0;
}

bool replaceFile(const std::string& path, std::string_view bytes, unsigned mode) {
    const std::string beside = path + ".new";
    unlink(beside.c_str()); // whoever was interrupted has left it
    const int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (file < 0)
        return false;
    // The sync must come before the rename, or the new name could reach the disk ahead of its
    // bytes.
    const bool replaced = writeAll(file, bytes) && std::rename(beside.c_str(), path.c_str()) == 0;
    // The calls below can change errno, so the reason is kept across them.
    const int reason = errno;
    close(file);
    if (replaced)
        syncNames(folderOf(path));
    else
        unlink(beside.c_str());
    errno = reason;
    return replaced;
}

bool removeForGood(const std::string& path) {
    // A file that is already gone counts as removed.
    if (unlink(path.c_str()) != 0)
        return errno == ENOENT;
    syncNames(folderOf(path));
    return true;
}

void syncNames(const std::string& folder) {
    const int handle = openFolder(folder);
    if (handle < 0)
        return;
    fsync(handle); // not every storage can do that; there is nothing more to be done then
    close(handle);
}

// A phone's shared storage is such a layer above its disk. syncfs() does nothing there, and says that all
// went well.
static bool isLayer(int handle) {
    constexpr unsigned fuse = 0x65735546, sdcardfs = 0x5dca2df5;
    struct statfs storage {};
    return fstatfs(handle, &storage) == 0 && (unsigned(storage.f_type) == fuse || unsigned(storage.f_type) == sdcardfs);
}

bool syncStorage(const std::string& folder) {
    const int handle = openFolder(folder);
    if (handle < 0)
        return false;
    const bool synced = syncfs(handle) == 0;
    if (isLayer(handle))
        sync();
    close(handle);
    return synced;
}

}
