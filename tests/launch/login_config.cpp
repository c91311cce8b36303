#include "launch/login_config.h"

#include <gtest/gtest.h>

static bool load(DirectPatchListConfig& config, const std::string& text) {
    return config.load(text.data(), text.size(), false);
}

TEST(LoginConfig, NeedsOnlyTheVersionUrl) {
    DirectPatchListConfig config;
    ASSERT_TRUE(load(config, "PatchVersionUrl = http://a/v\n"));
    EXPECT_EQ(config.patchVersionUrl, "http://a/v");
    EXPECT_EQ(config.forceLogLevel, 4u);
    EXPECT_EQ(config.showPackageStatus, 1);
    EXPECT_EQ(config.showNetLog, 0);
    EXPECT_EQ(config.defaultIP, "");

    EXPECT_FALSE(load(config, "DefaultIP=1.2.3.4\nShowPackageStatus=0\n"));
    EXPECT_EQ(config.patchVersionUrl, "");
    EXPECT_EQ(config.defaultIP, "");
    EXPECT_EQ(config.showPackageStatus, 1);
}

TEST(LoginConfig, NarrowsNumbersToTheirFields) {
    DirectPatchListConfig config;
    ASSERT_TRUE(load(config, "PatchVersionUrl=x\nVeskClientListenPort=70000\nShowNetLog=-5\nEnableLagCheck=257\n"
                             "EnableTraceLog=yes\nForceLogLevel=2\n"));
    EXPECT_EQ(config.veskClientListenPort, 4464);
    EXPECT_EQ(config.showNetLog, 0);
    EXPECT_EQ(config.enableLagCheck, 1);
    EXPECT_EQ(config.enableTraceLog, 0);
    EXPECT_EQ(config.forceLogLevel, 2u);
    ASSERT_TRUE(load(config, "PatchVersionUrl=x\nShowNetLog=3\n"));
    EXPECT_EQ(config.showNetLog, 3);
}

TEST(LoginConfig, ShowsNoSecretInTheLog) {
    EXPECT_EQ(hideSecretSettings("A=1\n VeskClientPassword = hidden\r\nVeskClientAccount=me"),
              "A=1\nVeskClientPassword=***\nVeskClientAccount=***");
    EXPECT_EQ(hideSecretSettings("# VeskClientPassword=old\n"), "# VeskClientPassword=***\n");
}
