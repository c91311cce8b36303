#include "framework/log/log_record.h"

#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

using namespace Kelm;

TEST(LogRecord, StaysBelowTheLogFolder) {
    const ScratchFolder folder;
    folder.write("log/a/other", "");
    for (const char* name : {"../victim", "a/../../victim", "/../victim", "a..b/..c"})
        LogRecord{LogRecord::binary, name, folder.path, 0, "x"}.appendToFile();
    EXPECT_EQ(folder.read("victim"), "(missing)");
    EXPECT_EQ(folder.read("log/a..b/..c"), "x");
}
