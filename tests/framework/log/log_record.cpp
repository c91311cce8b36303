#include "framework/log/log_record.h"

#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::string_literals;

TEST(LogRecord, TravelsAsTheseBytes) {
    const std::string text = "\x10\0\0\0\1f\0d\0\4\0\0\0hi\0"s, binary = "\x13\0\0\0\2f\0d\0\4\0\0\0\2\0\0\0\0x"s;
    EXPECT_EQ((LogRecord{LogRecord::text, "f", "d", 4, "hi"}.encode()), text);
    EXPECT_EQ((LogRecord{LogRecord::binary, "f", "d", 4, "\0x"s}.encode()), binary);
    EXPECT_EQ(LogRecord::decode(text)->body, "hi");
    EXPECT_EQ(LogRecord::decode(binary)->body, "\0x"s);
    for (const std::string& whole : {text, binary})
        for (std::size_t cut = 0; cut < whole.size(); ++cut)
            EXPECT_FALSE(LogRecord::decode(whole.substr(0, cut))) << cut;
}

TEST(LogRecord, StaysBelowTheLogFolder) {
    const ScratchFolder folder;
    folder.write("log/a/other", "");
    for (const char* name : {"../victim", "a/../../victim", "/../victim", "a..b/..c"})
        LogRecord{LogRecord::binary, name, folder.path, 0, "x"}.appendToFile();
    EXPECT_EQ(folder.read("victim"), "(missing)");
    EXPECT_EQ(folder.read("log/a..b/..c"), "x");
}
