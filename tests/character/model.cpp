/*
 * Checks how a model blends its parameters, what it draws and which files it refuses. The drawing
 * test wraps the parts of a case into a file, shows the model through one node on a small stage,
 * and compares single pixels after a frame. The refusal test damages a good file in one place at a
 * time and looks for the reason in the driver's log.
 */
#include "character/model.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"
#include "puppet.h"

#include <glm/ext/matrix_transform.hpp>
#include <gtest/gtest.h>

using namespace engine;
using character::Model;

namespace {

// Its texture is 20 x 10: red on the left, blue on the right.
std::string modelOf(const std::string& parts) {
    // Q stays at its default 1 in the drawing test, which sets P alone.
    return R"({"format": "model 1", "canvas": [100, 100], "textures": [[20, 10]], "parameters": {
        "P": {"min": 0, "max": 2, "default": 0}, "Q": {"min": 0, "max": 1, "default": 1}}, "parts": [)" +
           parts + "]}";
}
// Has no braces of its own, so that a case can put keys or parts beside it. Red covers 20 to 30
// both ways, blue 40 to 50 across and 20 to 30 down.
const std::string red = R"("picture": {"texture": 0, "from": [0, 0, 10, 10], "to": [20, 20]})";
const std::string blue = R"("picture": {"texture": 0, "from": [10, 0, 10, 10], "to": [40, 20]})";

struct Shown : Node { // the canvas in the window's lower left corner
    std::unique_ptr<Model> model;
    void paint(Canvas& canvas) override {
        model->update();
        // Turns the model upside down, because its y runs downward: y = 0 lands at 100 and y = 100
        // at 0.
        model->draw(canvas, glm::scale(glm::translate(canvas.projection(), {0, 100, 0}), {1, -1, 1}));
    }
};

}

TEST(Model, blendsAddsAndMultipliesWithinTheRange) {
    const auto model = Model::load(puppet::model());
    ASSERT_TRUE(model);
    EXPECT_EQ(model->canvasSize(), Vec2(200, 200));
    const auto a = [&] { return model->getParamFloat("A"); };
    model->setParamFloat("A", 8);
    model->saveParam();
    // A weight goes part of the way from the present value: 8 + (16 - 8) * 0.25 = 10.
    model->setParamFloat("A", 16, 0.25f);
    EXPECT_EQ(a(), 10);
    model->addToParamFloat("A", 4, 0.5f);
    EXPECT_EQ(a(), 12);
    // The weight acts on the factor's distance from 1: 12 * (1 + (3 - 1) * 0.5) = 24.
    model->multParamFloat("A", 3, 0.5f);
    EXPECT_EQ(a(), 24);
    // These three change nothing: a weight of 0 makes the factor 1, and NaN and unknown names are
    // ignored.
    model->multParamFloat("A", 3, 0);
    model->setParamFloat("A", NAN);
    model->setParamFloat("unknown", 1);
    EXPECT_EQ(a(), 24);
    model->addToParamFloat("A", 1000);
    EXPECT_EQ(a(), 90);
    model->loadParam();
    EXPECT_EQ(a(), 8);
    EXPECT_EQ(model->getParamFloat("unknown"), 0);
}

TEST(Model, shapesItsPartsBetweenKeys) {
    // P = 1 is halfway between the keys, so half of a change applies. The move by [40, 20] takes
    // red to 40 to 50 across and 30 to 40 down; the scale of 5 becomes 3 and stretches red from 20
    // to 50 about its left edge.
    const auto keys = [](const std::string& atTwo) {
        return R"("keys": {"P": [{"at": 0}, {"at": 2, )" + atTwo + "}]}";
    };
    const Color isRed{255, 0, 0}, isBlue{0, 0, 255}, nothing{0, 0, 0};
    const struct {
        const char* reason;
        std::string parts;
        // A parameter with a single key applies it in full on both sides: P is past 0.5 and Q is
        // before 3, so red moves by 20 + 20 and 0 + 30.
        std::vector<std::pair<Vec2, Color>> pixels; // with P at 1
    } cases[] = {
        {"moves", "{" + red + "," + keys(R"("move": [40, 20])") + "}", {{{45, 35}, isRed}, {{25, 25}, nothing}}},
        {"turns clockwise, with what sits on it",
         R"({"pivot": [25, 25], "parts": [{)" + blue + "}]," + keys(R"("turn": 180)") + "}",
         {{{25, 45}, isBlue}, {{45, 25}, nothing}}},
        {"grows about the pivot that it inherits",
         R"({"pivot": [20, 20], "parts": [{)" + red + "," + keys(R"("scale": [5, 1])") + "}]}",
         {{{48, 25}, isRed}, {{18, 25}, nothing}, {{52, 25}, nothing}}},
        {"fades, with what sits on it",
         R"({"parts": [{)" + red + "}]," + keys(R"("opacity": 0)") + "}",
         {{{25, 25}, {128, 0, 0}}}},
        {"bends in the middle of its grid",
         R"({"picture": {"texture": 0, "from": [0, 0, 10, 10], "to": [20, 20], "grid": [1, 2]},)" +
             keys(R"("bend": [[0, 0], [0, 0], [20, 0], [20, 0], [0, 0], [0, 0]])") + "}",
         {{{35, 25}, isRed}, {{25, 25}, nothing}, {{25, 20}, isRed}}},
        {"adds up its parameters, and holds the last key",
         "{" + red + R"(, "keys": {"P": [{"at": 0.5, "move": [20, 0]}], "Q": [{"at": 3, "move": [20, 30]}]}})",
         {{{65, 55}, isRed}}},
        {"draws a lower order first",
         "{" + red + R"(, "parts": [{"order": -1, )" + blue + "," + keys(R"("move": [-30, 0])") + "}]}",
         {{{27, 25}, isRed}, {{32, 25}, isBlue}}},
        {"has meshes of any shape",
         R"({"mesh": {"texture": 0, "points": [[0, 0, 15, 5], [50, 0, 15, 5], [0, 50, 15, 5]],
                      "triangles": [[0, 1, 2]]}})",
         {{{10, 10}, isBlue}, {{40, 40}, nothing}}},
    };

    // Frame and design have the same size, so a unit of the canvas is one pixel.
    Driver driver({.frame = {100, 100}, .design = {100, 100}});
    Image image{20, 10};
    for (int i = 0; i < 200; ++i)
        image.rgba.insert(image.rgba.end(),
                          {std::uint8_t(i % 20 < 10 ? 255 : 0), 0, std::uint8_t(i % 20 < 10 ? 0 : 255), 255});
    const auto texture = make<Texture>(image);
    // Smoothing would mix red and blue where they meet, and the colours are compared exactly.
    texture->setSmooth(false);
    const auto shown = make<Shown>();
    Stage::get().scene()->add(shown);
    for (const auto& c : cases) {
        shown->model = Model::load(modelOf(c.parts));
        ASSERT_TRUE(shown->model) << c.reason;
        // Textures belong to the model, so the one just loaded needs its own.
        shown->model->setTexture(0, texture);
        shown->model->setParamFloat("P", 1);
        driver.step();
        for (const auto& [at, color] : c.pixels)
            EXPECT_EQ(driver.picture().at(int(at.x), int(at.y)), color) << c.reason << ": " << at.x << "," << at.y;
    }
    // The model is still the blue mesh of the last case. Its mesh asks for texture 0, so the image
    // under number 1 doesn't help it.
    shown->model->setTexture(0, nullptr);
    shown->model->setTexture(1, texture);
    driver.step();
    EXPECT_EQ(driver.picture().at(10, 10), nothing) << "without its texture a mesh doesn't show";
}

TEST(Model, isRefusedForOneWrongValue) {
    const std::string good = modelOf("{" + red + R"(, "keys": {"P": [{"at": 0}, {"at": 1, "turn": 5}]}, "parts": [
        {"mesh": {"texture": 0, "points": [[0, 0, 0, 0], [9, 0, 0, 0], [0, 9, 0, 0]], "triangles": [[0, 1, 2]]}}]})");
    std::string manyPoints;
    // A grid of 64 x 64 cells has 65 * 65 = 4225 points. Sixteen make 67600, past the limit of
    // 65536; fifteen would fit with 63375.
    for (int i = 0; i < 16; ++i)
        manyPoints += R"({"picture": {"texture": 0, "from": [0, 0, 1, 1], "to": [0, 0], "grid": [64, 64]}},)";
    const struct {
        std::string old, wrong, told;
    } cases[] = {
        {"model 1", "model 2", "\"format\""},
        {"[100, 100]", "[100, 0]", "a size"},
        {"[[20, 10]]", "[]", "\"texture\""},
        {"\"default\": 1", "\"default\": 2", "\"default\""},
        {"\"Q\"", "\"P\"", "twice"},
        {"[0, 1, 2]", "[0, 1, 3]", "\"triangles\" needs whole numbers below 3"},
        {"[0, 1, 2]", "[0, -1, 2]", "\"triangles\""},
        {"[0, 1, 2]", "[0, 1.5, 2]", "\"triangles\""},
        {"[20, 20]", "[20, 20], \"grid\": [0, 1]", "\"grid\""},
        {"\"turn\": 5", "\"turn\": 1e39", "\"turn\""},
        {"\"turn\": 5", "\"bend\": [[1, 1]]", "\"bend\""},
        {"\"at\": 1", "\"at\": 0", "ascend"},
        {"\"P\": [", "\"R\": [", "unknown parameter \"R\""},
        {"\"P\": [", "\"Q\": [], \"P\": [", "empty"},
        {"{\"mesh\"", manyPoints + "{\"mesh\"", "65536"},
    };
    Driver driver({.drawing = false});
    // If the good file failed, the refusals below would prove nothing.
    ASSERT_TRUE(Model::load(good));
    for (const auto& c : cases) {
        // Replaces the first place where the old text stands. If the good file no longer holds
        // that text, replace throws instead of letting the case pass.
        EXPECT_FALSE(Model::load(std::string(good).replace(good.find(c.old), c.old.size(), c.wrong))) << c.told;
        EXPECT_NE(driver.log.back().find(c.told), std::string::npos) << driver.log.back();
    }
    EXPECT_FALSE(Model::load(good.substr(0, good.size() - 1)));
}
