// The sessions of the script console and what they can ask for. Before its login a session gets
// nothing but refusals.
#pragma once

#include "framework/sockets/session_bank.h"

std::unique_ptr<Kelm::SessionS> createVeskClient();
std::span<const Kelm::SessionCommand> getVeskClientCommands();
