#include "framework/bytes/seal.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

TEST(SealedText, opensThePublishedExample) { // all zero: key, nonce and text
    const std::string sealed = "\1"s + std::string(12, 0) +
                               "\xd0\xd1\xc8\xa7\x99\x99\x6b\xf0\x26\x5b\x98\xb5\xd4\x8a\xb9\x19"
                               "\xce\xa7\x40\x3d\x4d\x60\x6b\x6e\x07\x4e\xc5\xd3\xba\xf3\x9d\x18"s;
    EXPECT_EQ(Wrap::openSealedText(sealed, std::string(32, 0)), std::string(16, 0));
}

TEST(SealedText, opensOnlyWholeAndWithItsKey) {
    const std::string key = Wrap::randomBytes(Wrap::sealKeySize);
    const std::string sealed = Wrap::sealText("secret", key);
    EXPECT_EQ(Wrap::openSealedText(sealed, key), "secret");
    EXPECT_NE(Wrap::sealText("secret", key), sealed);
    EXPECT_EQ(Wrap::openSealedText(Wrap::sealText("", key), key), "");
    EXPECT_EQ(Wrap::sealText("secret", "short"), "");

    EXPECT_FALSE(Wrap::openSealedText(sealed, Wrap::randomBytes(Wrap::sealKeySize)));
    EXPECT_FALSE(Wrap::openSealedText(sealed, "short"));
    for (std::size_t i = 0; i < sealed.size(); ++i) {
        std::string changed = sealed;
        changed[i] ^= 1;
        EXPECT_FALSE(Wrap::openSealedText(changed, key)) << i;
        EXPECT_FALSE(Wrap::openSealedText(sealed.substr(0, i), key)) << i;
    }
}

}
