#include "engine/actions/actions.h"
#include "engine/scene/node.h"

#include <algorithm>

namespace engine {

Action follow(float seconds, std::function<Path(Vec2 start)> path, bool addOthers) {
    return {.seconds = seconds, .start = [path = std::move(path), addOthers](Node& node) -> Action::Step {
                const Vec2 start = node.position();
                return [&node, path = path(start), addOthers, last = start, others = Vec2(0)](float share) mutable {
                    if (addOthers)
                        others += node.position() - last;
                    node.setPosition(path(share) + others);
                    last = node.position(); // a widget may have its own idea of it
                };
            }};
}

Action moveTo(float seconds, Vec2 position) {
    const auto path = [=](Vec2 start) { return [=](float share) { return start * (1 - share) + position * share; }; };
    return follow(seconds, path, false);
}

Action moveBy(float seconds, Vec2 delta) {
    Action move = follow(seconds, [=](Vec2 start) { return [=](float share) { return start + delta * share; }; });
    move.reversed = [=] { return moveBy(seconds, -delta); };
    return move;
}

Vec2 splinePoint(const std::array<Vec2, 4>& points, float tension, float share) {
    const float s = (1 - tension) / 2, t = share, t2 = t * t, t3 = t2 * t;
    return points[0] * (-s * t3 + 2 * s * t2 - s * t) + points[1] * ((2 - s) * t3 + (s - 3) * t2 + 1) +
           points[2] * ((s - 2) * t3 + (3 - 2 * s) * t2 + s * t) + points[3] * (s * t3 - s * t2);
}

static Vec2 along(const std::vector<Vec2>& points, float tension, float share) {
    const int last = int(points.size()) - 1;
    if (share >= 1 || last == 0)
        return points.back();
    const int gap = std::clamp(int(share * last), 0, last - 1);
    const auto point = [&](int index) { return points[std::clamp(index, 0, last)]; };
    return splinePoint({point(gap - 1), point(gap), point(gap + 1), point(gap + 2)}, tension, share * last - gap);
}

Action splineTo(float seconds, std::vector<Vec2> points, float tension) {
    if (points.empty())
        return delay(seconds);
    Action move = follow(seconds, [=](Vec2) { return [=](float share) { return along(points, tension, share); }; });
    move.reversed = [=] { return splineTo(seconds, {points.rbegin(), points.rend()}, tension); };
    return move;
}

Action splineBy(float seconds, std::vector<Vec2> points, float tension) {
    if (points.empty())
        return delay(seconds);
    Action move =
        follow(seconds, [=](Vec2 start) { return [=](float share) { return start + along(points, tension, share); }; });
    move.reversed = [=] {
        std::vector<Vec2> back(points.rbegin(), points.rend());
        for (Vec2& point : back)
            point -= points.back() + points.front(); // so that it ends where the way there was begun
        return splineBy(seconds, std::move(back), tension);
    };
    return move;
}

} // namespace engine
