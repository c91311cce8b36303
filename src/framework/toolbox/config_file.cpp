/*
 * Reads, edits and writes a list of keys and values held in the order they came. Lookups go
 * through a linear search that answers the list's size for a missing key, and loading adds its
 * lines through the same add() as callers do, so keys stay unique and not empty. The walk over the
 * pairs keeps its position in the object, so there is one walk at a time.
 */
#include "framework/toolbox/config_file.h"

#include "framework/log/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <fstream>

using Kelm::Log;

std::size_t ConfigFile::find(const std::string& key) const {
    return std::ranges::find(items, key, &Item::first) - items.begin();
}

bool ConfigFile::load(const std::string& path) {
    if (!items.empty())
        return false;
    std::ifstream file(path);
    if (!file) {
        Log::logerror_f("ConfigFile::load - Failed to open file '%s'!", path.c_str());
        return false;
    }
    unsigned long number = 0;
    for (std::string whole; std::getline(file, whole);) {
        // Counts blank lines and comments too, so that the logged number matches an editor's.
        ++number;
        const std::string_view line = Common::trimmed(whole);
        if (line.empty() || line.front() == '#')
            continue;
        // The first "=" parts the line, so a value may hold more of them: "a = b=c" gives "b=c"
        // for "a".
        const std::size_t equals = line.find('=');
        if (equals == std::string_view::npos) {
            Log::logerror_f("ConfigFile::load - Failed to parse line(%lu) of file '%s'!", number, path.c_str());
            return false;
        }
        const std::string key(Common::trimmed(line.substr(0, equals)));
        if (key.empty()) {
            Log::logerror_f("ConfigFile::load - Key can not be empty, line(%lu), file '%s'!", number, path.c_str());
            return false;
        }
        // The key isn't empty at this point, so a refusal can only mean a duplicate.
        if (!add(key, std::string(Common::trimmed(line.substr(equals + 1))))) {
            Log::logerror_f("ConfigFile::load - Duplicate key '%s' found, line(%lu), file '%s'!", key.c_str(), number,
                            path.c_str());
            return false;
        }
    }
    return true;
}

// Replaces the file's content. Comments and blank lines of a loaded file are lost, as load()
// doesn't keep them.
bool ConfigFile::save(const std::string& path) const {
    std::ofstream file(path);
    for (const auto& [key, value] : items)
        file << key << " = " << value << '\n';
    // Flushing brings out write errors before the answer. A file that didn't open fails here as
    // well, so one check covers both.
    if (!file.flush()) {
        Log::logerror_f("ConfigFile::save - Failed to open file '%s'!", path.c_str());
        return false;
    }
    return true;
}

bool ConfigFile::add(const std::string& key, const std::string& value) {
    if (key.empty() || isExist(key))
        return false;
    items.emplace_back(key, value);
    return true;
}

bool ConfigFile::setValue(const std::string& key, const std::string& value) {
    const std::size_t index = find(key);
    if (index == items.size())
        return false;
    items[index].second = value;
    return true;
}

bool ConfigFile::getValue(const std::string& key, std::string& value) const {
    const std::size_t index = find(key);
    if (index == items.size())
        return false;
    value = items[index].second;
    return true;
}

// Later items move up by one. Deleting an item the walk has already passed makes it skip one.
bool ConfigFile::del(const std::string& key) {
    const std::size_t index = find(key);
    if (index == items.size())
        return false;
    items.erase(items.begin() + index);
    return true;
}

// The pointer leads into the list: adding or deleting items can invalidate it.
const ConfigFile::Item* ConfigFile::getFirstKeyValuePair() {
    next = 0;
    return getNextKeyValuePair();
}

const ConfigFile::Item* ConfigFile::getNextKeyValuePair() { return next < items.size() ? &items[next++] : nullptr; }
