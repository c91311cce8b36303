/*
 * Feeds the bytes of a table record by record to a callback and turns a broken read into a logged
 * failure. A course reads the count when it is made; each loadNextOne() then hands the stream to
 * the target until the count and the end of the data agree. Faults travel as OutOfBoundException
 * up to attempt(). loadTableBytes() and loadTableFile() run a course to its end in one call, and
 * the latter also tells the shared LoadReport how it went.
 */
#include "tables/reading/table_file.h"

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "framework/log/log.h"
#include "framework/service/service.h"
#include "tables/reading/reader_manager.h"

namespace Kelm {

namespace {

using Course = StreamLoadingCourse::Pointer;

// The border of every load: a failure ends the course and becomes a log line.
bool attempt(const char* who, Course& course, const auto& step) try {
    step();
    return true;
} catch (const OutOfBoundException& error) {
    // When making a course fails, the pointer may still hold an earlier one, which must not go on.
    course.reset();
    Log::logerror_f("%s %s", who, error.what());
    return false;
}

bool safely(Course& course, const auto& step) { return attempt("DataReaderCourse", course, step); }

bool loadWhole(const auto& create) {
    Course course;
    return attempt("DataReader", course, [&] {
        create(course);
        // loadNext() empties the pointer at the end of the table, so 1024 is the size of a round
        // and no limit on the records.
        while (course)
            StreamLoadingCourse::loadNext(course, 1024);
    });
}

struct LoadReport {
    std::size_t loads = 0; // since the game started
    bool anyFailed = false;
    std::string summary = "Failed to read \n";

    void add(const std::string& name, bool whole) {
        const std::size_t tables = ReaderManager::getSize();
        ++loads;
        if (!whole) {
            anyFailed = true;
            // loads already includes this one. With 100 tables, a failure in load 37 waits for the
            // summary after load 100, while one in load 101 gets its own box.
            if (loads > tables)
                engine::messageBox("Failed to read \n" + name, "ERROR");
            else
                summary += name + "\n";
        }
        // Stands outside the failure branch because the last load of the start may itself go well.
        if (loads == tables && anyFailed)
            engine::messageBox(summary, "ERROR");
    }
};

}

StreamLoadingCourse::StreamLoadingCourse(ReadRecord target, std::string name, std::string_view bytes, File source)
    : target(std::move(target)),
      name(std::move(name)),
      file(std::move(source)),
      stream(bytes) {
    // Must come before loadCount(), which already reads from the stream. window is declared after
    // file and stream, so it is destroyed before both.
    if (file)
        window.emplace(stream, file.get());
    loadCount();
}

void StreamLoadingCourse::loadCount() {
    stream.tryPrepareReadBuffer(sizeof declared);
    // The exception leaves the constructor, so no course comes to exist, and the file member
    // closes its file.
    if (stream.getRemainingReadSize() < sizeof declared)
        throwMessageOutOfBoundException("\"%s\":Can't load data count", name.c_str());
    stream.readData(&declared, sizeof declared);
}

bool StreamLoadingCourse::loadNextOne() {
    const auto fail = [&](const char* reason) {
        throwMessageOutOfBoundException("\"%s\"(%d/%d):%s", name.c_str(), int(done), int(declared), reason);
    };
    // The end is looked for before the counts are compared: with a count of 3, the fourth call
    // finishes. If there are only two records, the third call fails with (2/3); bytes behind the
    // third record make the fourth fail.
    if (stream.checkEndOfStream()) {
        if (done != declared)
            fail("unexpected source end");
        return false;
    }
    if (done == declared)
        fail("Source Large than data count");
    try {
        target(stream);
    } catch (const OutOfBoundException& error) {
        // Thrown again to add the table's name and position, which the reader of a single record
        // doesn't know.
        fail(error.what());
    }
    ++done;
    return true;
}

void StreamLoadingCourse::loadNext(Pointer& course, std::size_t count) {
    Pointer running = std::move(course); // not given back after a fault: it would go on in mid-record
    // Returning from the loop destroys the course and so closes its file; only a used-up count
    // gives it back.
    for (; running && count > 0; --count)
        if (!running->loadNextOne())
            return;
    course = std::move(running);
}

bool StreamLoadingCourse::safeLoadNext(Pointer& course, std::size_t count) {
    return safely(course, [&] { loadNext(course, count); });
}

void StreamFileLoadingCourse::create(Course& course, ReadRecord target, const std::string& path) {
    StreamLoadingCourse::File file(std::fopen(path.c_str(), "rb"), &std::fclose);
    if (!file)
        throwMessageOutOfBoundException("\"%s\": Can't open file", path.c_str());
    course = std::make_unique<StreamLoadingCourse>(std::move(target), path, "", std::move(file));
}

bool StreamFileLoadingCourse::safeCreate(Course& course, ReadRecord target, const std::string& path) {
    return safely(course, [&] { create(course, std::move(target), path); });
}

void StreamBufferLoadingCourse::create(Course& course, ReadRecord target, std::string_view bytes,
                                       std::string_view name) {
    // The name is copied but the bytes are only viewed. The null file makes the constructor leave
    // out the window.
    course = std::make_unique<StreamLoadingCourse>(std::move(target), std::string(name), bytes,
                                                   StreamLoadingCourse::File(nullptr, &std::fclose));
}

bool StreamBufferLoadingCourse::safeCreate(Course& course, ReadRecord target, std::string_view bytes,
                                           std::string_view name) {
    return safely(course, [&] { create(course, std::move(target), bytes, name); });
}

bool loadTableBytes(std::string_view bytes, std::string_view name, const ReadRecord& readRecord) {
    return loadWhole([&](Course& course) { StreamBufferLoadingCourse::create(course, readRecord, bytes, name); });
}

bool loadTableFile(std::string_view name, bool allowPackage, const ReadRecord& readRecord,
                   const std::function<void()>& forget) {
    const std::string path = Config::GetConfigFullPath(name);
    bool whole = loadWhole([&](Course& course) { StreamFileLoadingCourse::create(course, readRecord, path); });
    if (!whole && allowPackage) {
        // Records read before the fault are still with the target and would mix with those of the
        // package.
        forget();
        const std::string bytes = engine::Files::get().read(Config::GetConfigRelativePath(name));
        whole = !bytes.empty() && loadTableBytes(bytes, name, readRecord);
    }
    // Reported once, after both attempts, so a table that the package could supply is no failure.
    Singleton<LoadReport>::getInstance().add(std::string(name), whole);
    return whole;
}
}

namespace Config {

std::string GetConfigRelativePath(std::string_view name) { return "config/" + std::string(name); }

std::string GetConfigFullPath(std::string_view name) {
    const std::string found = engine::Files::get().resolve(GetConfigRelativePath(name));
    std::string path; // every run of backslashes is one "/", and none stands at an end
    bool cut = false;
    for (const char c : found) {
        if (c == '\\') {
            cut = true;
            continue;
        }
        // The slash waits for the next ordinary character, so backslashes at either end leave
        // nothing: "\a\\b\" becomes "a/b".
        if (std::exchange(cut, false) && !path.empty())
            path += '/';
        path += c;
    }
    return path;
}

}
