#include "scriptapi/ui/drawn_widgets.h"

namespace {

// The bar "b" lies over x = 100 to 200 at y = 100.
struct Bars : DrawnWidgets {
    void create(const std::string& creation) { script(creation + " SetUINodePos(0, 'b', 150000, 100000)"); }
    std::string shown() { return row(100, {105, 120, 130, 145, 155, 170, 180, 195}); }
    void expectShown(const std::vector<std::pair<std::string, std::string>>& steps) {
        for (const auto& [commands, expected] : steps) {
            script(commands);
            EXPECT_EQ(shown(), expected) << commands;
        }
        expectSameAfterLostContext();
    }
};

TEST_F(Bars, APlainOneShowsAPartOfItsPicture) {
    create("CreateProgressBar(0, 'b', 'main', 'ui/white.png', 'ui/halves.png')");
    expectShown({
        {"", "WWWWWWWW"},
        {"SetProcessBarValue(0, 'b', 150)", "RRRRBBBB"},
        {"SetProcessBarValue(0, 'b', 25)", "RRWWWWWW"},
        {"SetProgressBarReverseShow(0, 'b', true)", "WWWWWWBB"},
        {"SetProgressBarBackgroundSprite(0, 'b', 'green')", "GGGGGGBB"},
        {"SetProgressBarProgressSprite(0, 'b', 'red')", "GGGGGGRR"},
        {"CreateUINodeSpriteByResourceTag(0, 'behind', 'b', 'blue') SetUINodePos(0, 'behind', 50000, 10000) "
         "SetPosZ(0, 'behind', -1) SetProgressBarProgressSprite(0, 'b', 'red')",
         "GGGGGGRR"},
        {"RemoveUINode(0, 'b', false)", "GGGGGGRR"},
        {"SetProgressBarProgressSprite(0, 'b', 'none') SetProgressBarBackgroundSprite(0, 'b', 'none')", "GGGGGGRR"},
        {"SetProgressBarHideBackGround(0, 'b', true)", "......RR"},
        {"CreateProgressBarByResource(0, 'b', 'main', 'white', 'none')", "........"},
    });
    EXPECT_EQ(value("{GetUIObjectIsExist('b'), getProgressBarValue('b')}"), "{false,0}");
}

TEST_F(Bars, EveryPercentageIsReadAsItWasSet) {
    create("CreateProgressBarByResource(0, 'b', 'main', 'white', 'red')");
    for (const std::string percent : {"0", "29", "53", "58", "59", "100"}) {
        script("SetProcessBarValue(0, 'b', " + percent + ")");
        EXPECT_EQ(value("getProgressBarValue('b')"), percent);
    }
}

TEST_F(Bars, AMaskedOneSlidesBehindItsMask) {
    addPicture("mask", ".WWWWWWWWW");
    write("ui/hp.bconf", "length = 200\noffset_y = -5\n");
    load<MaskProgressBarInfoReader>(
        {{1, "HpBar1", "white", "halves", "mask", "hp"}, {2, "Lost", "red", "red", "red", "x"}});
    create("CreateMaskProgressBarWithStyleName(0, 'b', 'main', 'HpBar1')");
    expectShown({
        {"", "WWWWWWWW"},
        {"SetProcessBarValue(0, 'b', 100)", "WRRRBBBB"},
        {"SetProcessBarValue(0, 'b', 75)", "WBBBWWWW"},
        {"SetProgressBarReverseShow(0, 'b', true)", "WWWWRRRR"},
        {"SetProgressBarProgressSprite(0, 'b', 'green') SetProgressBarBackgroundSprite(0, 'b', 'blue')", "BBBBGGGG"},
    });
    EXPECT_EQ(colorsAt({{180, 89}, {180, 90}, {180, 104}, {180, 105}}), ".GGB") << "the offset moves what can show";

    addPicture("cover", ".........G");
    create("CreateProgressBarWithMask(0, 'b', 'main', 'ui/white.png', 'ui/halves.png', 'ui/mask.png', 'ui/cover.png')");
    expectShown({{"SetProcessBarValue(0, 'b', 75)", "WRBBBBWG"}});

    const std::pair<const char*, const char*> lacking[] = {
        {"CreateMaskProgressBarWithStyleName(0, 'b', 'main', 'Lost')", "........"},
        {"CreateProgressBarWithMask(0, 'b', 'main', 'ui/red.png', 'ui/green.png', 'none', '')", "WBBBWWWW"},
        {"CreateMaskProgressBarWithStyleName(0, 'b', 'main', 'None')", "........"},
        {"CreateProgressBarWithMask(0, 'b', 'main', '', '', '', '')", "WBBBWWWW"},
    };
    for (const auto& [creation, expected] : lacking) {
        create(creation + std::string(" SetProcessBarValue(0, 'b', 75)"));
        EXPECT_EQ(shown(), expected) << creation;
    }
}

TEST_F(Bars, AMovieTakesItsTimeAndReports) {
    create("CreateProgressBarByResource(0, 'b', 'main', 'white', 'red')");
    script("hear('UIObjectMouseEvent', 9) SetProgressBarMovieDistanceEventId(0, 'b', 9, 300)");
    const std::pair<const char*, const char*> cases[] = {
        // every quarter of a second; "!": a report
        {"SetProgressBarMovie(0, 'b', 20, 80, 750)", "40 60! 80! 80 80 "},
        {"SetProgressBarMovie(0, 'b', 80, 30, 500)", "55 30! 30 30 30 "},
        {"SetProgressBarMovie(0, 'b', 50, 250, 1000)", "0 50! 0 50! 50 "},
        {"SetProgressBarMovie(0, 'b', 50, 100, 500)", "75 0! 0 0 0 "},
        {"SetProgressBarMovieWithSetMod(0, 'b', 50, 150, 1000, false)", "75 100! 100 100! 100 "},
        {"SetProgressBarMovie(0, 'b', -1, 50, 0) SetProgressBarMovie(0, 'b', 5, -1, 9)", "100 100 100 100 100 "},
        {"SetProgressBarMovie(0, 'b', 10, 70, 0)", "70! 70 70 70 70 "},
        {"SetProgressBarMovie(0, 'b', 10, 10, 900)", "10! 10 10 10 10 "},
    };
    for (const auto& [commands, expected] : cases) {
        queue().createNewDelayTaskGroup("Test", eventGroup);
        run(uiSpace, commands);
        queue().endDelayTaskGroup();
        std::string seen;
        for (int i = 0; i < 5; ++i) {
            frames(1, 0.25f);
            seen += value("getProgressBarValue('b')") + (heard().empty() ? " " : "! ");
        }
        EXPECT_EQ(seen, expected) << commands;
    }

    const std::pair<std::string, const char*> times[] = {{"80, 20, 500", "1200"},
                                                         {"0, 50, 500", "1000"},
                                                         {"7, 7, 3", "0"},
                                                         {"0, 50, 0", "0"},
                                                         {"-2147483648, 2147483647, 1", "2147483647"}};
    for (const auto& [arguments, expected] : times)
        EXPECT_EQ(value("GetProgressBarMovieTime(" + arguments + ")"), expected) << arguments;
}

TEST_F(Bars, ATimerShowsAShareOfItsPicture) {
    create("CreateProgressTimerObject(0, 'b', 'main', 'halves')");
    expectShown({
        {"", "........"},
        {"SetProgressTimerPercentage(0, 'b', 50)", "....BBBB"},
        {"SetProgressTimerReverseDirection(0, 'b', true)", "RRRR...."},
        {"SetProgressTimerType(0, 'b', 1) SetProgressTimerType(0, 'b', 2)", "..RRBB.."},
        {"SetProgressTimerMidpoint(0, 'b', 1000, 500)", "....BBBB"},
        {"SetProgressTimerBarChangeRate(0, 'b', 500, 0)", "..RRBBBB"},
    });
}

}
