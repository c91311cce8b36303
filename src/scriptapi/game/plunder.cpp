// Plunder: the opponent and the phases of a raid, what it costs, the records of past ones; and the fields that
// battles are fought on.
#include "model/cards/effects.h"
#include "model/cards/expenses.h"
#include "model/cards/quest_set.h"
#include "model/economy/items.h"
#include "model/plunder/engage_set.h"
#include "model/session/login_set.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/drama.h"
#include "tables/ranking.h"

namespace {

using Capsule = Proto::CapsuleQueryDesc;
using Record = Engage_Set::Record;
using Sequence = Proto::ScrambleSequenceDetail;
using Rule = Config::RankingScrambleInfo;

// The target, the phase and the records of a raid all live in this one set. The functions below
// ask it anew at each call and keep nothing themselves, so two calls from a script may see
// different phases. Where there is no card, record or rule, they answer with an empty value, 0 or
// -1 and do not fail.
Engage_Set& engage() { return Engage_Set::getInstance(); }
// May come back empty, so callers test it first. They hold the pointer in a local for as long as
// they use references into the rule.
std::shared_ptr<const Rule> ownRule() { return recordOf<Rule>(ownScrambleRule); }

// Fields, their styles and their scenes

std::vector<int> r_GetScrambleSelectableDefenceFieldTypes() {
    // Puts the default type first, then the types of the matches in the order of the rule. Demands
    // play no part here: a type is listed even if the player does not meet them yet.
    const auto rule = ownRule();
    if (!rule)
        return {};
    std::vector<int> types = intList(rule->defenceFieldMatches, &Config::FieldMatchDesc::fieldType);
    // Takes out each copy of the default type before it goes to the front, or it would be listed
    // twice. Matches 3, 5, 2 with default 5 give 5, 3, 2. A default that no match names is added
    // all the same.
    std::erase(types, rule->defaultDefenceFieldType);
    types.insert(types.begin(), rule->defaultDefenceFieldType);
    return types;
}

// Answers 0 only when there is no rule. With a rule there is a type to name, since the default
// needs no demands.
int r_GetScrambleCurrentDefenceFieldType() {
    const auto rule = ownRule();
    if (!rule)
        return 0;
    // The first match whose demands are met wins, so the order of the matches in the rule is their
    // priority. If the second and the third are both met, the second is taken.
    for (const Config::FieldMatchDesc& match : rule->defenceFieldMatches)
        if (demands(match.demandGroupIds).areMet())
            return match.fieldType;
    return rule->defaultDefenceFieldType;
}

// Lists the demands of the first match with this field type; a later match of the same type is not
// reached. The default type may have no match of its own, and then the list is empty.
Resources r_GetScrambleDefenceFieldTypeDemand(int fieldType, int type, bool failedOnly) {
    if (const auto rule = ownRule())
        for (const Config::FieldMatchDesc& match : rule->defenceFieldMatches)
            if (match.fieldType == fieldType)
                return demands(match.demandGroupIds).list(type, failedOnly);
    return {};
}

// Not a script function by itself: the table of battle fields at the end wraps it in field<>,
// which finds the field.
std::vector<int> carriedSkills(const Config::FieldImplementTypeInfo& field) {
    return intList(field.carryingSkills, &Config::CarryingSkillDesc::skillId);
}

// Items count from 1, as r_FilterArrangedStyleItemIndexes numbers them, so its results can be
// passed straight in.
Resources r_GetArrangedStyleItemDemand(int styleId, int number, int type, bool failedOnly) {
    const auto style = recordOf<Config::ArrangedStyleInfo>(styleId);
    // The number is widened before 1 is taken off, as the smallest int would overflow otherwise.
    // Number 1 becomes index 0. The item points into the style, which the local keeps alive.
    const auto* item = style ? itemAt(style->items, i64(number) - 1) : nullptr;
    return item ? demands(item->demandGroups).list(type, failedOnly) : Resources();
}

// Gives the numbers of the items whose code is among the given ones: items with codes a, b, a and
// the wanted code a give 1 and 3. An empty list of codes matches nothing.
std::vector<int> r_FilterArrangedStyleItemIndexes(int styleId, std::vector<std::string> codes) {
    const auto style = recordOf<Config::ArrangedStyleInfo>(styleId);
    std::vector<int> numbers;
    for (int i = 0; style && i < std::ssize(style->items); ++i)
        if (std::count(codes.begin(), codes.end(), style->items[i].filterCode))
            numbers.push_back(i + 1);
    return numbers;
}

// An empty play code lets through the dramas of all codes, unlike the empty list of codes above.
// An unknown level gives an empty list.
std::vector<int> r_GetChapterLevelDramaList(int levelId, std::string playCode) {
    std::vector<int> dramas;
    if (const auto level = recordOf<Config::ChapterLevelInfo>(levelId))
        for (const Config::DramaScriptPair& drama : level->dramas)
            if (playCode.empty() || drama.playCode == playCode)
                dramas.push_back(int(drama.dramaId));
    return dramas;
}

// The raid at hand

void r_MatchScrambleTarget() { engage().MatchScrambleTarget_Req(std::nullopt); }

int r_GetScrambleEnemyPlayerID() { return int(engage().getTarget().playerId); }
std::string r_GetScrambleEnemyNickName() { return engage().getTarget().nickname; }
int r_GetScrambleChallengePhase() { return engage().getPhase().phase; }
int r_GetScrambleChallengePhaseUpdateLeftTime() { return int(engage().getPhase().leftTime); }
int r_GetScrambleChallengeFieldType() { return engage().getPhase().fieldType; }

// The opponent's card at a position.

const Capsule* defenderAt(int position) { return engage().findCapsuleDescInCurrentPhase(u8(position)); }
// The pointer turns into a bool: true when a card is found. The lookup takes the low 8 bits of the
// position, so 256 asks for position 0.
bool r_GetScrambleTargetDeployIsCard(int position) { return defenderAt(position); }

// Here and in the card queries below, -1 stands for a position without a card.
int r_GetScrambleTargetDeployCardID(int position) {
    const Capsule* card = defenderAt(position);
    return card ? int(card->type) : -1;
}

// What scripts call the generation is the phase of the card, which has nothing to do with the
// phase of the raid.
int r_GetScrambleTargetDeployCardGeneration(int position) {
    const Capsule* card = defenderAt(position);
    return card ? card->phase : -1;
}

int r_GetScrambleCardFacultyLevel(int position, int category) {
    const Capsule* card = defenderAt(position);
    return card ? getFacultyLevelFrom(*card, u8(category)) : -1;
}
// The skill level is one category of the faculty levels, so an empty position gives -1 here too.
int r_GetCardGenerateSkillLevel(int position) { return r_GetScrambleCardFacultyLevel(position, skillFaculty); }

int r_GetScrambleCardFacultyTrend(int position, int category) {
    const Capsule* card = defenderAt(position);
    return card ? getFacultyTrendFrom(*card, u8(category)) : -1;
}

// The attribute is worked out from the queried card with the traits left out.
int r_GetScrambleCardAttribute(int position, int attribute) {
    const Capsule* card = defenderAt(position);
    return card ? getCardQueryStatusLvAttribute(card->card(), attribute, Traits::without) : -1;
}

// What is at stake, and what the challenge costs

Resources r_GetScramblePlunderFund() { return getScramblePlunderFund(engage().getTarget(), engage().getPhase().phase); }
// Depends on the phase at hand as well as on the target, so a value read in one phase should not
// be kept for the next. The same holds for the fund above and the defence below.
int r_GetScrambleChallengeOffenseOffset() {
    return getScrambleChallengeOffenseOffset(engage().getTarget(), engage().getPhase().phase);
}
int r_GetScrambleChallengeDefenceOffset() {
    return getScrambleChallengeDefenceOffset(engage().getTarget(), engage().getPhase().phase);
}

// Only whether there are decisions counts, not which: the lists {4} and {1, 9} give the same
// costs. The costs come from the first sequence of the rule, whatever the current phase.
Resources r_GetScramblePhaseChallengeConsume(std::vector<int> decisions, int type, bool failedOnly) {
    const auto rule = ownRule();
    // The sequences must be checked as well as the rule, because front() on an empty vector is
    // undefined.
    if (!rule || rule->sequences.empty())
        return {};
    const Config::RankingScrambleSequence& first = rule->sequences.front();
    // Without decisions the first rule applies, with at least one the second.
    const auto& challenge = decisions.empty() ? first.challengeRule : first.secondChallengeRule;
    return costs(challenge.consumeGroupIds).list(type, failedOnly);
}

// The price of r_ScramblePhaseChallenge, which sends no decisions either.
Resources r_GetScramblePhaseChallengeCost(int type, bool failedOnly) {
    return r_GetScramblePhaseChallengeConsume({}, type, failedOnly);
}

Resources r_GetScramblePhaseFormationExpense(int additionMode, int type, bool failedOnly) {
    const auto rule = ownRule();
    // The result is empty in two cases, when there is no rule or when no expenses are found for
    // it. Both end as an empty list.
    const auto expenses = rule ? formationExpenses(rule->scrambleEngageRuleId, 0, {}, u8(additionMode)) : std::nullopt;
    return expenses ? expenses->list(type, failedOnly) : Resources();
}

void r_ScramblePhaseChallengeWithDecsion(std::vector<int> decisions) {
    // Passes the list on as a range, so that the ints are converted to the element type of the
    // request.
    engage().ScramblePhaseChallenge_Req({{decisions.begin(), decisions.end()}});
}

// Sends the same request with an empty list, so there is one path to the server for both script
// functions.
void r_ScramblePhaseChallenge() { r_ScramblePhaseChallengeWithDecsion({}); }

// Records. Their sequences count from 1.

std::vector<int> r_GetScrambleChallengeRecord() { return intList(engage().getRecords(), &Record::recordId); }

// What `field` is for records of the tables.
template<auto part, int missing = 0> scriptapi::Answer<part> ofRecord(int id) {
    // The search may find nothing, so partOf gets the pointer together with the value for that
    // case. The table below asks for -1 for the time and the player, and leaves 0 for the others.
    return scriptapi::partOf<part, missing>(engage().findRecord(u32(id)));
}

// This and the two tests below are handed to ofRecord as its part, in place of a field.
int sequenceCount(const Record& record) { return int(record.sequences.size()); }
// Only 1 counts here, while isRevenged takes anything but 0. A revenge value of 2 is therefore no
// revenge for scripts, yet r_RevengeFromScrambleRecord turns it down too, as it wants 0.
bool isRevenge(const Record& record) { return record.revenge == 1; }
bool isRevenged(const Record& record) { return record.revenged != 0; }

void r_RevengeFromScrambleRecord(int id) {
    const Record* record = engage().findRecord(u32(id));
    // A raid can be avenged once, and a revenge not at all: both marks must be 0. Otherwise
    // nothing is sent and the script is not told. The record's id in the request is what sets it
    // apart from a plain search for a target, which passes nullopt.
    if (record && record->revenge == 0 && record->revenged == 0)
        engage().MatchScrambleTarget_Req(record->recordId);
}

// The result points into a record that the set holds, so it is for use at once and not for
// keeping. It is null for an unknown record as well as for a number out of range.
const Sequence* sequenceOf(int id, int number) {
    const Record* record = engage().findRecord(u32(id));
    // Widened first for the same reason as the item numbers above: number 1 is index 0, and the
    // smallest int must not overflow.
    return record ? itemAt(record->sequences, i64(number) - 1) : nullptr;
}

// The rule named by the record itself, which need not be the player's own rule of today. Losses
// and replays of past raids go by this one.
std::shared_ptr<const Rule> ruleOf(int id) { return recordOf<Rule>(ofRecord<&Record::ruleId>(id)); }

int r_GetScrambleChallengeRecordSquenceAssess(int id, int number) {
    const Sequence* sequence = sequenceOf(id, number);
    return sequence ? sequence->assessment : -1;
}

// Needs the rule as well as the sequence, because only the rule says which fund the reputation
// belongs to. Without it the list is empty, even if other funds were lost.
Resources r_GetScrambleChallengeRecordSquenceLostResource(int id, int number) {
    const Sequence* sequence = sequenceOf(id, number);
    const auto rule = ruleOf(id);
    if (!sequence || !rule)
        return {};
    Resources lost;
    // Reputation comes first in the list, then the funds in the order of the sequence.
    addResourceAsFundValue(lost, rule->robFundId, sequence->lostReputation);
    for (const Proto::FundPair& fund : sequence->lostFunds)
        addResourceAsFundValue(lost, fund.fundType, fund.value);
    return lost;
}

std::string r_GetScrambleChallengeRecordSquenceReplayCode(int id, int number) {
    const Sequence* sequence = sequenceOf(id, number);
    const auto rule = ruleOf(id);
    if (!sequence || !rule)
        return "";
    // The sum is made in 64 bits so that time plus keeping time cannot wrap. A raid at 1000 kept
    // for 600 has its code up to 1599; from 1600 on the answer is empty. An unknown record has
    // already left above, so the 0 for a missing time is not used here.
    const i64 expiry = i64(ofRecord<&Record::time>(id)) + rule->replayKeepTime;
    return Login_Set::getInstance().getCurTime() < expiry ? sequence->replayCode : "";
}

// Copies the cards in the order in which they were deployed. The lists below all start from it, so
// they go through the same cards in the same order. An unknown record or sequence gives no cards.
std::vector<Capsule> opponentsOf(int id, int number) {
    std::vector<Capsule> cards;
    if (const Sequence* sequence = sequenceOf(id, number))
        for (const Proto::CapsuleDeployQueryDesc& deploy : sequence->opponentDeploys)
            cards.push_back(deploy.capsule);
    return cards;
}

// Two cards of the same type and phase give two entries; nothing is merged.
std::vector<AbsorbedCapsule> r_GetScrambleChallengeRecordSquenceCapsule(int id, int number) {
    std::vector<AbsorbedCapsule> kinds;
    for (const Capsule& card : opponentsOf(id, number))
        kinds.push_back({int(card.type), card.phase});
    return kinds;
}

std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleTypeList(int id, int number) {
    return intList(opponentsOf(id, number), &Capsule::type);
}

// The grade is not stored with the card but derived from its phase.
std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleGradeList(int id, int number) {
    return intList(opponentsOf(id, number), [](const Capsule& card) { return getGradeFromPhase(card.phase); });
}

// The look depends on type and phase together, so the list of types alone is not enough to find
// it.
std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleAppearanceList(int id, int number) {
    return intList(opponentsOf(id, number),
                   [](const Capsule& card) { return getWaiguantexingID(card.type, card.phase); });
}

// The lambda holds the category by reference, which is fine as it is used up within the call.
std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleFacultyLevelList(int id, int number, int category) {
    return intList(opponentsOf(id, number),
                   [&](const Capsule& card) { return getFacultyLevelFrom(card, u8(category)); });
}
// The level is the faculty level of one fixed category.
std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleLvList(int id, int number) {
    return r_GetScrambleChallengeRecordSquenceCapsuleFacultyLevelList(id, number, levelFaculty);
}

std::vector<int> r_GetScrambleChallengeRecordSquenceCapsuleFacultyTrendList(int id, int number, int category) {
    return intList(opponentsOf(id, number),
                   [&](const Capsule& card) { return getFacultyTrendFrom(card, u8(category)); });
}

}

// Scripts reach the functions above by the names given here, so odd spellings such as Squence and
// Decsion must stay as they are. Entries with on<> bind a method of the set directly, without a
// function in between. A delayed event repeats its script name as an argument, so a rename has to
// change both.
const ScriptTable plunderFunctions{
    spaces(0, 8, 10),
    {
        SCRIPT_FN(GetScrambleSelectableDefenceFieldTypes),
        SCRIPT_FN(GetScrambleCurrentDefenceFieldType),
        SCRIPT_FN(GetScrambleDefenceFieldTypeDemand),

        SCRIPT_FN(MatchScrambleTarget),
        script<"DiscardScrambleTarget", on<&Engage_Set::DiscardScrambleTarget_Req>>(),
        SCRIPT_FN(GetScrambleEnemyPlayerID),
        SCRIPT_FN(GetScrambleEnemyNickName),
        SCRIPT_FN(GetScrambleChallengePhase),
        SCRIPT_FN(GetScrambleChallengePhaseUpdateLeftTime),
        SCRIPT_FN(GetScrambleChallengeFieldType),
        script<"UpdateEnemyFormationReq", on<&Engage_Set::updateEnemyFormationReq>>(),
        SCRIPT_FN(GetScrambleTargetDeployIsCard),
        SCRIPT_FN(GetScrambleTargetDeployCardID),
        SCRIPT_FN(GetScrambleTargetDeployCardGeneration),
        SCRIPT_FN(GetCardGenerateSkillLevel),
        SCRIPT_FN(GetScrambleCardFacultyLevel),
        SCRIPT_FN(GetScrambleCardFacultyTrend),
        SCRIPT_FN(GetScrambleCardAttribute),

        SCRIPT_FN(GetScramblePlunderFund),
        SCRIPT_FN(GetScrambleChallengeOffenseOffset),
        SCRIPT_FN(GetScrambleChallengeDefenceOffset),
        SCRIPT_FN(GetScramblePhaseChallengeConsume),
        SCRIPT_FN(GetScramblePhaseChallengeCost),
        SCRIPT_FN(GetScramblePhaseFormationExpense),
        SCRIPT_FN(ScramblePhaseChallengeWithDecsion),
        SCRIPT_FN(ScramblePhaseChallenge),

        script<"LoadScrambleHistoryRecord", on<&Engage_Set::doLoadScrambleRecordBasic>>(),
        SCRIPT_FN(GetScrambleChallengeRecord),
        script<"GetScrambleChallengeRecordTime", &ofRecord<&Record::time, -1>>(),
        script<"GetScrambleChallengeRecordPlayerID", &ofRecord<&Record::playerId, -1>>(),
        script<"GetScrambleChallengeRecordPlayerFundValue", &ofRecord<&Record::fundValue>>(),
        script<"GetScrambleChallengeRecordProceedCount", &ofRecord<sequenceCount>>(),
        script<"GetScrambleChallengeRecordRevenge", &ofRecord<isRevenge>>(),
        script<"GetScrambleChallengeRecordRevenged", &ofRecord<isRevenged>>(),
        SCRIPT_FN(RevengeFromScrambleRecord),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceAssess),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceLostResource),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceReplayCode),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsule),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleTypeList),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleGradeList),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleAppearanceList),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleLvList),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleFacultyLevelList),
        SCRIPT_FN(GetScrambleChallengeRecordSquenceCapsuleFacultyTrendList),

        script<"SendMessageToScrambleChallenge", &sendEvent<&Engage_Set::processCustomEvent>>(),
        script<"SendMessageToScrambleChallengeDelay",
               &sendEventLater<"SendMessageToScrambleChallengeDelay", &Engage_Set::processCustomEvent>>(),
        script<"GetScrambleChallengeCustomEventParams", on<&Engage_Set::getCustomEventParams>>(),
    },
};

// Kept apart from the raid functions because these are offered in every space, and a table has one
// setting for all its entries.
const ScriptTable battleFieldFunctions{
    everySpace,
    {
        script<"GetFieldTypeCarryingSkillList", &field<carriedSkills>>(),
        script<"GetFieldTypeArrangedStyles", &field<&Config::FieldImplementTypeInfo::arrangedStyleIds>>(),
        SCRIPT_FN(GetArrangedStyleItemDemand),
        SCRIPT_FN(FilterArrangedStyleItemIndexes),
        SCRIPT_FN(GetChapterLevelDramaList),
        script<"ReplayCombatByID", on<&Engage_Set::QueryCombatReplay_Req>>(),
    },
};
