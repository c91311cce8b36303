// Finding the one living service of a kind: class Files : public Current<Files>.
#pragma once

#include "engine/base/log.h"

#include <cstdlib>

namespace engine {

template<class T> class Current {
public:
    Current(const Current&) = delete;
    Current& operator=(const Current&) = delete;

    static T& get() { // none: a log line, then abort
        if (!living) {
            logFault("nobody is there for %s", __PRETTY_FUNCTION__);
            std::abort();
        }
        return *find();
    }
    static T* find() { return static_cast<T*>(living); } // none: null

protected:
    Current() { living = this; } // the newest counts
    ~Current() {
        if (living == this)
            living = nullptr;
    }

private:
    static inline Current* living = nullptr;
};

} // namespace engine
