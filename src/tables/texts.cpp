/*
 * Turns ids and names into the texts that the player sees. Texts are cut at their argument marks
 * once, while the table is indexed, so a later request only joins pieces and arguments. A request
 * by name goes from the show record to its string id and on to the cut text, and the remaining
 * time is built from such named texts.
 */
#include "tables/texts.h"

#include "framework/numbers.h"
#include "tables/formula.h"
#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::StringTableInfo>;
template struct Kelm::TableCodec<Config::ClientShowInfo>;
template struct Kelm::TableCodec<Config::ClientHintInfo>;
template struct Kelm::TableCodec<Config::ForbiddenStringInfo>;
template struct Kelm::TableCodec<Config::StringTableParamModifyRuleInfo>;

// Until another evaluator is assigned, a formula yields neither a string nor a number, so
// computeParamValue answers "<>".
std::function<Config::FormulaValue(const std::string&)> Config::evaluateFormula = [](const std::string&) {
    return FormulaValue(NoFormulaSpace());
};

StringTableInfoReader::StringInfo StringTableInfoReader::cut(std::string_view text) {
    StringInfo info;
    // A mark takes one character as its number: "Hi #$1!" gives the pieces "Hi " and "!" with
    // number 1, while "#$12" is argument 1 followed by the text "2". There is one piece more than
    // numbers, even if a piece is empty.
    std::size_t mark = text.find("#$");
    while (mark != text.npos && mark + 2 < text.size()) { // a mark at the very end is text
        info.pieces.emplace_back(text.substr(0, mark));
        info.argumentNumbers.push_back(u8(text[mark + 2] - '0'));
        text.remove_prefix(mark + 3);
        mark = text.find("#$");
    }
    info.pieces.emplace_back(text);
    return info;
}

void StringTableInfoReader::index() {
    const std::size_t language = std::size_t(g_systemLanguageType);
    // Entries without a text in this language are left out, and emplace keeps the first text of a
    // repeated id.
    for (const Record& entry : *this)
        if (language < entry->texts.size())
            texts.emplace(entry->stringId, cut(entry->texts[language]));
    clear();
}

std::string StringTableInfoReader::GetStringInfo(int id, const std::vector<std::string>& args) const {
    const auto found = texts.find(u32(id));
    if (found == texts.end())
        return {};

    std::string text;
    const auto& [pieces, numbers] = found->second;
    // The last piece has no number behind it, hence the check of i. A number of 0 or beyond the
    // arguments adds nothing.
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        text += pieces[i];
        if (i < numbers.size() && numbers[i] >= 1 && numbers[i] <= args.size())
            text += args[numbers[i] - 1];
    }
    return text;
}

std::string ClientShowInfoReader::getClientShowStr(std::string_view name, const std::vector<std::string>& args) const {
    const Record show = getItemFromName(name);
    return show ? StringTableInfoReader::getInstance().GetStringInfo(int(show->stringId), args) : "";
}

void ForbiddenStringInfoReader::index() {
    for (const Record& forbidden : *this)
        if (!forbidden->word.empty())
            words.insert({forbidden->word, forbidden->flags});
}

bool ForbiddenStringInfoReader::filterForbiddenString(std::string& text, u8 mode) const {
    return StringValidator::checkForbiddenStringBySet(text, words, mode, &text);
}

std::string StringTableParamModifyRuleReader::computeParamValue(u32 rule, i64 paramValue) const {
    const Record modifier = getItem(rule);
    if (!modifier)
        return "<>";
    const auto value = Config::evaluateFormula("local paramValue=" + std::to_string(paramValue) + ";" + modifier->code);
    if (const auto* text = std::get_if<std::string>(&value))
        return *text;
    // Printed as an int, because to_string of a double would show 10 as "10.000000".
    if (const auto* number = std::get_if<double>(&value))
        return std::to_string(truncateTo<int>(*number));
    return "<>";
}

std::string formatLeftTime(int seconds, int units, std::string_view separator) {
    // 93784 seconds give 1, 2, 3 and 4; with two units only day and hour are shown. A zero part
    // uses up no unit, so 86405 seconds show 1 day and 5 seconds.
    const std::pair<const char*, int> parts[] = {{"format_day", seconds / 86400},
                                                 {"format_hour", seconds / 3600 % 24},
                                                 {"format_minute", seconds / 60 % 60},
                                                 {"format_second", seconds % 60}};
    std::string text;
    for (const auto& [name, count] : parts) {
        if (count == 0 || units <= 0)
            continue;
        text += ClientShowInfoReader::getInstance().getClientShowStr(name, {std::to_string(count)});
        text += separator;
        --units;
    }
    return text;
}
