// How the sample is made.
#include "sample/tables.h"
#include "tables/presentation.h"

#include <gtest/gtest.h>

// The names differ, so the shared key 5 alone makes add() throw.
TEST(Sample, refusesTwoRowsWithOneKey) {
    const std::vector<Config::UIColor> rows{{.id = 5, .name = "gold"}, {.id = 5, .name = "pink"}};
    EXPECT_THROW(Tables().add(rows), std::runtime_error);
}
