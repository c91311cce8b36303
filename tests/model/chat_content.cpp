#include "model/chat_content.h"

#include <gtest/gtest.h>

namespace {

TEST(ChatContent, takesTextsBehindItsUnits) {
    Proto::ChatContent content;
    Wrap::convertChatTextToContent("", content);
    Wrap::convertChatTextToContent("x", content);
    Wrap::convertChatTextToContent(std::string(451, 'a'), content);
    ASSERT_EQ(content.units.size(), 3u);
    EXPECT_EQ(content.units[1].text.size(), 450u);
    std::string text = "old";
    EXPECT_TRUE(Wrap::convertChatContentToText(content, text));
    EXPECT_EQ(text, "x" + std::string(451, 'a'));

    content.units[1].kind.tag = 1;
    EXPECT_FALSE(Wrap::convertChatContentToText(content, text));
    EXPECT_EQ(Wrap::convertChatContentToText(content), "x") << "ends before the first unit that is no text";
}

TEST(ChatContent, endsWithTheUnitThatFillsTheText) {
    Proto::ChatContent content;
    Wrap::convertChatTextToContent(std::string(20'000, 'a'), content);
    std::string text;
    EXPECT_FALSE(Wrap::convertChatContentToText(content, text));
    EXPECT_EQ(text.size(), 37 * 450u);
}

}
