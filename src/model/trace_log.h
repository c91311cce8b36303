// Trace lines of the game's course. They are written while "EnableTraceLog" of "login.conf" is on.
#pragma once

#include <string_view>

void doTraceLog(std::string_view text);
