// What every game area is made of. An area is a singleton NAME_Set with
//
//   void init();               empties it before a new connection
//   void forgetPlayer();       drops what outlives a connection: the account or the server is another one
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

class VeskMessage;

using Handlers = std::span<const Kelm::SessionCommand>;

// To the spaces that may register this event (script/triggers/events.h), without a task group:
// tellScripts(EvFundUpdateMsg(fund)). The handlers of a custom event read `params`.
void tellScripts(const VeskMessage& message);
void tellScripts(const VeskMessage& message, VeskMessageParams params);
