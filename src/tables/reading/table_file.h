// Table files: where they lie, how their records pass through a small buffer, and what happens when
// one is broken. A file is a u32 count and that many records, nothing else.
#pragma once

#include "framework/bytes/file_stream.h"
#include "framework/types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kelm {

using ReadRecord = std::function<void(BufferStream&)>;

// One pass over a table, in steps as small as the caller likes. The course is gone, and its pointer
// empty, when the table has ended or failed; the records before a fault stay with the target.
//
//     StreamLoadingCourse::Pointer course;
//     StreamFileLoadingCourse::safeCreate(course, reader.getLoadTarget(), path);
//     StreamLoadingCourse::safeLoadNext(course, 100); // in each frame, while there is a course
//
// The plain forms throw OutOfBoundException; the safe ones log it and answer false.
class StreamLoadingCourse {
public:
    using Pointer = std::unique_ptr<StreamLoadingCourse>;
    using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

    // Reads the count: from the file, if there is one, or else from the bytes.
    StreamLoadingCourse(ReadRecord target, std::string name, std::string_view bytes, File source);

    // Up to `count` steps: one for each record, and a last one that finds the end.
    static void loadNext(Pointer& course, std::size_t count);
    static bool safeLoadNext(Pointer& course, std::size_t count);

private:
    void loadCount();
    bool loadNextOne(); // false: finished

    ReadRecord target;
    std::string name; // for the error texts
    File file;
    BufferStream stream;
    std::optional<Wrap::FileStream> window; // of the file
    u32 declared = 0, done = 0;
};

struct StreamFileLoadingCourse {
    static void create(StreamLoadingCourse::Pointer& course, ReadRecord target, const std::string& path);
    static bool safeCreate(StreamLoadingCourse::Pointer& course, ReadRecord target, const std::string& path);
};

struct StreamBufferLoadingCourse { // the bytes must outlive the course
    static void create(StreamLoadingCourse::Pointer& course, ReadRecord target, std::string_view bytes,
                       std::string_view name);
    static bool safeCreate(StreamLoadingCourse::Pointer& course, ReadRecord target, std::string_view bytes,
                           std::string_view name);
};

// Calls `readRecord` once for each record. False, with a log line, when the data is missing, ends
// early, goes on behind the last record, or when a record can't be read.
bool loadTableBytes(std::string_view bytes, std::string_view name, const ReadRecord& readRecord);

// The same from the file "config/" + name on the search paths. When that fails and the package is
// allowed, `forget` is called and the records come from the application package.
//
// It also keeps the failure report. As many loads as there are tables count as the start of the game:
// their failures are gathered into one message box at the end. Each later failure gets its own.
bool loadTableFile(std::string_view name, bool allowPackage, const ReadRecord& readRecord,
                   const std::function<void()>& forget);

}

namespace Config {

std::string GetConfigRelativePath(std::string_view name); // "config/NAME"
std::string GetConfigFullPath(std::string_view name);     // on the search paths; can't be opened when missing

}
