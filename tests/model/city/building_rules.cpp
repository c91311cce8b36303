#include "model/city/building_rules.h"

#include "ui/figures/building_working_state.h"

#include <gtest/gtest.h>

TEST(Depots, shareTheAmount) {
    using enum BuildingWorkingState;
    const struct {
        const char* reason;
        std::vector<Depot> depots;
        i64 amount;
        std::vector<BuildingWorkingState> states;
    } cases[] = {
        {"evenly", {{1, 100}, {1, 100}, {1, 100}}, 150, {half, half, half}},
        {"little", {{1, 100}, {1, 100}}, 59, {empty, empty}},
        {"each by its capacity", {{2, 200}, {1, 70}}, 100, {empty, full}},
        {"the highest fill first", {{2, 100}, {1, 1000}, {2, 100}}, 500, {full, half, full}},
        {"more than all hold", {{2, 200}, {2, 200}, {1, 100}}, 650, {full, full, full}},
        {"less than needs no depot", {{1, 100}}, -5, {empty}},
        {"one being built takes no share", {{0, 0}, {2, 100}}, 80, {empty, full}},
        {"nor what is left over", {{0, 0}, {2, 100}}, 500, {empty, full}},
        {"beyond 32 bits", {{1, 2'000'000'000}, {1, 2'000'000'000}}, 2'000'000'000, {half, half}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(depotStates(c.depots, c.amount), c.states) << c.reason;
}
