#include "framework/sockets/selector.h"

#include <algorithm>

namespace Kelm {

bool Selectable::joinSelector(int socket) { return Selector::getInstance().insert(*this, socket); }

void Selectable::quitSelector() {
    if (Selector::exists()) // at the end of the process it goes before its users
        Selector::getInstance().remove(*this);
}

bool Selector::insert(Selectable& selectable, int socket) {
    if (std::any_of(sockets.begin(), sockets.end(), [&](const pollfd& entry) { return entry.fd == socket; }))
        return false;

    sockets.push_back({socket, POLLIN | POLLOUT, 0});
    selectables.push_back(&selectable);
    return true;
}

void Selector::remove(Selectable& selectable) {
    const auto found = std::find(selectables.begin(), selectables.end(), &selectable);
    if (found == selectables.end())
        return;

    sockets.erase(sockets.begin() + (found - selectables.begin()));
    selectables.erase(found);
}

int Selector::run() {
    if (poll(sockets.data(), sockets.size(), 0) <= 0)
        return 0;

    for (size_t i = 0; i < sockets.size(); ++i) {
        // A broken or closed connection counts as readable: the next receive learns why.
        if (sockets[i].revents & (POLLIN | POLLERR | POLLHUP | POLLNVAL))
            selectables[i]->readable = true;
        if (sockets[i].revents & POLLOUT)
            selectables[i]->writable = true;
    }
    return 0;
}

}
