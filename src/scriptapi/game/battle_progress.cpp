// What the scripts of a battle ask about any of its moments.
#include "model/battle/competition_set.h"
#include "model/battle/progress.h"
#include "script/spaces/vesk_space_bank.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"

namespace {

using ProgressSpecify::Progress;

// The battle is looked up again on each call and no reference is kept here, so an answer follows
// whatever records and playback Competition_Set holds at that moment.
const CompetitionRecords& records() { return Competition_Set::getInstance().getRecords(); }
const CompetitionPlayback& playback() { return Competition_Set::getInstance().getPlayback(); }

Progress r_GetCompetitionCurrentProgress() { return playback().getCursor(); }

bool r_GetCompetitionProgressCheck(Progress at, int question, std::vector<Kelm::TinyBinary> wanted) {
    return ProgressSpecify::check(records(), at, question, wanted);
}

int r_GetCompetitionProgressUnit(Progress at, int question) { return ProgressSpecify::unit(records(), at, question); }

// Unlike the check and the unit, which are answered from the records alone, a value also needs the
// field as the playback has it now.
int r_GetCompetitionProgressValue(Progress at, int question) {
    return ProgressSpecify::value(records(), playback().getField(), at, question);
}

std::vector<Progress> r_GetCompetitionPrgressListInRange(Progress first, Progress last, int entryType) {
    // The line is printed on every call, before the list is made, and names only the end of the
    // range: protoIndex 12 and innerIndex 3 end it with "12 3".
    const std::string line = "key:GetCompetitionPrgressListInRange " + std::to_string(last.protoIndex) + " " +
                             std::to_string(last.innerIndex);
    VeskSpaceBank::getInstance().printError(line.c_str());
    return ProgressSpecify::listInRange(records(), first, last, entryType);
}

int r_GetCompetitionScaleAffairCount(int turn) { return ProgressSpecify::countActionsOfTurn(records(), turn); }
std::vector<int> r_GetFullCompetitionOccuredSkills() { return intList(playback().getField().occurringSkills()); }

// The handle keeps its low 8 bits, so 257 asks for unit 1. An unknown code gives 0, which a script
// can't tell from an attribute that is 0.
int r_GetCompetitionObjectAttributeAtProgress(Progress at, int handle, std::string code) {
    const auto attribute = UnitAttributeInfoReader::getInstance().findByCode(code);
    if (!attribute)
        return 0;
    return ProgressSpecify::getObjectProgressAttributeAfter(playback().getField(), at, u8(handle),
                                                            attribute->attributeId);
}

// An unknown code or a unit that isn't on the field gives a default ValueRange, so the two
// functions below have no failure value of their own.
ObjectInCompetitionExtended::ValueRange rangeOf(int handle, const std::string& code) {
    const auto attribute = UnitAttributeInfoReader::getInstance().findByCode(code);
    const auto* unit = playback().getField().findUnit(u8(handle));
    if (!attribute || !unit)
        return {};
    return Kelm::valueOf(unit->ranges, attribute->attributeId);
}
int r_GetCompetitionObjectAttributeRangeMax(int handle, std::string code) { return rangeOf(handle, code).highest; }
int r_GetCompetitionObjectAttributeRangeMin(int handle, std::string code) { return rangeOf(handle, code).lowest; }

}

// The functions sit in an unnamed namespace, so this table is the way to them from outside.
// SCRIPT_FN takes each name without its r_ prefix.
const ScriptTable battleProgressFunctions{
    spaces(2, 3, 10),
    {
        SCRIPT_FN(GetCompetitionCurrentProgress),
        SCRIPT_FN(GetCompetitionProgressCheck),
        SCRIPT_FN(GetCompetitionProgressUnit),
        SCRIPT_FN(GetCompetitionProgressValue),
        SCRIPT_FN(GetCompetitionPrgressListInRange),
        SCRIPT_FN(GetCompetitionScaleAffairCount),
        SCRIPT_FN(GetFullCompetitionOccuredSkills),
        SCRIPT_FN(GetCompetitionObjectAttributeAtProgress),
        SCRIPT_FN(GetCompetitionObjectAttributeRangeMax),
        SCRIPT_FN(GetCompetitionObjectAttributeRangeMin),
    },
};
