// Judges the items of the tables (tables/items.h) by the state of the player: is a demand met, what does
// a cost come to and can it be paid, what does an award give, what is a measure worth.
//
//   return demands(level->demandGroups).list(type, failedOnly);
//   if (costs(rule->consumeGroups, card).canBePaid()) ...
//
// Nothing here changes anything or throws. Unknown groups add nothing. An item that can't be judged
// fails, and so does a demand whose groups lead in a circle. One call has one budget for all the groups
// that its items name (Kelm::CycleGuard); beyond it, these items fail.
#pragma once

#include "model/economy/goods.h"
#include "model/economy/resources.h"

namespace Config {

struct ExpenseRatioPair;

struct MeasureGroupedList {
    std::vector<u32> groups;
    i32 constant{};
};

}

using TellerContext = const Proto::CapsuleCarryStatus*; // the card that the "Context" items mean; may be null
using Groups = std::vector<u32>;

// Demands

struct ResourceDataWithErrorCode {
    u16 code{}; // Proto::ERROR_OK: met
    ResourceData data;
};

struct Demands {
    std::vector<ResourceDataWithErrorCode> results; // one for each item, in their order

    bool areMet() const;
    Resources list(i32 type, bool failedOnly) const; // never merged
};

Demands demands(const Groups& groups, TellerContext card = nullptr);
Demands checkAllDemands(const std::vector<Config::DemandGenerateItem>& items, TellerContext card = nullptr);
bool getDemandGroupIsEnough(u32 group); // false for an unknown one

// Costs

struct Costs {
    std::vector<Proto::ConsumeItem> items;

    Costs& operator+=(const Costs& more);
    Costs times(i64 factor) const;

    // These three see the costs merged, in the order of their keys.
    Costs failed() const; // those that the player can't pay
    bool canBePaid() const { return failed().items.empty(); }
    Resources list(i32 type, bool failedOnly) const;
};

Costs costs(const Groups& groups, TellerContext card = nullptr);
bool getConsumeGroupIsEnough(u32 group); // looks at its funds only, one by one; false for an unknown one
int getCooldownLengthFromConsumeGroups(const Groups& groups); // the longest wait for their cooldowns, or 0

// The costs of expense groups. Addition mode 1 or 2 adds that extra to each multiplier. With ratios, an
// expense counts as often as those of its keys add up to; without, once.
Costs generateExpenseConsumeList(const Groups& expenseGroups, u8 additionMode);
Costs generateExpenseConsumeList(const Groups& expenseGroups, const std::vector<Config::ExpenseRatioPair>& ratios,
                                 u8 additionMode, TellerContext card);

// Awards

struct Awards {
    std::vector<Proto::AwardItem> items;

    Awards& operator+=(const Awards& more);
    Resources list(i32 type) const; // never merged
};

// A card that the player has already becomes what absorbing it yields; a fund without room for any is left out.
Awards awards(const Groups& groups);
Awards awardsOfTables(const std::vector<u32>& tables); // of getAwardGroups()
Groups getAwardGroups(const std::vector<u32>& tables); // those whose demands the player meets

// Measures

struct Measured {
    double value = 0; // the sum of the items that didn't fail; one that would make it NaN does
    u16 code = 0;     // of the last that did
};

// A group inside itself adds nothing there.
Measured caculateMeasureVec(const Groups& groups, TellerContext card = nullptr);
Measured caculateMeasureGroupedList(const Config::MeasureGroupedList& list, TellerContext card = nullptr);
