/*
 * Drives scroll, page, list, tile and city views by script commands and touches, and checks them
 * by drawn pixels, script getters and the nodes themselves. Scripts give lengths in thousandths of
 * a pixel, while the driver, row() and getContentOffset() count in pixels. A test makes its view
 * with script(), lets frames() pass where something moves, and then looks; heard() gives what was
 * told since it was last asked. Tables of cases run on one view, so each case begins where the one
 * before ended and their order matters.
 */
#include "scriptapi/ui/drawn_widgets.h"
#include "ui/views/zel_city_view.h"

using engine::Vec2;

namespace {

struct Views : DrawnWidgets {
    std::string toldCity;
    void initCity(const std::string& name) override { toldCity += "init " + name + " "; }
    void notifyCityTouch(bool moved) override { toldCity += moved ? "drag " : "tap "; }

    // The node must exist, as it is dereferenced before the cast; one of another class throws
    // std::bad_cast.
    template<class Widget> Widget& widget(const std::string& name) {
        return dynamic_cast<Widget&>(*ui().getNode(name));
    }
    // Starts 25 pixels below from, so that the content then follows way in full: (10, 0) moves it
    // by 10. The touch stays down until the caller ends it with release() or cancel().
    void pull(Vec2 from, Vec2 way) { // leaves the dead zone upwards first
        driver.press(from - Vec2(0, 25));
        driver.drag(from);
        driver.drag(from + way);
    }
    std::string offset() { return value("{GetScrollViewContentOffset('v', 0), GetScrollViewContentOffset('v', 1)}"); }
};

// The content is 500 wide, so red covers 100 to 349 on the screen and the view cuts blue off at
// 400. The sprite is placed by its middle, 100 + 300 = 400, and begins at 350. A content height of
// 0 still fills the view, as row 299 shows.
TEST_F(Views, AScrollViewShowsItsStretchedPictureAndWhatStandsOnIt) {
    script(R"(CreateScrollView(0, "v", "main", 300000, 200000, "halves", 500000, 0)
              SetUINodePos(0, "v", 100000, 100000)
              CreateUINodeSpriteByResourceTag(0, "child", "v", "green")
              SetUINodePos(0, "child", 300000, 50000)
              CreateScrollView(0, "none", "main", 300000, 200000, "missing", 0, 0))");
    EXPECT_EQ(row(299, {99, 100, 345, 355, 399, 400}), ".RRBB.");
    EXPECT_EQ(row(150, {349, 350, 399, 400}), "RGG.");
    // A picture that can't be found leaves no view behind.
    EXPECT_EQ(value("GetUIObjectIsExist('none')"), "false");
    EXPECT_EQ(value("GetNodeAllChildren('v', true)"), "{child}");
    expectSameAfterLostContext();

    script("AddUIObjectFunction(0, 'child', 1) SetFlowArrange(0, 'v', 1, 2, 0)");
    // The sprite is 100 wide, and 450 + 50 = 500 is the width of the content, not the 300 of the
    // view.
    EXPECT_EQ(value("GetUIPos('child', 0, false)"), "450000") << "a row ends at the content's edge";
    // With false only the children go; the view and its picture stay.
    script("RemoveUINode(0, 'v', false)");
    EXPECT_EQ(value("GetUIObjectIsExist('child')"), "false");
    EXPECT_EQ(row(150, {200}), "R");
}

TEST_F(Views, ScriptsPlaceTheContent) {
    // With 300 x 200 showing of 500 x 800, the edges are at offsets 0 and -200 across, 0 and -600
    // upwards. Zone 5 is the middle: (300 - 500) / 2 = -100 and (200 - 800) / 2 = -300.
    script(R"(CreateScrollView(0, "v", "main", 300000, 200000, "red", 0, 0)
              SetUINodePos(0, "v", 100000, 100000)
              SetScrollViewContentSize(0, "v", 500000, 800000, true))");
    // SetScrollViewContentOffset changes one axis and stops at the edge, so -900 becomes -200.
    // SetScrollCenterPos has no such stop: 150 - 100 = 50. With direction 0 it moves x alone, to
    // 150 - 200 = -50, and y keeps its -300.
    const std::pair<const char*, const char*> cases[] = {
        {"SetScrollViewShowZone(0, 'v', 5)", "{-100000,-300000}"},
        {"SetScrollViewShowZone(0, 'v', 6)", "{-100000,-300000}"},
        {"SetScrollViewShowZone(0, 'v', 2)", "{-200000,-300000}"},
        {"SetScrollViewShowZone(0, 'v', 3)", "{-200000,-600000}"},
        {"SetScrollViewShowZone(0, 'v', 1)", "{0,-600000}"},
        {"SetScrollViewShowZone(0, 'v', 4)", "{0,0}"},
        {"SetScrollViewContentOffset(0, 'v', 1, -50500)", "{0,-50500}"},
        {"SetScrollViewContentOffset(0, 'v', 0, -900000)", "{-200000,-50500}"},
        {"SetScrollCenterPos(0, 'v', 100000, 400000)", "{50000,-300000}"},
        {"SetScrollViewDirection(0, 'v', 0) SetScrollCenterPos(0, 'v', 200000, 0)", "{-50000,-300000}"},
    };
    for (const auto& [commands, expected] : cases) {
        script(commands);
        EXPECT_EQ(offset(), expected) << commands;
    }

    // Locked comes first, while the offset is still -50; the same pull unlocked then makes it -40.
    for (const bool locked : {true, false}) {
        script("LockScrollViewDrag(0, 'v', " + testing::PrintToString(locked) + ")");
        pull({200, 200}, {10, 0});
        driver.cancel();
        EXPECT_NEAR(widget<ZelScrollView>("v").getContentOffset().x, locked ? -50 : -40, 0.01);
    }
}

TEST_F(Views, PagesAreFilledAndTurned) {
    // Page numbers outside 1 to 3 go to the nearest page, so -4 becomes 1 and 9 becomes 3. The
    // order in which pairs() gives them does not matter.
    script(R"(hear("UIObjectMouseEvent", 55, function() Note(GetPageViewCurPage(GetCurCustomMouseUINode()) .. " ") end)
              CreatePageView(0, "v", "main", 200000, 100000, 3)
              SetUINodeEventId(0, "v", 5, 55)
              SetButtonAnswerPriority(0, "v", -7)
              SetPageViewAcuity(0, "v", 900000)
              for page, tag in pairs({[-4] = "red", [2] = "green", [9] = "blue"}) do
                  CreateUINodeButtonByResourceTag(0, tag, "main", tag, "", "", 0)
                  PageViewAddChild(0, "v", page, 60000, 50000, tag)
              end)");
    EXPECT_EQ(heard(), "UIObjectMouseEvent(55) 1 ");
    // The red button covers 10 to 109. Green begins at 210, on page 2, and is cut off by the view.
    EXPECT_EQ(row(50, {5, 60, 115, 260}), ".R..");
    // A button put on a page takes over the priority of the view.
    EXPECT_EQ(widget<ZelTouchDelegate>("red").getPriority(), -7);

    // The letter is the picture shown and the digit the page told. Lowering the maximum to 2 on
    // page 3 turns back to 2, and two PageTo() in one script tell only of the last.
    const std::pair<const char*, std::string> cases[] = {
        {"nextPage(0, 'v')", "G2"},
        {"PageToByAction(0, 'v', 3)", "B3"},
        {"SetPageDragMax(0, 'v', 2)", "G2"},
        {"beforePage(0, 'v')", "R1"},
        {"PageTo(0, 'v', 3) PageTo(0, 'v', 2)", "G2"},
    };
    for (const auto& [commands, expected] : cases) {
        script(commands);
        frames(7, 0.1f);
        EXPECT_EQ(row(50, {60}), expected.substr(0, 1)) << commands;
        EXPECT_EQ(heard(), "UIObjectMouseEvent(55) " + expected.substr(1) + " ") << commands;
    }
    // The maximum is now the one set for dragging, not the 3 of the creation; a node that is
    // missing or no page view gives 0.
    EXPECT_EQ(value("{GetPageViewMaxPage('v'), GetPageViewMaxPage('red'), GetPageViewCurPage('none')}"), "{2,0,0}");

    // The getter answers zeros though the content is at -200, and the zone does not move it. With
    // page moves off, a release leaves it at -200 + 2 = -198 instead of returning to the page.
    script("SetScrollViewShowZone(0, 'v', 1) SetPageViewIsPageMove(0, 'v', false)");
    EXPECT_EQ(offset(), "{0,0}") << "it is no plain scroll view";
    pull({150, 50}, {2, 0});
    driver.release();
    frames(5, 0.1f);
    EXPECT_NEAR(widget<ZelScrollView>("v").getContentOffset().x, -198, 0.01);
}

TEST_F(Views, APageViewKnowsItsPageHoweverItGotThere) {
    script(R"(hear("UIObjectMouseEvent", 55, function() Note(GetPageViewCurPage("v") .. " ") end)
              CreatePageView(0, "v", "main", 200000, 100000, 5)
              SetUINodeEventId(0, "v", 5, 55))");
    heard();
    // Pages are 200 wide, so offset -400 is page 400 / 200 + 1 = 3. Page 2 is told on the way.
    script("SetUINodeAction(0, 'v', {CreateUIActionScrollViewContainMove(1000, 0, -400000)}, 0)");
    frames(12, 0.1f);
    EXPECT_EQ(value("GetPageViewCurPage('v')"), "3");
    EXPECT_EQ(heard(), "UIObjectMouseEvent(55) 2 UIObjectMouseEvent(55) 3 ");
    driver.tap({100, 50});
    frames(5, 0.1f);
    EXPECT_EQ(widget<ZelScrollView>("v").getContentOffset(), Vec2(-400, 0)) << "a tap leaves it there";

    script("SetPageViewIsPageMove(0, 'v', false)");
    pull({150, 50}, {-30, 0});
    driver.release();
    frames(60);
    // Let go at -430, the content glides on; between -501 and -699 the nearest page is 4, at -600.
    EXPECT_NEAR(widget<ZelScrollView>("v").getContentOffset().x, -600, 99);
    EXPECT_EQ(heard(), "UIObjectMouseEvent(55) 4 ") << "it has glided there";
}

TEST_F(Views, NothingIsPutBelowItself) {
    // Putting "outer" or "v" into the view would close a ring of parents, and "none" does not
    // exist, so the tree must stay as it was.
    script(R"(CreateDrawNode(0, "outer", "main")
              CreatePageView2(0, "v", "outer", 200000, 100000, 3, 50000)
              PageViewAddChild(0, "v", 1, 0, 0, "outer")
              PageViewAddChild(0, "v", 1, 0, 0, "v")
              PageViewAddChild(0, "v", 1, 0, 0, "none")
              RefatherUINode(0, "outer", "v"))");
    EXPECT_EQ(value("GetNodeAllChildren('main', true)"), "{outer,v}");
    EXPECT_TRUE(ui().getNode("v")->children().empty());
}

TEST_F(Views, VerticalPagesBeginAtTheLast) {
    // Pages are 50 apart by the last argument, not the view's 100, so the middle one of three is
    // at -50. nextPage() counts down here.
    script("CreatePageViewVertical(0, 'v', 'main', 200000, 100000, 3, 50000)");
    EXPECT_EQ(value("GetPageViewCurPage('v')"), "3");
    script("nextPage(0, 'v')");
    frames(7, 0.1f);
    EXPECT_EQ(value("GetPageViewCurPage('v')"), "2");
    EXPECT_EQ(widget<ZelScrollView>("v").getContentOffset(), Vec2(0, -50));
}

TEST_F(Views, AListAsksUntilItIsFilledAndDropsWhatIsFarAway) {
    // The handler notes each page asked for, but makes it only when fills is set. Page 10 alone is
    // red, so one pixel tells whether the list has got there.
    run(uiSpace, R"(asked = {}
        hear("EvUICustomMessage", 8, function()
            local view, page = EncryptToString(GetMessageParam("NodeName")), EncryptDataToInt(GetMessageParam("PageNum"))
            asked[#asked + 1] = page
            if fills then
                CreateUINodeSpriteByResourceTag(0, "page" .. page, "main", page == 10 and "red" or "green")
                PageViewAddChild(0, view, page, 50000, 50000, "page" .. page)
            end
        end))");
    // Emptied first, so that the answer holds only what these frames ask.
    const auto asked = [&] {
        run(uiSpace, "asked = {}");
        frames();
        return value("asked");
    };
    const auto pages = [&] {
        std::vector<std::string> names = ui().getNodeAllChildren("v", true);
        return std::set(names.begin(), names.end());
    };
    for (const std::string vertical : {"0", "1"}) {
        script("fills = false CreatePageListView(0, 'v', 'main', 100000, 100000, 20, 100000, " + vertical +
               ") PageTo(0, 'v', 4) SetPageListViewBoundMsgId(0, 'v', 0)");
        EXPECT_EQ(asked(), "{}");
        script("SetPageListViewBoundMsgId(0, 'v', 8)");
        // One neighbour of page 4 is wanted too, 3 across or 5 when vertical, and both are asked
        // for again until they are filled.
        const std::string wanted = vertical == "1" ? "{4,5}" : "{3,4}";
        EXPECT_EQ(asked(), wanted);
        EXPECT_EQ(asked(), wanted);
        script("fills = true");
        // Both pages were already filled in the frames that script() ran, so nothing is left to
        // ask.
        EXPECT_EQ(asked(), "{}");
        EXPECT_EQ(row(50, {50}), "G");

        script("PageTo(0, 'v', 10)");
        EXPECT_EQ(row(50, {50}), "R");
        // Page 4 is six pages off and goes at once; a page just out of sight may take the 80
        // frames below.
        EXPECT_EQ(value("GetUIObjectIsExist('page4')"), "false");
        script("PageTo(0, 'v', 11)");
        frames(80);
        const std::set<std::string> inSight{"page11", vertical == "1" ? "page12" : "page10"};
        EXPECT_EQ(pages(), inSight) << "near ones go too, by and by";

        script("RemoveUINode(0, 'v', false)");
        EXPECT_EQ(pages(), inSight) << "an emptied list fills again";
    }
}

TEST_F(Views, TilesRepeatWithinTheView) {
    // The sprite covers 230 to 329 across and 240 to 259 upwards, and is drawn once as long as no
    // tile size is set.
    script(R"(CreateTileView(0, "v", "main", 300000, 100000)
              SetUINodePos(0, "v", 200000, 200000)
              CreateUINodeSpriteByResourceTag(0, "tile", "v", "halves")
              SetUINodePos(0, "tile", 80000, 50000)
              CreateTileView(0, "", "main", 1, 1))");
    EXPECT_EQ(row(250, {205, 235, 285, 335}), ".RB.");
    script("SetTileViewTileSize(0, 'v', 100900, 0)");
    // The width 100.9 counts as 100, so copies meet at 329 and 330 without a gap. Height 0 repeats
    // nothing upwards.
    EXPECT_EQ(row(250, {199, 200, 229, 230, 329, 330, 499, 500}), ".BBRBRB.");
    EXPECT_EQ(row(210, {235}), ".");
    script("SetTileViewTileSize(0, 'v', -5000, 40000)");
    // A negative width repeats nothing either. Height 40 puts copies at 200 to 219 and 280 to 299,
    // with 230 clear between them.
    EXPECT_EQ(colorsAt({{235, 210}, {235, 230}, {235, 290}, {335, 210}}), "R.R.");
    EXPECT_EQ(value("GetUIObjectIsExist('')"), "false");
    expectSameAfterLostContext();
}

TEST_F(Views, TilesOfTilesDontMultiplyWithoutEnd) {
    struct Counter : engine::Node {
        void paint(engine::Canvas&) override { ++drawings; }
        int drawings = 0;
    };
    script(R"(CreateTileView(0, "outer", "main", 9000, 9000) SetTileViewTileSize(0, "outer", 1000, 1000)
              CreateTileView(0, "inner", "outer", 49000, 49000) SetTileViewTileSize(0, "inner", 1000, 1000)
              SetUINodePos(0, "inner", -49000, -49000))");
    const auto counter = engine::make<Counter>();
    ui().getNode("inner")->add(counter);
    frames();
    // The outer view needs 9 + 49 + 1 = 59 copies each way, 3481 in all. With 2500 tiles in each
    // that would be 8,702,500 drawings; the limit leaves 65,536 / 3481 = 18 whole ones for each
    // copy.
    EXPECT_EQ(counter->drawings, 59 * 59 * 18) << "of the 50 x 50 inner ones, what 65,536 leave";
}

TEST_F(Views, TheCityCoversItsViewAndTellsOfTouches) {
    addPicture("city3", "G");
    addPicture("mask", "...W");
    script("CreateCity(0, 'v', 'main', 800000, 600000) SetButtonAnswerPriority(0, 'v', 3)");
    ZelCityView& view = widget<ZelCityView>("v");
    // The priority 3 from the script is not taken over.
    EXPECT_EQ(view.getPriority(), 100);
    EXPECT_FLOAT_EQ(view.getZoomScale(), 0.85f);
    // The middle of the view is the middle of the city, which is thus 3840 x 3072.
    EXPECT_NEAR(view.getContainer().toLocal({400, 300}).x, 1920, 0.01);
    EXPECT_NEAR(view.getContainer().toLocal({400, 300}).y, 1536, 0.01);

    driver.tap({300, 300});
    script("SetScrollCenterPos(0, 'v', 480000, 360000)");
    // This is -8, so the pull by 100 would end at 92 if the edge did not hold it at 0.
    EXPECT_NEAR(view.getContentOffset().x, 400 - 480 * 0.85, 0.01);
    pull({300, 300}, {100, 100});
    EXPECT_EQ(view.getContentOffset(), Vec2(0)) << "no finger takes it past its edges";
    driver.release();
    frames(10);
    EXPECT_EQ(view.getContentOffset(), Vec2(0));
    // Green ends at 318.75. The mask spans the 800 pixels of the view, not the city, so its white
    // quarter begins at 600.
    EXPECT_EQ(row(10, {0, 315, 322, 620, 799, 800}), "GG.WW."); // 100 x 3.75 x 0.85
    driver.press({300, 300});
    driver.cancel();
    // The pull is told as a drag; the cancelled press is not told.
    EXPECT_EQ(toldCity, "init v tap drag ");
    expectSameAfterLostContext();

    view.setZoomScale(0);
    // The smallest zoom still covers the view both ways: 800 / 3840 = 0.208 is more than 600 /
    // 3072 = 0.195.
    EXPECT_FLOAT_EQ(view.getZoomScale(), 800 / 3840.0f);
}

TEST_F(Views, ACityWithoutPicturesOrSizeIsStillThere) {
    // A size of 0 or less does not stop a city from being made and announced, but a missing parent
    // does.
    script("CreateCity(0, 'v', 'main', 0, -5) CreateCity(0, 'lost', 'nowhere', 800000, 600000)");
    EXPECT_EQ(toldCity, "init v ");
}

}
