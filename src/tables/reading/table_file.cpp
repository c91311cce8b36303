#include "tables/reading/table_file.h"

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "framework/log/log.h"
#include "framework/service/service.h"
#include "tables/reading/reader_manager.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

namespace Kelm {

namespace {

// Feeds a stream from a file through one small buffer. The buffer grows when a single read needs more.
class FileFeed : public BufferStream::ExceptionMethod {
public:
    explicit FileFeed(const std::string& path) : file(std::fopen(path.c_str(), "rb"), &std::fclose) {}
    explicit operator bool() const { return file != nullptr; }

    bool onReadOutOfBound(BufferStream& stream, std::size_t missing) override {
        const std::size_t unread = stream.getRemainingReadSize();
        if (unread + missing > buffer.size()) {
            std::size_t size = buffer.size();
            while (size < unread + missing)
                size *= 2;
            std::vector<char> larger(size);
            std::memcpy(larger.data(), stream.readPosition(), unread);
            buffer = std::move(larger);
        } else if (unread != 0) {
            std::memmove(buffer.data(), stream.readPosition(), unread);
        }
        const std::size_t brought = std::fread(buffer.data() + unread, 1, buffer.size() - unread, file.get());
        stream.resetForReadOnly(buffer.data(), buffer.data() + unread + brought);
        return brought >= missing;
    }

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file;
    std::vector<char> buffer = std::vector<char>(16'384);
};

void readTable(BufferStream& stream, const std::string& name, const ReadRecord& readRecord) {
    u32 declared = 0, done = 0;
    stream.tryPrepareReadBuffer(sizeof declared);
    if (stream.getRemainingReadSize() < sizeof declared)
        throwMessageOutOfBoundException("\"%s\":Can't load data count", name.c_str());
    stream.readData(&declared, sizeof declared);

    while (!stream.checkEndOfStream()) {
        if (done == declared)
            throwMessageOutOfBoundException("\"%s\"(%d/%d):Source Large than data count", name.c_str(), int(done),
                                            int(declared));
        try {
            readRecord(stream);
        } catch (const OutOfBoundException& error) {
            throwMessageOutOfBoundException("\"%s\"(%d/%d):%s", name.c_str(), int(done), int(declared), error.what());
        }
        ++done;
    }
    if (done != declared)
        throwMessageOutOfBoundException("\"%s\"(%d/%d):unexpected source end", name.c_str(), int(done), int(declared));
}

bool logFailure(const OutOfBoundException& error) {
    Log::logerror_f("DataReader %s", error.what());
    return false;
}

bool loadFile(const std::string& path, const ReadRecord& readRecord) try {
    FileFeed feed(path);
    if (!feed)
        throwMessageOutOfBoundException("\"%s\": Can't open file", path.c_str());
    BufferStream stream;
    stream.setExceptionMethod(&feed);
    readTable(stream, path, readRecord);
    return true;
} catch (const OutOfBoundException& error) {
    return logFailure(error);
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
            if (loads > tables)
                engine::messageBox("Failed to read \n" + name, "ERROR");
            else
                summary += name + "\n";
        }
        if (loads == tables && anyFailed)
            engine::messageBox(summary, "ERROR");
    }
};

}

bool loadTableBytes(std::string_view bytes, std::string_view name, const ReadRecord& readRecord) try {
    BufferStream stream(bytes);
    readTable(stream, std::string(name), readRecord);
    return true;
} catch (const OutOfBoundException& error) {
    return logFailure(error);
}

bool loadTableFile(std::string_view name, bool allowPackage, const ReadRecord& readRecord,
                   const std::function<void()>& forget) {
    bool whole = loadFile(Config::GetConfigFullPath(name), readRecord);
    if (!whole && allowPackage) {
        forget();
        const std::string bytes = engine::Files::get().read(Config::GetConfigRelativePath(name));
        whole = !bytes.empty() && loadTableBytes(bytes, name, readRecord);
    }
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
        if (std::exchange(cut, false) && !path.empty())
            path += '/';
        path += c;
    }
    return path;
}

}
