// Small blobs that the server keeps for the client, by key: 1 the layout of the city, 2 the progress
// of the tutorial, the others parameter sets for the scripts. All arrive when a player is selected. A
// script changes a set in place and then commits its key.
//
// Whoever owns a key hands over its whole blob after each change, with or without a connection, and remembers
// nothing more: what the server may not have is known here, and goes to it, if need be after the next login.
// Where another device has stored something meanwhile, that holds, and the change is dropped.
//
// What the server keeps is known only when it has told it: not from its silence, a failure of its database, or the
// answer to a save, which names no key. So each key is asked for at the login and again after it was saved, and
// nothing is stored under a key before. The keys don't wait for each other: a server may never tell or take one.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

#include <map>
#include <optional>
#include <vector>

namespace Proto {
struct ClientCustomsData;
struct P_AC_QueryClientCustomData_Ack;
}

class ClientCustoms_Set : public GameArea<ClientCustoms_Set> {
public:
    static constexpr u8 cityKey = 1, noviceKey = 2;

    void init();
    void forgetPlayer();
    void update(float dt);

    void QueryAllClientCustomData(); // of the player who has just been selected
    bool isKnown(u8 key) const;      // the server has said since then what it keeps there
    // False: the server has never said what it keeps there for this player, so the blob is dropped.
    bool CA_UpdateClientCustomData_Req(u8 key, const Kelm::TinyBinary& blob);
    void saveAll(); // without any pause, and with the latest moves in the city: the player leaves

    BinaryParamSet* getLoadedCustomData(u8 key); // null: not loaded
    bool commmitCustomDataToServer(u8 key);      // false: it isn't loaded, too long, or not for the server

    static Handlers handlers();

private:
    struct Kept {
        // What the server told last, and all that was handed over since. The last one counts. When the server
        // tells one of them, nobody else has changed it.
        std::vector<Kelm::TinyBinary> versions;
        BinaryParamSet params; // of a script, decoded from the last one

        int open = 0, outdated = 0; // questions without an answer; of these, about a player before
        bool isKnown = false;
        bool isSent = false;               // the last version, on this connection; the server has yet to tell it
        bool isTried = false;              // any version, likewise
        bool isAsked = false;              // for it, or for what is there
        std::optional<float> secondsToTry; // to ask or to save; none: all is well
        float pause = 0;                   // in seconds, before the next try; 0: the last one hasn't failed
        // In seconds, after each login: saving it may have ended a connection. It ends when the server tells it.
        float holdBack = 0;
    };

    void ask(u8 key);
    void save(u8 key);
    void AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack);
    void onQueryClientCustomData(const Proto::ClientCustomsData& data);

    std::map<u8, Kept> keys;
    float secondsToSuspect = 0; // until the next key that is held back may be saved
};
