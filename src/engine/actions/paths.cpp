#include "engine/actions/actions.h"
#include "engine/scene/node.h"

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

} // namespace engine
