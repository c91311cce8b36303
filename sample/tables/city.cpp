// Funds, buildings and what they cost.
#include "sample/tables.h"
#include "tables/economy.h"

using namespace Config;

static const Tables::NamedText texts[] = {
    {"to_battle", "Battle"},
    {"to_cards", "Cards"},
    {"to_ranking", "Ranking"},
};

void addCity(Tables& tables) {
    tables.addTexts(texts);
    tables.add<FundTypeInfo>({{.fundId = 1, .nameId = tables.text("Gold")}});
    tables.addScript(Tables::city, "city");
    tables.addScript(Tables::ui, "city_screen");
}
