// Resources by name. The search list says where they may lie: an entry that begins with "/" is
// a native folder, any other lies in the application package, below assets/. The first entry
// that holds a name wins. Found places and misses are remembered until forgetLookups(), or
// until they are very many: whoever adds or removes files that a search may meet calls it afterwards.
#pragma once

#include "engine/base/current.h"

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Package;

class Files : public Current<Files> {
public:
    explicit Files(std::string packagePath); // absolute path of one zip file; "": no package
    ~Files();

    const std::string& packagePath() const { return package; }
    const std::vector<std::string>& searchPaths() const { return paths; } // at the start one empty entry
    void setSearchPaths(std::vector<std::string> paths);                  // the whole list

    // A native path for fopen, or "package:" and the path below assets/, which only read() and
    // exists() understand. Nothing found: the name itself. Absolute and "package:" names are
    // their own answer.
    std::string resolve(std::string_view name) const;
    // Native folders only. Keeps a closing "/". Nothing found: the name itself.
    static std::string resolveFolder(std::string_view name, std::span<const std::string> paths);

    bool exists(std::string_view name) const;
    // All bytes; "" when missing. Whoever needs only the first ones says how many, and may get more.
    std::string read(std::string_view name, std::size_t needed = SIZE_MAX) const;
    static void forgetLookups(); // on any thread

    // For whoever reads files: a log line about this name, once until look-ups are forgotten. What
    // read() has told already isn't told again.
    void report(std::string_view name, const char* trouble) const;

private:
    std::string find(std::string_view name) const; // "" when missing
    void dropOutdated() const;

    std::string package;
    std::unique_ptr<Package> entries;
    std::vector<std::string> paths{""};
    mutable std::map<std::string, std::string, std::less<>> found; // "" for a miss
    mutable std::set<std::string, std::less<>> reported;
    mutable unsigned knownChanges = 0; // both are of that time
};

} // namespace engine
