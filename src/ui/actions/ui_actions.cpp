/*
 * Translates script descriptors into engine actions and plays them on widgets found by name.
 * setUINodeAction scales each time by the playback factor, has the descriptor converted and joins
 * the results into one sequence. A conversion may give an empty action, which is left out and so
 * takes no time. playListFrame goes another way: it runs a frame animation on the sprite inside a
 * sprite node, under a tag of its own.
 */
#include "ui/actions/ui_actions.h"

#include "engine/actions/actions.h"
#include "tables/presentation.h"
#include "ui/actions/path_actions.h"
#include "ui/actions/widget_actions.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/tasks/playback_factor.h"
#include "ui/time_checker.h"
#include "ui/widgets/zel_sprite_node.h"

using engine::Action;
using engine::Vec2;

namespace {

// The list serves one action, so fetch it once per descriptor and keep the result.
std::vector<Vec2> takePoints(int listNumber) {
    std::vector<Vec2> points = UIManager::getInstance().getPoint2DByIndex(listNumber);
    for (Vec2& point : points)
        point = {PixelToPoint(point.x), PixelToPoint(point.y)};
    return points;
}

bool scrolls(UINodeType kind) {
    return kind == UINodeType::scrollView || kind == UINodeType::pageView || kind == UINodeType::cityView;
}

}

Action turnUIActionVeskDataToKxActionInterval(const UIActionVeskData& descriptor, UINodeType kind) {
    using namespace engine;
    const float seconds = fromMilli(descriptor.time);
    const bool absolute = descriptor.targetType != 0;
    const int p1 = descriptor.p1, p2 = descriptor.p2, p3 = descriptor.p3;
    const Vec2 place(pointsOf(p1), pointsOf(p2));

    // `reverse` is a flag for relative actions; absolute ones ignore it, and orbit reads it as a
    // number.
    const auto by = [&](Action relative) { return descriptor.reverse ? relative.reversed() : relative; };
    const auto toOrBy = [&](auto to, auto relative, auto value) {
        return absolute ? to(seconds, value) : by(relative(seconds, value));
    };
    // An empty list ends here without an action, before moveOnPath could report it or wait out the
    // time.
    const auto curve = [&](PathMove move) {
        move.points = takePoints(p1);
        // Or-ing keeps the `absolute` that chordSpline sets itself, whatever the target type says.
        move.absolute |= absolute;
        return move.points.empty() ? Action() : moveOnPath(seconds, std::move(move));
    };

    switch (UIActionType(descriptor.type)) {
    case UIActionType::delay:
        return delay(seconds);
    case UIActionType::move:
        return toOrBy(moveTo, moveBy, place);
    case UIActionType::rotate:
        return toOrBy(rotateTo, rotateBy, float(p1));
    case UIActionType::skew:
        return toOrBy(skewTo, skewBy, Vec2(p1, p2));
    // 150 percent becomes the factor 1.5.
    case UIActionType::scale:
        return toOrBy(scaleTo, scaleBy, Vec2(p1, p2) / 100.0f);
    case UIActionType::fadeIn:
        return fadeIn(seconds);
    case UIActionType::fadeOut:
        return fadeOut(seconds);
    // The cast keeps the low 8 bits: 255 is the highest opacity, and 256 would turn into 0.
    case UIActionType::fadeTo:
        return fadeTo(seconds, u8(p1));
    // Relative changes are signed, so that a channel can also fall; absolute channels run from 0
    // to 255.
    case UIActionType::tint:
        return absolute ? tintTo(seconds, {u8(p1), u8(p2), u8(p3)}) : by(tintBy(seconds, {i16(p1), i16(p2), i16(p3)}));
    // A straight line to a single point. A p3 of 3000 gives start speed 3, or 6 at a playback
    // factor of 0.5.
    case UIActionType::acceleratedMove:
        return moveOnPath(seconds,
                          {.points = {place}, .absolute = absolute, .startSpeed = fromMilli(p3) / playbackFactor()});
    // moveOnPath wants exactly three points here and gives an empty action for any other number.
    case UIActionType::bezier:
        return curve({.shape = PathMove::bezier});
    case UIActionType::cardinalSpline:
        return curve({.shape = PathMove::spline, .tension = fromMilli(p2)});
    // Takes the default tension of PathMove, which leaves p2 free for the speed in the accelerated
    // variant.
    case UIActionType::catmullRom:
        return curve({.shape = PathMove::spline});
    case UIActionType::acceleratedBezier:
        return curve({.shape = PathMove::bezier, .startSpeed = fromMilli(p2)});
    case UIActionType::acceleratedSpline:
        return curve({.shape = PathMove::spline, .tension = fromMilli(p2), .startSpeed = fromMilli(p3)});
    case UIActionType::acceleratedCatmullRom:
        return curve({.shape = PathMove::spline, .startSpeed = fromMilli(p2)});
    case UIActionType::chordSpline:
        return curve({.shape = PathMove::chordSpline, .absolute = true, .tension = fromMilli(p2)});
    // These are integer divisions: 2500 counts as 2 columns or rows, and the range loses its
    // fraction too.
    case UIActionType::shake:
        return shake(seconds, p2 / 1000, p3 / 1000, float(p1 / 1000));
    case UIActionType::progressBar:
        return ZelProgressbarValueChangeAction(seconds, float(p1), float(p2));
    // The distance is cut to whole pixels before it is converted to points. Kinds that don't
    // scroll get an empty action.
    case UIActionType::scroll:
        return scrolls(kind) ? ZelScrollViewContainerMove(seconds, p1 != 0, PixelToPoint(float(p2 / 1000))) : Action();
    case UIActionType::progressTimer:
        return progress(seconds, float(p1), float(p2));
    case UIActionType::orbit:
        return orbit(seconds, float(p1), float(p2), float(p3), float(descriptor.reverse));
    // Ease, unknown numbers and a repeat that reaches this function all end here.
    default:
        return {};
    }
}

void setUINodeAction(UIManager::Name name, const std::vector<UIActionVeskData>& descriptors, int tag) {
    const UINodeInfo* info = UIManager::getInstance().getNodeInfoFromName(name);
    if (!info)
        return;
    engine::Node& node = *info->node.get();
    std::vector<Action> actions;
    // A copy, because its time is overwritten below while the caller's list stays as it is.
    for (UIActionVeskData descriptor : descriptors) {
        // Returns at once, so later descriptors are dropped: move, delay, repeat 3, fadeOut plays
        // move and delay three times and never fades. A repeat with no action before it is skipped
        // like an empty step. The tag is passed on unchanged here, even below 1.
        if (UIActionType(descriptor.type) == UIActionType::repeat && !actions.empty())
            return node.run(engine::sequence(std::move(actions)), tag,
                            {.times = descriptor.p1, .forever = descriptor.p2 == 1});
        // Fractions of a millisecond are cut off: 333 at a factor of 0.5 becomes 166.
        descriptor.time = truncateTo<int>(float(descriptor.time) * playbackFactor());
        if (Action action = turnUIActionVeskDataToKxActionInterval(descriptor, info->type))
            actions.push_back(std::move(action));
    }
    node.run(engine::sequence(std::move(actions)), tag >= 1 ? tag : engine::noTag);
}

void playListFrame(UIManager::Name name, int frameDelayMs, int repeatCount, bool forever) {
    constexpr int listFrameTag = 2323;
    static int calls = 0;
    const TimeChecker check("PlayListFrame", name, ++calls, 5);
    UIManager::getInstance().with<ZelSpriteNode>(name, [&](ZelSpriteNode& node) {
        const std::string& listName = UINodeInfo::of(&node)->listFrameName;
        const auto list = listName.empty() ? nullptr : UIListFrameInfoReader::getInstance().getItemFromName(listName);
        // This comes before the stop, so a node without a known list keeps playing what it has.
        if (!list)
            return;
        ZelGraySprite& sprite = *node.getGraySprite();
        // Stops by tag, which leaves actions with other tags running on the sprite.
        sprite.stop(listFrameTag);
        // Forever is a flag of its own here; a repeat count of 0 doesn't stand for it as in
        // CreateTempListFrame.
        sprite.run(engine::playFrames(findFrames(*list), fromMilli(frameDelayMs) * playbackFactor()), listFrameTag,
                   {.times = repeatCount, .forever = forever});
    });
}
