/*
 * Moves a paged view with a simulated finger and with direct calls, and compares the page and the
 * content offset at which it comes to rest. Each test puts a fresh view on the stage, sets it in
 * motion, and steps the clock long enough for it to settle. The turns that the view reports are
 * strung together as digits, so their order and their number are checked at once.
 */
#include "ui/views/zel_page_view.h"

#include "ui/actions/widget_actions.h"
#include "ui/widget_test.h"

using namespace engine;

namespace {

struct Pages : WidgetTest {
    Ref<ZelPageView> view;
    std::string turns;

    Pages() : WidgetTest({.drawing = false}) {}

    // Five pages, 100 points apart, in a view that leaves room for long drags.
    void open(ZelScrollView::Direction direction, int page) {
        // A test may open several views in turn; the earlier one has to leave the stage, or it
        // would lie under the same finger.
        Stage::get().scene()->clear();
        view = show(make<ZelPageView>(Vec2(600), 5, 100, direction), {0, 0});
        view->onPageTurned = [this](ZelPageView& turned) { turns += std::to_string(turned.getCurPage()); };
        view->pageTo(page, false);
        driver.step(0.1f);
        // The jump to the first page may itself report a turn, so the record starts only now.
        turns.clear();
    }
    // Goes the way slowly, then makes one last move.
    void pull(Vec2 way, Vec2 last = Vec2(0)) {
        // The first 30 points take the finger out of the dead zone without moving the content, so
        // `way` counts from (300, 300). The five drags to one and the same point let the speed die
        // down; the final move alone then decides whether the release is a swipe.
        driver.press({270, 300});
        driver.drag({300, 300});
        for (int i = 0; i < 5; ++i)
            driver.drag(Vec2(300) + way - last);
        driver.drag(Vec2(300) + way);
    }
};

constexpr auto across = ZelScrollView::horizontal, down = ZelScrollView::vertical;

TEST_F(Pages, ASwipeTurnsOnePageAndADragSettlesOnTheNearest) {
    // Across, page n rests at -(n - 1) * 100. Down, with y pointing up, it rests at -(5 - n) *
    // 100, so page 2 is at -300 and page 3 at -200. Past halfway, for example: -100 - 51 = -151 is
    // nearer to -200, which is page 3. A swipe counts from the page where the drag began: -140
    // leads to -240, yet the view stops at page 3.
    const struct {
        const char* reason;
        ZelScrollView::Direction direction;
        int from;
        Vec2 way, last;
        const char* turns;
        Vec2 offset;
    } cases[] = {
        {"short of halfway", across, 2, {-49, 0}, {}, "", {-100, 0}},
        {"past halfway", across, 2, {-51, 0}, {}, "3", {-200, 0}},
        {"a drag may pass pages", across, 2, {-210, 0}, {}, "4", {-300, 0}},
        {"too slow for a swipe", across, 2, {-30, 0}, {-19, 0}, "", {-100, 0}},
        {"a swipe", across, 2, {-30, 0}, {-22, 0}, "3", {-200, 0}},
        {"a swipe never skips", across, 2, {-140, 0}, {-40, 0}, "3", {-200, 0}},
        {"back", across, 2, {30, 0}, {25, 0}, "1", {0, 0}},
        {"no page before the first", across, 1, {30, 0}, {25, 0}, "", {0, 0}},
        {"the next page lies below", down, 2, {0, 30}, {0, 25}, "3", {0, -200}},
        {"the one before lies above", down, 2, {0, -30}, {0, -25}, "1", {0, -400}},
        {"a vertical drag", down, 2, {0, 160}, {}, "4", {0, -100}},
    };
    for (const auto& c : cases) {
        open(c.direction, c.from);
        pull(c.way, c.last);
        driver.release();
        driver.step(0.05f, 10);
        EXPECT_EQ(turns, c.turns) << c.reason;
        EXPECT_EQ(view->getContentOffset(), c.offset) << c.reason;
    }
}

TEST_F(Pages, ACancelledSwipeTurnsNothing) {
    open(across, 2);
    // The last move of 25 points would be a swipe on release, as the table above shows. A cancel
    // takes the view back to page 2 instead.
    pull({-30, 0}, {-25, 0});
    driver.cancel();
    driver.step(0.1f, 4);
    EXPECT_EQ(view->getContentOffset(), Vec2(-100, 0));
}

TEST_F(Pages, TheTimeOfATurnComesFromThePageThatWasAskedFor) {
    open(across, 1);
    // Page 9 lies eight pages away, and the time is taken from that, though the view stops at page
    // 5. The way is thus 400 points in 2 seconds, with half of it done after 0.5 seconds.
    view->pageTo(9, true); // 2 seconds
    driver.step(0.1f, 6);
    EXPECT_NEAR(view->getContentOffset().x, -200, 0.01) << "half the way in a quarter of the time";
    driver.step(0.1f, 16);
    EXPECT_EQ(turns, "2345");

    view->pageTo(1, true);
    driver.step(0.01f, 2);
    // The 2 seconds of steps that follow would carry an unfinished turn to page 1 well to its end.
    view->pageTo(3, false);
    driver.step(0.1f, 20);
    EXPECT_EQ(view->getContentOffset(), Vec2(-200, 0)) << "a jump ends the turn";

    view->pageTo(4, true);
    view->run(ZelScrollViewContainerMove(0.1f, false, 50));
    driver.step(0.1f, 10);
    EXPECT_EQ(view->getContentOffset(), Vec2(-300, 0)) << "a scroll action doesn't";
}

TEST_F(Pages, AJumpBelowTheFingerEndsItsSwipe) {
    // The finger is in the middle of a swipe when the jump comes. Its release must not turn a page
    // from page 3, which rests at -200.
    open(across, 1);
    pull({-30, 0}, {-25, 0});
    view->pageTo(3, false);
    driver.release();
    driver.step(0.1f, 4);
    EXPECT_EQ(view->getContentOffset(), Vec2(-200, 0));

    pull({0, 0});
    view->pageTo(4, false);
    // The same finger goes on after the jump. These 30 points in one move are a swipe counted from
    // page 4, so it ends on page 5.
    driver.drag({270, 300});
    driver.release();
    driver.step(0.1f, 10);
    EXPECT_EQ(view->getCurPage(), 5) << "another begins on the new page";
}

TEST_F(Pages, AListThatGlidesFreelyStopsWhereAScriptScrollsIt) {
    open(across, 1);
    view->setIsPageMove(false);
    pull({-60, 0}, {-30, 0});
    driver.release();
    driver.step(0.02f);
    // The distance is far more than the way left, so the scroll ends at the edge, 0. A glide still
    // alive would carry the content away from there.
    view->run(ZelScrollViewContainerMove(0.1f, false, 1000));
    driver.step(0.1f, 10);
    EXPECT_EQ(view->getContentOffset(), Vec2(0));

    view->pageTo(4, true);
    view->run(ZelScrollViewContainerMove(0.1f, false, 50));
    driver.step(0.1f, 20);
    EXPECT_EQ(view->getContentOffset(), Vec2(-300, 0)) << "a turn to a page goes on here, too";
}

TEST_F(Pages, FewerPagesKeepTheRightOneInSight) {
    for (const auto direction : {across, down}) {
        open(direction, 2);
        const auto second = make<Node>(), third = make<Node>();
        view->pageAddChild(2, {7, 9}, second);
        // With five pages, page 2 has three below it, with four only two. In a vertical view the
        // content must therefore shift by 100 points to keep the page in place, and the child's
        // world position shows whether it did.
        view->setDragPageMax(4);
        view->pageAddChild(3, {7, 9}, third);
        EXPECT_EQ(second->toWorld({0, 0}), Vec2(7, 9));

        view->pageTo(4, false);
        // Page 4 ceases to exist while it is in sight, so the view falls back to page 3 and
        // reports it: "4" from the jump, then "3". Taking away page 5 before had reported nothing.
        view->setDragPageMax(3);
        EXPECT_EQ(third->toWorld({0, 0}), Vec2(7, 9));
        EXPECT_EQ(turns, "43");

        view->pageTo(3, true);
        view->pageTo(1, false);
        view->setDragPageMax(2);
        EXPECT_EQ(view->getCurPage(), 1) << "the turn to page 3 is over";
    }
}

TEST_F(Pages, NumbersAtTheirLimitsDoNoHarm) {
    // Written as -most - 1 because the positive counterpart of the least int doesn't fit into an
    // int.
    constexpr int most = std::numeric_limits<int>::max(), least = -most - 1;
    for (const auto direction : {across, down})
        for (const int count : {least, 0, most})
            for (const float distance : {-5.0f, 0.0f, 0.001f, 2e6f}) {
                Stage::get().scene()->clear();
                const auto list = show(make<ZelPageListView>(Vec2(600), count, distance, direction), {0, 0});
                int asked = 0;
                list->onPageNeeded = [&](ZelPageListView&, int, int) { ++asked; };
                list->setBoundMsgId(1);
                // The count set at the end of one round holds for the next: the first runs with
                // `count`, the second with the least int, the third with 0.
                for (const int page : {least, 0, most}) {
                    list->pageAddChild(page, {0, 0}, make<Node>());
                    list->pageTo(page, true);
                    list->nextPage();
                    list->beforePage();
                    driver.step();
                    pull({30, 30}, {25, 25});
                    driver.release();
                    list->setDragPageMax(page);
                    EXPECT_GE(list->getCurPage(), 1);
                }
                // A huge list with a tiny distance would have millions of pages in sight, so the
                // requests need a bound. A list created without pages asks for none.
                EXPECT_LE(asked, count > 0 ? 3000 : 0);
            }
}

}
