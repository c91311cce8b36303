// What the shops sell: buildings, productions, funds for other funds, and goods for real money.
#pragma once

#include "model/economy/formulas.h"

namespace Config {
struct FundConvertInfo;
}

// What the rule gives and takes when the player asks for so much of its target fund.
std::optional<Exchange> priceOfConversion(const Config::FundConvertInfo& rule, int amount);
// So many percent of the fund's capacity, as far as there is room.
int shareOfCapacity(int fund, u32 percent);

// Does nothing for an unknown commodity or a fund without a price. For one without room the server is asked for 0.
void buyCommodity(int commodity);
