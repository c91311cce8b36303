// Cards, their training and their formation.
#include "realm.h"

namespace practice {

void Realm::answerCards(Request request) {
    switch (request.number) {
    case 425:
        send(431, u8(0));
        return send(426, "");
    case 444:
        return send(442, u8(0));
    case 165:
        return send(163, u8(0));
    }
}

}
