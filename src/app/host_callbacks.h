// What the application around us reports of its own accord.
#pragma once

#include <array>
#include <string>

// Its login screen has closed. 1: success, -1: cancelled, else it failed.
void onSignValidateLoginCallback(const std::array<std::string, 5>& texts, int code);
// The prices that the scripts have asked for are there, or can't be had. Nothing calls this: neither the phone's
// library nor the desktop program hears of prices.
void onRequestIapInfoCallback(bool ready);
