// All seventeen game areas at once (see game_area.h). The lists in areas.cpp hold the orders.
#pragma once

namespace Kelm {
class CommandFactory;
}

void initGameAreas();           // before every connection
void forgetPlayerInGameAreas(); // somebody else plays now, or on another server
void updateGameAreas(float dt); // once a frame, after the deferred tasks; the widgets have their turn among them
void registerMessageHandlers(Kelm::CommandFactory& session);
