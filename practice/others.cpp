// The ranking, and the names of the players in it.
#include "realm.h"

namespace practice {

void Realm::answerOthers(Request) {}

}
