// Lines of the general log that carry the milliseconds and the frame number, so that their order
// shows: "[042]1207,Cached sign failed". Forced lines are written whatever the log's level is.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string_view>

[[gnu::format(printf, 1, 2)]] void forceLogExF(const char* format, ...); // at most 1,023 characters
[[gnu::format(printf, 2, 3)]] void overLevelLogExF(int level, const char* format, ...);
void forceLogOverToLevel(std::string_view text, std::string_view tag, int level); // an empty tag is left out

// The frame that runs at the moment; none before the first. Whoever owns the main loop sets it.
inline std::optional<u32> logFrame;
