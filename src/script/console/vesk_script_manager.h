// The scripts that came in through the console, by path: a text file with one line "path = title : type"
// for each. Read when the service starts, written with every change.
#pragma once

#include "framework/service/service.h"
#include "framework/types.h"

#include <map>
#include <string>
#include <vector>

class VeskScriptManager : public Kelm::Module<VeskScriptManager> {
public:
    struct VeskScriptType {
        u8 type = 0; // of the spaces that it is for
        std::string title;
    };

    void setConfigPath(const std::string& path);
    bool load(const std::string& path); // a path that is listed already keeps its entry
    bool save(const std::string& path); // writes only what isn't there yet

    const VeskScriptType* find(const std::string& path) const; // null: not listed
    std::vector<std::string> getPaths(u8 type) const;
    // False when the path is listed under another type, or a text can't stand in the file.
    bool setScriptInfo(const std::string& path, const std::string& title, u8 type);
    bool removeScriptInfo(const std::string& path);

    int start();
    int stop();

private:
    std::map<std::string, VeskScriptType> scripts;
    std::string configPath;
    bool changed = false;
};
