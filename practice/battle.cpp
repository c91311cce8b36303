// The level, and the battle for it.
#include "realm.h"

namespace practice {

void Realm::answerBattle(Request request) {
    if (request.number == 436) {
        send(434, u8(0));
        send(438, "");
    }
}

}
