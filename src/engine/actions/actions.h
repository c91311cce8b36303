// Ready-made movements for Node::run. Times are seconds, lengths points, angles degrees
// clockwise. An action that means another kind of node does nothing there. Colours and
// opacities are whole numbers from 0 to 255, cut off toward zero. "By" forms and
// whatever needs no end value of its own have a way back; the other "to" forms have none.
#pragma once

#include "engine/base/types.h"
#include "engine/scene/action.h"

#include <array>
#include <vector>

namespace engine {

struct Frame;

Action delay(float seconds);
Action call(std::function<void()> function);
Action removeSelf();
Action sequence(std::vector<Action> actions); // skips empty ones; parts without length happen in passing, once

Action moveTo(float seconds, Vec2 position);
Action moveBy(float seconds, Vec2 delta);
Action rotateTo(float seconds, float degrees); // the shorter way round
Action rotateBy(float seconds, float degrees);
Action skewTo(float seconds, Vec2 degrees);
Action skewBy(float seconds, Vec2 degrees);
Action scaleTo(float seconds, Vec2 scale);
Action scaleBy(float seconds, Vec2 factor); // multiplies; its way back divides
Action tintTo(float seconds, Color color);
Action tintBy(float seconds, std::array<int, 3> delta);
Action fadeIn(float seconds);  // from 0 to 255, whatever the node had
Action fadeOut(float seconds); // from 255 to 0, likewise
Action fadeTo(float seconds, int opacity);
Action playFrames(std::vector<Frame> frames, float secondsPerFrame); // on a Sprite
Action progress(float seconds, float from, float to);                // percentage of a ProgressTimer

Action easeOut(Action action, float rate);
Action easeInOut(Action action, float rate);

// Tilts the node as seen by a camera that stands off its axis by angle Z, in the direction of angle X.
Action orbit(float seconds, float angleZ, float deltaZ, float angleX, float deltaX);
// Draws the node through a mesh over the window whose corners jump by up to `range` points.
Action shake(float seconds, int columns, int rows, float range);

// For movements of the widgets' own. `path` gets the start position and answers where the node
// is at each share. `addOthers`: what else moves the node meanwhile counts as well.
using Path = std::function<Vec2(float share)>;
Action follow(float seconds, std::function<Path(Vec2 start)> path, bool addOthers = true);

} // namespace engine
