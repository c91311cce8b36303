// All game areas at once (see game_area.h). The lists in areas.cpp hold the orders.
#pragma once

#include <vector>

namespace Kelm {
class CommandFactory;
struct SessionCommand;
}

void initGameAreas();           // before every connection
void forgetPlayerInGameAreas(); // somebody else plays now, or on another server
void updateGameAreas(float dt); // once a frame, after the deferred tasks; the widgets have their turn among them
std::vector<Kelm::SessionCommand> messageHandlers();
void registerMessageHandlers(Kelm::CommandFactory& session);
