// Cards, their training and their formation.
#include "sample/tables.h"
#include "tables/economy.h"
#include "tables/faculties.h"
#include "tables/formations.h"
#include "tables/groups.h"
#include "tables/growth.h"
#include "tables/presentation.h"
#include "tables/training.h"

using namespace Config;

namespace {

// These numbers key the growth rules below and end the text names "attribute_1" to "attribute_3",
// so a new number here needs a new text there.
constexpr u8 life = 1, attack = 2, defence = 3; // attributes
// Cards and positions carry the same deployTag, so no position is set apart for one kind.
constexpr u8 levelFaculty = 1, deployTag = 1;
// The two share a number without clashing, since each is a key in a table of its own.
constexpr u32 curve = 1000, formationSize = 1000; // a growth rule, a role property
constexpr int highestLevel = 10;

// The values also end the names "card_kind_1001" to "card_kind_1003". They are not card types,
// although those start at 1001 too: card 1004 is a knight, of kind 1001.
enum Kind : u32 { knight = 1001, archer, mage }; // each is a race, a growth template and a growth rule

const Tables::NamedText texts[] = {
    {"back", "Back"},
    {"card_level", "Level #$1"},
    {"card_kind_1001", "Knight, level #$1"},
    {"card_kind_1002", "Archer, level #$1"},
    {"card_kind_1003", "Mage, level #$1"},
    {"attribute_1", "Life"},
    {"attribute_2", "Attack"},
    {"attribute_3", "Defence"},
    {"train", "Train for #$1 gold"},
    {"train_no_more", "Nothing left to learn."},
    {"train_no_gold", "Training costs #$1 gold."},
    {"formation", "Formation"},
    {"formation_hint", "Choose a card, then tap its place."},
    {"formation_kept", "Ready for battle!"},
    {"formation_refused", "The server keeps the old one."},
    {"formation_front", "In front"},
    {"formation_behind", "Behind"},
};

// Formula 1 of AttributeManager.lua: from `first` at level 1, ten percent more with each level.
AttributeFunction growing(int first) {
    // The ten percent are of `first`, not of the level before, and the game shows whole numbers. A
    // mage's attack of 24 is 28.8 at level 3, shown as 28, and 31.2 at level 4, shown as 31; the
    // tour waits for both.
    return {.functionId = 1, .params = {{.paramIndex = 1, .baseValue = first}, {.paramIndex = 2, .baseValue = 10}}};
}

// The template of a kind says by which rule each attribute grows, and the rule names the formulas.
void addKind(Tables& tables, Kind kind, int firstLife, int firstAttack, int firstDefence) {
    // Rule and template both take the number of the kind as their id, so a card needs to know only
    // that one number.
    const AttributeGrowthRuleInfo rule{.id = {.ruleId = kind},
                                       .growthFunctions = {{life, growing(firstLife)},
                                                           {attack, growing(firstAttack)},
                                                           {defence, growing(firstDefence)}}};
    AttributeGrowthTemplateInfo growth{.attributeTemplateId = kind};
    // Each attribute points back to the rule by its id and the attribute's own number. An
    // attribute that is missing here would have a formula that no template uses.
    for (const u8 attribute : {life, attack, defence})
        growth.attributeRules.push_back({attribute, {.growthRules = {{rule.id, attribute}}, .scale = 10'000}});
    tables.add<AttributeGrowthRuleInfo>({rule});
    tables.add<AttributeGrowthTemplateInfo>({growth});
}

// A card has one phase with one faculty, its level. Its appearance and its model have the number of its type.
void addCard(Tables& tables, u16 type, const char* name, Kind kind) {
    // Cards differ in growth only by kind: Bram, Hilda and Tess refer to the same numbers and are
    // equally strong at equal levels.
    FacultyAttributeConfig attributes;
    attributes.attributeRuleIds.push_back(kind);
    CapsuleFacultyCategory level{.faculty = levelFaculty, .limit = {.maxLevel = highestLevel}};
    level.limit.extendEffects.push_back({.adjustEffect = {.attributes = {attributes}}});

    // The growth rule `curve` is entered by addTrainings and says how much experience a level
    // takes.
    tables.add<CapsuleTypeInfo>({{.typeId = type,
                                  .formationDeployTag = deployTag,
                                  .facultyGrowths = {{.faculty = levelFaculty, .growthRuleId = curve}}}});
    // The key is the type together with phase 1, and the appearance it names is the row added
    // next.
    tables.add<CapsulePhaseInfo>({{.id = {type, 1}, .appearanceId = type, .facultyCategories = {level}}});
    tables.add<UnitAppearanceInfo>(
        {{.appearanceId = type, .race = kind, .detail = {.modelId = type, .nameTextId = tables.text(name)}}});
}

// Training 1000 + N takes a card from level N to the next.
void addTrainings(Tables& tables) {
    constexpr u16 gold = 1;
    // A level takes as much experience as one training gives, so each training lifts a card by
    // exactly one level. Change one of the two uses alone and that no longer holds.
    constexpr int experience = 100;
    // The parentheses make eleven equal entries, so that the levels 0 to 10 can all serve as an
    // index. Braces would ask for a list of elements instead.
    tables.add<FacultyGrowthRuleInfo>(
        {{.growthRuleId = curve, .levels = std::vector(highestLevel + 1, FacultyGrowthLevelConfig{experience})}});
    // It stops at level 9, training 1009, because level 10 is the highest and has nothing after
    // it.
    for (int level = 1; level < highestLevel; ++level) {
        const u32 id = u32(1000 + level);
        // The price grows with the level: from 3 to 4 it is 20 * 3 = 60 gold, and the whole way
        // from 1 to 10 costs 900. The group has the id of its training.
        tables.add<ConsumeGroupInfo>(
            {{.groupId = id, .items = {{.key = {.tag = 0, .fields = item::Fund{gold}}, .amount = 20 * level}}}});
        tables.add<CapsuleFacultyTrainInfo>({{.trainId = id,
                                              .basicDemands = {{.faculty = levelFaculty, .level = level}},
                                              .basicAdjusts = {{.faculty = levelFaculty, .amount = experience}},
                                              .consumeGroupIds = {id}}});
    }
}

// Positions 1 and 2 are in front, 3 and 4 behind them.
void addFormation(Tables& tables) {
    // The limit isn't a number here but a role property, whose default of 4 below matches the four
    // positions. More positions need a higher default as well.
    FormationIndexConfig places{.maxCountPropertyId = formationSize};
    for (u8 position = 1; position <= 4; ++position)
        places.positions.push_back({.position = position, .deployTags = {deployTag}});
    tables.add<RolePropertyInfo>({{.propertyId = formationSize, .defaultValue = 4}});
    tables.add<FormationTypeInfo>({{.formationTypeId = 1, .tags = {1}, .indexConfigs = {places}}});
}

}

// Fills the tables from the bottom up: attributes, kinds, the cards that refer to kinds, then what
// all cards share, and last the texts and scripts.
void addCards(Tables& tables) {
    tables.add<UnitAttributeInfo>({{.attributeId = life, .attributeCode = {"HP"}},
                                   {.attributeId = attack, .attributeCode = {"PHYATK"}},
                                   {.attributeId = defence, .attributeCode = {"PHYDEF"}}});
    // Life, attack and defence at level 1.
    addKind(tables, knight, 120, 14, 8);
    addKind(tables, archer, 80, 20, 4);
    addKind(tables, mage, 70, 24, 3);

    // The tour finds cards by these type numbers, as in "card 1006" for Orin, so renumbering them
    // breaks it.
    addCard(tables, 1001, "Bram", knight);
    addCard(tables, 1002, "Wren", archer);
    addCard(tables, 1003, "Mira", mage);
    addCard(tables, 1004, "Hilda", knight);
    addCard(tables, 1005, "Finn", archer);
    addCard(tables, 1006, "Orin", mage);
    addCard(tables, 1007, "Tess", knight);
    addCard(tables, 1008, "Sol", archer);
    addTrainings(tables);
    addFormation(tables);

    // Other files add to the same table of colours: look.cpp has the ids 1 to 5 and city.cpp 10
    // and 11.
    tables.add<UIColor>({{.id = 20, .name = "gain", .red = 143, .green = 227, .blue = 160, .alpha = 255}});
    tables.addTexts(texts);
    tables.addScript(Tables::cards, "cards");
    tables.addScript(Tables::ui, "cards_screen");
}
