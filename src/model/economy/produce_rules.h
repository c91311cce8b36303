// What a produce rule asks and gives. It needs no running line to answer.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string>
#include <vector>

namespace Config {
struct ProduceRuleInfo;
}

struct DemandNotSatisfactionReason {
    enum Kind { roleProperty = 0, fund = 0, craftLevel, card, achievement };
    enum Flag { tooHigh, tooLow, cardMissing, cardHeld };

    Kind kind{};
    int id = 0;
    int second = 0; // the phase of the card, the second key of the achievement
    int needed = 0;
    Flag flag{};
};

// A quick look, at demands for role properties, crafts, cards and achievements, and at costs in funds only.
// The first that fails is the reason. An unknown rule asks for nothing.
std::vector<DemandNotSatisfactionReason> unmetDemands(int rule, bool ignoreUpper);
bool getProduceDemandIsSatisfaction(int rule, bool ignoreUpper, DemandNotSatisfactionReason* reason = nullptr);
bool getProduceConsumeIsSatisfaction(int rule, DemandNotSatisfactionReason* reason = nullptr);

std::vector<int> awardedCrafts(const Config::ProduceRuleInfo& rule); // that it may build or raise
bool awardsFundOfType(const Config::ProduceRuleInfo& rule, int fundType);
std::vector<int> demandedCrafts(const std::vector<u32>& demandGroups);
std::optional<int> levelUpRule(int craft); // that raises it from the player's level
std::string produceTimeText(int rule);     // as a countdown; empty for an unknown rule

// The first occupy type of the rule that has a demand on the craft; 0: none.
int getProduceRuleAndCraftOccupyType(int rule, int craft);
// The first occupy type of the rule that occupies this line type and no other.
std::optional<int> occupyTypeOnLine(int rule, u16 lineType);

// How many times the accelerate rule's costs are due for so many seconds. -1 for an unknown rule; when
// the formula fails, more than anybody can pay. Else `amount` becomes the seconds that this pays for.
int computeAccelerateNeedCostCount(int accelerateRule, int seconds, int* amount = nullptr);
// The same, but nothing in these two cases.
std::optional<int> accelerateCostCount(int accelerateRule, int seconds, int* amount = nullptr);
