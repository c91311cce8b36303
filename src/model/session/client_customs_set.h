// Small blobs that the server keeps for the client, by key: 1 the layout of the city, 2 the progress
// of the tutorial, the others parameter sets for the scripts. All arrive when a player is selected. A
// script changes a set in place and then commits its key.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

#include <map>

namespace Proto {
struct ClientCustomsData;
struct P_AC_QueryClientCustomData_Ack;
}

class ClientCustoms_Set : public Kelm::Singleton<ClientCustoms_Set> {
public:
    static constexpr u8 cityKey = 1, noviceKey = 2;

    void init() { contents.clear(); }

    void QueryAllClientCustomData();
    void CA_QueryClientCustomData_Req(u8 key);
    bool CA_UpdateClientCustomData_Req(u8 key, const Kelm::TinyBinary& blob); // false: not sent

    BinaryParamSet* getLoadedCustomData(u8 key); // null: not loaded
    // True when the server has the present state of the key, or gets it now.
    bool commmitCustomDataToServer(u8 key);

    static Handlers handlers();

private:
    struct Content {
        Kelm::TinyBinary blob; // as the server has it
        BinaryParamSet params;
    };

    void AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack);
    void onQueryClientCustomData(const Proto::ClientCustomsData& data);

    std::map<u8, Content> contents;
};
