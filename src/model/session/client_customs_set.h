// Small blobs that the server keeps for the client, by key: 1 the layout of the city, 2 the progress
// of the tutorial, the others parameter sets for the scripts. All arrive when a player is selected. A
// script changes a set in place and then commits its key.
//
// Whoever owns a key hands over its whole blob after each change, with or without a connection, and remembers
// nothing more: what the server may not have is known here, until the server tells it.
//
// - The server is asked for every key when a player is selected, and for one 5 s after it was saved; then ever more
//   seldom, until it tells the last version. Only the answers to questions that followed the save count. That to the
//   save itself names no key.
// - A key is saved at once: when it changes, when the server tells an older version of ours, and when the player
//   leaves. What somebody else has stored holds; our changes are dropped.
// - A connection that ends before the server has answered for a saved key may have ended because of the save, unless
//   two questions are open: then the line was dead. Such a suspect is saved only after one more question. That waits
//   longer after each such end, and until the suspects with fewer of them have had their turn.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

#include <limits>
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
    void saveAll(); // the player leaves: also the latest moves in the city, and suspects
    void logout();  // the same, and nothing more until a player is selected

    BinaryParamSet* getLoadedCustomData(u8 key); // null: not loaded
    bool commmitCustomDataToServer(u8 key);      // false: it isn't loaded, too long, or not for the server

    static Handlers handlers();

private:
    static constexpr float never = std::numeric_limits<float>::infinity();

    struct Kept {
        // What the server told last, and all that was handed over since. The last one counts. When the server
        // tells one of them, nobody else has changed it.
        std::vector<Kelm::TinyBinary> versions;
        BinaryParamSet params; // of a script, decoded from the last one

        int open = 0, outdated = 0; // questions without an answer; of these, those whose answer won't count
        bool isKnown = false;
        std::optional<float> secondsSinceSave; // none: the server has answered for it since
        float secondsToAsk = never;
        float pause = 0; // in seconds, between the last question and the next
        float wait = 0;  // in seconds after the login, of a suspect; 0: it is none
    };

    void ask(u8 key);
    void save(u8 key, float pause); // in seconds, until the question at the latest
    void AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack);
    void onQueryClientCustomData(const Proto::ClientCustomsData& data);

    std::map<u8, Kept> keys;
    bool isLoggedOut = false;
};
