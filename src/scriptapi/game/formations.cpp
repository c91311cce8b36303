// Editing and reading formations, and where their positions lie on the field. Scripts count formations from 1.
#include "tables/formations.h"
#include "framework/numbers.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/cards.h"
#include "scriptapi/tables/appearances.h"
#include "tables/models.h"

#include <algorithm>

using Deploy = Config::CapsuleDeployPair;

namespace {

Formations& formations() { return units().formations(); }

// Turns the script's number into the stored index, so 1 becomes 0, but doesn't check that such a
// formation exists. The casts make any pair of ints a key; use knownKey where the formation must
// exist.
FormationKey keyOf(int type, int number) { return {u32(type), u8(u32(number) - 1)}; }

// Nothing when the type has no formation of this number.
std::optional<FormationKey> knownKey(int type, int number) {
    const auto info = recordOf<Config::FormationTypeInfo>(type);
    // The index is checked before keyOf narrows it to 8 bits, so 257 can't pass for 1. The
    // subtraction is done in 64 bits, where even the lowest int can't overflow.
    return info && itemAt(info->indexConfigs, i64(number) - 1) ? std::optional(keyOf(type, number)) : std::nullopt;
}

// Returns a reference, so a caller that wants to sort or change the list has to copy it first, as
// r_GetCapsuleListInFormation does.
const Deploys& deploysOf(FormationKey key) { return Kelm::listOf(formations().all(), key); }

// Editing and submitting

void r_BeginFormation(int type, int number) { formations().beginFormation(knownKey(type, number)); }
// Names no formation: the card goes to the one that Formations holds since r_BeginFormation, so
// scripts have to begin before they add, clear or submit.
void r_AddFormationCard(int position, int card) { formations().addFormationCard(u8(position), card); }
void r_ClearFormation() { formations().clearFormation(); }
// Takes the types only, as the cards were already gathered by the calls before it.
void r_SubmitCurFormation(std::vector<int> types) { formations().submitCurFormation(idsOf(types)); }

// Replaces the steps of begin, add and submit with one call that brings its own list. An unknown
// formation is ignored here, whereas r_BeginFormation passes the empty key on.
void r_SetFormation(int type, int number, Deploys deploys) {
    if (const auto key = knownKey(type, number))
        formations().setFormation(*key, deploys);
}

void r_ForceRemoveCapsuleFromFormationList(int card, std::vector<int> types) {
    formations().removeFromFormations(u32(card), idsOf(types));
}

// This and the next two functions take no formation, so they answer from what Formations itself
// holds. To count the cards of a named formation, use r_GetFormationRoleNum.
int r_GetFormationMax(int deployTag) { return formations().getFormationMax(deployTag); }
int r_GetFormationCurRoleNum(int deployTag) { return formations().getFormationCurRoleNum(deployTag); }
bool r_GetFormationHasdeployTag(int position, int deployTag) {
    return formations().getFormationHasdeployTag(u8(position), deployTag);
}
int r_GetCapsuledeployTag(int card) { return getCardFormationDeployTag(u32(card)); }
int r_GetFormationActionCost() { return 0; }

// What the last event was about

int r_GetFormationUpdateCard(bool added) {
    // An update has one field for the card that came and one for the card that went, so a script
    // asks twice to learn about an exchange.
    return added ? formations().getUpdate().added : formations().getUpdate().removed;
}
int r_GetFormationUpdatePos() { return formations().getUpdate().position; }

// The functions below read the same enemy record, so level, name and model belong together only
// until the next update changes it.
const Formations::Enemy& enemy() { return formations().getEnemy(); }
int r_GetFormationUpdateLv() { return enemy().level; }
int r_GetEnemyFormationUpdateAppearanceID() { return enemy().appearance; }
// The skills are passed along with the appearance, here and for the model, so the appearance id
// alone is not enough to get the same name.
std::string r_GetEnemyFormationUpdateName() { return nameWith(enemy().appearance, enemy().skills); }
int r_GetEnemyFormationUpdateModel() { return modelWith(enemy().appearance, enemy().skills); }

// The formations that count

Deploys r_GetWholeFormation(int type, int number) {
    const auto key = knownKey(type, number);
    // Returns a copy in stored order. An unknown formation and one without cards both give an
    // empty list.
    return key ? deploysOf(*key) : Deploys();
}

std::vector<int> r_GetCapsuleListInFormation(int type, int number) {
    // Copied on purpose: sorting the reference is impossible, and sorting the stored list would
    // reorder the formation for everyone else.
    Deploys deploys = deploysOf(keyOf(type, number));
    // Orders the cards by position: card 9 at 4 and card 7 at 1 give 7, 9. Free positions leave no
    // gap, so an index in the result is not a position.
    std::ranges::stable_sort(deploys, {}, &Deploy::deployIndex);
    return intList(deploys, &Deploy::capsuleID);
}

int r_GetFormationRoleNum(int type, int number, int deployTag) {
    return countDeployTag(deploysOf(keyOf(type, number)), deployTag);
}

// The defaults mean not found. They reach scripts as -1, and r_GetCardIsInFormation relies on the
// number not being positive then.
struct Place {
    int type = -1, number = -1, position = -1;
};
std::vector<Place> placesOf(int card) {
    std::vector<Place> places;
    // Searches all formations of all types, as a card can stand in several. The stored index is
    // raised by 1, so index 0 is reported as number 1 and fits the functions that take a number.
    for (const auto& [key, deploys] : formations().all())
        for (const Deploy& deploy : deploys)
            if (deploy.capsuleID == u32(card))
                places.push_back({int(key.typeID), key.formationIndex + 1, deploy.deployIndex});
    return places;
}
Place firstPlaceOf(int card, int type) {
    const std::vector<Place> places = placesOf(card);
    // If the card stands in several formations of this type, the first in the order of the stored
    // formations is taken.
    const auto found = std::ranges::find(places, type, &Place::type);
    return found == places.end() ? Place() : *found;
}

std::vector<int> r_GetFormationListByCapsule(int card) { return intList(placesOf(card), &Place::type); }
int r_GetFormationIndexByCapsule(int card, int type) { return firstPlaceOf(card, type).number; }
// Finds the card in the same way as r_GetFormationIndexByCapsule, so number and position describe
// the same formation.
int r_GetFormationDeployPosByCapsule(int card, int type, int) { return firstPlaceOf(card, type).position; }
// Real numbers start at 1, so only the default of -1 fails this test.
bool r_GetCardIsInFormation(int card, int type) { return firstPlaceOf(card, type).number > 0; }

// Tactics

void r_SubmitTactics(int type, int number, std::vector<int> tactics) {
    formations().submitTactics(keyOf(type, number), idsOf(tactics));
}

std::vector<int> r_GetTacticsListInFormation(int type, int number) {
    const std::vector<u32>& tactics = formations().findTactics(keyOf(type, number));
    // The set removes duplicates and sorts by id: tactics stored as 5, 2, 5 come out as 2, 5.
    // Scripts can't read the stored order from this.
    return intList(std::set(tactics.begin(), tactics.end()));
}

std::vector<int> r_FilterTacticsFormationForFormation(int type, int number, std::vector<int> tactics) {
    return intList(filterValidTactics(keyOf(type, number), idsOf(tactics)));
}

int r_GetFormationMaxTacticsLimit(int type, int number) { return getTacticsMaxCount(keyOf(type, number)); }

int r_GetFormationMaxTacticsLimitPropertyID(int type, int number) {
    const auto* config = configOf(keyOf(type, number));
    // 0 means that the formation has no config; r_GetFormationMaxTacticsLimit gives the limit
    // itself.
    return config ? int(config->tacticsMaxPropertyId) : 0;
}

// Pairs and positions

Deploy r_GetCapsuleDeployPair(int position, int card) { return {u32(card), u8(position)}; }
int r_GetCapsuleDeployPairPos(Deploy deploy) { return deploy.deployIndex; }
int r_GetCapsuleDeployPairCardId(Deploy deploy) { return int(deploy.capsuleID); }

// The enemy stands right of the middle, the player's side is mirrored.
int r_FormationPosConversionCompetitionPos(int x, int y, int wantY) { return wantY ? y : saturatedSum(x, 5); }
int r_SelfFormationPosConversionCompetitionPos(int x, int y, int wantY) {
    // Odd rows are shifted by one: x 1 becomes 2 in row 3 but 1 in row 4. The row itself is not
    // mirrored. The 64-bit subtraction can't overflow for extreme x, and saturate brings the
    // result back into int.
    return wantY ? y : saturate(y % 2 + 2 - i64(x));
}

int r_GetFormationLogicPos(int deployIndex, int wantY) {
    const auto cell = recordOf<Config::FieldDeployIndexInfo>(deployIndex);
    // The cell's mirrorBase serves as x and its logicPos as y. With 0 and 5 the mirrored x is 1 +
    // 2 - 0 = 3, and wantY gives 5. An unknown index gives 0.
    return cell ? r_SelfFormationPosConversionCompetitionPos(cell->mirrorBase, cell->logicPos, wantY) : 0;
}

int milliPixelsOfCell(int column, int row, u32 layoutKind, int wantY) {
    const auto place = battleResolutionReader::getInstance().getGridPos(column, row, layoutKind);
    // Scripts get whole numbers in thousandths of a pixel, so 12 becomes 12000. The product is
    // limited to the range of int, and a cell without a place gives 0.
    return place ? saturatedProduct(wantY ? place->y : place->x, 1000) : 0;
}
// Differs from the function after it in the layout kind alone, so the same cell can lie elsewhere
// depending on which one a script calls.
int r_conversionFactPos(int column, int row, int wantY) { return milliPixelsOfCell(column, row, 0, wantY); }
int r_FormationPosConversionFactPos(int column, int row, int wantY) { return milliPixelsOfCell(column, row, 1, wantY); }

}

// The functions that change formations or tactics are kept in this table, so scripts outside
// cardEditors can read formations but not edit them.
const ScriptTable formationCommands{
    cardEditors,
    {
        SCRIPT_FN(BeginFormation),
        SCRIPT_FN(AddFormationCard),
        SCRIPT_FN(ClearFormation),
        SCRIPT_FN(SubmitCurFormation),
        SCRIPT_FN(SetFormation),
        SCRIPT_FN(ForceRemoveCapsuleFromFormationList),
        SCRIPT_FN(SubmitTactics),
    },
};

// Most of these read stored formations or the last update, for the wider circle of cardReaders.
const ScriptTable formationQueries{
    cardReaders,
    {
        SCRIPT_FN(GetFormationUpdateCard),
        SCRIPT_FN(GetFormationUpdatePos),
        SCRIPT_FN(GetFormationUpdateLv),
        SCRIPT_FN(GetEnemyFormationUpdateAppearanceID),
        SCRIPT_FN(GetEnemyFormationUpdateName),
        SCRIPT_FN(GetEnemyFormationUpdateModel),

        SCRIPT_FN(GetWholeFormation),
        SCRIPT_FN(GetCapsuleListInFormation),
        SCRIPT_FN(GetFormationListByCapsule),
        SCRIPT_FN(GetFormationIndexByCapsule),
        SCRIPT_FN(GetFormationDeployPosByCapsule),

        SCRIPT_FN(GetTacticsListInFormation),
        SCRIPT_FN(FilterTacticsFormationForFormation),
        SCRIPT_FN(GetFormationMaxTacticsLimit),
        SCRIPT_FN(GetFormationMaxTacticsLimitPropertyID),

        SCRIPT_FN(GetCapsuleDeployPair),
        SCRIPT_FN(GetCapsuleDeployPairPos),
        SCRIPT_FN(GetCapsuleDeployPairCardId),
        SCRIPT_FN(GetFormationLogicPos),
        SCRIPT_FN(FormationPosConversionFactPos),
    },
};

// These can be called in every space, including two that read stored formations:
// r_GetFormationRoleNum and r_GetCardIsInFormation.
const ScriptTable formationFunctions{
    everySpace,
    {
        SCRIPT_FN(GetFormationMax),
        SCRIPT_FN(GetFormationCurRoleNum),
        SCRIPT_FN(GetFormationHasdeployTag),
        SCRIPT_FN(GetCapsuledeployTag),
        SCRIPT_FN(GetFormationActionCost),
        SCRIPT_FN(GetFormationRoleNum),
        SCRIPT_FN(GetCardIsInFormation),
        SCRIPT_FN(FormationPosConversionCompetitionPos),
        SCRIPT_FN(SelfFormationPosConversionCompetitionPos),
        SCRIPT_FN(conversionFactPos),
    },
};
