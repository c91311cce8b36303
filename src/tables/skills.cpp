/*
 * Looks up the parameters of skills and turns them into numbers or text. A lookup picks the entry
 * for the level and takes its first content; model parameters are also sought in the parents,
 * server parameters only in the skill itself. BinaryParamConfigInfoReader supplies the type by
 * which a blob is decoded. getSkillDesc() joins all this: it fetches a server parameter for each
 * place of a description, computes its text and puts the results into the string table's text.
 */
#include "tables/skills.h"

#include "framework/numbers.h"
#include "tables/formula.h"
#include "tables/reading/data_reader_codec.h"
#include "tables/texts.h"

#include <set>

template struct Kelm::TableCodec<Config::BinaryParamConfigInfo>;
template struct Kelm::TableCodec<Config::SkillInfo>;
template struct Kelm::TableCodec<Config::SkillServerInfo>;
template struct Kelm::TableCodec<Config::CompetitionModelImplementInfo>;
template struct Kelm::TableCodec<Config::StatusInfo>;
template struct Kelm::TableCodec<Config::SkillDesc>;

using Config::BinaryParamType;

namespace {

// Going through c_str() ends the text at the first NUL, so bytes behind it are dropped.
std::string textOf(const Config::Blob& blob) { return blob.bytes().c_str(); } // its closing NUL is optional

// Whether a first content that is a formula is a valid find or makes the search go on.
enum class Formulas { count, passedOver };

const Config::CompetitionBinaryContent* findContent(const std::vector<Config::CompetitionLeveledParam>& params,
                                                    u32 paramId, u32 level, Formulas formulas) {
    for (const auto& param : params) {
        const auto* entry = param.paramId == paramId ? param.entryOfLevel(level) : nullptr;
        // If parameter 7 occurs twice, first with a formula and then with a plain value, count
        // returns the formula and passedOver the plain value. Only the first content of an entry
        // is ever looked at.
        if (entry && !entry->contents.empty() && (formulas == Formulas::count || entry->contents[0].contentKind == 0))
            return &entry->contents[0];
    }
    return nullptr;
}

const Config::CompetitionBinaryContent* findServerContent(int skillId, u32 paramId, u32 level, Formulas formulas) {
    // The sign is tested before the cast, which would turn -1 into the key 4294967295.
    const auto server = skillId < 0 ? nullptr : SkillServerInfoReader::getInstance().getItem(u32(skillId));
    if (!server || !SkillInfoReader::getInstance().getItem(u32(skillId)))
        return nullptr;
    return findContent(server->serverParams, paramId, level, formulas);
}

// The skill, its parent and so on, until one comes again.
std::vector<SkillInfoReader::Record> withParents(int skillId) {
    std::vector<SkillInfoReader::Record> skills;
    // The step to the parent runs only after a push, so back() always has a skill. If 5 has parent
    // 3 and 3 has parent 5, the result is 5, 3. Id 0 is an ordinary skill here; only a negative
    // one ends the chain.
    for (std::set<int> seen; skillId >= 0 && seen.insert(skillId).second; skillId = skills.back()->parentSkillId) {
        const auto skill = SkillInfoReader::getInstance().getItem(u32(skillId));
        if (!skill)
            break;
        skills.push_back(skill);
    }
    return skills;
}

}

const Config::CompetitionBinaryContentLeveled* Config::CompetitionLeveledParam::entryOfLevel(u32 level) const {
    if (levels.empty())
        return nullptr;
    // Meant for falling bounds. With 30, 20, 10, level 15 gets the entry of 20, and so does level
    // 20 itself; level 5 fits no pair and gets the last, 10. With rising bounds no pair can match,
    // so the last entry always counts.
    for (std::size_t i = 0; i + 1 < levels.size(); ++i)
        if (levels[i].level >= level && levels[i + 1].level < level)
            return &levels[i];
    return &levels.back();
}

bool BinaryParamConfigInfoReader::convertBinaryParamValue(const Config::Blob& blob, BinaryParamType type,
                                                          double& value) try {
    // value is assigned only after decode() has succeeded, so a false answer leaves the caller's
    // number as it was.
    switch (type) {
    case BinaryParamType::Int:
        value = Kelm::decode<i32>(blob.bytes());
        return true;
    case BinaryParamType::UInt:
        value = Kelm::decode<u32>(blob.bytes());
        return true;
    case BinaryParamType::UShort:
        value = Kelm::decode<u16>(blob.bytes());
        return true;
    default:
        return false;
    }
} catch (const Kelm::OutOfBoundException&) {
    return false;
}

double BinaryParamConfigInfoReader::convertBinaryParamValue(u32 paramId, const Config::Blob& blob) const {
    const Record parameter = getItem(paramId);
    double value = 0;
    // An unknown parameter, a text and a broken blob all give 0, which the caller can't tell from
    // a real 0.
    return parameter && convertBinaryParamValue(blob, parameter->paramType, value) ? value : 0;
}

std::string BinaryParamConfigInfoReader::convertBinaryParamContent(u32 paramId, const Config::Blob& blob) const {
    const Record parameter = getItem(paramId);
    if (!parameter)
        return "--";
    if (parameter->paramType == BinaryParamType::Text)
        return textOf(blob);
    // Needs no start value: it is read only when the conversion has succeeded.
    double value;
    return convertBinaryParamValue(blob, parameter->paramType, value) ? std::to_string(truncateTo<i64>(value)) : "??";
}

const Config::Blob* SkillInfoReader::getParamValue(int skillId, u32 paramId, u32 level) const {
    // The skill comes before its parents, so its own plain value hides theirs. Where it has only a
    // formula, the search goes on to the parent.
    for (const Record& skill : withParents(skillId))
        if (const auto* content = findContent(skill->modelParams, paramId, level, Formulas::passedOver))
            return &content->value;
    return nullptr;
}

bool SkillInfoReader::hasParam(int skillId, u32 paramId) const {
    // Looks at ids alone, so this can be true where getParamValue() finds nothing, as with a
    // parameter that has only formulas.
    return std::ranges::any_of(withParents(skillId), [&](const Record& skill) {
        return std::ranges::count(skill->modelParams, paramId, &Config::CompetitionLeveledParam::paramId) != 0;
    });
}

bool SkillServerInfoReader::getParamContent(int skillId, u32 paramId, u32 level,
                                            Config::CompetitionBinaryContent& content) const {
    const auto* found = findServerContent(skillId, paramId, level, Formulas::count);
    // Without a find, content keeps what the caller had in it.
    if (found)
        content = *found;
    return found;
}

const Config::Blob* SkillServerInfoReader::getParamValue(int skillId, u32 paramId, u32 level) const {
    const auto* content = findServerContent(skillId, paramId, level, Formulas::passedOver);
    return content ? &content->value : nullptr;
}

std::string SkillDescReader::computeBinaryParamValue(const Config::SkillDescParamPair& pair, u32 level,
                                                     const Config::Blob& blob, bool isFormula) {
    const auto& parameters = BinaryParamConfigInfoReader::getInstance();
    const auto parameter = parameters.getItem(pair.paramId);
    if (!parameter)
        return "--";

    double value = 0;
    if (isFormula) {
        // The level is put before the formula as a local variable: at level 5 the evaluated text
        // begins with "local level=5;".
        const auto result = Config::evaluateFormula("local level=" + std::to_string(int(level)) + ";" + textOf(blob));
        if (const auto* number = std::get_if<double>(&result))
            value = *number;
        else if (!std::holds_alternative<Config::NoFormulaSpace>(result))
            return "--";
    } else if (!BinaryParamConfigInfoReader::convertBinaryParamValue(blob, parameter->paramType, value)) {
        return parameters.convertBinaryParamContent(pair.paramId, blob);
    }

    // Formula results and plain values meet here, so both are cut to whole numbers before a modify
    // rule sees them.
    const i64 shown = truncateTo<i64>(value);
    return pair.modifyRuleId == 0
               ? std::to_string(shown)
               : StringTableParamModifyRuleReader::getInstance().computeParamValue(pair.modifyRuleId, shown);
}

std::string SkillDescReader::getSkillDesc(u32 skillId, u32 level) const {
    const auto skill = SkillInfoReader::getInstance().getItem(skillId);
    const Record description = skill && skill->descId >= 1 ? getItem(u32(skill->descId)) : Record();
    if (!description || description->textId == 0)
        return {};

    std::vector<std::string> places;
    // Each pair adds exactly one string, the "*" for a missing parameter included, so that later
    // values keep their places in the text.
    for (const auto& pair : description->params) {
        Config::CompetitionBinaryContent content;
        if (SkillServerInfoReader::getInstance().getParamContent(int(skillId), pair.paramId, level, content))
            places.push_back(computeBinaryParamValue(pair, level, content.value, content.contentKind == 1));
        else
            places.push_back("*");
    }
    return StringTableInfoReader::getInstance().GetStringInfo(int(description->textId), places);
}
