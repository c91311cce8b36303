// The ranking.
#include "sample/tables.h"

static const Tables::NamedText texts[] = {
    {"hall_of_fame", "Hall of fame"},
    {"fame_hint", "Each level of a card\nadds to your fame."},
    {"your_rank", "Your rank"},
};

// The ranking gets its logic under plunder and its screen under ui, next to the texts of both.
void addOthers(Tables& tables) {
    tables.addTexts(texts);
    tables.addScript(Tables::plunder, "ranking");
    tables.addScript(Tables::ui, "ranking_screen");
}
