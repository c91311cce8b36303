// A small file of "key = value" lines that keeps its order and can be written back.
#pragma once

#include <string>
#include <utility>
#include <vector>

class ConfigFile {
public:
    using Item = std::pair<std::string, std::string>;

    bool load(const std::string& path); // only into an empty object; lines read before a bad one stay
    bool save(const std::string& path) const;

    bool add(const std::string& key, const std::string& value);      // false when empty or there already
    bool setValue(const std::string& key, const std::string& value); // false when not there
    bool getValue(const std::string& key, std::string& value) const;
    bool isExist(const std::string& key) const { return find(key) != items.size(); }
    bool del(const std::string& key);
    void clear() { items.clear(); }

    const Item* getFirstKeyValuePair(); // nullptr behind the last
    const Item* getNextKeyValuePair();

private:
    std::size_t find(const std::string& key) const;

    std::vector<Item> items;
    std::size_t next = 0;
};
