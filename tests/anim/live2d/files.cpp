// Settings, expressions and physics.
#include "anim/live2d/l2d_module.h"
#include "character/puppet.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using character::Model;

TEST(ModelSetting, readsEveryMember) {
    const auto setting = ModelSetting::read(R"({"name": "Ann", "model": "m", "textures": ["t0", "t1"], "physics": "p",
        "pose": "o", "init_param": [{"id": "A", "val": 2}], "init_parts_visible": [{"id": "hat", "val": 0.5}],
        "hit_areas": [{"id": "D", "name": "head"}], "layout": {"x": 1, "width": 2.5},
        "expressions": [{"name": "smile", "file": "e"}],
        "motions": {"z": [{"file": "z0"}, {"file": "z1", "sound": "s", "fade_in": 10, "fade_out": 20}], "a": []}})");
    ASSERT_TRUE(setting);
    EXPECT_EQ(setting->name + setting->modelFile + setting->physicsFile + setting->poseFile, "Annmpo");
    EXPECT_EQ(setting->textureFiles, (std::vector<std::string>{"t0", "t1"}));
    EXPECT_EQ(setting->initParams.at(0).value, 2);
    EXPECT_EQ(setting->initPartsVisible.at(0).id, "hat");
    EXPECT_EQ(setting->hitAreas.at(0).name, "head");
    EXPECT_EQ(setting->layout, (std::map<std::string, float>{{"width", 2.5f}, {"x", 1}}));
    EXPECT_EQ(setting->expressions.at(0).name + setting->expressions.at(0).file, "smilee");
    EXPECT_EQ(setting->motionGroups.at(1).name, "a");
    EXPECT_EQ(setting->findMotion("z", 0)->fadeIn, 0);
    const ModelSetting::Motion& second = *setting->findMotion("z", 1);
    EXPECT_EQ(std::tuple(second.file, second.sound, second.fadeIn, second.fadeOut), std::tuple("z1", "s", 10, 20));
    EXPECT_FALSE(setting->findMotion("z", 2));
    EXPECT_FALSE(setting->findMotion("y", 0));

    EXPECT_TRUE(ModelSetting::read(R"({"textures": 1, "motions": [2], "expressions": {"a": 3}})"));
    for (const char* broken : {"", "[]", "{\"model\": 5}", "{\"model\": \"m\""})
        EXPECT_FALSE(ModelSetting::read(broken)) << broken;
}

TEST(L2DExpressionMotion, leadsFromTheNeutralValueToItsOwn) {
    const std::pair<std::string, float> cases[] = {
        // from 10, at half its weight
        {R"("val": 0.5)", 10.25f},
        {R"("val": 5, "def": 1, "calc": "add")", 12},
        {R"("val": 1, "calc": "max")", 10.5f},
        {R"("val": 2, "calc": "mult", "def": 0)", 15},
        {R"("val": 2, "calc": "mult", "def": 4)", 7.5f},
        {R"("val": 1, "calc": "set", "def": 5)", 5.5f},
    };
    const auto model = Model::load(puppet::model());
    for (const auto& [param, value] : cases) {
        model->setParamFloat("A", 10);
        L2DExpressionMotion::loadJson(R"({"params": [{"id": "A", )" + param + "}]}")->updateParamExe(*model, 0, 0.5f);
        EXPECT_EQ(model->getParamFloat("A"), value) << param;
    }
    const character::Playback fades = L2DExpressionMotion::loadJson(R"({"fade_out": 30})")->playback;
    EXPECT_EQ(std::pair(fades.fadeIn, fades.fadeOut), std::pair(1000, 30));
}

TEST(L2DPhysics, takesUnknownTypesAsTheFirst) {
    engine::Driver driver({.drawing = false});
    driver.log.clear();
    const auto swing = [](const std::string& source, const std::string& target) {
        const auto model = Model::load(puppet::model());
        auto physics = L2DPhysics::load(R"({"physics_hair": [{"setup": {"length": 1, "mass": 1},
            "src": [{"id": "A", "scale": 0.01, "weight": 1, "ptype": ")" +
                                        source + R"("}],
            "targets": [{"id": "B", "scale": 0.1, "weight": 1, "ptype": ")" +
                                        target + R"("}]}]})");
        physics.updateParam(*model, 0);
        model->setParamFloat("A", 5);
        physics.updateParam(*model, 30);
        return model->getParamFloat("B");
    };
    EXPECT_LT(swing("x", "angle_v"), 10 * swing("x", "angle"));
    EXPECT_EQ(swing("y", "angle"), 0);
    EXPECT_TRUE(driver.log.empty());
    EXPECT_EQ(swing("z", "spin"), swing("x", "angle"));
    EXPECT_EQ(driver.log, (std::vector<std::string>{"live2d PhysicsHair.Src", "live2d PhysicsHair.Target"}));
}
