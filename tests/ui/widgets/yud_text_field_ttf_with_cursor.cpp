#include "ui/widgets/yud_text_field_ttf_with_cursor.h"

#include "ui/widget_test.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;
using Field = YudTextFieldTTFWithCursor;

struct TextFieldTest : WidgetTest {
    TextFieldTest() : WidgetTest({.drawing = false}) {}

    Ref<Field> field(float y) {
        auto made =
            show(Field::textFieldWithWidthAndHeight(200, 30, Align::start, "arial", 20, {255, 255, 255}), {200, y});
        made->setTouchEnabled(true);
        driver.step();
        return made;
    }
    void editingBegan(Node& field) override { told.push_back("began " + std::to_string(int(field.position().y))); }
    void editingEnded(Node& field) override { told.push_back("ended " + std::to_string(int(field.position().y))); }
    using Told = std::vector<std::string>;
};

TEST_F(TextFieldTest, tapsOpenAndCloseTheKeyboard) {
    const auto upper = field(400), lower = field(100);
    driver.tap({200, 400});
    EXPECT_TRUE(driver.window().keyboardOpen);
    driver.type("An");
    driver.window().keyboardOpen = false; // as a phone does by itself in the background
    driver.tap({200, 400});
    EXPECT_TRUE(driver.window().keyboardOpen);
    driver.type("n");
    EXPECT_EQ(upper->text(), "Ann|");
    driver.step();
    driver.tap({500, 300}); // beside it
    EXPECT_FALSE(driver.window().keyboardOpen);
    EXPECT_EQ(upper->text(), "Ann");
    driver.tap({500, 300});
    driver.tap({200, 100});
    upper->attachWithIME();
    EXPECT_EQ(told, (Told{"began 400", "ended 400", "began 100", "ended 100", "began 400"}));

    const auto background = ZelScale9Sprite::create();
    background->setSpriteFrame(plain(100, 50, {}));
    const auto button = show(make<ZelButton>(nullptr, background), {500, 300}); // on top: it takes the tap
    button->addTarget(ZelButton::touchUpInside, [&](ZelButton&) { upper->attachWithIME(); });
    driver.step();
    told.clear();
    driver.tap({500, 300});
    EXPECT_EQ(told, (Told{"ended 400", "began 400"})) << "before the button acts";

    driver.type("\n");
    EXPECT_FALSE(upper->isEditing());
    EXPECT_EQ(upper->getString(), "Ann");
    upper->setVisible(false);
    driver.tap({200, 400});
    EXPECT_FALSE(upper->isEditing());
}

TEST_F(TextFieldTest, passwordShowsItsNewestCharacterForAMoment) {
    const auto secret = field(400);
    secret->setPassword();
    secret->attachWithIME();
    EXPECT_EQ(secret->text(), "|");
    driver.type("añ漢");
    EXPECT_EQ(secret->text(), "**漢|");
    driver.step(0.5f, 4);
    EXPECT_EQ(secret->text().substr(0, 5), "**漢");
    driver.step(0.5f, 3);
    EXPECT_EQ(secret->text().substr(0, 3), "***");
    driver.type("\b");
    EXPECT_EQ(secret->text(), "**|");
    driver.type("x");
    secret->setString("\x80");
    driver.step(0.5f);
    EXPECT_EQ(secret->text(), "|") << "half a character";
    secret->setString("añ");
    secret->detachWithIME();
    EXPECT_EQ(secret->text(), "**");
    EXPECT_EQ(secret->getString(), "añ");
    for (const std::string& line : driver.log)
        EXPECT_EQ(line.find("añ"), std::string::npos) << line;
}

struct DrawnTextField : WidgetTest {
    // How wide the part is that changes when the cursor blinks.
    int blinking() {
        driver.step(0.5f);
        const Image before = driver.picture();
        driver.step(0.5f);
        const Image& after = driver.picture();
        int left = before.width, right = -1;
        for (int y = 0; y < before.height; ++y)
            for (int x = 0; x < before.width; ++x)
                if (std::abs(before.at(x, y).r - after.at(x, y).r) > 2)
                    left = std::min(left, x), right = std::max(right, x);
        return right - left + 1;
    }
};

TEST_F(DrawnTextField, onlyItsCursorBlinks) {
    for (const float size : {11, 20, 33})
        for (const Align align : {Align::start, Align::middle, Align::end})
            for (const char* text :
                 {"", "gold", "the quick brown fox", "the quick brown fox jumps", "iiiiiiiiiiiiii"}) {
                const auto field = show(
                    Field::textFieldWithWidthAndHeight(200, 50, align, "arial", size, {255, 255, 255}), {300, 300});
                field->setString(text);
                field->attachWithIME();
                const int width = blinking();
                EXPECT_TRUE(width >= 1 && width <= size / 5 + 1) << text << " " << size << ": " << width;
                field->remove();
            }
}

TEST_F(TextFieldTest, longTextShowsWhereItIsEdited) {
    const auto edited = field(400);
    const std::string text = "the quick brown fox jumps over the lazy dog";
    edited->attachWithIME();
    driver.type(text);
    EXPECT_EQ(edited->getString(), text);
    const std::string end = edited->text();
    EXPECT_TRUE((text + "|").ends_with(end)) << end;
    EXPECT_GT(end.size(), 10u);
    edited->detachWithIME();
    EXPECT_TRUE(text.starts_with(edited->text())) << edited->text();
    EXPECT_GT(edited->text().size(), 10u);

    const auto tall = field(400);
    tall->setStyle({.size = 20, .box = {100, 200}});
    tall->setString(text);
    EXPECT_EQ(tall->text(), text) << "several lines";
}

TEST_F(TextFieldTest, typingGoesOnFromTheTextOfTheGame) {
    const auto chat = field(400);
    chat->attachWithIME();
    driver.type("hello");
    chat->setString(""); // it has been sent
    driver.type("a");
    EXPECT_EQ(chat->getString(), "a");
}

TEST_F(TextFieldTest, limitCountsCharacters) {
    const auto edited = field(400);
    edited->setLimitFontCount(4);
    edited->setString("añ漢字xy");
    EXPECT_EQ(edited->getString(), "añ漢字");
    edited->attachWithIME();
    driver.type("z");
    EXPECT_EQ(edited->getString(), "añ漢字");
    edited->setLimitFontCount(2);
    EXPECT_EQ(edited->getString(), "añ");
    edited->setLimitFontCount(-1);
    driver.type("漢字xyz");
    EXPECT_GT(edited->getString().size(), 10u);
}

TEST_F(TextFieldTest, leavesTheSceneInSilence) {
    const auto edited = field(400);
    edited->setIsHideTheTextAfterInput(true);
    edited->attachWithIME();
    edited->remove();
    EXPECT_FALSE(driver.window().keyboardOpen);
    EXPECT_EQ(told, Told{"began 400"});
    EXPECT_FALSE(edited->visible());
    show(edited, {200, 400});
    edited->attachWithIME();
    EXPECT_TRUE(edited->visible());
    edited->detachWithIME();
    EXPECT_EQ(told.back(), "ended 400");
}
