#include "model/areas.h"

#include "framework/command.h"
#include "model/City_Set.h"
#include "model/ClientCustoms_Set.h"
#include "model/Competition_Set.h"
#include "model/Engage_Set.h"
#include "model/Guild_Set.h"
#include "model/Hint_Set.h"
#include "model/Login_Set.h"
#include "model/Novice_Set.h"
#include "model/Produce_Set.h"
#include "model/Property_Set.h"
#include "model/Quest_Set.h"
#include "model/Ranking_Set.h"
#include "model/Relationship_Set.h"
#include "model/Social_Set.h"
#include "model/Town_Set.h"
#include "model/Unit_Set.h"
#include "script/WobTimer_Set.h"
#include "ui/UIManager.h"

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
