// The seventeen game areas. Each is a singleton NAME_Set with init(), which empties it for a new
// session; some have update(), their work in each frame, and handlers(), their messages from the
// gateway. The lists in areas.cpp hold the orders.
#pragma once

namespace Kelm {
class CommandFactory;
}

void initGameAreas();           // before every connection
void updateGameAreas(float dt); // once a frame, after the deferred tasks; the widgets have their turn among them
void registerMessageHandlers(Kelm::CommandFactory& session);
