// The text configuration of the system: one "key = value" per line, "#" comment lines, and sections
// under "[name]" headers where the caller asks for them. Blanks around keys, values and names don't
// count; the last line of a key wins.
//
// A loader is a map from key to value. A failed load reports why, answers false and leaves the old
// content as it was.
//
//     struct Host { std::string address; u16 port; };
//     const Kelm::ConfigField<Host> hostFields[] = {
//         {"address", &Host::address, Kelm::required},
//         {"port", &Host::port, {"80"}},
//     };
//     Kelm::ConfigLoader config;
//     Host host;
//     bool isWhole = config.load("host.conf") && Kelm::readFields(config, hostFields, host);
#pragma once

#include "framework/types.h"

#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Kelm {

// A key K of the section G stands under K + NUL + G, and NUL + G marks that G is there.
using ConfigMap = std::map<std::string, std::string, std::less<>>;

enum ConfigReport : int {
    CONFIG_CANT_OPEN = 0,
    CONFIG_CANT_PARSE = 1,
    CONFIG_NO_SECTIONS = 2,
    CONFIG_MISSING = 4,
    CONFIG_FOUND = 5,
    CONFIG_DEFAULTED = 6,
};
// Takes the reports of a loader. Without one they go to the general log: values at TRACE, defaults
// at INFO, the rest at ERROR.
using ConfigPushFunction = std::function<void(int report, const std::string& text)>;
void configLogErrorKelm(int report, const std::string& text); // logs the reports 0 to 3 as errors

// A number at the start of the text, as strtoll and strtoull read it.
struct ConfigItem {
    std::string text;
    i64 getInteger() const;
    u64 getIntegerU() const;
    explicit operator u8() const { return static_cast<u8>(getIntegerU()); }
};

class ConfigLoader : public ConfigMap {
public:
    enum Sections { withoutSections, withSections };

    explicit ConfigLoader(ConfigPushFunction push = nullptr) : push(std::move(push)) {}
    void setPushFunction(ConfigPushFunction function) { push = std::move(function); }
    const ConfigPushFunction& getPushFunction() const { return push; }

    bool load(const std::string& path, Sections sections = withoutSections);
    bool load(std::FILE* file, Sections sections = withoutSections);
    bool load(const char* bytes, std::size_t length, Sections sections = withoutSections);
    bool isLoaded() const { return loaded; }

    static const_iterator findKey(const ConfigMap& map, std::string_view key, const char* section = nullptr);
    static void updateKey(ConfigMap& map, std::string_view key, const std::string& value,
                          const char* section = nullptr);
    static std::vector<std::string> listGroups(const ConfigMap& map); // names of the sections, sorted
    static std::string trim(std::string_view text);                   // without blanks, tabs, CR and LF at both ends

    static void printEmpty(int, const std::string&) {}          // a push function that drops everything
    static void basicOnly(int report, const std::string& text); // logs the reports 0 to 2 as errors

private:
    class Parser;

    ConfigPushFunction push;
    bool loaded = false;
};

struct ConfigDefault {
    const char* value;
    const char* source = nullptr; // how reports show it, when that isn't the value itself
};
inline constexpr ConfigDefault required{nullptr};

template<class T> struct ConfigField {
    enum Secrecy { open, secret };

    const char* key;
    std::variant<std::string T::*, u8 T::*, u16 T::*, u32 T::*, int T::*> member;
    ConfigDefault byDefault;
    Secrecy secrecy = open; // reports show "***" for a secret value
};

// Finds the text of one field and reports it; nullptr when it is required and missing.
const char* readFieldText(const ConfigMap& map, const char* section, const char* key, const char* typeName,
                          ConfigDefault byDefault, bool isSecret, const ConfigPushFunction& push);

// Reads the fields in their order, up to a required one that is missing (false).
template<class T, class Fields> bool readFields(const ConfigMap& map, const Fields& fields, T& target,
                                                const ConfigPushFunction& push = nullptr,
                                                const char* section = nullptr) {
    for (const ConfigField<T>& field : fields) {
        static constexpr const char* typeNames[] = {"const char *", "BYTE", "PORT_TYPE", "SIZE32", "int"};
        const char* text = readFieldText(map, section, field.key, typeNames[field.member.index()], field.byDefault,
                                         field.secrecy == ConfigField<T>::secret, push);
        if (!text)
            return false;
        std::visit(
            [&](auto member) {
                using Value = std::remove_reference_t<decltype(target.*member)>;
                if constexpr (std::is_same_v<Value, std::string>)
                    target.*member = text;
                else if constexpr (std::is_signed_v<Value>)
                    target.*member = static_cast<Value>(ConfigItem{text}.getInteger());
                else
                    target.*member = static_cast<Value>(ConfigItem{text}.getIntegerU());
            },
            field.member);
    }
    return true;
}
template<class T, class Fields>
bool readFields(const ConfigLoader& config, const Fields& fields, T& target, const char* section = nullptr) {
    return readFields(config, fields, target, config.getPushFunction(), section);
}

}
