// The level, its enemies and its figures.
#include "framework/bytes/codec.h"
#include "sample/tables.h"
#include "tables/chapters.h"
#include "tables/formations.h"
#include "tables/growth.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/ranking.h"
#include "tables/skills.h"

using namespace Config;

static const Tables::NamedText texts[] = {
    {"attack", "Attack!"},
    {"fight_again", "Fight again"},
    {"leave_battle", "To the city"},
    {"to_arms", "To arms!"},
    {"turn", "Turn #$1"},

    // Markup. #$1 are the stars, #$2 is the gold.
    {"star_won", "<img src=star_won width=#$1>"},
    {"star_missed", "<img src=star_missed width=#$1>"},
    {"best_stars", "<p align=center>#$1"},
    {"victory", "<p align=center><font size=46 color=gold>Victory!</font></br>#$1</br>"
                "<font size=8> </font></br><font color=soft>The road is free again.</font></br>"
                "<font size=24>You bring home <font color=gold>#$2 gold</font>.</font>"},
    {"defeat", "<p align=center><font size=46 color=warning>Defeat</font></br>#$1</br>"
               "<font size=8> </font></br><font color=soft>The monsters hold the road.</font></br>"
               "<font size=24><font color=gold>Train</font> your cards, and return!</font>"},
};

// All figures are one armature, char/figures/figure.xml, each with a picture of its own.
static void addFigure(Tables& tables, u32 model, const std::string& look, int percent = 74) {
    tables.addModel({.id = model,
                     .fold = "figures",
                     .armatureName = "figure",
                     .plistName = "figure",
                     .pngName = "figure-" + look,
                     .scale = percent,
                     .height = 150});
}

static void addHeroes(Tables& tables) {
    u32 card = 1001;
    for (const char* look : {"blue_knight", "green_archer", "purple_mage", "red_knight", "blue_archer", "red_mage",
                             "green_knight", "purple_archer"})
        addFigure(tables, card++, look);
}

static void addLevel(Tables& tables) {
    constexpr u32 level = 2001; // and all that belongs to it
    struct Monster {
        u16 id;
        const char* look;
        int percent;
        u32 position;
    };
    DeployTemplateInfo enemies{.deployTemplateId = level};
    for (const auto& [id, look, percent, position] :
         {Monster{2001, "goblin", 72, 1}, Monster{2002, "toadstool", 68, 2}, Monster{2003, "troll", 108, 3}}) {
        addFigure(tables, id, look, percent);
        tables.add<UnitAppearanceInfo>({{.appearanceId = id, .detail = {.modelId = id}}});
        tables.add<UnitTemplateInfo>({{.unitTemplateId = id, .appearanceId = id}});
        enemies.units.push_back({.unitTemplateId = id, .formationPos = position});
    }
    tables.add<DeployTemplateInfo>({enemies});
    tables.add<CombatEngageRuleInfo>({{.engageRuleId = level, .formationTypeId = 1}});
    tables.add<ChapterInfo>({{.chapterId = level, .background = "road", .levels = {level}}});
    tables.add<ChapterLevelInfo>({{.levelId = level,
                                   .subNameId = tables.text("The Troll's Road"),
                                   .engageRule = level,
                                   .deployTemplate = level,
                                   .clearAchievement = {level, 1},
                                   .questAchievement = {level, 2}, // its stars
                                   .attemptAchievement = {level, 3}}});
}

// The grid, and the cells of the four positions of a formation: how far behind the front, and in which row.
static void addField(Tables& tables) {
    tables.add<battleResolution>({{.layoutId = 1, .originX = 25, .originY = 345, .cellWidth = 130, .cellHeight = 55}});
    tables.add<FieldDeployIndexInfo>({{1, 0, 1}, {2, 0, 4}, {3, 1, 1}, {4, 1, 4}});
}

// One model of battle.lua stages all skills. Its parameter is the effect that shows the skill (battlefield.lua).
static void addSkills(Tables& tables) {
    constexpr u32 blow = 2001, effectParameter = 2001;
    tables.add<CompetitionModelImplementInfo>({{.modelImplementId = blow, .templateModelId = blow}});
    for (const auto& [skill, effect] : {std::pair(2001u, 1), {2002, 2}, {2003, 3}}) { // strike, shoot, cast
        const CompetitionBinaryContentLeveled value{.level = 1, .contents = {{.value = Blob(Kelm::encode(effect))}}};
        tables.add<SkillInfo>({{.skillId = skill,
                                .parentSkillId = -1,
                                .modelParams = {{effectParameter, {value}}},
                                .modelImplementIds = {blow}}});
    }
    tables.add<ParticlesInfo>({{2001, "sparks", "sparks"}, {2002, "flames", "flames"}, {2003, "confetti", "confetti"}});
}

void addBattle(Tables& tables) {
    for (const auto add : {addHeroes, addLevel, addField, addSkills})
        add(tables);
    tables.addTexts(texts);
    tables.addScript(Tables::ui, "battle_screen");
    tables.addScript(Tables::plunder, "challenge");
    tables.addScript(Tables::battle, "battle");
    tables.addScript(Tables::effects, "battle_effects");
}
