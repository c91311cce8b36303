// The guide and the steps of the tutorial.
#include "sample/tables.h"
#include "tables/animation.h"
#include "tables/drama.h"
#include "tables/models.h"

using namespace Config;

static const Tables::NamedText texts[] = {
    {"guide_name", "Poppy, your steward"},
    {"guide_welcome", "Welcome home, #$1!\nShall I show you around?"},
    {"guide_harvest", "The miners have struck gold!\nTap the mine to bring it in."},
    {"guide_build", "Now let us spend it. Tap Build, choose something and find it a place."},
    {"guide_farewell", "Well done! Your cards and your first\nbattle are waiting on the right."},
    {"guide_yes", "Yes, please"},
    {"guide_thanks", "Thank you"},
};

void addGuide(Tables& tables) {
    tables.addTexts(texts);
    tables.addModel({.id = 100, .modelType = 1, .fold = "guide", .plistName = "guide", .scale = 100});
    tables.add<charExpression>({{1, "normal"}, {2, "happy"}, {3, "surprised"}});

    // A record that was begun counts as done at the next start, so each step has one of its own.
    // The game itself ends step 27, when a construction starts, and until then lets no placing be cancelled.
    // So it does for steps 30 and 35; behind a step 0 their turn never comes.
    tables.add<novice>({{1, 2, {1}}, {2, 3, {2}}, {3, 4, {27}}, {4, -1, {3}}, {5, -1, {0, 30, 35}}});
    tables.addScript(Tables::ui, "guide");
}
