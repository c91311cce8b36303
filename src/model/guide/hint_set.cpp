#include "model/guide/hint_set.h"

#include "framework/scoped_value.h"
#include "framework/service/clock.h"
#include "model/cards/quest_set.h"
#include "model/chat_content.h"
#include "model/economy/resources.h"
#include "model/exchange.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/system.h"
#include "tables/texts.h"

#include <cstdlib>
#include <optional>

namespace Proto {

using Kelm::fields::Text;

struct SystemBroadcast {
    Text<193> playerName;
    i32 number{};
    u32 broadcastId{};
    std::vector<u32> argumentIds; // further broadcasts, whose texts are arguments
};

struct P_ZC_LoudChat_Ack {
    u16 channel{};
    u16 code{};
};

struct P_SC_LoudQueueCount_Ack {
    u16 channel{};
    i32 count{};
};

struct P_SC_LoudChat_Brd {
    u16 channel{};
    i32 carried1{};
    ChatContent title;
    ChatContent content;
};

struct P_SC_LoudChatPostion_Ntf {
    u16 channel{};
    ChatContent content;
    i32 position{};
};

struct AccountBillRechargeData {
    u8 carried1{};
    Text<65> carried2;
    i32 carried3{};
    u32 carried4{};
    i32 carried5{};
    u8 carried6{};
    i32 carried7{};
};

struct P_MC_AccountRechargeFetch_Ntf {
    std::vector<AccountBillRechargeData> bills;
};

}

namespace {

constexpr std::size_t mostBroadcasts = 99;
constexpr int shortestPauseMs = 1000, longestPauseMs = 25'000;

int randomPauseMs() {
    constexpr int range = longestPauseMs - shortestPauseMs + 1;
    int drawn = 0;
    for (int span = range * 10'000; span > 1; span /= 100) // two decimal digits at a time
        drawn = (drawn * 100 + int(lrand48() % 100)) % range;
    return shortestPauseMs + drawn;
}

std::optional<std::string> broadcastText(u32 broadcastId, const std::vector<std::string>& arguments = {}) {
    const auto info = SystemBroadcastInfoReader::getInstance().getItem(broadcastId);
    if (!info || info->stringId == 0)
        return std::nullopt;
    return StringTableInfoReader::getInstance().GetStringInfo(int(info->stringId), arguments);
}

std::optional<std::string> textOf(const Proto::SystemBroadcast& broadcast) {
    std::vector<std::string> arguments{broadcast.playerName, std::to_string(broadcast.number)};
    for (const u32 id : broadcast.argumentIds)
        arguments.push_back(broadcastText(id).value_or(""));
    return broadcastText(broadcast.broadcastId, arguments);
}

u32 senderOf(const Proto::ChatContent& title) {
    const auto* sender = title.units.empty() ? nullptr : title.units[0].kind.get_if<Proto::ChatDataUnit::Number>();
    return sender ? sender->value : 0;
}

}

void Hint_Set::processErrorhint(const std::string& name, const std::vector<std::string>& arguments) {
    const auto hint = ClientHintInfoReader::getInstance().getItemFromName(name);
    if (!hint)
        return;
    const std::string shown = StringTableInfoReader::getInstance().GetStringInfo(int(hint->stringId), arguments);
    text = shown;
    for (const u32 event : hint->hintEvents) {
        text = shown; // the last event's scripts may have shown another hint
        tellScripts(EvErrorHintMsg(i32(event)));
    }
}

// Broadcasts

void Hint_Set::GC_SystemBroadcast_Brd(const Proto::SystemBroadcast& brd) {
    std::optional<std::string> line = textOf(brd);
    if (!line)
        return;
    if (brd.playerName == Login_Set::getInstance().getPlayerNickName()) {
        state.broadcasts.push_front(std::move(*line));
        state.nextBroadcastMs = 0;
    } else {
        state.broadcasts.push_back(std::move(*line));
        if (state.broadcasts.size() > mostBroadcasts)
            state.broadcasts.pop_front();
    }
    routineNextSystemBroadcast();
}

void Hint_Set::routineNextSystemBroadcast() {
    const i64 pause = state.nextBroadcastMs - Kelm::Clock::getMilliseconds();
    if (state.broadcasts.empty() || (pause > 0 && pause <= longestPauseMs)) // a longer one: the clock was set back
        return;
    text = std::move(state.broadcasts.front());
    state.broadcasts.pop_front();
    state.nextBroadcastMs = Kelm::Clock::getMilliseconds() + randomPauseMs();
    tellScripts(EvSystemBrdMsg());
}

void Hint_Set::MC_SystemInform_Ntf(const Proto::SystemBroadcast& ntf) {
    Resources gains;
    addResourceAsSystemBroadCastID(gains, ntf.broadcastId, ntf.number);
    Quest_Set::getInstance().addAwardItem(gains);

    std::optional<std::string> line = textOf(ntf);
    if (!line)
        return;
    text = std::move(*line);
    const Kelm::ScopedValue informing(inform, {ntf.broadcastId, ntf.number});
    tellScripts(EvSystemInformMsg());
}

void Hint_Set::GC_SystemAttention_Brd(const Proto::ChatContent& content) {
    text = Wrap::convertChatContentToText(content);
    tellScripts(EvSystemAttentionMsg());
}

// Loud chat

void Hint_Set::LoudChat_Req(u16 channel, const std::string& line) {
    if (!line.empty())
        sendRequest(Proto::CZ_LOUDCHAT_REQ, channel, Proto::ChatContent{{{shownText<451>(line), {}}}});
}

void Hint_Set::LoudQueueCount_Req(u16 channel) { sendRequest(Proto::CS_LOUDQUEUECOUNT_REQ, channel); }

int Hint_Set::getLoudValue(u16 channel) const { return Kelm::valueOf(state.loudValues, channel); }

// Success is told by the place in the queue.
void Hint_Set::ZC_LoudChat_Ack(const Proto::P_ZC_LoudChat_Ack& ack) {
    if (ack.code == Proto::ERROR_OK)
        return;
    Login_Set::getInstance().setLastError(ack.code);
    tellScripts(EvLoudCommitResultMsg(ack.channel, false));
}

void Hint_Set::SC_LoudChatPostion_Ntf(const Proto::P_SC_LoudChatPostion_Ntf& ntf) {
    state.loudValues[ntf.channel] = ntf.position;
    text = Wrap::convertChatContentToText(ntf.content);
    tellScripts(EvLoudCommitResultMsg(ntf.channel, true));
}

void Hint_Set::SC_LoudQueueCount_Ack(const Proto::P_SC_LoudQueueCount_Ack& ack) {
    state.loudValues[ack.channel] = ack.count;
    tellScripts(EvLoudQueueFlashMsg(ack.channel));
}

void Hint_Set::SC_LoudChat_Brd(const Proto::P_SC_LoudChat_Brd& brd) {
    text = Wrap::convertChatContentToText(brd.content);
    const Kelm::ScopedValue titled(title, Wrap::convertChatContentToText(brd.title));
    const Kelm::ScopedValue sent(sourcePlayerId, senderOf(brd.title));
    tellScripts(EvLoudBrdMsg(brd.channel));
}

Handlers Hint_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Hint_Set::GC_SystemBroadcast_Brd>(Proto::GC_SYSTEMBROADCAST_BRD),
        answer<&Hint_Set::MC_SystemInform_Ntf>(Proto::MC_SYSTEMINFORM_NTF),
        answer<&Hint_Set::GC_SystemAttention_Brd>(Proto::GC_SYSTEMATTENTION_BRD),
        answer<&Hint_Set::ZC_LoudChat_Ack>(Proto::ZC_LOUDCHAT_ACK),
        answer<&Hint_Set::SC_LoudChatPostion_Ntf>(Proto::SC_LOUDCHATPOSTION_NTF),
        answer<&Hint_Set::SC_LoudQueueCount_Ack>(Proto::SC_LOUDQUEUECOUNT_ACK),
        answer<&Hint_Set::SC_LoudChat_Brd>(Proto::SC_LOUDCHAT_BRD),
        notice<Proto::P_MC_AccountRechargeFetch_Ntf>(Proto::MC_ACCOUNTRECHARGEFETCH_NTF),
    };
    return list;
}
