// Asks once per service pass which sockets are ready, and never waits.
#pragma once

#include "framework/service/service.h"

#include <poll.h>
#include <vector>

namespace Kelm {

// Something with a socket.
class Selectable {
public:
    Selectable() = default;
    Selectable(const Selectable&) = delete;
    Selectable& operator=(const Selectable&) = delete;

protected:
    ~Selectable() { quitSelector(); }

    bool joinSelector(int socket); // false when that socket is watched already
    void quitSelector();

    // Set by the selector, cleared by whoever has used the readiness up.
    bool readable = false;
    bool writable = false;

private:
    friend class Selector;
};

class Selector : public Module<Selector> {
public:
    bool insert(Selectable& selectable, int socket);
    void remove(Selectable& selectable);

    int run();

private:
    // Two lists in step: `poll` wants its own in one piece.
    std::vector<pollfd> sockets;
    std::vector<Selectable*> selectables;
};

}
