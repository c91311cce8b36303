// Views of numbered pages at a fixed distance: from page 1 on the left to the right, or from page 1 at
// the top downwards. A swipe turns one page, a slow drag settles on the nearest.
#pragma once

#include "ui/views/zel_scroll_view.h"

#include <functional>
#include <map>

class ZelPageView : public ZelScrollView {
public:
    // A vertical one starts on its last page.
    ZelPageView(Vec2 viewSize, int count, float distance, Direction direction);

    // Shortly after the view has entered, and then at each change of the current page.
    std::function<void(ZelPageView&)> onPageTurned;

    void pageAddChild(int page, Vec2 position, engine::Ref<Node> child); // to the nearest page that there is

    int getCurPage() const { return curPage; }
    int getMaxPage() const { return dragPageMax; }
    void setDragPageMax(int page); // the last one that can be reached
    void pageTo(int page, bool animated);
    void beforePage() { turnBy(axis == horizontal ? -1 : 1); }
    void nextPage() { turnBy(axis == horizontal ? 1 : -1); }
    void setIsPageMove(bool on) { pageMoving = on; } // off: it scrolls freely

    void setContentOffset(Vec2 offset) override;
    void placeAt(Vec2 offset) override; // a turn goes on
    void setContainerContentSize(Vec2 size) override;

    void touchMoved(const engine::Touch& touch) override;

protected:
    void caught() override;
    void released(const Release& release) override;

    const Direction axis;
    const int pageCount;
    const float distance;                    // points; 0: all pages lie on each other
    std::map<int, engine::Weak<Node>> pages; // those that were given content

private:
    int reachable(double page) const;
    Vec2 placeOf(int page) const; // in the container; its negative is the offset that shows it
    void layOut();
    void turnBy(int step);
    void easeTo(int page, float seconds, float rate);
    void stopTurning();
    int calcCurPage() const;
    void updateCurPage();
    void sendTurnPage();

    int dragPageMax;
    int curPage, pageAtTouch, reportedPage;
    int destination = 0; // the page to which it is turning; 0: none
    bool pageMoving = true;
};

// For long lists: it asks for the pages that come into sight, and drops those that are far away.
class ZelPageListView : public ZelPageView {
public:
    using ZelPageView::ZelPageView;

    // In every frame, until the page has content.
    std::function<void(ZelPageListView&, int messageId, int page)> onPageNeeded;
    void setBoundMsgId(int id); // not above 0: it neither asks nor drops

protected:
    void tick(float seconds) override;

private:
    struct Range {
        int first, last;
        bool holds(int page) const { return page >= first && page <= last; }
    };
    Range pagesInSight(int margin) const;
    void askFor(Range range);
    void dropPages(Range needed, Range kept);

    int boundMsgId = -1;
};
