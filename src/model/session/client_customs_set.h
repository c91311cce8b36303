// Small blobs that the server keeps for the client, by key: 1 the layout of the city, 2 the progress
// of the tutorial, the others parameter sets for the scripts. All arrive when a player is selected. A
// script changes a set in place and then commits its key.
//
// Nothing is stored under a key before the server has said what it keeps there, or that there is nothing.
// A failure of its database says neither, and neither does silence: then the key is asked for again.
//
// What is sent may be lost with the connection. So whoever saves under a key keeps what it would need to do so again
// after the next login, until it hears that the server has it. After a failure the same is sent again from here.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

#include <deque>
#include <map>
#include <optional>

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

    void QueryAllClientCustomData();           // of the player who has just been selected
    void CA_QueryClientCustomData_Req(u8 key); // once more: the new answer replaces what is known
    bool isKnown(u8 key) const;                // the server has said what it keeps there
    bool CA_UpdateClientCustomData_Req(u8 key, const Kelm::TinyBinary& blob); // false: not sent

    BinaryParamSet* getLoadedCustomData(u8 key); // null: not loaded
    // True when the server has the present state of the key, or gets it now.
    bool commmitCustomDataToServer(u8 key);

    static Handlers handlers();

private:
    struct Content {
        Kelm::TinyBinary blob; // as the server has it, or gets it
        BinaryParamSet params;
    };

    struct Question {
        bool answered = false;
        int open = 0;                       // how often it was asked without an answer so far
        int outdated = 0;                   // of these, before the question that counts
        std::optional<float> secondsToWait; // until it is asked again; none: no answer counts any more
        float pause = 5;
    };

    struct Save {
        Kelm::TinyBinary blob;              // the last one that was sent
        bool failed = false;                // the server couldn't keep it
        std::optional<float> secondsToWait; // until it is sent again; or, without an answer, until it counts as kept
        float pause = 5;
    };

    void forgetAnswers();
    void AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack);
    void onQueryClientCustomData(const Proto::ClientCustomsData& data);
    void AC_UpdateClientCustomData_Ack(const Proto::P_AC_UpdateClientCustomData_Ack& ack);
    void onSaved(u8 key);

    std::map<u8, Question> questions;
    std::map<u8, Save> saves;           // that the server may not have; they outlive the connection
    std::deque<std::optional<u8>> sent; // the keys of the saves without an answer, in its order; none: another player's
    std::map<u8, Content> contents;
};
