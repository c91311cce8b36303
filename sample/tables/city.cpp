// Funds, buildings and what they cost.
#include "sample/tables.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/production.h"
#include "tables/shops.h"

using namespace Config;

namespace {

const Tables::NamedText texts[] = {
    {"to_battle", "Battle"},
    {"to_cards", "Cards"},
    {"to_ranking", "Ranking"},
    {"to_build", "Build"},
    {"shop", "What shall we build?"},
    {"sold_out", "You have all of these."},
    {"fund_short", "You need #$1 more #$2."},
    {"format_second", "#$1 s"}, // of a countdown
};

// The city asks for its pictures by fixed names.
const std::pair<const char*, const char*> pictures[] = {
    {"city3", "land"},
    {"tile00", "lawn"},
    {"grass0", "lawn"},
    {"lvge2", "free2"}, // below a building of that size, while it is moved
    {"lvge3", "free3"},
    {"lvge4", "free4"},
    {"hongge2", "taken2"},
    {"hongge3", "taken3"},
    {"hongge4", "taken4"},
    {"zui_movedir_01", "move_nw"},
    {"zui_movedir_02", "move_sw"},
    {"zui_movedir_03", "move_se"},
    {"zui_movedir_04", "move_ne"},
    {"zui_20", "cancel"},
    {"zui_21", "confirm"},
    {"novice_mouse", "pointer_low"},
    {"toolbar_02", "work_frame"},
    {"toolbar_03", "work_bar"},
};

constexpr u16 gold = 1, grain = 2;                       // funds
constexpr u32 purse = 1, store = 2;                      // role properties: the bounds of funds
constexpr u32 mineSpeed = 11, millSpeed = 12;            // and how fast they grow
constexpr u32 construction = 1, constructionSeconds = 4; // an occupy type

// Each building that a player can have is a craft. Those of one kind have the ids from `firstCraft` on.
struct Kind {
    const char *armature, *name, *description; // the armature lies in char/town/
    u16 footprint;
    u32 firstCraft, crafts = 1;
    u32 speed = 0;           // the property that it raises
    i32 gold = 0, grain = 0; // its price; without one it isn't for sale
};
const Kind kinds[] = {
    {"castle", "Castle", "Your home. Drag it to wherever you like.", 4, 1},
    {"mine", "Gold mine", "Tap it whenever a coin shows above it.", 3, 2, 1, mineSpeed},
    {"mill", "Windmill", "Its grain feeds your builders.", 3, 3, 1, millSpeed},
    {"cottage", "Cottage", "There is always soup on the fire.", 2, 10, 10, 0, 100, 10},
    {"tower", "Watchtower", "From up there you can see the lake.", 2, 20, 10, 0, 200, 30},
    {"grove", "Grove", "Shade for a summer's day.", 2, 30, 10, 0, 40, 5},
};

// What a building has made is a fund of its own. A harvest converts it into the fund that can be spent.
void addFund(Tables& tables, u32 fund, const char* name, u32 speed, const char* callout) {
    const u32 made = fund + 10;
    tables.add<FundTypeInfo>(
        {{.fundId = fund, .nameId = tables.text(name), .boundProperty = purse},
         {.fundId = made, .boundProperty = store, .resources = {{1, callout}, {2, callout}}}}); // 2: the purse is full
    tables.add<FundChargingInfo>({{made, {{.property = speed}}}});
    tables.add<FundConvertInfo>({{.convertRuleId = fund, .sourceFund = made, .targetFund = fund}});
}

// A production that takes the craft from level 0 to 1. The rule and all its groups have the craft's id.
void addConstruction(Tables& tables, u32 craft, const Kind& kind) {
    tables.add<ProduceRuleInfo>({{.produceRuleId = craft,
                                  .occupyTypes = {construction},
                                  .produceTime = constructionSeconds,
                                  .demandGroups = {craft},
                                  .consumeGroups = {craft},
                                  .awardTables = {craft}}});
    tables.add<DemandGroupInfo>({{craft, "", {{1, item::DemandCraft{craft, 0, 0}}}}});
    tables.add<ConsumeGroupInfo>(
        {{craft, "", {{{0, item::Fund{gold}}, kind.gold}, {{0, item::Fund{grain}}, kind.grain}}}});
    tables.add<AwardTableInfo>({{.tableId = craft, .items = {{.awardPool = craft}}}});
    tables.add<AwardPoolInfo>({{.poolId = craft, .groups = {{{{.share = 1, .awardGroup = craft}}}}}});
    tables.add<AwardGroupInfo>({{craft, "", {{{0, item::Craft{u16(craft)}}, 1}}}});
}

// Its model, building, type and commodity have the id of its first craft.
void addKind(Tables& tables, const Kind& kind) {
    const u32 id = kind.firstCraft, name = tables.text(kind.name), description = tables.text(kind.description);
    tables.addModel({.id = id,
                     .fold = "town",
                     .armatureName = kind.armature,
                     .plistName = "town",
                     .pngName = "town",
                     .scale = 100});
    tables.add<buildingInfo>({{.buildingId = id, .footprintSize = kind.footprint, .levels = {{.modelId = id}}}});
    tables.add<BuildingTypeInfo>({{id, i32(id)}});
    if (kind.gold)
        tables.add<commodityInfo>({{.commodityId = id, .nameId = name, .icon = kind.armature, .target = id}});

    std::vector<CraftLevelConfig> levels(2); // 0 and 1
    if (kind.speed)
        levels[1].effects = {{kind.speed, 10}};
    for (u32 craft = id; craft < id + kind.crafts; ++craft) {
        tables.add<CraftInfo>(
            {{.craftId = craft, .nameId = name, .descriptionId = description, .buildingType = id, .levels = levels}});
        if (kind.gold)
            addConstruction(tables, craft, kind);
    }
}

}

void addCity(Tables& tables) {
    tables.addTexts(texts);
    for (u32 id = 500; const auto& [name, file] : pictures)
        tables.add<UIStyle>({{.id = {id++}, .name = name, .picture = file + std::string(".pn_"), .scale = 1'000'000}});
    tables.add<UIColor>({{.id = 10, .name = "IC_047", .red = 255, .green = 255, .blue = 255, .alpha = 255}, // of names
                         {.id = 11, .name = "veil", .red = 27, .green = 17, .blue = 53, .alpha = 130}});

    tables.add<RolePropertyInfo>({{purse, 999'999}, {store, 50}});
    addFund(tables, gold, "gold", mineSpeed, "gold_ready");
    addFund(tables, grain, "grain", millSpeed, "grain_ready");

    tables.add<ProduceOccupyTypeInfo>({{.occupyTypeId = construction}}); // of no line: any number can run at once
    shopInfo shop{.shopId = 1};
    for (const Kind& kind : kinds) {
        addKind(tables, kind);
        if (kind.gold)
            shop.commodities.push_back(kind.firstCraft);
    }
    tables.add<shopInfo>({shop});

    tables.addScript(Tables::city, "city");
    tables.addScript(Tables::ui, "city_screen");
    tables.addScript(Tables::ui, "shop");
}
