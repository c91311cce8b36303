// All that scrolls: scroll, page, tile and city views.
#include "framework/bytes/blob.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_gray_sprite.h"
#include "ui/ui_game.h"
#include "ui/views/zel_city_view.h"
#include "ui/views/zel_page_view.h"
#include "ui/views/zel_tile_view.h"

using engine::Node;
using engine::Ref;
using engine::Vec2;
using scriptapi::needsName;
using Name = const std::string&;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// Scroll views. Their commands don't reach the other views, which scroll by rules of their own.

constexpr UINodeType plain = UINodeType::scrollView;

void r_CreateScrollView(Name name, Name parent, MilliPixels width, MilliPixels height, Name tag,
                        MilliPixels contentWidth, MilliPixels contentHeight) {
    // The return type is spelled out because the empty braces below give the compiler nothing to
    // deduce it from.
    ui().create(name, parent, plain, [&]() -> Ref<Node> {
        const auto picture = CreateTempSprite(tag);
        // The view is built from the sprite itself, not from a pointer that may be null. Without a
        // picture the factory therefore hands back an empty reference instead of a view.
        if (!picture)
            return {};
        return ZelScrollView::create({width.value, height.value}, *picture, {contentWidth.value, contentHeight.value});
    });
}

// Sets one axis per call, so a script that wants to place both needs two commands.
void r_SetScrollViewContentOffset(Name name, UIManager::Axis axis, Thousandths value) {
    ui().withKind<ZelScrollView, plain>(name, [&](ZelScrollView& view) {
        // Starts from the resting offset and replaces a single component, so the other axis keeps
        // its value. Building a new vector here would send that axis back to zero.
        Vec2 offset = view.restingOffset();
        offset[axis] = value;
        view.setContentOffsetDirectly(offset);
    });
}

// Reads getContentOffset, whereas the setter above starts from restingOffset. Only views of the
// plain kind are asked.
Thousandths r_GetScrollViewContentOffset(Name name, UIManager::Axis axis) {
    return {onWidget<&ZelScrollView::getContentOffset, plain>(name)[axis]};
}

// The last argument is accepted and ignored.
void r_SetScrollViewContentSize(Name name, Thousandths width, Thousandths height, bool) {
    onWidget<&ZelScrollView::setContainerContentSize, plain>(name, {width.value, height.value});
}

// The sense is reversed on the way: locked true means touch enabled false.
void r_LockScrollViewDrag(Name name, bool locked) { onWidget<&ZelScrollView::setTouchEnabled, plain>(name, !locked); }

// The one scroll command here that also accepts the city view; the others are limited to the plain
// kind.
void r_SetScrollCenterPos(Name name, Thousandths x, Thousandths y) {
    onWidget<&ZelScrollView::centerContainerOnPos, plain, UINodeType::cityView>(name, {x.value, y.value});
}

// Page views

void askForPage(ZelPageListView& view, int messageId, int page) {
    // The message names the view, so a view without node info can't ask for its page and the
    // request is dropped.
    const UINodeInfo* info = UINodeInfo::of(&view);
    if (!info)
        return;
    // A request for page 3 of a view called "bag" carries NodeName "bag" and PageNum 3. The
    // receiver needs both, since several views may send the same message id.
    VeskMessageParams params;
    try {
        params["NodeName"] << info->name;
        params["PageNum"] << page;
    } catch (const Kelm::Exception&) { // the name is too long for a blob
        return;
    }
    // Runs as a custom event with an empty value list; all that the receiver learns is in the
    // named parameters.
    ui().processCustomEvent(messageId, {}, params);
}

// View and direction are template arguments so that each combination is a plain function with
// nothing but script arguments. The table can then bind it by address, and r_CreatePageListView
// can choose one at run time.
template<class View, ZelScrollView::Direction direction>
void createPages(Name name, Name parent, MilliPixels width, MilliPixels height, int count, MilliPixels distance) {
    ui().create(name, parent, UINodeType::pageView, [&] {
        const auto view = engine::make<View>(Vec2(width.value, height.value), count, distance, direction);
        // Captures nothing and works on the view that it is handed. The callback outlives this
        // call, so a captured reference to name or parent would dangle by the time a page is
        // turned.
        view->onPageTurned = [](ZelPageView& turned) { ui().processUIKeyEvent(turned, pageTurned); };
        // Compiled only for the list view, so ZelPageView needs no onPageNeeded member. A list
        // view asks for its pages through messages, while the pages of a plain page view are added
        // by the script.
        if constexpr (std::is_same_v<View, ZelPageListView>)
            view->onPageNeeded = askForPage;
        return view;
    });
}

// Passes the width as the distance too, so pages 600 wide stand 600 apart, edge to edge.
// CreatePageView2 is the same command with a distance of the script's choice.
void r_CreatePageView(Name name, Name parent, MilliPixels width, MilliPixels height, int count) {
    createPages<ZelPageView, ZelScrollView::horizontal>(name, parent, width, height, count, width);
}

void r_CreatePageListView(Name name, Name parent, MilliPixels width, MilliPixels height, int count,
                          MilliPixels distance, int vertical) {
    // Both instantiations have the same signature, so one pointer type holds either. Any value but
    // 0 means vertical.
    const auto create = vertical ? createPages<ZelPageListView, ZelScrollView::vertical>
                                 : createPages<ZelPageListView, ZelScrollView::horizontal>;
    create(name, parent, width, height, count, distance);
}

void r_PageViewAddChild(Name name, int page, Thousandths x, Thousandths y, Name child) {
    ui().with<ZelPageView>(name, [&](ZelPageView& view) {
        // Taken from the page view so that the child's buttons answer with the same priority as
        // the view that holds them.
        const int priority = UINodeInfo::of(&view)->answerPriority;
        // The callback does the attaching: the node goes into the numbered page, at a position
        // within it, and not straight under the view. The priority is set before the node is
        // added.
        ui().moveUnder(child, name, [&](const Ref<Node>& node) {
            ui().setButtonAnswerPriority(child, priority);
            view.pageAddChild(page, {x.value, y.value}, node);
        });
    });
}

// PageTo and PageToByAction differ only in the last flag of pageTo, false here and true below.
void r_PageTo(Name name, int page) { onWidget<&ZelPageView::pageTo>(name, page, false); }
void r_PageToByAction(Name name, int page) { onWidget<&ZelPageView::pageTo>(name, page, true); }

void r_SetPageViewAcuity(Name, int) {} // what counts as a swipe is fixed

// Tiles and the city

void r_CreateTileView(Name name, Name parent, Thousandths width, Thousandths height) {
    ui().create(name, parent, UINodeType::tileView,
                [&] { return engine::make<ZelTileView>(Vec2(width.value, height.value)); });
}

void r_SetTileViewTileSize(Name name, Thousandths width, Thousandths height) {
    onWidget<&ZelTileView::setTileSize>(name, {width.value, height.value});
}

void r_CreateCity(Name name, Name parent, MilliPixels width, MilliPixels height) {
    // The city is set up only when the view was really created. initCity gets just the name, so
    // create has to come first.
    if (ui().create(name, parent, UINodeType::cityView,
                    [&] { return engine::make<ZelCityView>(Vec2(width.value, height.value)); }))
        UIGame::get().initCity(name);
}

}

// Getters are bound with script or SCRIPT_FN because they must return a value to the caller;
// commands that change a view are deferred. The entries marked plain, and the functions above that
// use it, refuse other kinds of view even when those derive from ZelScrollView.
const ScriptTable uiViews{
    spaces(0, 3, 10),
    {
        DEFERRED(CreateScrollView),
        deferred<"SetScrollViewDirection", onWidget<&ZelScrollView::setDirection, plain>>(),
        deferred<"SetScrollViewShowZone", onWidget<&ZelScrollView::showZone, plain>>(),
        DEFERRED(SetScrollViewContentOffset),
        SCRIPT_FN(GetScrollViewContentOffset),
        DEFERRED(SetScrollViewContentSize),
        DEFERRED(LockScrollViewDrag),
        DEFERRED(SetScrollCenterPos),

        DEFERRED(CreatePageView),
        deferred<"CreatePageView2", &createPages<ZelPageView, ZelScrollView::horizontal>>(),
        deferred<"CreatePageViewVertical", &createPages<ZelPageView, ZelScrollView::vertical>>(),
        DEFERRED(CreatePageListView),
        DEFERRED(PageViewAddChild),
        DEFERRED(PageTo),
        DEFERRED(PageToByAction),
        deferred<"beforePage", onWidget<&ZelPageView::beforePage>>(),
        deferred<"nextPage", onWidget<&ZelPageView::nextPage>>(),
        deferred<"SetPageDragMax", onWidget<&ZelPageView::setDragPageMax>>(),
        deferred<"SetPageViewIsPageMove", onWidget<&ZelPageView::setIsPageMove>>(),
        deferred<"SetPageListViewBoundMsgId", onWidget<&ZelPageListView::setBoundMsgId>>(),
        DEFERRED(SetPageViewAcuity),
        script<"GetPageViewCurPage", onWidget<&ZelPageView::getCurPage>>(),
        script<"GetPageViewMaxPage", onWidget<&ZelPageView::getMaxPage>>(),

        DEFERRED(CreateTileView, needsName),
        DEFERRED(SetTileViewTileSize, needsName),
        DEFERRED(CreateCity),
    },
};
