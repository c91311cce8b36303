#include "engine/scene/stage.h"

#include "engine/scene/work.h"

#include <cmath>

namespace engine {

Stage::Stage() : work(std::make_unique<Work>()) {}

Stage::~Stage() { clear(); }

void Stage::clear() {
    next = nullptr;
    change();
}

void Stage::show(Ref<Node> scene) {
    next = std::move(scene);
    changing = true;
}

Node* Stage::scene() const { return current.get(); }

void Stage::pause() { stopped = true; }
void Stage::resume() { stopped = false; }
bool Stage::paused() const { return stopped; }

std::int64_t Stage::milliseconds() const { return std::llround(played * 1000); }

void Stage::update(float seconds) {
    if (stopped)
        return;
    if (!(seconds > 0 && std::isfinite(seconds)))
        seconds = 0;
    played += seconds;
    work->frame(seconds);
    if (changing)
        change();
}

void Stage::change() {
    if (current) {
        current->leave();
        if (current->uses() == 1)
            current->endWork(); // while it still lives as a whole
        current = nullptr;
    }
    changing = false; // the old scene may have asked for another one while it left
    current = std::exchange(next, nullptr);
    if (const auto scene = current)
        scene->enter();
}

void Stage::draw(Canvas& canvas) {
    if (stopped)
        return;
    if (const auto scene = current)
        scene->render(canvas);
}

} // namespace engine
