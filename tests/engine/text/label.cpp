#include "engine/text/label.h"

#include "engine/box_font.h"
#include "engine/heap_peak.h"
#include "engine/scene/stage.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct LabelTest : testing::Test {
    Scratch scratch;
    Driver driver{
        {.package = scratch.zip("game.zip", {{"assets/font/box.ttf", boxFont({{U' ', 1000}, {U'a', 1000}})}})}};

    Ref<Label> show(std::string text, Vec2 position) {
        auto label = make<Label>(std::move(text), TextStyle{"box", 20});
        label->setPosition(position);
        Stage::get().scene()->add(label);
        return label;
    }
    bool looksLike(const Image& other) {
        return std::ranges::equal(driver.picture().rgba, other.rgba, [](int a, int b) { return std::abs(a - b) <= 2; });
    }
    // Around all that isn't black, from the lower left.
    Rect inked() {
        const Image image = driver.picture();
        int left = image.width, right = 0, bottom = image.height, top = 0;
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                if (image.at(x, image.height - 1 - y).r > 0) {
                    left = std::min(left, x), right = std::max(right, x + 1);
                    bottom = std::min(bottom, y), top = std::max(top, y + 1);
                }
        return right == 0 ? Rect{} : Rect{{left, bottom}, {right - left, top - bottom}};
    }
};

} // namespace

TEST_F(LabelTest, sizeIsTheExtentOfItsPixels) {
    const Ref<Label> label = show("aaa", {200, 100});
    driver.step();
    EXPECT_EQ(label->size(), Vec2(60, 20));
    EXPECT_EQ(inked(), (Rect{{170, 90}, {60, 20}})); // the middle is its place

    label->setText("a\na");
    EXPECT_EQ(label->size(), Vec2(20, 40)); // before the next drawing
    driver.step();
    EXPECT_EQ(inked(), (Rect{{190, 80}, {20, 40}}));

    label->setStyle({"box", 10});
    EXPECT_EQ(label->size(), Vec2(10, 20));
    driver.step();
    EXPECT_EQ(inked(), (Rect{{195, 90}, {10, 20}}));

    label->setText("");
    EXPECT_EQ(label->size().x, 0);
    driver.step();
    EXPECT_FALSE(label->hasPicture());
    EXPECT_EQ(inked(), Rect{});
}

TEST_F(LabelTest, aChangingTextLooksLikeAStandingOne) {
    const struct {
        const char* text;
        Vec2 box;
        bool needsPicture;
    } cases[] = {
        {"Gold 1,250\n00:59 j", {0, 0}, false}, {"cut by its box", {200, 8}, true}, {"Grün, Злато, 漢", {0, 0}, false}};
    for (const auto& [text, box, needsPicture] : cases) {
        const Ref<Label> label = show(text, {200, 100});
        label->setAnchor(Vec2(0));
        label->setStyle({.size = 18, .box = box});
        driver.step();
        const Image standing = driver.picture();
        label->setText("other");
        label->setText(text);
        driver.loseContext();
        driver.step();
        EXPECT_EQ(label->hasPicture(), needsPicture) << text;
        EXPECT_TRUE(looksLike(standing)) << text;
        label->remove();
    }
}

TEST_F(LabelTest, changingTextsShareADrawCall) {
    std::vector<Ref<Label>> labels;
    for (int i = 0; i < 10; ++i)
        labels.push_back(show("old", {200, 50 + 30 * i}));
    driver.step();
    for (int i = 0; i < 10; ++i)
        labels[i]->setText("Göld " + lettersFrom(U'А' + i));
    driver.step();
    EXPECT_EQ(Canvas::get().drawCalls(), 1);
}

TEST_F(LabelTest, thousandsOfLettersNeitherGrowTheSheetNorSpoilWhatIsShown) {
    constexpr int perLabel = 100, count = 60; // a dozen sheets full
    std::map<char32_t, int> widths;
    for (int i = 0; i < perLabel * count; ++i)
        widths[U'一' + i] = 1000 - i % 7 * 50;
    const TextStyle chinese{scratch.write("chinese.ttf", boxFont(widths)), 40, {400, 0}};
    const auto changed = [&](const std::string& text, const TextStyle& style, Vec2 position) {
        const Ref<Label> label = show("old", position);
        label->setAnchor(Vec2(0));
        label->makePicture();
        label->setText(text);
        label->setStyle(style);
        driver.step();
        return label;
    };
    const Ref<Label> first = changed("Grün 12", {.size = 18}, {10, 600});
    ASSERT_FALSE(first->hasPicture());
    const Image before = driver.picture();

    const HeapPeak heap;
    int composed = 0;
    for (int i = 0; i < count; ++i) {
        const Ref<Label> label = changed(lettersFrom(U'一' + i * perLabel, perLabel), chinese, {500, 10});
        composed += !label->hasPicture();
        label->setVisible(false); // it keeps what it holds
    }
    EXPECT_LT(heap.megabytes(), 30);
    EXPECT_GT(composed, count * 3 / 4) << "a full sheet is followed by a new one";
    driver.step();
    EXPECT_TRUE(looksLike(before));

    first->setText("other");
    first->setText("Grün 12");
    driver.step();
    EXPECT_TRUE(looksLike(before)) << "its letters have new places";
    driver.loseContext();
    driver.step();
    EXPECT_TRUE(looksLike(before));
}

TEST_F(LabelTest, takesColourAndOpacity) {
    const Ref<Label> label = show("a", {100, 100});
    label->setColor({255, 128, 0});
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), (Color{255, 128, 0}));
    label->setOpacity(128);
    driver.step();
    EXPECT_NEAR(driver.pixel(100, 100).r, 128, 1);
}

TEST_F(LabelTest, droppedPictureReturnsOnlyInSight) {
    const Ref<Label> label = show("aaa", {-100, 100});
    driver.step();
    EXPECT_FALSE(label->hasPicture());
    label->setPosition({-20, 100}); // its right end shows
    driver.step();
    EXPECT_TRUE(label->hasPicture());
    EXPECT_EQ(driver.pixel(5, 100), (Color{255, 255, 255}));

    label->setPosition({-100, 100});
    label->dropPicture();
    EXPECT_EQ(label->size(), Vec2(60, 20));
    driver.step();
    EXPECT_FALSE(label->hasPicture());
    label->setPosition({100, 100});
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), (Color{255, 255, 255}));
}

TEST_F(LabelTest, survivesALostContext) {
    show("a", {100, 100});
    driver.step();
    driver.loseContext();
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), (Color{255, 255, 255}));
}
