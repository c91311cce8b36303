// Files, folders and archives for the installer, the patches and the data packages. Everything may
// run on any thread.
#pragma once

#include "framework/types.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// What goes on while an archive is unpacked. Each `false` ends it with the result `stopped`.
class UncompressProgressCallback {
public:
    virtual ~UncompressProgressCallback() = default;

    // The path to write below the target folder; none: the entry is left out.
    virtual std::optional<std::string> checkFilterUncompressPath(const std::string& entry) { return entry; }
    // 1 and no bytes once the archive is open, 0 before each file, then after each of its pieces; the
    // last call of a file has no bytes.
    virtual bool onCurrentUncompressProgressRatio(double /*ratio*/, std::string_view /*bytes*/) { return true; }
    virtual bool onUncompressProgressPhaseBeginAnalyse(const std::string& /*archive*/) { return true; }
    virtual bool onUncompressProgressPhaseFinishAnalyse(u64 /*entryCount*/) { return true; }
    virtual bool onUncompressProgressPhaseSpreadFile(const std::string& /*path*/) { return true; }
    virtual bool onUncompressProgressPhaseTerminateFile(const std::string& /*path*/) { return true; }
    // It ends because a file stands where a folder belongs, or the other way round. In a target folder
    // that was empty this is the fault of the archive, and not of the storage.
    virtual void onUncompressNameClash() {}
};

enum UncompressResult : int {
    UNCOMPRESS_OK = 0,
    UNCOMPRESS_STOPPED = 1,
    UNCOMPRESS_NO_FOLDER = 2,
    UNCOMPRESS_CANT_OPEN = 3, // the file can't be read, or is the beginning of an archive
    UNCOMPRESS_NO_ARCHIVE = 4,
    UNCOMPRESS_NO_DIRECTORY = 5,
    UNCOMPRESS_BAD_ENTRY = 6, // its description can't be read, or its path leads out of the target folder
    UNCOMPRESS_NO_NEXT = 7,
    UNCOMPRESS_CANT_READ = 8,
    UNCOMPRESS_CANT_WRITE = 9,
};

class StroageOperateProgress {
public:
    static bool truncateFile(const std::string& path); // creates it, or empties it
    static bool removeFile(const std::string& path);   // true, too, when there is none
    static bool createDirectory(const std::string& path);
    static bool removeDirectory(const std::string& path); // with everything in it
    // Removes the file that stands where a folder belongs (the path ends with "/"), or the folder, with
    // everything in it, that stands where a file belongs.
    static void makeWayFor(const std::string& path);
    using GoesOn = std::function<bool(double ratio)>; // asked before each file; false ends the move
    // Moves all files and folders over those of another folder, one after the other, and makes way for
    // them. A file of both is the old or the new one at any moment. An interrupted move can be repeated: the
    // source goes when all names are on the disk.
    static bool moveOver(const std::string& from, const std::string& to, const GoesOn& goesOn);
    // Everything up to the last "/"; `name` is what follows.
    static std::string splitPathDirectory(const std::string& path, std::string& name);
    // The folders of the relative path below `base`. Without a closing "/" its last element is a file.
    static bool createDirectoriesForFile(const std::string& base, const std::string& relativePath);

    // Nothing is written unless all entries stay below the target folder. A file that can't be
    // opened at once is tried again so many times. After a success all files are on the disk, and a
    // record may vouch for them.
    static UncompressResult uncompress(const std::string& archivePath, const std::string& targetFolder,
                                       UncompressProgressCallback& callback, int retries);
};
