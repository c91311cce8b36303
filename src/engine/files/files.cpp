/*
 * Turns names into places and reads what lies there. find() does the search for resolve(),
 * exists() and read(): it walks the search list, asks the disk or the package, and remembers the
 * answer, misses included. Package places carry a prefix, by which the readers tell them from
 * native paths. A shared counter marks the remembered answers as outdated, and each object drops
 * its own at the next look-up or report.
 */
#include "engine/files/files.h"

#include "engine/files/package.h"
#include "framework/files.h"

#include <atomic>
#include <sys/stat.h>

namespace engine {

static constexpr std::string_view packagePrefix = "package:";
static constexpr std::size_t mostLookups = 10'000; // other players can make up names without end

// Atomic, as any thread may raise it. The maps have no lock and are cleared only by the thread
// that uses them next.
static std::atomic<unsigned> changes; // of the files that a search may meet

static bool isNative(std::string_view path) { return path.starts_with('/'); }

static bool holdsFile(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

static bool holdsFolder(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

// One "/" between both and nowhere two, so that one file has one path.
static std::string join(std::string_view folder, std::string_view name) {
    // "/data/" and "/a//b.png" give "/data/a/b.png". An empty folder adds no "/", so the name
    // doesn't turn into a native path.
    std::string path;
    const auto append = [&path](std::string_view part) {
        for (const char c : part)
            if (c != '/' || !path.ends_with('/'))
                path += c;
    };
    append(folder);
    if (!folder.empty())
        append("/");
    append(name);
    return path;
}

Files::Files(std::string packagePath) : package(std::move(packagePath)) {
    // Uses the member, since the parameter has been moved from.
    if (!package.empty())
        entries = std::make_unique<Package>(package);
}

// Stands here because unique_ptr needs the complete Package to delete it.
Files::~Files() = default;

void Files::setSearchPaths(std::vector<std::string> paths) {
    this->paths = std::move(paths);
    forgetLookups();
}

std::string Files::resolve(std::string_view name) const {
    std::string path = find(name);
    return path.empty() ? std::string(name) : path;
}

std::string Files::resolveFolder(std::string_view name, std::span<const std::string> paths) {
    if (isNative(name))
        return std::string(name);
    for (const std::string& entry : paths) {
        if (!isNative(entry))
            continue;
        // Unlike find(), this remembers nothing: each call asks the disk again.
        if (std::string path = join(entry, name); holdsFolder(path))
            return path;
    }
    return std::string(name);
}

std::string Files::find(std::string_view name) const {
    if (isNative(name) || name.starts_with(packagePrefix))
        return std::string(name);
    dropOutdated();
    if (const auto known = found.find(name); known != found.end())
        return known->second;

    // Starting over costs only repeated searches, and keeps the map bounded.
    if (found.size() >= mostLookups)
        found.clear();
    std::string place;
    for (const std::string& entry : paths) {
        std::string path = join(entry, name);
        // Package entries are passed over when there is no package.
        if (isNative(entry) ? holdsFile(path) : entries && entries->holds(path)) {
            place = isNative(entry) ? std::move(path) : std::string(packagePrefix) + path;
            break;
        }
    }
    // Stores a miss as "" too, so an absent file isn't searched for again. The caller gets a copy,
    // which survives the next clearing.
    return found.emplace(name, std::move(place)).first->second;
}

bool Files::exists(std::string_view name) const {
    const std::string path = find(name);
    if (path.starts_with(packagePrefix))
        return entries && entries->holds(path.substr(packagePrefix.size()));
    // A miss arrives here as "", for which stat fails, so the answer is false.
    return holdsFile(path);
}

std::string Files::read(std::string_view name, std::size_t needed) const {
    const std::string path = find(name);
    std::optional<std::string> bytes;
    if (!path.starts_with(packagePrefix))
        bytes = Kelm::readFileOfPath(path, needed);
    else if (entries)
        bytes = entries->read(path.substr(packagePrefix.size()));
    if (!bytes)
        report(name, path.empty() ? "no such file" : "can't be read");
    return std::move(bytes).value_or("");
}

void Files::forgetLookups() { ++changes; }

void Files::dropOutdated() const {
    // Reads the counter once: a change that comes in after this differs from knownChanges and is
    // noticed next time.
    if (const unsigned now = changes; now != knownChanges) {
        knownChanges = now;
        found.clear();
        reported.clear();
    }
}

void Files::report(std::string_view name, const char* trouble) const {
    dropOutdated();
    if (reported.size() >= mostLookups)
        reported.clear();
    // Keyed by name alone, so the first trouble wins: after "no such file" from read(), a caller's
    // "is no sound" stays unsaid.
    if (reported.emplace(name).second)
        logFault("%.*s: %s", int(name.size()), name.data(), trouble);
}

} // namespace engine
