#include "framework/text/config_loader.h"

#include "framework/bytes/stream.h"
#include "framework/log/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace Kelm {
namespace {

constexpr std::size_t longestLine = 1023;

void report(const ConfigPushFunction& push, ConfigReport kind, const std::string& text) {
    if (push)
        push(kind, text);
    else if (kind == CONFIG_FOUND)
        Log::logtrace_f("%s", text.c_str());
    else if (kind == CONFIG_DEFAULTED)
        Log::loginfo_f("%s", text.c_str());
    else
        Log::logerror_f("%s", text.c_str());
}

std::string mapKey(std::string_view key, const char* section) {
    std::string whole(key);
    if (section)
        whole.append(1, '\0').append(section);
    return whole;
}

}

i64 ConfigItem::getInteger() const { return std::strtoll(text.c_str(), nullptr, 10); }
u64 ConfigItem::getIntegerU() const { return std::strtoull(text.c_str(), nullptr, 10); }

void configLogErrorKelm(int report, const std::string& text) {
    if (report <= 3)
        Log::logecho_f(ERROR_LOG_LEVEL, "%s", text.c_str());
}

void ConfigLoader::basicOnly(int report, const std::string& text) {
    if (report <= 2)
        Log::logecho_f(ERROR_LOG_LEVEL, "%s", text.c_str());
}

// Builds the new content beside the old one.
class ConfigLoader::Parser {
public:
    Parser(const ConfigPushFunction& push, Sections sections, const char* source)
        : push(push),
          sections(sections),
          source(source) {}

    bool addLine(std::string_view wholeLine) {
        if (++number == 1 && wholeLine.starts_with(Common::byteOrderMark))
            wholeLine.remove_prefix(Common::byteOrderMark.size());
        const std::string_view line = Common::trimmed(wholeLine.substr(0, wholeLine.find('\0')));
        if (line.empty() || line.front() == '#')
            return true;
        if (const std::size_t equals = line.find('='); equals != std::string_view::npos) {
            updateKey(map, Common::trimmed(line.substr(0, equals)),
                      std::string(Common::trimmed(line.substr(equals + 1))), inSection ? section.c_str() : nullptr);
            return true;
        }
        const bool isHeader = line.size() >= 2 && line.front() == '[' && line.back() == ']';
        if (isHeader && sections == withSections) {
            section = Common::trimmed(line.substr(1, line.size() - 2));
            inSection = true;
            if (!section.empty())
                updateKey(map, "", "", section.c_str());
            return true;
        }
        const std::string content(line);
        if (isHeader)
            report(push, CONFIG_NO_SECTIONS,
                   formatText("Not support section for config buffer of line(%lu),Content: %s\n", number,
                              content.c_str()));
        else
            report(
                push, CONFIG_CANT_PARSE,
                formatText("Failed for loading config %s of line(%lu),Content: %s\n", source, number, content.c_str()));
        return false;
    }

    ConfigMap map;

private:
    const ConfigPushFunction& push;
    Sections sections;
    const char* source;
    std::string section;
    bool inSection = false; // "[]" opens a section, too
    unsigned long number = 0;
};

bool ConfigLoader::load(const std::string& path, Sections sections) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "r"), &std::fclose);
    if (!file) {
        report(push, CONFIG_CANT_OPEN, formatText("Cannot open config file: %s\n", path.c_str()));
        return false;
    }
    if (load(file.get(), sections))
        return true;
    report(push, CONFIG_CANT_PARSE, formatText("Cannot parse config file %s\n", path.c_str()));
    return false;
}

bool ConfigLoader::load(std::FILE* file, Sections sections) {
    Parser parser(push, sections, "file");
    char line[longestLine + 1]; // the rest of a longer line counts as the next one
    while (std::fgets(line, sizeof line, file))
        if (!parser.addLine(line))
            return false;
    if (std::ferror(file))
        return false;
    ConfigMap::swap(parser.map);
    return loaded = true;
}

bool ConfigLoader::load(const char* bytes, std::size_t length, Sections sections) {
    Parser parser(push, sections, "buffer");
    for (std::string_view rest(bytes, length); !rest.empty();) {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        if (!parser.addLine(rest.substr(0, std::min(end, longestLine))))
            return false;
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    ConfigMap::swap(parser.map);
    return loaded = true;
}

ConfigMap::const_iterator ConfigLoader::findKey(const ConfigMap& map, std::string_view key, const char* section) {
    return map.find(mapKey(key, section));
}

void ConfigLoader::updateKey(ConfigMap& map, std::string_view key, const std::string& value, const char* section) {
    map.insert_or_assign(mapKey(key, section), value);
}

std::vector<std::string> ConfigLoader::listGroups(const ConfigMap& map) {
    std::vector<std::string> groups;
    for (const auto& [key, value] : map) {
        if (key.size() > 1 && key.front() == '\0')
            groups.push_back(key.substr(1));
    }
    return groups;
}

std::string ConfigLoader::trim(std::string_view text) { return std::string(Common::trimmed(text)); }

const char* readFieldText(const ConfigMap& map, const char* section, const char* key, const char* typeName,
                          ConfigDefault byDefault, bool isSecret, const ConfigPushFunction& push) {
    const auto found = ConfigLoader::findKey(map, key, section);
    if (found != map.end()) {
        const char* text = found->second.c_str();
        report(push, CONFIG_FOUND, formatText("conf:%s=%s", key, isSecret ? "***" : text));
        return text;
    }
    if (!byDefault.value) {
        report(push, CONFIG_MISSING, formatText("conf:not find %s=<%s>\n", key, typeName));
        return nullptr;
    }
    const bool isText = std::strcmp(typeName, "const char *") == 0;
    const std::string shown = byDefault.source ? byDefault.source
                              : isText         ? std::string("\"") + byDefault.value + "\""
                                               : byDefault.value;
    report(
        push, CONFIG_DEFAULTED,
        formatText("conf:%s=%s (<%s>defaulted)", key, isSecret && *byDefault.value ? "***" : shown.c_str(), typeName));
    return byDefault.value;
}

}
