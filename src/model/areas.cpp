#include "model/areas.h"

#include "framework/sockets/command.h"
#include "model/battle/competition_set.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/city/city_set.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/guide/hint_set.h"
#include "model/guide/invoke_set.h"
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

// The first reset creates the areas, so they also end in this order.
using ResetOrder =
    AreaList<Login_Set, Competition_Set, Produce_Set, Property_Set, Unit_Set, Quest_Set, Engage_Set, WobTimer_Set,
             Social_Set, Guild_Set, Novice_Set, Ranking_Set, Relationship_Set, ClientCustoms_Set, Hint_Set>;

using UpdateOrder = AreaList<Competition_Set, UIManager, City_Set, Produce_Set, Property_Set, Unit_Set, Quest_Set,
                             WobTimer_Set, Novice_Set, Hint_Set, ClientCustoms_Set>;

using KeepingAreas = AreaList<ClientCustoms_Set, Novice_Set, Hint_Set, Engage_Set, Social_Set, City_Set, Unit_Set,
                              Quest_Set, Ranking_Set>;

// All that these know is the player's, also what goes with the connection: another one may follow on the same.
using PlayerAreas =
    AreaList<Produce_Set, Property_Set, Unit_Set, Quest_Set, Engage_Set, Social_Set, Guild_Set, Relationship_Set>;

using AnsweringAreas =
    AreaList<Login_Set, Town_Set, ClientCustoms_Set, Guild_Set, Hint_Set, Competition_Set, Engage_Set, Social_Set,
             Relationship_Set, Property_Set, Produce_Set, Unit_Set, Quest_Set, Ranking_Set>;

// An area has a member exactly when it stands in the list that calls it.
template<class Area> consteval bool isListed() {
    constexpr bool hasInit = requires { &Area::init; };
    static_assert(ResetOrder::has<Area> == (hasInit && !std::is_same_v<Area, City_Set>)); // its init() needs a view
    static_assert(UpdateOrder::has<Area> == requires { &Area::update; });
    static_assert(KeepingAreas::has<Area> == requires { &Area::forgetPlayer; });
    static_assert(AnsweringAreas::has<Area> == requires { &Area::handlers; });
    return true;
}
template<class... Areas> consteval bool areListed(AreaList<Areas...>) { return (isListed<Areas>() && ...); }
static_assert(areListed(AllAreas()));

void init(auto& area) { area.init(); }
void init(WobTimer_Set& timers) { timers.Init(); }
void update(auto& area, float dt) { area.update(dt); }
void update(WobTimer_Set& timers, float dt) { timers.Tick(dt); }

}

void initGameAreas() {
    ResetOrder::each([](auto& area) { init(area); });
}

void forgetPlayerInGameAreas() {
    KeepingAreas::each([](auto& area) { area.forgetPlayer(); });
    PlayerAreas::each([](auto& area) { area.init(); });
}

void updateGameAreas(float dt) {
    UpdateOrder::each([dt](auto& area) { update(area, dt); });
}

std::vector<Kelm::SessionCommand> messageHandlers() {
    std::vector<Kelm::SessionCommand> all;
    AnsweringAreas::each([&](auto& area) { all.insert(all.end(), area.handlers().begin(), area.handlers().end()); });
    return all;
}

void registerMessageHandlers(Kelm::CommandFactory& session) { session.registerCommands(messageHandlers()); }
