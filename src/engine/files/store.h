// Small values that outlive the process. They have no type: a number reads as its text, and a
// text that is no number reads as the fallback. set() shows at once and reaches the file with
// flush(), which the destructor calls as well.
#pragma once

#include "engine/base/current.h"

#include <map>
#include <string>
#include <string_view>

namespace engine {

class Store : public Current<Store> {
public:
    // "": lives in memory only. An unreadable file is put aside, and the store starts empty.
    explicit Store(std::string path);
    ~Store();

    std::string text(std::string_view key, std::string_view fallback = "") const;
    int number(std::string_view key, int fallback = 0) const;
    void set(std::string_view key, std::string_view value); // any bytes
    void set(std::string_view key, int value);
    bool flush(); // false: the old file stays as it was

private:
    std::string path;
    std::map<std::string, std::string, std::less<>> values;
    bool changed = false;
};

} // namespace engine
