#include "model/session/client_customs_set.h"

#include "framework/log/log.h"
#include "framework/text/text.h"
#include "model/city/city_set.h"
#include "model/exchange.h"
#include "model/guide/novice_set.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "tables/system.h"

namespace Proto {

struct ClientCustomsData {
    u8 key{};
    Kelm::TinyBinary blob;
};

struct P_AC_QueryClientCustomData_Ack {
    u16 code{};
    ClientCustomsData data;
};

struct P_AC_UpdateClientCustomData_Ack {
    u16 code{};
};

}

static constexpr u8 requestKind = 1; // the only one there is
static constexpr float shortestPause = 5, longestPause = 300;
// A connection that has lasted so long since was alive: the session ends a dead one earlier.
static constexpr float secondsToArrive = 120;
static constexpr int mostLostConnections = 3;

void ClientCustoms_Set::init() {
    for (auto& [key, kept] : keys) {
        kept.lostConnections += std::ranges::find(unanswered, key) != unanswered.end();
        kept.isKnown = kept.isSent = false;
        kept.open = kept.outdated = 0;
    }
    unanswered.clear();
    secondsToRepeat.reset();
}

void ClientCustoms_Set::forgetPlayer() {
    for (auto& [key, kept] : keys)
        kept = {.open = kept.open, .outdated = kept.open};
    secondsToRepeat.reset();
}

void ClientCustoms_Set::update(float dt) {
    if (!NetMessage::getInstance().isConnected())
        return;
    dt = std::min(dt, 1.0f); // after a pause of the game the session has yet to test the connection
    if (!unanswered.empty() && (secondsToConfirm -= dt) <= 0)
        confirmSaves();
    if (!secondsToRepeat || (*secondsToRepeat -= dt) > 0)
        return;

    // Each pause is twice as long as the one before: a database in trouble isn't helped by more questions.
    float next = shortestPause;
    std::optional<u8> suspect; // it goes alone, or others would be lost with it
    for (auto& [key, kept] : keys) {
        const bool isDue = kept.versions.size() > 1 && !kept.isSent && kept.lostConnections < mostLostConnections;
        if (kept.isKnown && !isDue) {
            if (kept.isSent) // and may yet be refused
                next = std::max(next, pause);
            continue;
        }
        next = std::min(pause * 2, longestPause);
        if (!kept.isKnown)
            ask(key);
        else if (kept.lostConnections == 0)
            save(key);
        else if (!suspect || kept.lostConnections < keys[*suspect].lostConnections)
            suspect = key;
    }
    if (suspect)
        save(*suspect);
    secondsToRepeat = pause = next;
}

void ClientCustoms_Set::QueryAllClientCustomData() {
    for (auto& [key, kept] : keys)
        kept.isKnown = false;
    secondsToRepeat = pause = shortestPause;
    ask(cityKey);
    ask(noviceKey);
    for (const auto& info : ClientCustomKeyInfoReader::getInstance())
        if (info->commitToServer)
            ask(info->customKey);
}

void ClientCustoms_Set::ask(u8 key) {
    ++keys[key].open;
    sendRequest(Proto::CA_QUERYCLIENTCUSTOMDATA_REQ, requestKind, u32(Login_Set::getInstance().getPlayerID()), key);
}

bool ClientCustoms_Set::isKnown(u8 key) const {
    const auto kept = keys.find(key);
    return kept != keys.end() && kept->second.isKnown;
}

bool ClientCustoms_Set::CA_UpdateClientCustomData_Req(u8 key, const Kelm::TinyBinary& blob) {
    Kept& kept = keys[key];
    if (kept.versions.empty())
        return false;
    if (blob != kept.versions.back()) {
        kept.versions.push_back(blob);
        kept.lostConnections = 0;
        save(key);
    }
    return true;
}

void ClientCustoms_Set::save(u8 key) {
    Kept& kept = keys[key];
    kept.isSent = kept.isKnown && sendRequest(Proto::CA_UPDATECLIENTCUSTOMDATA_REQ, requestKind,
                                              u32(Login_Set::getInstance().getPlayerID()), key, kept.versions.back());
    if (!kept.isSent)
        return;
    unanswered.push_back(key);
    secondsToConfirm = secondsToArrive;
}

BinaryParamSet* ClientCustoms_Set::getLoadedCustomData(u8 key) {
    return isKnown(key) && key != cityKey && key != noviceKey ? &keys[key].params : nullptr;
}

bool ClientCustoms_Set::commmitCustomDataToServer(u8 key) {
    const auto info = ClientCustomKeyInfoReader::getInstance().getItem(key);
    const BinaryParamSet* params = getLoadedCustomData(key);
    if (!info || !info->commitToServer || !params)
        return false;

    Kelm::TinyBinary blob;
    try {
        blob << *params;
    } catch (const Kelm::OutOfBoundException&) {
        return false;
    }
    if (blob != keys[key].versions.back() && info->maxLength && blob.getSize() > info->maxLength) {
        Kelm::Log::logerror_f("Client Custom Data %d length overflow( %d bytes )", key, blob.getSize());
        return false;
    }
    return CA_UpdateClientCustomData_Req(key, blob);
}

void ClientCustoms_Set::AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack) {
    const u8 key = ack.data.key;
    Kept& kept = keys[key];
    kept.open = std::max(kept.open - 1, 0);
    if (kept.outdated > 0) {
        --kept.outdated;
        return;
    }
    if (ack.code != Proto::ERROR_OK && ack.code != Proto::ERROR_KEY)
        return;

    const bool isFirst = !kept.isKnown;
    if (isFirst && key == cityKey)
        City_Set::getInstance().handOverMoves(); // to be compared too, and not to be sent yet
    kept.isKnown = true;
    const Kelm::TinyBinary told = ack.code == Proto::ERROR_OK ? ack.data.blob : Kelm::TinyBinary();
    if (const auto ours = std::find(kept.versions.rbegin(), kept.versions.rend(), told); ours == kept.versions.rend())
        kept.versions = {told}; // by somebody else
    else if (isFirst)
        kept.versions.erase(kept.versions.begin(), ours.base() - 1);
    else
        return;

    const Kelm::TinyBinary blob = kept.versions.back(); // a copy: its owner may hand over the next one at once
    if (key == cityKey)
        City_Set::getInstance().updateAllCraftPos(blob);
    else if (key == noviceKey)
        Novice_Set::getInstance().updateNovice(blob);
    else
        onQueryClientCustomData({key, blob});
}

void ClientCustoms_Set::onQueryClientCustomData(const Proto::ClientCustomsData& data) {
    BinaryParamSet& params = keys[data.key].params;
    params = {};
    if (data.blob.getSize() == 0)
        return;
    try {
        data.blob >> params;
    } catch (const Kelm::OutOfBoundException&) {
        params = {};
        Kelm::Log::logerror_f(
            "Client Custom Data %d format error!( %s )", data.key,
            Wrap::convertDataToHexString(data.blob.bytes(), Wrap::HexSpaces::no, Wrap::HexCase::upper).c_str());
    }
}

// It doesn't name the key. So after a failure all that isn't confirmed goes again, and success
// confirms nothing while other answers are missing.
void ClientCustoms_Set::AC_UpdateClientCustomData_Ack(const Proto::P_AC_UpdateClientCustomData_Ack& ack) {
    if (!unanswered.empty())
        unanswered.erase(unanswered.begin());
    if (ack.code != Proto::ERROR_OK)
        for (auto& [key, kept] : keys)
            kept.isSent = false;
    else if (unanswered.empty())
        confirmSaves();
}

void ClientCustoms_Set::confirmSaves() {
    unanswered.clear();
    for (auto& [key, kept] : keys)
        if (std::exchange(kept.isSent, false))
            kept.versions.erase(kept.versions.begin(), kept.versions.end() - 1);
}

Handlers ClientCustoms_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&ClientCustoms_Set::AC_QueryClientCustomData_Ack>(Proto::AC_QUERYCLIENTCUSTOMDATA_ACK,
                                                                 "P_AC_QueryClientCustomData_Ack,code="),
        answer<&ClientCustoms_Set::AC_UpdateClientCustomData_Ack>(Proto::AC_UPDATECLIENTCUSTOMDATA_ACK,
                                                                  "P_AC_UpdateClientCustomData_Ack,code="),
    };
    return list;
}
