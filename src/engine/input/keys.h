// The phone's back and menu keys and the mouse wheel. All targets hear them, in the order of
// add(). On the desktop Escape is the back key. While the player types, the back key closes the
// entry and goes no further.
#pragma once

#include "engine/base/current.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine {

struct KeyTarget {
    virtual ~KeyTarget(); // leaves Keys
    virtual void backKey() {}
    virtual void menuKey() {}
    virtual void wheel(int) {} // 120 a notch, positive away from the user
};

class Keys : public Current<Keys> {
public:
    Keys();
    ~Keys();
    void add(KeyTarget& target);
    void remove(KeyTarget& target);
    void feedBack();
    void feedMenu();
    void feedWheel(int delta);

private:
    struct Slot;

    void tell(const std::function<void(KeyTarget&)>& call);

    std::vector<std::shared_ptr<Slot>> slots;
};

} // namespace engine
