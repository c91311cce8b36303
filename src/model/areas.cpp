#include "model/areas.h"

#include "framework/sockets/command.h"
#include "model/battle/competition_set.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/city/city_set.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/guide/hint_set.h"
#include "model/guide/novice_set.h"
#include "model/plunder/engage_set.h"
#include "model/plunder/ranking_set.h"
#include "model/session/client_customs_set.h"
#include "model/session/login_set.h"
#include "model/session/town_set.h"
#include "model/social/guild_set.h"
#include "model/social/relationship_set.h"
#include "model/social/social_set.h"
#include "script/timers/wob_timer_set.h"
#include "ui/manager/ui_manager.h"

namespace {

template<class... Areas> struct List {};

// City_Set begins with the view of the city, Invoke_Set with its first use.
using ResetOrder =
    List<Login_Set, Competition_Set, Produce_Set, Property_Set, Town_Set, Unit_Set, Quest_Set, Engage_Set, WobTimer_Set,
         Social_Set, Guild_Set, Novice_Set, Ranking_Set, Relationship_Set, ClientCustoms_Set, Hint_Set>;

using UpdateOrder = List<Competition_Set, UIManager, City_Set, Produce_Set, Property_Set, Unit_Set, Quest_Set,
                         Engage_Set, WobTimer_Set, Social_Set, Novice_Set, Hint_Set>;

using AnsweringAreas = List<Login_Set, Town_Set, ClientCustoms_Set, Property_Set>;

// The first reset creates the areas, so they also end in this order.
template<class Area> void init(Area& area) {
    if constexpr (requires { area.init(); })
        area.init();
    else if constexpr (requires { area.Init(); })
        area.Init();
}

template<class Area> void update(Area& area, float dt) {
    if constexpr (requires { area.update(dt); })
        area.update(dt);
    else if constexpr (requires { area.Tick(dt); })
        area.Tick(dt);
}

template<class... Areas> void initAll(List<Areas...>) { (init(Areas::getInstance()), ...); }
template<class... Areas> void updateAll(List<Areas...>, float dt) { (update(Areas::getInstance(), dt), ...); }
template<class... Areas> void registerAll(List<Areas...>, Kelm::CommandFactory& session) {
    (session.registerCommands(Areas::handlers()), ...);
}

}

void initGameAreas() { initAll(ResetOrder()); }
void updateGameAreas(float dt) { updateAll(UpdateOrder(), dt); }
void registerMessageHandlers(Kelm::CommandFactory& session) { registerAll(AnsweringAreas(), session); }
