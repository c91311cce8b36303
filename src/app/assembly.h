// Strings the game together: all modules, tables, message handlers and script functions, in the orders
// that they need, and what the lower folders ask of the upper ones. Once for the process, with a Host
// there and before the engine starts.
#pragma once

void assembleGame();
