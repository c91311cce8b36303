#include "framework/toolbox/config_file.h"

#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

namespace {

TEST(ConfigFile, keepsItsOrder) {
    const ScratchFolder folder;
    folder.write("in", "# c\n z = 1 = 2\na=\n");
    ConfigFile file;
    ASSERT_TRUE(file.load(folder / "in"));
    EXPECT_FALSE(file.load(folder / "in")) << "only into an empty one";
    EXPECT_FALSE(file.add("a", "x"));
    EXPECT_FALSE(file.setValue("b", "x"));
    EXPECT_TRUE(file.add("b", "3"));
    EXPECT_TRUE(file.del("a"));
    EXPECT_TRUE(file.save(folder / "out"));
    EXPECT_EQ(folder.read("out"), "z = 1 = 2\nb = 3\n");
    EXPECT_EQ(file.getFirstKeyValuePair()->first, "z");
    EXPECT_EQ(file.getNextKeyValuePair()->second, "3");
    EXPECT_EQ(file.getNextKeyValuePair(), nullptr);

    for (const char* bad : {"a=1\nnothing", "a=1\n=2", "a=1\na=2"}) {
        folder.write("bad", bad);
        ConfigFile broken;
        EXPECT_FALSE(broken.load(folder / "bad")) << bad;
        EXPECT_TRUE(broken.isExist("a")) << bad;
    }
}

}
