// The folder that configuration paths are relative to: the second argument of the program, or
// "../etc/".
#pragma once

#include "framework/service/service.h"

#include <string>

class CommonConfig : public Kelm::Module<CommonConfig> {
public:
    int initial() { return load() ? 0 : 300; }
    bool load(); // once; later calls change nothing
    std::string getSysRelativePathFromConfigRelativePath(const std::string& relative) const {
        return directory + relative;
    }

private:
    std::string directory;
    bool isLoaded = false;
};

// Takes a path relative to that folder and holds the path to open.
class CommonConfigPath {
public:
    CommonConfigPath() = default;
    CommonConfigPath& operator=(const std::string& relative) {
        path = CommonConfig::getInstance().getSysRelativePathFromConfigRelativePath(relative);
        return *this;
    }
    const std::string& text() const { return path; }

private:
    std::string path;
};
