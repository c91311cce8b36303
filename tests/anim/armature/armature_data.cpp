#include "anim/armature/armature_data.h"

#include "engine/base/log.h"
#include "tables/fixture.h"

using engine::Vec2;
using Texts = std::vector<std::string>;

namespace {

struct ArmatureFiles : TablesTest {
    ArmatureFiles() {
        engine::setLogSink([this](const std::string& line) { log += line + "\n"; });
    }
    ~ArmatureFiles() override { engine::setLogSink(nullptr); }

    void add(const std::string& path, const std::string& sections) {
        put(path, "<skeleton>" + sections + "</skeleton>");
        loader.addData(path);
    }
    bool logged(const std::string& text) const { return log.find(text) != log.npos; }

    KxConnectionData loader;
    std::string log;
};

TEST_F(ArmatureFiles, BonesTakeTheJointOfThePictureKnownSoFar) {
    add("a.xml", R"(<armatures><armature name="hero">
                      <b name="body" bi="p" x="3" y="4" z="2.9" kX="30"/><b name="arm" parent="body" bi="none"/>
                      <b name="flat" bi="flat"/><b name="flat" bi="flat" parent="arm" x="7"/>
                    </armature><armature/></armatures>
                    <TextureAtlas><SubTexture name="p" width="40" height="10" pX="10" pY="2"/>
                                  <SubTexture name="flat" pX="1"/></TextureAtlas>)");
    const auto hero = loader.getArmatureData("hero");
    add("b.xml", R"(<TextureAtlas><SubTexture name="p" width="10" height="10" pX="10"/></TextureAtlas>
                    <armatures><armature name="hero"><b name="new" bi="p"/></armature></armatures>)");

    ASSERT_EQ(hero->size(), 3u);
    const KxBoneData &body = hero->at(0), &arm = hero->at(1), &flat = hero->at(2);
    EXPECT_EQ(std::tie(body.parent, body.position, body.rotation, body.z, body.anchor),
              std::tuple("", Vec2(3, -4), 30, 2, Vec2(0.25f, 0.8f)));
    EXPECT_EQ(std::tie(arm.parent, arm.anchor), std::tuple("body", Vec2(0)));
    EXPECT_TRUE(logged("no SubTexture \"none\""));
    EXPECT_EQ(std::tie(flat.parent, flat.position, flat.anchor), std::tuple("", Vec2(7, 0), Vec2(0)));
    EXPECT_EQ(loader.getArmatureData("hero")->at(0).anchor, Vec2(1, 1));
    EXPECT_FALSE(loader.getArmatureData(""));
}

TEST_F(ArmatureFiles, KeyFramesBecomePoses) {
    add("a.xml", R"(<animations><animation name="hero"><mov name="stand"/><mov name="run" dr="9" to="2" drTW="45">
                      <b name="arm" sc="2" dl="-0.25">
                        <f/>
                        <f dr="4" x="1" y="2" cX="3" cY="4" alpha="0.5" hide="1" kX="30" kY="30" rotation="5"/>
                        <f dr="-3" kX="30" x="nan" y="1e99"/>
                        <f dr="0" kX="30" kY="10"/>
                      </b><b name="arm"/>
                    </mov></animation></animations>)");
    const auto hero = loader.getAnimationData("hero");
    EXPECT_EQ(hero->getAnimationNames(), (Texts{"stand", "run"}));
    EXPECT_EQ(hero->milliseconds("run"), 1500);
    EXPECT_EQ(hero->milliseconds("none"), 0);
    EXPECT_EQ(hero->getAnimation("stand")->durationTo, 1);

    const KxFrameNodeList& arm = hero->getAnimation("run")->bones.at("arm");
    EXPECT_EQ(std::tie(arm.scale, arm.delay), std::tuple(2, 0.75f));
    const auto frame = [&](int index) {
        const auto& [pose, start, end] = arm.frames.at(index);
        return std::tuple(end, pose.position, pose.scale, pose.alpha, pose.visible, pose.rotation, pose.skew);
    };
    EXPECT_EQ(frame(0), std::tuple(1, Vec2(0), Vec2(1), 255, true, 0, Vec2(0)));
    EXPECT_EQ(frame(1), std::tuple(5, Vec2(1, -2), Vec2(3, 4), 127.5f, false, 30, Vec2(0)));
    EXPECT_EQ(frame(2), std::tuple(6, Vec2(0, -1e9f), Vec2(1), 255, true, 0, Vec2(30, 0)));
    EXPECT_EQ(frame(3), std::tuple(7, Vec2(0), Vec2(1), 255, true, 30, Vec2(0, 20)));
}

TEST_F(ArmatureFiles, AnAnimationThatIsKnownEndsItsSection) {
    add("a.xml", R"(<animations><animation name="a"><mov name="old"/></animation></animations>)");
    add("a.xml", R"(<animations><animation name="unread"/></animations>)");
    add("b.xml", R"(<animations><animation name="b"/><animation name="a"/><animation name="c"/></animations>)");
    EXPECT_FALSE(loader.getAnimationData("unread"));
    EXPECT_TRUE(loader.getAnimationData("a")->getAnimation("old"));
    EXPECT_TRUE(loader.getAnimationData("b"));
    EXPECT_FALSE(loader.getAnimationData("c"));
    EXPECT_TRUE(logged("KxArmatureAniData (a) is already exit"));
}

TEST_F(ArmatureFiles, BrokenOnesCostABoxAndAreTriedAgain) {
    loader.addData("a.xml");
    for (const char* text : {"<a><b></a>", "<a>\xE4", "<?xml version='1.0'?>"}) {
        put("a.xml", text);
        loader.addData("a.xml");
    }
    EXPECT_EQ(boxes, (Texts{"Con_DocError: Target \"a.xml\" :Error document empty.",
                            "Con_DocError: Target \"a.xml\" :Error reading end tag.",
                            "Con_DocError: Target \"a.xml\" :A character is cut off.",
                            "Con_AddData: Target Error Or Empty:a.xml"}));
    EXPECT_TRUE(logged("XML error  or  XML is empty."));
    add("a.xml", R"(<animations><animation name="a"/></animations>)");
    EXPECT_TRUE(loader.getAnimationData("a"));
}

TEST(PictureScale, FollowsTheFirstDoubleUnderscore) {
    const std::pair<const char*, float> cases[] = {
        {"hero_50", 1}, {"hero-red__150", 1.5f}, {"a__50__200", 0.5f}, {"hero__x", 0}};
    for (const auto& [name, scale] : cases)
        EXPECT_EQ(pictureScaleOf(name), scale) << name;
}

}
