// What every game area is made of. An area is a class NAME_Set : public GameArea<NAME_Set> with
//
//   void init();               empties it before a new connection
//   void forgetPlayer();       drops what outlives a connection: the player or the server is another one
//   void update(float dt);     its work in each frame
//   static Handlers handlers() its messages from the gateway
//
// as far as it needs them; areas.cpp lists who has which. It changes its state first and tells the
// scripts afterwards, over copies: they run at once, and may call back into any area.
#pragma once

#include "framework/service/service.h"
#include "framework/sockets/command.h"
#include "script/vesk_game.h"

#include <span>

using Handlers = std::span<const Kelm::SessionCommand>;

template<class... Areas> struct AreaList {
    template<class Area> static constexpr bool has = (std::is_same_v<Area, Areas> || ...);
    static void each(auto call) { (call(Areas::getInstance()), ...); }
};

// Who stands here joins those lists of areas.cpp that call it. The compiler checks both.
using AllAreas = AreaList<class Login_Set, class Town_Set, class ClientCustoms_Set, class Novice_Set, class Invoke_Set,
                          class Guild_Set, class Hint_Set, class Competition_Set, class Engage_Set, class Social_Set,
                          class Relationship_Set, class Property_Set, class Produce_Set, class City_Set, class Unit_Set,
                          class Quest_Set, class Ranking_Set>;

template<class Area> struct GameArea : Kelm::Singleton<Area> {
    static_assert(AllAreas::has<Area>, "AllAreas lacks this one");
};
