#include "script/console/vesk_script_manager.h"

#include "framework/text/text.h"

#include <cstdlib>
#include <fstream>

namespace {

constexpr std::size_t pathLimit = 100, titleLimit = 50;

std::string trimmed(std::string_view text, std::size_t limit) {
    return std::string(Common::trimmed(text).substr(0, limit));
}

bool hasLineBreak(const std::string& text) { return text.find_first_of("\r\n") != std::string::npos; }

}

void VeskScriptManager::setConfigPath(const std::string& path) {
    if (path == configPath)
        return;
    configPath = path;
    changed = true;
}

bool VeskScriptManager::load(const std::string& path) {
    changed = path != configPath;
    std::ifstream file(path);
    if (!file)
        return false;
    for (std::string line; std::getline(file, line);) {
        const std::size_t equals = line.find('=');
        const std::size_t colon = line.find(':', equals == std::string::npos ? equals : equals + 1);
        if (line.starts_with('#') || colon == std::string::npos)
            continue;
        scripts.try_emplace(trimmed(line.substr(0, equals), pathLimit),
                            VeskScriptType{u8(std::atoi(line.c_str() + colon + 1)),
                                           trimmed(line.substr(equals + 1, colon - equals - 1), titleLimit)});
    }
    return true;
}

bool VeskScriptManager::save(const std::string& path) {
    if (path.empty() || (!changed && path == configPath))
        return true;
    std::ofstream file(path);
    for (const auto& [script, info] : scripts) {
        if (script.starts_with('#'))
            file << ' '; // or the line would be a comment
        file << script << " = " << info.title << " : " << unsigned(info.type) << '\n';
    }
    file.close();
    if (!file)
        return false;
    if (path == configPath)
        changed = false;
    return true;
}

const VeskScriptManager::VeskScriptType* VeskScriptManager::find(const std::string& path) const {
    const auto found = scripts.find(path);
    return found == scripts.end() ? nullptr : &found->second;
}

std::vector<std::string> VeskScriptManager::getPaths(u8 type) const {
    std::vector<std::string> paths;
    for (const auto& [path, info] : scripts)
        if (info.type == type)
            paths.push_back(path);
    return paths;
}

bool VeskScriptManager::setScriptInfo(const std::string& path, const std::string& title, u8 type) {
    const VeskScriptType* known = find(path);
    if (path.find('=') != std::string::npos || title.find(':') != std::string::npos || hasLineBreak(path) ||
        hasLineBreak(title) || (known && known->type != type))
        return false;
    scripts[path] = {type, title};
    changed = true;
    save(configPath);
    return true;
}

bool VeskScriptManager::removeScriptInfo(const std::string& path) {
    if (scripts.erase(path) == 0)
        return false;
    changed = true;
    return true;
}

int VeskScriptManager::start() {
    load(configPath);
    return 0;
}

int VeskScriptManager::stop() {
    save(configPath);
    return 0;
}
