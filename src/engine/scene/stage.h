// The running scene. A frame steps the actions in the order in which they began, then ticks and
// timers in the order in which they were switched on, and then a change of scene happens. What
// begins meanwhile takes its first step in the next frame.
#pragma once

#include "engine/base/current.h"
#include "engine/scene/node.h"

#include <cstdint>
#include <memory>

namespace engine {

class Work;

class Stage : public Current<Stage> {
public:
    Stage();
    ~Stage();

    // The change comes at the end of the next update(), or of the present one: the old scene
    // leaves and is let go, then the new one enters. A second call before that wins.
    void show(Ref<Node> scene); // any node; null: no scene
    void clear();               // now: the scene leaves and is let go
    Node* scene() const;
    float frameInterval = 1 / 30.0f; // seconds
    void pause();                    // until resume() no update and no drawing
    void resume();
    bool paused() const;
    std::int64_t milliseconds() const; // sum of all frame lengths

    void update(float seconds); // App::frame calls both; update(0) after the launch brings the first scene
    void draw(Canvas& canvas);

private:
    void change();

    std::unique_ptr<Work> work;
    Ref<Node> current, next;
    bool changing = false, stopped = false;
    double played = 0;
};

} // namespace engine
