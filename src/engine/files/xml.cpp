#include "engine/files/xml.h"

#include <algorithm>
#include <cctype>
#include <tinyxml.h>

namespace engine {

namespace {

// One pass through a text that finds the same tags as the parser will, and refuses what would make the
// two disagree. All other faults are left to the parser, which stops at the first.
class Scan {
public:
    explicit Scan(std::string& xml) : xml(xml) {}

    const char* findFault() {
        constexpr int mostLevels = 200;
        int level = 0;
        while (passText('<')) {
            const unsigned char first = xml[at];
            if (comes("!--")) {
                pass("-->");
            } else if (comes("![CDATA[")) {
                pass("]]>");
            } else if (first == '_' || first >= 0x7F || std::isalpha(first)) {
                if (passOpeningTag() && ++level > mostLevels)
                    return "Elements are nested too deeply.";
            } else {
                if (first == '/')
                    level = std::max(level - 1, 0);
                if (first == '?') // where a declaration ends depends on its words; what is unknown ends at '>'
                    xml[at] = ' ';
                pass(">");
            }
        }
        return fault;
    }

private:
    bool comes(std::string_view word) {
        const bool found = std::string_view(xml).substr(at).starts_with(word);
        at += found ? word.size() : 0;
        return found;
    }

    void pass(std::string_view end) {
        at = std::min(xml.find(end, at), xml.size());
        comes(end);
    }

    bool refuse(const char* why) {
        fault = why;
        at = xml.size();
        return false;
    }

    // False when the text has no such end. The parser would overlook one inside a cut character, or inside
    // the number of a character.
    bool passText(char end) {
        while (at < xml.size()) {
            const unsigned char byte = xml[at++];
            if (byte == end)
                return true;
            const std::size_t following = (byte >= 0xC0) + (byte >= 0xE0) + (byte >= 0xF0);
            const std::string_view rest = std::string_view(xml).substr(at, following);
            if (rest.size() < following || rest.find(end) != rest.npos)
                return refuse("A character is cut off.");
            if (byte == '&' && comes("#")) {
                at = std::min(xml.find_first_not_of("x0123456789abcdefABCDEF", at), xml.size());
                if (!comes(";"))
                    return refuse("The number of a character has no end.");
            }
        }
        return false;
    }

    // True when the element goes on behind it.
    bool passOpeningTag() {
        constexpr int mostAttributes = 200; // the parser compares each with all before it
        for (int attributes = 0; at < xml.size();) {
            if (comes("/>"))
                return false;
            const char byte = xml[at++];
            if (byte == '>')
                return true;
            if (byte == '"' || byte == '\'')
                passText(byte);
            else if (byte == '=' && ++attributes > mostAttributes)
                return refuse("An element has too many attributes.");
        }
        return false;
    }

    std::string& xml;
    std::size_t at = 0;
    const char* fault = nullptr;
};

} // namespace

std::string parseXml(std::string_view text, TiXmlDocument& document) {
    std::string xml(text.substr(0, text.find('\0')));
    if (const char* fault = Scan(xml).findFault())
        return fault;
    xml.append(4, '\0'); // the parser counts lines and columns in whole characters, in comments too
    document.Parse(xml.c_str(), nullptr, TIXML_ENCODING_UTF8);
    return document.Error() ? document.ErrorDesc() : "";
}

} // namespace engine
