// What the player is told: errors, broadcasts, the loud chat that all players read. Each becomes the present
// hint text and an event to the scripts of the hints (1091 to 1097). Broadcasts about other players wait in
// a queue and come one at a time, after random pauses.
#pragma once

#include "model/game_area.h"

#include <deque>
#include <map>
#include <string>
#include <vector>

namespace Proto {
struct ChatContent;
struct SystemBroadcast;
struct P_ZC_LoudChat_Ack;
struct P_SC_LoudQueueCount_Ack;
struct P_SC_LoudChat_Brd;
struct P_SC_LoudChatPostion_Ntf;
}

class Hint_Set : public GameArea<Hint_Set> {
public:
    struct Inform { // a row of the broadcast table, and its number
        u32 id = 0;
        i32 number = 0;
    };

    void init() { state = {}; } // keeps the hint text
    void forgetPlayer() { text.clear(); }
    void update(float) { routineNextSystemBroadcast(); }

    // Shows a hint of the hint table; an unknown name shows nothing.
    void processErrorhint(const std::string& name, const std::vector<std::string>& arguments = {});

    const std::string& getHintText() const { return text; }
    // Empty and 0, but during the event of a loud chat or of an information.
    const std::string& getHintTitle() const { return title; }
    int getHintSourcePlayerID() const { return int(sourcePlayerId); }
    Inform getInform() const { return inform; }

    void LoudChat_Req(u16 channel, const std::string& line); // an empty one isn't sent
    void LoudQueueCount_Req(u16 channel);
    int getLoudValue(u16 channel) const; // the length of its queue or our place in it, whichever came last; or 0

    static Handlers handlers();

private:
    struct State {
        std::deque<std::string> broadcasts; // the next one first
        i64 nextBroadcastMs = 0;
        std::map<u16, i32> loudValues;
    };

    void routineNextSystemBroadcast();

    void GC_SystemBroadcast_Brd(const Proto::SystemBroadcast& brd);
    void MC_SystemInform_Ntf(const Proto::SystemBroadcast& ntf);
    void GC_SystemAttention_Brd(const Proto::ChatContent& content);
    void ZC_LoudChat_Ack(const Proto::P_ZC_LoudChat_Ack& ack);
    void SC_LoudQueueCount_Ack(const Proto::P_SC_LoudQueueCount_Ack& ack);
    void SC_LoudChat_Brd(const Proto::P_SC_LoudChat_Brd& brd);
    void SC_LoudChatPostion_Ntf(const Proto::P_SC_LoudChatPostion_Ntf& ntf);

    State state;
    std::string text, title;
    u32 sourcePlayerId = 0;
    Inform inform;
};
