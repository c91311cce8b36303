#include "engine/box_font.h"
#include "engine/heap_peak.h"
#include "scriptapi/functions.h"
#include "scriptapi/game_script.h"
#include "scriptapi/ui/drawn_widgets.h"
#include "tables/presentation.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_rich_text.h"

#include <sys/stat.h>

using engine::Vec2;

namespace {

using Creators = GameScript;

TEST_F(Creators, TellOnceWhatDoesntExist) {
    SoundEffectInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::SoundEffectInfo>({{1, "lost", "lost.wav"}}));
    std::vector<std::string> lines;
    VeskSpace& space = runScript("listen('EvLoadingEnd', {7}, function() act() end)");
    VeskSpaceBank::getInstance().setErrorFunc([&](const char* line) { lines.push_back(line); });
    const auto draw = [&](const std::string& commands) {
        lines.clear();
        ASSERT_EQ(space.runBuf("function act() " + commands + " end"), 0);
        raiseScriptEvent(EvLoadingEndMsg(7), "Test");
        queue().update(0);
    };
    const std::pair<const char*, const char*> cases[] = {
        {"CreateUINodeSpriteByResourceTag(0, 'a', 'main', 'badgge')", "badgge: no such picture(test:t1)"},
        {"CreateUINodeButtonByResourceTag(0, 'a', 'main', 'buton', '', '', 0)", "buton: no such picture(test:t1)"},
        {"CreateScrollView(0, 'a', 'main', 1000, 1000, 'pannel', 1000, 1000)", "pannel: no such picture(test:t1)"},
        {"CreateUINodeLabelByResourceTag(0, 'a', 'main', 'text', 'plian', 20)",
         "plian: no such font in this language(test:t1)"},
        {"CreateLayer(0, 'a', 'main', 'gould', 1000, 1000)", "gould: no such colour(test:t1)"},
        {"CreateDrawNode(0, 'a', 'mian')", "mian: no such parent(test:t1)"},
        {"CreateHeadRole2(0, 'a', 'main', 4711, 1000, 1000, 100)", "4711: no such role model(test:t1)"},
        {"CreateArmature(0, 'a', 'main', 'heroo', '', '', '')", "heroo: no such armature(test:t1)"},
        {"PlayMusicDelay(0, 'thme', true)", "thme: no such music(test:t1)"},
        {"PlaySoundEffectDelay(0, 'hitt', false)", "hitt: no such sound effect(test:t1)"},
        {"PlaySoundEffectDelay(0, 'lost', false)", "music/lost.wav: no such file(test:t1)"},
        {"CreateDrawNode(0, 'a', 'main') SetOpacity(0, 'a', 5) SetOpacity(0, 'never', 5)",
         "SetOpacity does nothing for widgets of kind 21(test:t1)"},
        {"CreateDrawNode(0, 'a', 'main') SetColor(0, 'a', 5, 5, 5)",
         "SetColor does nothing for widgets of kind 21(test:t1)"},
    };
    for (const auto& [command, line] : cases) {
        draw(command);
        EXPECT_EQ(lines, std::vector<std::string>{line});
        draw(command);
        EXPECT_EQ(lines, std::vector<std::string>()) << command;
    }
    draw("for i = 1, 2000 do CreateDrawNode(0, 'a', 'parent' .. i) end");
    EXPECT_LT(lines.size(), 1000u);
    EXPECT_EQ(lines.back(), "These were 1000 such warnings. The log says no more of them.");
    draw("CreateDrawNode(0, 'a', 'another')");
    EXPECT_EQ(lines, std::vector<std::string>());
}

struct RichText : DrawnWidgets {
    // With its lower left corner at the world's origin.
    ZelRichText& show(const std::string& markup, float width) {
        script("CreateRichText(0, 't', 'main', [[" + markup + "]], " + std::to_string(int(width * 1000)) +
               ", 999000) SetAnchorPoint(0, 't', 0, 0)");
        return dynamic_cast<ZelRichText&>(*ui().getNode("t"));
    }
    void showAllAtOnce(const std::string& markup, float width) {
        ZelRichText& text = show(markup, width);
        text.setScale(Vec2(600) / glm::max(text.size(), 1.0f));
        frames(2);
    }
    engine::Node& part(std::size_t index) { return *parts()[index]; }
    ZelLabelTTF& label(std::size_t index) { return dynamic_cast<ZelLabelTTF&>(part(index)); }
    std::span<const engine::Ref<engine::Node>> parts() { return ui().getNode("t")->children()[0]->children(); }
    int labelsWithPictures() {
        int count = 0;
        for (std::size_t i = 0; i < parts().size(); ++i)
            count += label(i).hasPicture();
        return count;
    }
    Vec2 corner(std::size_t index) { return part(index).toWorld({0, 0}); }

    static Vec2 measure(const std::string& text, float size = 20) {
        return engine::Fonts::get().measure(text, {"BaseFont_1", size});
    }
};

TEST_F(RichText, PicturesAreScaledAlignedAndWrapped) {
    const engine::Node& text = show("<p align=right><img src=red></p><p align=center><img src=green width=50%></p>"
                                    "<img src=none><img src=blue width=350 height=10><img src=white height=20>",
                                    400);
    EXPECT_EQ(text.size(), Vec2(400, 20 + 40 + 10 + 20));
    EXPECT_EQ(row(80, {298, 301, 398, 401}), ".RR.");
    EXPECT_EQ(row(50, {98, 101, 298, 301}), ".GG.");
    EXPECT_EQ(row(25, {1, 348, 351}), "BB.");
    EXPECT_EQ(row(10, {1, 98, 101}), "WW.");
}

TEST_F(RichText, TwoHalvesFillALine) {
    for (const float width : {213.0f, 214.0f, 401.0f, 403.0f}) // their scales are rounded up
        EXPECT_EQ(show("<img src=red width=50% height=20><img src=red width=50% height=20>", width).size().y, 20);
}

TEST_F(RichText, RunsStandSideBySideInTheirFonts) {
    load<UIColorInfoReader>({{1, "gold", 9, 8, 7, 6}});
    load<UIFontInfoReader>({{{1, 0}, "Title", "serif"}});
    const engine::Node& text = show("A<font color=FF0000 size=90>█</font><font color=gold face=Title>C</font></br>"
                                    "<font color=10zz0a>D<font color=123>E<font size=0>F",
                                    400);
    ASSERT_EQ(parts().size(), 5u);
    const engine::Color colors[] = {{}, {255, 0, 0}, {9, 8, 7}, {16, 255, 10}, {}};
    for (std::size_t i = 0; i < std::size(colors); ++i)
        EXPECT_EQ(label(i).color(), colors[i]) << i;
    EXPECT_EQ(label(2).style().font, "serif");
    EXPECT_EQ(label(2).opacity(), 255);
    EXPECT_FLOAT_EQ(label(0).getStrokeSize(), 1.8f);

    const float second = measure("D").y;
    EXPECT_EQ(corner(1), Vec2(measure("A").x, second + 45)) << "half the largest font parts the lines";
    EXPECT_EQ(corner(3), Vec2(0));
    EXPECT_EQ(text.size().y, second + 45 + measure("█", 90).y);
    EXPECT_EQ(colorsAt({corner(1) + part(1).size() / 2.0f}), "R");
    expectSameAfterLostContext();
}

TEST_F(RichText, EachLineTakesAllThatFits) {
    const std::string text = "iiiiiiiiiiiiiiiiiiiiWWWWWWWWWWäöüäöüäöüäöüäöü a few words, iWiWiWiWiWiWi and the end";
    show(text, 120);
    std::string joined;
    for (std::size_t i = 0; i < parts().size(); ++i) {
        const std::string& line = label(i).getString();
        joined += line;
        EXPECT_LE(measure(line).x, 120) << line;
        if (i + 1 < parts().size()) {
            const std::string& next = label(i + 1).getString();
            ASSERT_NE(next[0] & 0xC0, 0x80) << "no character is cut";
            EXPECT_GT(measure(line + next.substr(0, next[0] & 0x80 ? 2 : 1)).x, 120) << line;
        }
    }
    EXPECT_EQ(joined, text);
}

TEST_F(RichText, WrappedLinesFollowTheParagraphThatStaysOpen) {
    const float letter = measure("H").x, width = measure("HHH").x + 2;
    show("<p align=right>HHHH", width);
    EXPECT_EQ(corner(1).x, width - letter);
    show("<p align=right>HHHH</p>", width);
    EXPECT_EQ(corner(0).x, 2);
    EXPECT_EQ(corner(1).x, 0);
}

TEST_F(RichText, WithoutRoomOrWidthLittleShows) {
    show("iWi<font>i", measure("i").x + 1);
    EXPECT_EQ(parts().size(), 2u) << "the first run ends at what can't be placed";

    const engine::Node& text = show("one <img src=red></br>two", 0);
    EXPECT_EQ(text.size(), measure("one ") + Vec2(100, 0));
    show("<font size=100000>i", 0);
    EXPECT_EQ(label(0).style().size, 1000);
    EXPECT_EQ(show("", -5).size(), Vec2(0));
    script("CreateRichText(0, '', 'main', 'x', 0, 0)");
    EXPECT_EQ(value("GetUIObjectIsExist('')"), "false");
}

TEST_F(RichText, WhatIsAppendedIsLaidOutAtTheNextDrawing) {
    write("box.ttf", boxFont({{U'a', 1000}}));
    ZelRichText& text = show("<p align=right><img src=red>", 200);
    text.setVisible(false);
    text.addRichElementText("aaaaaaa", {0, 0, 255}, "box", 20);
    text.addRichElementImageWithName("none", 0, 0);
    text.addRichElementImageWithName("green", 150, 0);
    frames(1);
    EXPECT_EQ(text.size(), Vec2(200, 20));
    text.setVisible(true);
    frames(1);
    EXPECT_EQ(text.size(), Vec2(200, 20 + 10 + 30));
    EXPECT_EQ(row(50, {1, 95, 105, 198}), "RRBB") << "the first line has moved up and to the left";
    EXPECT_EQ(row(10, {5, 12, 45, 55, 198}), ".BBGG");

    ZelRichText& line = show("<img src=red>", 0);
    line.addRichElementText("a", {}, "box", 30);
    frames(1);
    EXPECT_EQ(line.size(), Vec2(130, 30));
    ZelRichText& ended = show("<img src=red></br>", 0);
    ended.addRichElementText("a", {}, "box", 30);
    ended.addRichElementImageWithName("green", 0, 0);
    frames(1);
    EXPECT_EQ(ended.size(), Vec2(100, 20)) << "only the first line shows";
}

TEST_F(RichText, AppendingHasAnEnd) {
    ZelRichText& pictures = show("", 0);
    for (int i = 0; i < 5000; ++i)
        pictures.addRichElementImageWithName("red", 1, 1);
    frames(1);
    EXPECT_EQ(parts().size(), 4096u);

    ZelRichText& words = show("", 0);
    for (int i = 0; i < 10; ++i)
        words.addRichElementText(repeated("i", 64 << 10), {}, "", 10);
    frames(1);
    EXPECT_EQ(parts().size(), 4u);
}

TEST_F(RichText, AFaceIsAStyleOrAFontBelowTheSearchPaths) {
    const std::string font = boxFont({{U'i', 1000}});
    for (const char* file : {"game/font/box.ttf", "game/other.otf", "game/music.mp3", "outside.ttf"})
        write(file, font);
    ASSERT_EQ(mkfifo((scratch.path + "game/pipe.ttf").c_str(), 0600), 0);
    engine::Files::get().setSearchPaths({scratch.path + "game"});
    load<UIFontInfoReader>({{{1, 0}, "Title", scratch.path + "outside.ttf"}});

    const float builtIn = measure("i").x;
    const std::pair<std::string, float> cases[] = {
        {"Title", 20},
        {"box", 20},
        {"font/box.ttf", 20},
        {"other", 20},
        {"../outside", builtIn},
        {"font/../../outside.ttf", builtIn},
        {scratch.path + "outside.ttf", builtIn},
        {"/font/box.ttf", builtIn},
        {"music.mp3", builtIn}, // not even read
        {"pipe", builtIn},
        {"/dev/zero", builtIn},
    };
    for (const auto& [face, width] : cases)
        EXPECT_EQ(show("<font face=" + face + ">i", 0).size().x, width) << face;
}

TEST_F(RichText, NoneCosts70Megabytes) {
    std::string sizes;
    for (int i = 0; i < 100; ++i)
        sizes += "<font size=" + std::to_string(999 - i) + ">" + lettersFrom(0x100 + i, 2);
    const struct {
        const char* reason;
        std::string markup;
        float width;
    } cases[] = {
        {"huge letters", "<font size=999>" + lettersFrom(0x100, 210), 0},
        {"in lines", "<font size=999>" + lettersFrom(0x100, 210), 4000},
        {"with outlines", "<font size=100>" + repeated("W", 4000), 4000},
        {"in many sizes", sizes, 0},
        {"long names are inherited", "<font color=" + repeated("x", 1000) + ">" + repeated("<font>", 100'000), 400},
    };
    frames(1);
    for (const auto& c : cases) {
        const HeapPeak heap;
        showAllAtOnce(c.markup, c.width);
        EXPECT_LT(heap.megabytes(), 70) << c.reason;
        show("", 0);
    }
}

TEST_F(RichText, OnlySoManyLabelsHaveTextures) {
    showAllAtOnce(repeated("i", 200'000), measure("i").x + 1);
    ASSERT_EQ(parts().size(), 2048u) << "and as many lines";
    EXPECT_NEAR(labelsWithPictures(), 365, 10);
    engine::Screen::get().frameSize = {2732, 2048};
    frames(1);
    EXPECT_NEAR(labelsWithPictures(), 670, 20) << "a large screen has room for more";
}

TEST_F(RichText, ALargePictureHidesNoLabels) {
    engine::Image{2048, 2048, std::vector<u8>(16 << 20)}.savePng(scratch.path + "ui/sheet");
    load<UIStyleInfoReader>({{{1, 0}, "sheet", "sheet", "", 1'000'000, 0}});
    showAllAtOnce(repeated("i", 300) + "<img width=9 src=sheet>", measure("i").x + 1);
    ASSERT_EQ(parts().size(), 301u);
    for (std::size_t i = 0; i < 300; ++i)
        ASSERT_TRUE(label(i).hasPicture()) << i;
}

TEST_F(RichText, ALongOneShowsWhereverItIsScrolled) {
    engine::Node& text = show(repeated("<font size=40 color=FF0000>" + repeated("█", 25) + "</br>", 200), 900);
    ASSERT_EQ(parts().size(), 200u);
    for (std::size_t line = 0; line < 200; line += 9) {
        text.setPosition(text.position() - corner(line) + Vec2(0, 500));
        frames(1);
        ASSERT_EQ(row(520, {10, 700}), "RR") << line;
    }
    EXPECT_LT(labelsWithPictures(), 20);
}

TEST_F(RichText, ItLoadsOnlySoManyPictures) {
    std::vector<Config::UIStyle> styles;
    std::string markup;
    engine::Image{1024, 1024, std::vector<u8>(4 << 20)}.savePng(scratch.path + "ui/large.png");
    for (u32 i = 0; i < 20; ++i) {
        const std::string name = "large" + std::to_string(i);
        std::filesystem::copy_file(scratch.path + "ui/large.png", scratch.path + "ui/" + name);
        styles.push_back({{i + 1, 0}, name, name, "", 1'000'000, 0});
        markup += repeated("<img width=9 src=" + name + ">", 2);
    }
    load<UIStyleInfoReader>(styles);
    show(markup, 400);
    EXPECT_EQ(parts().size(), 33u);
    show(markup, 400);
    EXPECT_EQ(parts().size(), 40u) << "those that are loaded cost nothing";
}

// The red picture "content" covers x = 150 to 250 at y = 100. The mask of "m" lets its left half through.
struct Masks : DrawnWidgets {
    Masks() {
        addPicture("left", "W.");
        addPicture("right", ".W");
        script(R"(CreateMaskedSprite(0, "m", "main", "left", "mask") SetUINodePos(0, "m", 200000, 100000)
                  CreateDrawNode(0, "onMask", "mask")
                  CreateUINodeSpriteByResourceTag(0, "content", "m", "red"))");
    }
    std::string shown() { return row(100, {175, 225}); }
};

TEST_F(Masks, AreFoundAndUnregisteredWithAllOnThem) {
    EXPECT_EQ(value("GetNodeAllChildren('m', true)"), "{mask,onMask,content}");
    const engine::Ref<engine::Node> onMask(ui().getNode("onMask"));
    script("RemoveUINode(0, 'm', false)");
    for (const std::string name : {"mask", "onMask", "content"})
        EXPECT_EQ(value("GetUIObjectIsExist('" + name + "')"), "false") << name;
    EXPECT_FALSE(onMask->running());
    EXPECT_EQ(shown(), "..");

    script("CreateUINodeSpriteByResourceTag(0, 'content', 'm', 'green')");
    EXPECT_EQ(shown(), "G.") << "the mask has only lost its name";
    script("SetMask(0, 'next', 'm', 'right')");
    EXPECT_EQ(shown(), ".G");
    const engine::Ref<engine::Node> next(ui().getNode("next")); // as a finger would hold it
    script("RemoveUINode(0, 'm', true)");
    EXPECT_EQ(value("GetUIObjectIsExist('next')"), "false");
}

TEST_F(Masks, OneThatHasLostItsNameDoesntTakeItFromAnother) {
    script(R"(BindTimerToUINode(0, "timer", "mask") RemoveUINode(0, "m", false)
              CreateDrawNode(0, "mask", "main") SetMask(0, "next", "m", "right"))");
    EXPECT_EQ(value("GetNodeAllChildren('main', true)"), "{m,next,mask}");
}

TEST_F(Masks, CountForTheDepthOfATree) {
    script(R"(for i = 1, 300 do
                  CreateDrawNode(0, "a" .. i, i == 1 and "main" or "a" .. i - 1)
                  CreateDrawNode(0, "b" .. i, i == 1 and "mask" or "b" .. i - 1)
              end
              RefatherUINode(0, "m", "a300"))");
    EXPECT_EQ(value("GetUIObjectFather('m')"), "main");
}

TEST_F(Masks, NoCreatorChangesAnythingWithoutItsParent) {
    static constexpr struct {
        std::string_view name, signature;
        SpaceTypes in;
    } functions[] = {
#include "scriptapi/functions.inc"
    };
    const std::string head = "int, string, string";
    const std::pair<std::string, std::string> samples[] = {{" -> none", ""},
                                                           {"string", "'right'"},
                                                           {"UIActionVeskData", "CreateUIActionDelayTime(1)"},
                                                           {"Point2D", "{x = 0, y = 0}"},
                                                           {"int", "1"},
                                                           {"bool", "true"}};
    const engine::Weak<engine::Node> sprite = ui().getNode("m");
    int creators = 0;
    for (const auto& [name, signature, in] : functions) {
        if (!name.starts_with("Create") || !signature.starts_with(head) || in != spaces(0, 3, 10))
            continue;
        std::string rest(signature.substr(head.size()));
        for (const auto& [type, sample] : samples)
            while (rest.find(type) != rest.npos)
                rest.replace(rest.find(type), type.size(), sample);
        script(std::string(name) + "(0, 'm', 'nowhere'" + rest + ")");
        ASSERT_EQ(ui().getNode("m"), sprite.get()) << name;
        ASSERT_EQ(value("GetNodeAllChildren('m', false)"), "{content,mask}") << name;
        ASSERT_EQ(shown(), "R.") << name;
        ++creators;
    }
    EXPECT_GT(creators, 30);
}

using Siblings = DrawnWidgets;

TEST_F(Siblings, TheForeFrontLastsUntilTheyAreNextPutInOrder) {
    script(R"(for z, tag in ipairs({"red", "green", "blue"}) do
                  CreateUINodeSpriteByResourceTag(0, tag, "main", tag) SetPosZ(0, tag, z - 2)
              end)");
    const struct {
        const char *commands, *order, *onTop;
    } steps[] = {
        {"SetChildForeFront(0, 'blue')", "{blue,red,green}", "G"},
        {"SetChildForeFront(0, 'green')", "{green,blue,red}", "R"},
        {"SetPosZ(0, 'red', 1)", "{green,blue,red}", "R"},
        {"SetPosZ(0, 'green', 2) SetChildForeFront(0, 'green')", "{green,blue,red}", "R"},
        {"RemoveUINode(0, 'red', true)", "{green,blue}", "B"},
        {"CreateDrawNode(0, 'new', 'main')", "{new,blue,green}", "G"},
    };
    for (const auto& [commands, order, onTop] : steps) {
        script(commands);
        EXPECT_EQ(value("GetNodeAllChildren('main', true)"), order) << commands;
        EXPECT_EQ(row(5, {5}), onTop) << commands;
    }
    EXPECT_EQ(value("GetNodeZ('blue')"), "1");
}

using Particles = DrawnWidgets;

TEST_F(Particles, AnEffectStopsAndStartsAgain) {
    write("Particles/spark.plist", R"(<plist><dict><key>total</key><real>1</real><key>rate</key><real>1000</real>
        <key>life</key><real>0.5</real><key>duration</key><real>1</real><key>startSize</key><real>20</real>
        <key>endSize</key><real>20</real><key>texture</key><string>dot.png</string></dict></plist>)");
    writePicture("Particles/dot.png", 4, 4, {255, 0, 0});
    load<ParticlesInfoReader>({{1, "Spark", "spark"}});
    const auto after = [&](const std::string& commands, int tenths = 0) {
        script(commands);
        frames(tenths, 0.1f);
        return row(0, {0, 100});
    };
    EXPECT_EQ(after("CreateParticlelByResourceTag(0, 'p', 'main', 'Spark')"), "R.");
    EXPECT_EQ(after("SetUINodePos(0, 'p', 100000, 0)"), "R.") << "a free particle stays behind";
    EXPECT_EQ(after("SetParticlePositionType(0, 'p', 2) SetParticlePositionType(0, 'p', 3)"), ".R");
    expectSameAfterLostContext();
    EXPECT_EQ(after("SetParticleSystemStop(0, 'p', true)", 5), "..");
    EXPECT_EQ(after("SetParticleSystemStop(0, 'p', false)"), ".R");
    EXPECT_EQ(after("", 16), "..") << "it has finished";
    EXPECT_EQ(after("SetParticleSystemStop(0, 'p', false)"), ".R");
    EXPECT_EQ(after("CreateParticlelByResourceTag(0, 'p', 'main', 'None')"), ".R");
    EXPECT_EQ(after("CreateParticleSystem(0, 'p', 'main', 'none.plist')"), "..");
    EXPECT_EQ(value("GetUIObjectIsExist('p')"), "false");
}

}
