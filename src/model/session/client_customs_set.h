// Small blobs that the server keeps for the client, by key: 1 the layout of the city, 2 the progress
// of the tutorial, the others parameter sets for the scripts. All arrive when a player is selected. A
// script changes a set in place and then commits its key.
//
// Whoever owns a key hands over its whole blob after each change, with or without a connection, and remembers
// nothing more: what the server may not have is known here, and goes to it, if need be after the next login.
// Where another device has stored something meanwhile, that holds, and the change is dropped.
//
// Nothing is stored under a key before the server has said what it keeps there, or that there is nothing.
// A failure of its database says neither, and neither does silence: then the key is asked for again.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

#include <map>
#include <optional>
#include <vector>

namespace Proto {
struct ClientCustomsData;
struct P_AC_QueryClientCustomData_Ack;
struct P_AC_UpdateClientCustomData_Ack;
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

    BinaryParamSet* getLoadedCustomData(u8 key); // null: not loaded
    bool commmitCustomDataToServer(u8 key);      // false: it isn't loaded, too long, or not for the server

    static Handlers handlers();

private:
    struct Kept {
        // What the server told last, and all that was handed over since. The last one counts. When the server
        // tells one of them at a login, nobody else has changed it.
        std::vector<Kelm::TinyBinary> versions;
        BinaryParamSet params; // of a script, decoded from the last one

        int open = 0, outdated = 0; // questions without an answer; of these, about a player before
        bool isKnown = false;
        bool isSent = false;     // the last version, on this connection, and it wasn't refused
        int lostConnections = 0; // which the last version may have ended
    };

    void ask(u8 key);
    void save(u8 key);
    void confirmSaves();
    void AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack);
    void onQueryClientCustomData(const Proto::ClientCustomsData& data);
    void AC_UpdateClientCustomData_Ack(const Proto::P_AC_UpdateClientCustomData_Ack& ack);

    std::map<u8, Kept> keys;
    std::vector<u8> unanswered;           // the keys of saves, the oldest first; also of a player before
    float secondsToConfirm = 0;           // without any answer, until the saves count as kept
    std::optional<float> secondsToRepeat; // what is open; none: no player is selected
    float pause = 0;
};
