// The number of the GL context. Whatever lives on the GPU remembers in which context it was
// made, compares at its next use, and makes itself again when the number has changed. Names
// of an old context are never deleted in a new one.
#pragma once

#include "engine/base/current.h"

namespace engine {

class Gpu : public Current<Gpu> {
public:
    int serial() const { return present; } // number of the present context; 0: none yet
    void contextMade();                    // App::start calls it; there may be none, or still the old one

private:
    int present = 0;
    static inline int last = 0; // no number comes twice in a process
};

int contextNumber();    // of the present context; 0: none, or nobody to ask
unsigned takeGlError(); // one that GL has noted since it was last asked; 0: none

} // namespace engine
