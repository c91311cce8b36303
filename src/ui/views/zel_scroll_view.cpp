/*
 * Scrolls and zooms one container by moving and scaling it within a view that can clip it. The
 * first finger drags it through dragTo(), a second one zooms it through setZoomScale(), and lift()
 * hands the last velocity to released(), which lets it glide on or eases it back into bounds.
 * Drags, zooms and glides set the offset through setOffsetByHand(), which holds a view without
 * resistance at its edges. placedByHand tells such offsets from those that placeAt() has set,
 * which may lie out of bounds and stay there.
 */
#include "ui/views/zel_scroll_view.h"

#include "engine/actions/actions.h"
#include "engine/pictures/sprite.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using engine::Canvas;
using engine::Rect;
using engine::Ref;
using engine::Touch;
using engine::Vec2;

namespace {

constexpr int movementTag = 77;
constexpr const char *glideTimer = "glide", *restTimer = "rest";
constexpr float deadZone = 20;      // points
constexpr float slowestFling = 3;   // points for each move of the finger
constexpr float longestRest = 0.1f; // seconds since the last move: a finger that rests flings nothing
// A fling of 5 points for each move starts at 150 points per second, which is below slowestGlide,
// and so doesn't glide.
constexpr float movesPerSecond = 30;
constexpr float firstBrake = 500;   // points per second, in a second
constexpr float slowestGlide = 160; // points per second
constexpr float wheelZoom = 1.1f;

class StretchedSprite : public engine::Sprite {
    void paint(Canvas& canvas) override {
        // A frame without size makes the stretch infinite or NaN, and then nothing is drawn.
        const Vec2 stretch = size() / frame().untrimmed;
        if (!engine::isFinite(stretch))
            return;
        std::array<engine::Vertex, 4> quad = corners();
        for (engine::Vertex& corner : quad)
            corner.position *= stretch;
        canvas.quad(quad, {frame().texture, blend});
    }
};

// The upright rectangle of the world that covers so much of the node that is being drawn. A tilted node
// doesn't lie in the world's plane: there its corners count where the eye sees them.
Rect seenRect(const Canvas& canvas, Vec2 size) {
    constexpr float far = 1e5f;
    const auto seen = [&](glm::vec4 point) {
        point = canvas.projection() * point;
        return Vec2(point) / std::max(point.w, 1e-3f); // what lies behind the eye is far out to its side
    };
    // Where the world's zero lands in the projection and how long one of its points is there; with
    // these two, projected corners are taken back into the world's plane.
    const Vec2 origin = seen({0, 0, 0, 1}), unit = (seen({far, far, 0, 1}) - origin) / far;
    Vec2 low(INFINITY), high(-INFINITY);
    for (const Vec2 corner : {Vec2(0), Vec2(size.x, 0), Vec2(0, size.y), size}) {
        const glm::vec4 point = canvas.view() * glm::vec4(corner, 0, 1);
        const Vec2 world = point.z == 0 ? Vec2(point) : (seen(point) - origin) / unit;
        low = glm::min(low, world);
        high = glm::max(high, world);
    }
    if (!engine::isFinite(high - low))
        return {};
    low = glm::clamp(low, -far, far);
    return {low, glm::clamp(high, -far, far) - low};
}

}

Ref<ZelScrollView> ZelScrollView::create(Vec2 viewSize, const engine::Sprite& background, Vec2 contentSize) {
    const auto content = engine::make<StretchedSprite>();
    content->setFrame(background.frame());
    content->blend = background.blend;
    content->setSize(glm::max(viewSize, contentSize));
    return engine::make<ZelScrollView>(viewSize, content);
}

ZelScrollView::ZelScrollView(Vec2 viewSize, Ref<Node> given) : container(given ? given : engine::make<Node>()) {
    setSize(glm::max(viewSize, 0.0f));
    if (!given)
        container->setSize(size());
    container->setAnchor(Vec2(0));
    addOwn(container, 0);
    setContent(container.get());
    setClipped(true);
    touchEnabled = true;
}

// The container

void ZelScrollView::setContainerContentSize(Vec2 size) { container->setSize(size); }

Vec2 ZelScrollView::minContainerOffset() const { return size() - container->size() * container->scale(); }

Vec2 ZelScrollView::clamped(Vec2 offset) const {
    const Vec2 end = minContainerOffset();
    // A view of 400 over a container of 1000 gives -600 to 0; a container of 300 may lie from 0 to
    // 100, anywhere within the view.
    return glm::clamp(offset, glm::min(end, 0.0f), glm::max(end, 0.0f));
}

void ZelScrollView::setContentOffset(Vec2 offset) { container->setPosition(offset); }

void ZelScrollView::placeAt(Vec2 offset) {
    stopContainer();
    placedByHand = false;
    velocity = Vec2(0); // what the finger has done before flings nothing
    setContentOffset(offset);
}

void ZelScrollView::setContentOffsetDirectly(Vec2 offset) { placeAt(clamped(offset)); }

Vec2 ZelScrollView::alongDirection(Vec2 way) const {
    return {direction == vertical ? 0 : way.x, direction == horizontal ? 0 : way.y};
}

void ZelScrollView::moveContentPos(Vec2 delta) { placeAt(getContentOffset() + alongDirection(delta)); }

void ZelScrollView::centerContainerOnPos(Vec2 pointOfContainer) {
    moveContentPos(size() / 2.0f - (getContentOffset() + pointOfContainer * container->scale()));
}

void ZelScrollView::showZone(int zone) {
    // The zones 1 to 5 are left, right, top, bottom and middle. The first four keep the other axis
    // where it comes to rest.
    const Vec2 now = restingOffset(), end = size() - container->size();
    const Vec2 zones[] = {{0, now.y}, {end.x, now.y}, {now.x, end.y}, {now.x, 0}, end / 2.0f};
    if (zone >= 1 && zone <= int(std::size(zones)))
        placeAt(zones[zone - 1]);
}

void ZelScrollView::moveContainer(engine::Action movement) {
    stopContainer();
    container->run(std::move(movement), movementTag);
}

void ZelScrollView::stopContainer() {
    // A movement and a glide both change the offset, so whatever starts or places something new
    // has to end both first.
    container->stop(movementTag);
    cancel(glideTimer);
}

// Zoom

void ZelScrollView::setZoomScale(float scale) {
    const float before = getZoomScale(), after = std::max(minScale, std::min(scale, maxScale));
    if (after == before || !(after > 0))
        return;
    const Vec2 middle = touchLength > 0 ? touchPoint : size() / 2.0f;
    container->setScale(Vec2(after));
    // Keeps the point under the middle in place: with the middle at 200 and the offset -100,
    // zooming from 1 to 2 gives 200 - 300 * 2 = -400, and the container's point 300 is still at
    // 200.
    setOffsetByHand(middle - (middle - getContentOffset()) * (after / before));
}

int ZelScrollView::onKeypadSignal(KeyType key) {
    if (key != wheelForward && key != wheelBackward)
        return false;
    setZoomScale(key == wheelForward ? getZoomScale() * wheelZoom : getZoomScale() / wheelZoom);
    return true;
}

// Fingers

void ZelScrollView::registerWithTouchDispatcher() {
    ZelTouchable::registerWithTouchDispatcher();
    if (touchEnabled && running())
        KeypadAdapter::getSharedAdapter().addListener(*this, getPriority()); // only the first time counts
}

bool ZelScrollView::holds(Vec2 point) const {
    return point.x >= 0 && point.y >= 0 && point.x <= size().x && point.y <= size().y;
}

float ZelScrollView::pinchLength() const { return glm::distance(fingers[0].at, fingers[1].at) / getZoomScale(); }

Vec2 ZelScrollView::restingPlace(Vec2 offset) const {
    const Vec2 room = minContainerOffset(), before = clamped(placedBefore);
    offset = clamped(offset);
    // On an axis where the container is smaller than the view, it returns to where it lay before
    // the hand took it, within the bounds.
    return {room.x > 0 ? before.x : offset.x, room.y > 0 ? before.y : offset.y};
}

Vec2 ZelScrollView::restingOffset() const {
    return placedByHand ? restingPlace(getContentOffset()) : getContentOffset();
}

void ZelScrollView::takeInHand() {
    // Only the first grip after a placement counts; a later one may find the container still out
    // of bounds.
    if (!placedByHand)
        placedBefore = getContentOffset();
    leftDeadZone = placedByHand = true;
}

void ZelScrollView::setOffsetByHand(Vec2 offset) { setContentOffset(resistance > 0 ? offset : restingPlace(offset)); }

bool ZelScrollView::touchBegan(const Touch& touch) {
    const Vec2 point = toLocal(touch.world);
    if (fingers.size() == 2 || !holds(point) || !g_GetNodeVisible(*this))
        return false;
    if (fingers.empty()) {
        caught();
        every(restTimer, 0, [this](float seconds) { rest += seconds; });
    } else if (minScale >= maxScale) {
        // There is nothing to zoom: the touch is taken but not recorded, so its moves are ignored.
        return true; // but the first one goes on dragging
    }

    fingers.push_back({touch.finger, point});
    // Stays false when one finger of a pinch is lifted, so the other doesn't drag the container
    // off.
    followsFinger = fingers.size() == 1;
    leftDeadZone = leftDeadZone && !followsFinger;
    touchPoint = (fingers.front().at + point) / 2.0f;
    touchLength = followsFinger ? 0 : pinchLength();
    velocity = Vec2(0);
    stopContainer();
    return true;
}

void ZelScrollView::touchMoved(const Touch& touch) {
    const auto finger = std::ranges::find(fingers, touch.finger, &Finger::id);
    if (finger == fingers.end() || !visible())
        return;
    finger->at = toLocal(touch.world);
    if (followsFinger)
        dragTo(finger->at);
    else if (touchLength > 0) {
        takeInHand();
        // pinchLength() is divided by the zoom, so the steps don't add up: fingers put down 100
        // apart at zoom 1 and moved to 150 give 1.5, and then at 180 give 1.5 * 120 / 100 = 1.8.
        setZoomScale(getZoomScale() * pinchLength() / touchLength);
    }
}

void ZelScrollView::dragTo(Vec2 point) {
    if (!leftDeadZone && glm::distance(point, touchPoint) < deadZone)
        return;
    Vec2 move = leftDeadZone ? alongDirection(point - touchPoint) : Vec2(0); // leaving the dead zone is no jump
    touchPoint = point;
    takeInHand();

    const Vec2 offset = getContentOffset(), beyond = offset - restingPlace(offset);
    // Only the way further out is slowed by the resistance; the way back in runs at full length.
    for (const int axis : {0, 1})
        if (beyond[axis] * move[axis] > 0)
            move[axis] *= resistance;
    // Smoothed over the moves: two moves of 20 after a rest give 15 and then 18.75.
    velocity = move * 0.75f + velocity * 0.25f;
    if (glm::length(velocity) < slowestFling)
        velocity = Vec2(0);
    rest = 0;
    setOffsetByHand(offset + move);
}

void ZelScrollView::lift(const Touch& touch, bool cancelled) {
    if (!std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch.finger; }))
        return;
    touchLength = 0;
    if (!fingers.empty())
        return;
    cancel(restTimer);
    // After a pinch the velocity is 0, since touchBegan() cleared it with the second finger and
    // only dragTo() builds it up.
    const bool flings = !cancelled && visible() && rest < longestRest;
    released({flings ? velocity : Vec2(0), leftDeadZone, cancelled});
}

// After the release

void ZelScrollView::released(const Release& release) {
    if (release.velocity != Vec2(0)) {
        speed = release.velocity * movesPerSecond;
        brake = glm::normalize(release.velocity) * firstBrake;
        every(glideTimer, 0, [this](float seconds) { deaccelerateScrolling(seconds); });
    } else if (placedByHand) { // perhaps by an earlier touch, whose return this one has stopped
        easeIntoBounds(0.2f, 3);
    }
}

void ZelScrollView::deaccelerateScrolling(float seconds) {
    const Vec2 offset = getContentOffset(), beyond = glm::abs(offset - restingPlace(offset));
    const bool inside = beyond == Vec2(0);
    for (const int axis : {0, 1}) {
        // With a band of 100, 25 points past the edge leave 0.75 of the speed in each frame.
        // Without resistance the band is 0, and the comparison below keeps it from being divided
        // by.
        const float band = resistance * size()[axis]; // how far past the edge it comes to a halt
        if (beyond[axis] > 0)
            speed[axis] *= beyond[axis] < band ? 1 - beyond[axis] / band : 0;
    }
    if (glm::length(speed) < slowestGlide)
        return easeIntoBounds(0.15f, 2);

    brake *= 1 + 4 * seconds;
    // The brake grows from frame to frame and counts double beyond the edge, so a fast glide ends
    // sooner than under a constant one.
    speed -= brake * (inside ? seconds : 2 * seconds);
    if (glm::dot(speed, brake) < 0) // in a long frame the brake would throw it back
        return easeIntoBounds(0.15f, 2);
    const Vec2 next = offset + speed * seconds;
    setOffsetByHand(next);
    for (const int axis : {0, 1})
        if (getContentOffset()[axis] != next[axis]) // a rigid one goes on along its edge
            speed[axis] = brake[axis] = 0;
}

void ZelScrollView::easeIntoBounds(float seconds, float rate) {
    stopContainer();
    if (const Vec2 target = restingPlace(getContentOffset()); target != getContentOffset())
        moveContainer(engine::easeInOut(engine::moveTo(seconds, target), rate));
}

// Drawing

void ZelScrollView::renderContent(Canvas& canvas) {
    if (!clipping)
        return renderClipped(canvas);
    // Lives to the end of the method, so that the clip covers the drawing below.
    const engine::Clip clip(canvas, seenRect(canvas, size()));
    renderClipped(canvas);
}
