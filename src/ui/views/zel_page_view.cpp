/*
 * Turns the container's offset into a page number and moves the container from page to page. Drags
 * and placements come through setContentOffset(), which ends in updateCurPage(); an animated turn
 * moves the container without it, so a timer asks in each frame until the turn ends. A page is
 * reported when it differs from the last one reported. The list asks its owner for the pages near
 * the view and drops distant ones.
 */
#include "ui/views/zel_page_view.h"

#include "engine/actions/actions.h"
#include "framework/numbers.h"
#include "ui/zel_widget_listener.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <glm/geometric.hpp>
#include <utility>

using engine::Ref;
using engine::Vec2;

namespace {

constexpr const char* turnTimer = "turn";
constexpr float slowestSwipe = 15; // points for each move of the finger

}

ZelPageView::ZelPageView(Vec2 viewSize, int count, float pageDistance, Direction direction)
    : ZelScrollView(viewSize),
      axis(direction == vertical ? vertical : horizontal),
      pageCount(std::max(count, 0)),
      distance(std::max(pageDistance, 0.0f)),
      dragPageMax(pageCount) {
    // A vertical list has its last page at the container's origin, so both directions begin at the
    // offset 0.
    curPage = pageAtTouch = reportedPage = axis == horizontal ? 1 : reachable(pageCount);
    setAnchor(Vec2(0));
    setDirection(axis);
    layOut();
    // Delayed, because onPageTurned can't be set before the constructor has returned.
    once("first page", 0.03f, [this] { sendTurnPage(); });
}

// The pages

int ZelPageView::reachable(double page) const { return std::max(1, std::min(truncateTo<int>(page), dragPageMax)); }

Vec2 ZelPageView::placeOf(int page) const {
    // With 5 pages at 100 points, page 2 lies at 100 in a horizontal list and at 300 in a vertical
    // one.
    return axis == horizontal ? Vec2(float(page - 1) * distance, 0)
                              : Vec2(0, float(reachable(dragPageMax) - page) * distance);
}

void ZelPageView::layOut() {
    Vec2 content = size();
    content[axis] += float(reachable(dragPageMax) - 1) * distance;
    ZelScrollView::setContainerContentSize(content);
    for (const auto& [page, node] : pages)
        if (node.get())
            node.get()->setPosition(placeOf(page));
}

void ZelPageView::pageAddChild(int page, Vec2 position, Ref<Node> child) {
    if (!child)
        return;
    page = std::max(1, std::min(page, pageCount));
    if (!pages[page].get()) {
        const auto node = engine::make<Node>();
        node->setPosition(placeOf(page));
        pages[page] = node.get();
        add(node, 0, page);
    }
    child->setPosition(position);
    pages[page].get()->add(std::move(child));
}

void ZelPageView::setDragPageMax(int page) {
    // When 5 vertical pages at 100 points become 7, page 1 moves from 400 to 600, and the offset
    // goes down by the same 200.
    const Vec2 before = placeOf(1);
    dragPageMax = std::max(page, 0);
    layOut();
    const Vec2 shift = placeOf(1) - before;                      // vertical pages count from the last one
    ZelScrollView::setContentOffset(getContentOffset() - shift); // the same page shows
    if (destination && (shift != Vec2(0) || destination > dragPageMax))
        pageTo(destination, false);
    else if (curPage > dragPageMax)
        pageTo(dragPageMax, false);
}

// Turning

void ZelPageView::pageTo(int page, bool animated) {
    // Reckoned before the page is limited: three pages take 0.2 * 3 + 0.4 = 1 second.
    const float seconds = float(0.2 * std::abs(double(page) - curPage) + 0.4);
    curPage = reachable(page);
    if (animated)
        return easeTo(curPage, seconds, 2);
    stopTurning();
    pageAtTouch = curPage; // a finger that is down goes on from here
    // The base version, since the view's own placeAt() can leave a running movement alone.
    ZelScrollView::placeAt(-placeOf(curPage));
}

void ZelPageView::turnBy(int step) { pageTo(saturatedSum(curPage, step), true); }

void ZelPageView::easeTo(int page, float seconds, float rate) {
    // The held reference keeps the view alive while onPageTurned runs, whose handler may remove
    // it.
    const auto arrive = [view = engine::Weak(this)] {
        if (const Ref<ZelPageView> held{view.get()}) {
            held->stopTurning();
            held->updateCurPage();
        }
    };
    moveContainer(
        engine::sequence({engine::easeOut(engine::moveTo(seconds, -placeOf(page)), rate), engine::call(arrive)}));
    destination = page;
    every(turnTimer, 0, [this](float) { updateCurPage(); });
}

void ZelPageView::stopTurning() {
    destination = 0;
    cancel(turnTimer);
}

// The page whose offset is nearest. Halfway, the page of the touch's beginning wins over its neighbours.
int ZelPageView::calcCurPage() const {
    if (distance == 0)
        return curPage;
    // With 100 points between pages, a touch begun on page 3 and the offset -260: (-260 + 200) /
    // 100 = -0.6 rounds to -1, which makes page 4 in a horizontal list.
    const double way = (double(getContentOffset()[axis]) + placeOf(pageAtTouch)[axis]) / distance;
    const double turned = std::abs(way) <= 0.5 ? 0 : std::round(way);
    return reachable(pageAtTouch + (axis == horizontal ? -turned : turned));
}

void ZelPageView::updateCurPage() {
    curPage = calcCurPage();
    if (std::exchange(reportedPage, curPage) != curPage)
        sendTurnPage();
}

void ZelPageView::sendTurnPage() {
    if (onPageTurned)
        onPageTurned(*this);
}

void ZelPageView::setContentOffset(Vec2 offset) {
    ZelScrollView::setContentOffset(offset);
    updateCurPage();
}

void ZelPageView::placeAt(Vec2 offset) {
    if (pageMoving || destination)
        setContentOffset(offset);
    else
        ZelScrollView::placeAt(offset);
}

void ZelPageView::setContainerContentSize(Vec2 size) {
    ZelScrollView::setContainerContentSize(size);
    updateCurPage();
}

// Fingers

void ZelPageView::caught() {
    pageAtTouch = curPage;
    stopTurning();
}

void ZelPageView::touchMoved(const engine::Touch& touch) {
    ZelScrollView::touchMoved(touch);
    updateCurPage();
}

void ZelPageView::released(const Release& release) {
    if (!pageMoving)
        return ZelScrollView::released(release);
    if (glm::length(release.velocity) <= slowestSwipe)
        return easeTo(curPage, 0.2f, 3);
    const bool forward = (release.velocity[axis] < 0) == (axis == horizontal);
    // Counted from the page of the touch, so that a drag past the middle doesn't turn twice: begun
    // on page 3 and already on 4, a swipe forward gives min(4, 3) + 1 = 4, and one back gives
    // max(4, 3) - 1 = 3.
    curPage = forward ? saturatedSum(std::min(curPage, pageAtTouch), 1) : std::max(curPage, pageAtTouch) - 1;
    pageTo(curPage, true);
}

// The list

void ZelPageListView::setBoundMsgId(int id) {
    boundMsgId = id;
    setTicking(id > 0);
}

void ZelPageListView::tick(float) {
    if (distance == 0 || (parent() && !g_GetNodeVisible(*parent())))
        return;
    const Range needed = pagesInSight(0), kept = pagesInSight(truncateTo<int>(size()[axis] / 2 / distance + 1));
    askFor(needed);
    dropPages(needed, kept);
}

// Reckoned from the container's origin, which a vertical list has at its last page.
ZelPageListView::Range ZelPageListView::pagesInSight(int margin) const {
    // Without a margin the range reaches half a view past both edges: with a view of 400, pages of
    // 100 and the offset -300, pages 4 to 7 show and 2 to 9 are returned. A vertical list counts
    // the same slots from its end: of 20 pages, 21 - 9 = 12 to 21 - 2 = 19.
    const double half = size()[axis] / 2, offset = getContentOffset()[axis];
    double first = std::trunc((-half - offset) / distance) + 1 - margin;
    double last = std::trunc((3 * half - offset) / distance) + margin;
    if (axis == vertical) {
        const double end = std::max(getMaxPage(), 1) + 1.0;
        first = end - std::exchange(last, end - first);
    }
    return {truncateTo<int>(first), truncateTo<int>(last)};
}

void ZelPageListView::askFor(Range range) {
    constexpr int mostInSight = 1000; // pages of next to no size must not hang the frame
    const i64 first = std::max(range.first, 1), last = std::min<i64>({range.last, pageCount, first + mostInSight - 1});
    for (i64 page = first; page <= last && onPageNeeded; ++page)
        if (const auto found = pages.find(int(page)); found == pages.end() || !found->second.get())
            onPageNeeded(*this, boundMsgId, int(page));
}

// Near pages go by chance, which spreads the work over the frames.
void ZelPageListView::dropPages(Range needed, Range kept) {
    constexpr int percentEachFrame = 20;
    std::vector<Ref<Node>> dropped;
    std::erase_if(pages, [&](const auto& entry) {
        const auto& [page, node] = entry;
        // Pages between the two ranges have a chance of 20 percent in each frame, so about one in
        // nine is left after ten frames; those outside the kept range go at once.
        if (needed.holds(page) || (kept.holds(page) && lrand48() % 100 >= percentEachFrame))
            return false;
        if (node.get())
            dropped.emplace_back(node.get());
        return true;
    });
    for (const Ref<Node>& node : dropped) {
        ZelWidgetListener::get().delNode(node.get(), false);
        node->remove();
    }
}
