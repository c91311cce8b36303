#include "engine/base/object.h"

namespace engine {

// While an object dies, its destructors may still pass strong pointers to it around. With
// this count to start from, none of them can be "the last" a second time.
static constexpr int dying = 1 << 30;

int Object::uses() const { return count < dying / 2 ? count : 0; }

Object::~Object() {
    if (!life)
        return;
    life->over = true; // a constructor that threw comes here without die()
    unwatch(life);
}

void Object::die() const {
    count = dying;
    if (life)
        life->over = true;
    delete this;
}

Object::Life* Object::watch() const {
    if (!life)
        life = new Life{uses() == 0, 1}; // the object itself is the first watcher
    ++life->watchers;
    return life;
}

void Object::unwatch(Life* life) {
    if (life && --life->watchers == 0)
        delete life;
}

} // namespace engine
