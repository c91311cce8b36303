/*
 * Puts the city map together in the constructor, from the ground, an animation and a veil that
 * stays fixed to the view, and passes on the end of each touch that wasn't cancelled. Scrolling
 * and zooming are left to the base class.
 */
#include "ui/views/zel_city_view.h"

#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_gray_sprite.h"
#include "ui/ui_game.h"
#include "ui/units.h"

#include <algorithm>

using engine::Vec2;

ZelCityView::ZelCityView(Vec2 viewSize) : ZelScrollView(viewSize) {
    // Whole points for each third: at a content scale of 2 the map is 3 * 640 by 3 * 512 = 1920 by
    // 1536.
    const Vec2 map = 3.0f * Vec2(std::trunc(PixelToPoint(1280)), std::trunc(PixelToPoint(1024)));
    setAnchor(Vec2(0));
    setPriority(cityPriority);
    makeRigid();
    setContainerContentSize(map);
    setContentOffset((size() - map) / 2.0f);
    addGround();
    addVeil();

    // The larger ratio, so that the map covers the view on both axes. The limits go first, since
    // setZoomScale() clamps to them.
    setMinScale(std::max(size().x / map.x, size().y / map.y));
    setMaxScale(2);
    setZoomScale(0.85f);
}

void ZelCityView::addGround() {
    if (const auto ground = CreateTempSprite("city3")) {
        ground->frame().texture->setSmooth(true);
        ground->setAnchor(Vec2(0));
        ground->setScale({3.75f, 3});
        add(ground);
    }
    if (const auto animation = CreateTempListFrame("citydown", 200, 0, IfMissing::fine)) {
        animation->setPosition(Vec2(PixelToPoint(500)));
        animation->setScale(Vec2(3));
        add(animation);
    }
}

void ZelCityView::addVeil() {
    const auto veil = CreateTempSprite("mask", IfMissing::fine);
    if (!veil)
        return;
    veil->setAnchor(Vec2(0));
    veil->setScale(size() / veil->size());
    directAddChild(veil, 100, 0);
}

void ZelCityView::directAddChild(engine::Ref<Node> child, int z, int tag) { addOwn(std::move(child), z, tag); }

void ZelCityView::registerWithTouchDispatcher() {
    setPriority(cityPriority);
    ZelScrollView::registerWithTouchDispatcher();
}

void ZelCityView::released(const Release& release) {
    ZelScrollView::released(release);
    if (!release.cancelled)
        UIGame::get().notifyCityTouch(release.moved);
}
