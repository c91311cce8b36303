// Catches the signals that would end or disturb the process. A caught signal halts the service at
// its next pass, with the signal's number as the result, unless a custom handler decides otherwise.
#pragma once

#include "framework/service/service.h"

#include <map>

namespace Kelm {

class Signal : public Module<Signal> {
public:
    Signal();

    // A handler answers 0 to go on as if nothing had come, a negative number to be asked again in
    // the next pass, or the code with which the service halts. nullptr removes it.
    void resetCustomHandler(int signal, int (*handler)(int));

    int run();

private:
    static void sighandler(int signal);

    std::map<int, int (*)(int)> customHandlers;
};

}
