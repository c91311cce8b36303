/*
 * Asks to join the town and carries the login on from there until the game starts. A link notice
 * from the server marks the home base as linked in Login_Set and leads straight to the howff
 * request; the answer to that lets Login_Set finish the entry. Town_Set keeps no state of its own:
 * the loading stage lives in Login_Set, and the code of the join result goes to NetMessage.
 */
#include "model/session/town_set.h"

#include "model/exchange.h"
#include "model/session/login_set.h"
#include "net/net_message.h"

namespace Proto {

struct P_GC_JoinTownResult_Ntf {
    static constexpr std::size_t onFailure = 2;
    u16 code{};
    u16 carried1{};
    u16 carried2{};
};

struct P_ZC_HowffEntered_Ntf {
    u16 carried1{};
    u32 carried2{};
    u8 carried3{};
    u32 carried4{};
    u32 carried5{};
    u16 carried6{};
};

struct P_ZC_HowffLoaded_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u16 carried1{};
};

}

void Town_Set::joinTown() { sendRequest(Proto::CG_JOINTOWN_NTF); }
void Town_Set::howffLoaded_Req() { sendRequest(Proto::CZ_HOWFFLOADED_REQ); }

// The gateway closes the connection after a refusal: the player shall learn why.
void Town_Set::joinTownResult_Ntf(const Proto::P_GC_JoinTownResult_Ntf& ntf) {
    NetMessage::getInstance().setDisconnectReason(ntf.code);
}

void Town_Set::LinkHowff_Ntf() {
    // From here on isPreparedForCollectUpdate is true, while isLoginLoadingComplete stays false
    // until the stage becomes complete.
    Login_Set::getInstance().setLoading(Login_Set::Loading::homeBaseLinked);
    howffLoaded_Req();
}

// Even a home base that failed to load is entered.
void Town_Set::howffLoaded_Ack(const Proto::P_ZC_HowffLoaded_Ack&) { Login_Set::getInstance().succeedEnterGame(); }

Handlers Town_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Town_Set::joinTownResult_Ntf>(Proto::GC_JOINTOWNRESULT_NTF, "P_GC_JoinTownResult_Ntf,code="),
        answer<&Town_Set::LinkHowff_Ntf>(Proto::ZC_LINKHOWFF_NTF),
        notice<Proto::P_ZC_HowffEntered_Ntf>(Proto::ZC_HOWFFENTERED_NTF),
        answer<&Town_Set::howffLoaded_Ack>(Proto::ZC_HOWFFLOADED_ACK, "P_ZC_HowffLoaded_Ack,code="),
    };
    return list;
}
