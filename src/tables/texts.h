// All texts that the player reads, the names by which the code asks for some of them, forbidden
// words, and formulas for values shown within texts.
#pragma once

#include "framework/text/forbidden_words.h"
#include "tables/reading/data_reader.h"

#include <unordered_map>

namespace Config {
using namespace Kelm::fields;

struct StringTableInfo {
    static constexpr std::string_view file = "StringTableInfo.dat";
    u32 stringId{};
    std::vector<std::string> texts; // by language id; "#$1" stands for the first argument
};

struct ClientShowInfo {
    static constexpr std::string_view file = "ClientShowInfo.dat";
    u32 showId{};
    std::string name;
    u32 stringId{};
};

struct ClientHintInfo {
    static constexpr std::string_view file = "ClientHintInfo.dat";
    u32 hintId{};
    std::string name;
    u32 stringId{};
    std::vector<u32> hintEvents; // raised to the scripts when the hint is shown
};

struct ForbiddenStringInfo {
    static constexpr std::string_view file = "ForbiddenStringInfo.dat";
    u16 forbiddenId{};
    std::string word;
    u8 carried1{};
    u8 flags{}; // the checks that the word takes part in
};

struct StringTableParamModifyRuleInfo {
    static constexpr std::string_view file = "StringTableParamModifyRuleInfo.dat";
    u32 ruleId{};
    Text<1025> code; // a Lua chunk over the local `paramValue`
};

}

// Keeps the texts of the player's language. A change of language shows after the next load.
struct StringTableInfoReader : Kelm::DataReaderEx<Config::StringTableInfo, StringTableInfoReader> {
    // The text with its arguments; a missing argument leaves nothing, a missing text is empty.
    std::string GetStringInfo(int id, const std::vector<std::string>& args = {}) const;

    void index();
    void indexFailed(StringTableInfoReader&) { clear(); }

private:
    struct StringInfo { // cut at the marks: pieces[0], argument argumentNumbers[0], pieces[1] ...
        std::vector<std::string> pieces;
        std::vector<u8> argumentNumbers; // from 1
    };
    static StringInfo cut(std::string_view text);

    std::unordered_map<u32, StringInfo> texts;
};

struct ClientShowInfoReader : Kelm::NamedDataReader<Config::ClientShowInfo, ClientShowInfoReader> {
    std::string getClientShowStr(std::string_view name, const std::vector<std::string>& args = {}) const;

    void indexFailed(ClientShowInfoReader& old) { byName = std::move(old.byName); }
};

struct ClientHintInfoReader : Kelm::NamedDataReader<Config::ClientHintInfo, ClientHintInfoReader> {};

struct ForbiddenStringInfoReader : Kelm::DataReaderEx<Config::ForbiddenStringInfo, ForbiddenStringInfoReader> {
    const StringValidator::ForbidSet& getForbidStringSet() const { return words; }
    // Masks the forbidden words of a text with "*"; true when there was one. A word takes part when
    // its flags share a bit with the mode.
    bool filterForbiddenString(std::string& text, u8 mode) const;

    void index();

private:
    StringValidator::ForbidSet words;
};

struct StringTableParamModifyRuleReader
    : Kelm::DataReaderEx<Config::StringTableParamModifyRuleInfo, StringTableParamModifyRuleReader> {
    std::string computeParamValue(u32 rule, i64 paramValue) const; // "<>" when there is none
};

// "1d 2h": at most so many of days, hours, minutes and seconds, leaving out those that are 0. The
// separator follows each of them.
std::string formatLeftTime(int seconds, int units = 2, std::string_view separator = "");
