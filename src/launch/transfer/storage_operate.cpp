/*
 * Creates, removes and merges files and folders, and unpacks zip archives with minizip. Unpacking
 * goes through the archive twice: `list` asks the callback about each entry and collects what to
 * write, then `writeAll` makes the folders and writes the files, so a bad entry is found before
 * the target is touched. The callback is told of each phase and can stop the work at these points;
 * what has been written by then stays. Moving and unpacking both sync the target before they
 * report success.
 */
#include "launch/transfer/storage_operate.h"

#include "framework/durable.h"
#include "framework/files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <unordered_set>
#include <utility>
#include <vector>

#include <minizip/unzip.h> // last: where a long has 32 bits, it changes the files' calls of the headers behind it

// Leaves an empty file, whether there was one or not; its folder has to exist.
bool StroageOperateProgress::truncateFile(const std::string& path) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "wb"), &std::fclose);
    return file != nullptr;
}

bool StroageOperateProgress::removeFile(const std::string& path) {
    // A file that is already missing counts as removed.
    return Kelm::removeFileOfPath(path) || errno == ENOENT;
}

bool StroageOperateProgress::createDirectory(const std::string& path) {
    if (mkdir(path.c_str(), 0777) == 0)
        return true;
    struct stat status;
    // EEXIST comes for a file of that name, too, so the kind is checked. `stat` follows links: one
    // that leads to a folder counts as a folder. Only the last level is made, so the parent has to
    // exist.
    return errno == EEXIST && stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool StroageOperateProgress::removeDirectory(const std::string& path) {
    Kelm::truncateDirectory(path, true);
    return true;
}

void StroageOperateProgress::makeWayFor(const std::string& path) {
    // The slash at the end says that a folder is wanted. Only an entry of the other kind goes: for
    // "a/b/" a file a/b, for "a/b" a folder a/b with all that is in it.
    const bool isFolder = path.ends_with('/');
    const std::string bare = path.substr(0, path.size() - isFolder);
    Kelm::FILE_ENTRY_STAT there;
    Kelm::statEntryOfPath(bare, there);
    if (isFolder && there.kind == Kelm::FILE_ENTRY_STAT::file)
        removeFile(bare);
    else if (!isFolder && there.kind == Kelm::FILE_ENTRY_STAT::directory)
        removeDirectory(bare + "/");
}

// Leaves the folders that both have. Its part of the whole move begins at `ratio`.
static bool moveEntries(const std::string& from, const std::string& to, const StroageOperateProgress::GoesOn& goesOn,
                        double ratio, double part) {
    if (!StroageOperateProgress::createDirectory(to))
        return false;
    const auto entries = Kelm::listEntriesInDirectory(from, Kelm::LIST_BOTH);
    // Each entry gets an equal share, whatever its size. Of 4 entries each has 0.25; if the second
    // is a folder of 5 that has to be merged, its entries go on from 0.25 in steps of 0.05.
    part /= double(entries.size());
    for (const auto& [isFile, name] : entries) {
        const std::string source = Kelm::joinRelativePath(from, name), target = Kelm::joinRelativePath(to, name);
        if (!goesOn(ratio))
            return false;
        StroageOperateProgress::makeWayFor(isFile ? target : target + "/");
        const bool moved = std::rename(source.c_str(), target.c_str()) == 0; // a folder only where there is none
        // A folder that can't be renamed as a whole is merged entry by entry. After a failure or a
        // stop, what has moved stays in the new place, and a repeated call finds only the rest in
        // `from`.
        if (!moved && (isFile || !moveEntries(source, target, goesOn, ratio, part)))
            return false;
        ratio += part;
    }
    return true;
}

bool StroageOperateProgress::moveOver(const std::string& from, const std::string& to, const GoesOn& goesOn) {
    // The order matters: the source goes only after everything has moved and the target is synced.
    // By then it holds no more than the folders that were merged.
    return moveEntries(from, to, goesOn, 0, 1) && Kelm::syncStorage(to) && removeDirectory(from);
}

std::string StroageOperateProgress::splitPathDirectory(const std::string& path, std::string& name) {
    // "a/b/c.txt" gives "a/b/" and "c.txt"; "a/b/" leaves the name empty, by which `writeAll`
    // knows a folder.
    const std::size_t end = path.rfind('/') + 1; // 0 without one
    std::string directory = path.substr(0, end);
    name = path.substr(end);
    return directory;
}

bool StroageOperateProgress::createDirectoriesForFile(const std::string& base, const std::string& relativePath) {
    std::string path = Kelm::joinRelativePath(base, "");
    std::size_t start = 0;
    for (std::size_t slash; (slash = relativePath.find('/', start)) != std::string::npos; start = slash + 1) {
        path.append(relativePath, start, slash - start);
        // "a/b/c.txt" makes a and a/b, while the part behind the last slash is left to the caller.
        // An empty part, as in "a//b/", is passed over.
        if (slash > start && !createDirectory(path))
            return false;
        path += '/';
    }
    return true;
}

namespace {

constexpr std::size_t pieceSize = 8192, bufferSize = 8 * pieceSize;

// The handle, or -1 after so many further attempts.
int openForRetry(const std::string& path, int flags, int retries) {
    // 3 retries mean up to 4 attempts with 100 ms between them. After a failure errno is that of
    // the last attempt, which `notCreated` looks at.
    for (;; --retries) {
        const int handle = ::open(path.c_str(), flags | O_CLOEXEC, 0666);
        if (handle >= 0 || retries <= 0)
            return handle;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

// The archive's end closes it, an unfinished entry included.
struct Archive {
    unzFile zip;
    ~Archive() {
        if (zip) {
            unzCloseCurrentFile(zip);
            unzClose(zip);
        }
    }
};

// What is kept from the first pass: `place` lets the second one jump to the entry, and size and
// checksum are those of the archive's directory.
struct Entry {
    unz64_file_pos place;
    u64 size;
    uLong checksum;
    std::string directory, name;
};

// Serves one archive: `list` has to succeed before `writeAll`. The zip handle is only borrowed.
class Unpacking {
public:
    Unpacking(unzFile zip, std::string targetFolder, UncompressProgressCallback& callback, int retries)
        : zip(zip),
          target(Kelm::joinRelativePath(targetFolder, "")),
          callback(callback),
          retries(retries) {}

    // What to write, and where. Looks at everything before anything is written.
    UncompressResult list(u64 count) {
        std::array<char, 512> name;
        for (u64 i = 0; i < count; ++i) {
            // An opened archive stands at its first entry already, so the first round doesn't move
            // on.
            if (i && unzGoToNextFile(zip) != UNZ_OK)
                return UNCOMPRESS_NO_NEXT;
            unz_file_info64 info;
            Entry entry;
            // The name's length is taken from `info`, since a name that fills the buffer has no
            // zero at its end. One of more than 512 bytes is refused.
            if (unzGetCurrentFileInfo64(zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
                info.size_filename > name.size() || unzGetFilePos64(zip, &entry.place) != UNZ_OK)
                return UNCOMPRESS_BAD_ENTRY;
            const auto path = callback.checkFilterUncompressPath(std::string(name.data(), info.size_filename));
            if (!path)
                continue;
            const auto inner = Kelm::innerPath(*path);
            // One path that isn't accepted refuses the whole archive, also when the callback has
            // supplied it.
            if (!inner)
                return UNCOMPRESS_BAD_ENTRY;
            entry.size = info.uncompressed_size;
            entry.checksum = info.crc;
            entry.directory = StroageOperateProgress::splitPathDirectory(*inner, entry.name);
            entries.push_back(std::move(entry));
        }
        return UNCOMPRESS_OK;
    }

    UncompressResult writeAll() {
        if (!StroageOperateProgress::createDirectory(target))
            return UNCOMPRESS_NO_FOLDER;
        std::unordered_set<std::string> created;
        for (const Entry& entry : entries) {
            // Many entries share a folder; the set spares going through its levels again for each
            // of them.
            if (created.insert(entry.directory).second &&
                !StroageOperateProgress::createDirectoriesForFile(target, entry.directory))
                return notCreated(UNCOMPRESS_NO_FOLDER);
            if (entry.name.empty())
                continue;
            if (const UncompressResult result = write(entry); result != UNCOMPRESS_OK)
                return result;
        }
        return Kelm::syncStorage(target) ? UNCOMPRESS_OK : UNCOMPRESS_CANT_WRITE;
    }

private:
    struct Output {
        int handle;
        ~Output() { close(); }
        // The handle is set to -1 before it's closed, so the destructor doesn't close the same
        // number again. The result counts because some systems report a failed write only here.
        bool close() { return handle < 0 || ::close(std::exchange(handle, -1)) == 0; }
        bool write(std::string_view bytes) const {
            // The system may take only a part of the bytes at once; the loop hands over the rest.
            while (!bytes.empty()) {
                const ssize_t count = ::write(handle, bytes.data(), bytes.size());
                if (count <= 0)
                    return false;
                bytes.remove_prefix(std::size_t(count));
            }
            return true;
        }
    };

    bool syncSometimes(std::size_t written) {
        // The sum runs on from file to file, so many small ones lead to a sync just as a large one
        // does.
        unsynced += written;
        if (unsynced < Kelm::mostUnsynced)
            return true;
        unsynced = 0;
        return Kelm::syncStorage(target);
    }

    UncompressResult notCreated(UncompressResult result) {
        // Has to come right after the call that failed, as it reads errno: EEXIST for a file where
        // a folder is needed, EISDIR for a folder where a file is.
        if (errno == EEXIST || errno == EISDIR)
            callback.onUncompressNameClash();
        return result;
    }

    UncompressResult write(const Entry& entry) {
        const std::string path = entry.directory + entry.name;
        if (!callback.onUncompressProgressPhaseSpreadFile(path))
            return UNCOMPRESS_STOPPED;
        if (unzGoToFilePos64(zip, &entry.place) != UNZ_OK || unzOpenCurrentFile(zip) != UNZ_OK)
            return UNCOMPRESS_CANT_READ;
        Output output{openForRetry(target + path, O_WRONLY | O_CREAT | O_TRUNC, retries)};
        if (output.handle < 0)
            return notCreated(UNCOMPRESS_CANT_WRITE);
        if (!callback.onCurrentUncompressProgressRatio(0, {}))
            return UNCOMPRESS_STOPPED;

        std::size_t filled = 0;
        u64 written = 0;
        uLong checksum = 0;
        // A read of 0 bytes is the end, and that round still has work to do: it writes what the
        // buffer holds.
        for (int count = 1; count > 0;) {
            char* piece = buffer.data() + filled;
            count = unzReadCurrentFile(zip, piece, pieceSize);
            if (count < 0)
                return UNCOMPRESS_CANT_READ;
            filled += std::size_t(count);
            written += std::size_t(count);
            checksum = crc32(checksum, reinterpret_cast<const Bytef*>(piece), uInt(count));
            // Written when another full piece might not fit, or at the end. A file of 20,000 bytes
            // comes as 8,192, 8,192, 3,616 and 0, and goes out in one write. One of 65,536 is
            // written with its eighth piece; the final round then finds nothing left.
            if (filled == 0 || (count > 0 && filled + pieceSize <= bufferSize)) {
                // there is room for the next piece
            } else if (output.write({buffer.data(), filled}) && syncSometimes(filled)) {
                filled = 0;
            } else {
                return UNCOMPRESS_CANT_WRITE;
            }
            // The 1 on both sides avoids 0/0 for an empty file, which gets 1 at once. Of 999
            // bytes, 499 give 500/1,000. `piece` is still intact after a write, as only `filled`
            // is reset.
            const double ratio = double(written + 1) / double(entry.size + 1);
            if (!callback.onCurrentUncompressProgressRatio(ratio, {piece, std::size_t(count)}))
                return UNCOMPRESS_STOPPED;
        }
        if (!output.close())
            return UNCOMPRESS_CANT_WRITE;
        // The library compares the checksum only when a file has the length that the archive names.
        if (unzCloseCurrentFile(zip) != UNZ_OK || checksum != entry.checksum)
            return UNCOMPRESS_CANT_READ;
        return callback.onUncompressProgressPhaseTerminateFile(path) ? UNCOMPRESS_OK : UNCOMPRESS_STOPPED;
    }

    unzFile zip;
    const std::string target;
    UncompressProgressCallback& callback;
    const int retries;
    std::vector<Entry> entries;
    std::vector<char> buffer = std::vector<char>(bufferSize);
    std::size_t unsynced = 0;
};

UncompressResult whyNotOpen(const std::string& path, int retries) {
    const int handle = openForRetry(path, O_RDONLY, retries);
    if (handle < 0)
        return UNCOMPRESS_CANT_OPEN;
    char mark[2];
    // A file that begins like a zip but couldn't be opened as one is told apart from something
    // else altogether. Less than 2 bytes are no archive either.
    const bool isZip = ::read(handle, mark, 2) == 2 && mark[0] == 'P' && mark[1] == 'K';
    ::close(handle);
    return isZip ? UNCOMPRESS_CANT_OPEN : UNCOMPRESS_NO_ARCHIVE;
}

}

UncompressResult StroageOperateProgress::uncompress(const std::string& archivePath, const std::string& targetFolder,
                                                    UncompressProgressCallback& callback, int retries) {
    if (!callback.onUncompressProgressPhaseBeginAnalyse(archivePath))
        return UNCOMPRESS_STOPPED;
    const Archive archive{unzOpen64(archivePath.c_str())};
    if (!archive.zip)
        return whyNotOpen(archivePath, retries);
    if (!callback.onCurrentUncompressProgressRatio(1, {}))
        return UNCOMPRESS_STOPPED;
    unz_global_info64 info;
    if (unzGetGlobalInfo64(archive.zip, &info) != UNZ_OK)
        return UNCOMPRESS_NO_DIRECTORY;

    // Declared after `archive`, so it goes first and doesn't outlive the handle it borrows.
    Unpacking unpacking(archive.zip, targetFolder, callback, retries);
    if (const UncompressResult result = unpacking.list(info.number_entry); result != UNCOMPRESS_OK)
        return result;
    // The number includes entries that the callback has filtered out.
    if (!callback.onUncompressProgressPhaseFinishAnalyse(info.number_entry))
        return UNCOMPRESS_STOPPED;
    return unpacking.writeAll();
}
