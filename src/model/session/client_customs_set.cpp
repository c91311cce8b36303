/*
 * Brings the client's blobs and the server's copies together by looking up what the server tells
 * in a list of the versions handed over. The first answer after a selection marks a key as known
 * and passes its last version on to the city, the tutorial or the scripts' parameter set. Changes
 * are appended to the list and sent by save, and update asks later whether they arrived. Each
 * answer shortens the list to what the server may still lack.
 */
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

// In seconds. An answer comes within the first; a suspect is told before the next one is saved.
static constexpr float shortestPause = 5, longestPause = 300, betweenSuspects = 20;

void ClientCustoms_Set::init() {
    for (auto& [key, kept] : keys) {
        const bool isSuspect = kept.secondsSinceSave && kept.open < 2;
        // Versions outlive the reset, since they may hold changes that the server hasn't got. Each
        // suspicious end makes the wait longer: 5, 20, 80, 320 s.
        kept = {.versions = std::move(kept.versions),
                .wait = isSuspect ? std::max(kept.wait * 4, shortestPause) : kept.wait};
    }
}

void ClientCustoms_Set::forgetPlayer() {
    // Open questions were asked for the previous player, so all of their answers are to be
    // skipped. With no versions left, blobs are refused until the server answers for the new one.
    for (auto& [key, kept] : keys)
        kept = {.open = kept.open, .outdated = kept.open};
}

void ClientCustoms_Set::update(float dt) {
    if (isLoggedOut || !NetMessage::getInstance().isConnected())
        return;
    dt = std::min(dt, 1.0f); // a pause of the game is no silence of the server
    for (auto& [key, kept] : keys) {
        if (kept.secondsSinceSave)
            *kept.secondsSinceSave += dt;
        // A key with nothing to ask about stands at infinity and stays there, whatever is
        // subtracted.
        if ((kept.secondsToAsk -= dt) <= 0)
            ask(key);
    }
}

void ClientCustoms_Set::QueryAllClientCustomData() {
    isLoggedOut = false;
    for (auto& [key, kept] : keys) {
        kept.isKnown = false;
        kept.pause = 0;
    }
    ask(cityKey);
    ask(noviceKey);
    for (const auto& info : ClientCustomKeyInfoReader::getInstance())
        if (info->commitToServer)
            ask(info->customKey);
}

// The pause doubles with each call: 5, 10, 20, 40, 80, 160 and then 300 s. The counters of open
// questions start afresh once the pause before was over 60 s.
void ClientCustoms_Set::ask(u8 key) {
    Kept& kept = keys[key];
    if (kept.pause > 60)
        kept.open = kept.outdated = 0; // nothing is answered as late as that
    ++kept.open;
    // A database in trouble isn't helped by more requests.
    kept.secondsToAsk = kept.pause = std::clamp(kept.pause * 2, shortestPause, longestPause);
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
    if (blob == kept.versions.back())
        return true;
    kept.versions.push_back(blob);
    // Otherwise the version just waits in the list. The first answer sends it, or for a suspect
    // the answer to the question after its wait.
    if (kept.isKnown && kept.wait == 0)
        save(key, shortestPause);
    return true;
}

void ClientCustoms_Set::save(u8 key, float pause) {
    Kept& kept = keys[key];
    kept.pause = pause;
    // Set even if nothing can be sent. The question then still comes, its answer finds more than
    // one version in the list, and the key is saved again.
    kept.secondsToAsk = std::min(kept.secondsToAsk, pause);
    if (!isLoggedOut && sendRequest(Proto::CA_UPDATECLIENTCUSTOMDATA_REQ, requestKind,
                                    u32(Login_Set::getInstance().getPlayerID()), key, kept.versions.back())) {
        kept.secondsSinceSave = 0;
        kept.outdated = kept.open; // these will tell what was there before
    }
}

void ClientCustoms_Set::saveAll() {
    City_Set::getInstance().handOverMoves();
    for (const bool isSuspect : {false, true}) { // these last: one may end the connection
        for (auto& [key, kept] : keys) {
            // Stays 0 until the next update adds time, so what handOverMoves may have saved a
            // moment ago isn't sent twice.
            const bool isJustSaved = kept.secondsSinceSave == 0;
            if (kept.isKnown && kept.versions.size() > 1 && !isJustSaved && (kept.wait > 0) == isSuspect)
                save(key, shortestPause);
        }
    }
}

void ClientCustoms_Set::logout() {
    // Must come first: once isLoggedOut is set, save sends nothing.
    saveAll();
    isLoggedOut = true;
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
    // The limit holds for changes alone: a set that still equals the last version passes even if
    // it is too long. A maxLength of 0 means no limit.
    if (blob != keys[key].versions.back() && info->maxLength && blob.getSize() > info->maxLength) {
        Kelm::Log::logerror_f("Client Custom Data %d length overflow( %d bytes )", key, blob.getSize());
        return false;
    }
    return CA_UpdateClientCustomData_Req(key, blob);
}

void ClientCustoms_Set::AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack) {
    const u8 key = ack.data.key;
    Kept& kept = keys[key];
    // Kept from going below 0, because ask may have reset the count while this answer was still on
    // its way.
    kept.open = std::max(kept.open - 1, 0);
    if (kept.outdated > 0) {
        --kept.outdated;
        return;
    }
    // Any answer that counts clears the suspicion, even one with an error: the connection has
    // outlived the save. After an error other than ERROR_KEY, secondsToAsk runs on and the
    // question is repeated.
    kept.secondsSinceSave.reset();
    if (ack.code != Proto::ERROR_OK && ack.code != Proto::ERROR_KEY)
        return;
    const Kelm::TinyBinary told = ack.code == Proto::ERROR_OK ? ack.data.blob : Kelm::TinyBinary();
    const bool isFirst = !kept.isKnown;
    if (isFirst && key == cityKey)
        City_Set::getInstance().handOverMoves(); // to be compared too, and not to be sent yet

    // Searched from the newest, so with A, B, A in the list an answer of A leaves nothing to save.
    // With A, B, C an answer of B ends the wait, drops A and leaves C to be saved.
    const auto ours = std::find(kept.versions.rbegin(), kept.versions.rend(), told);
    const bool isOurs = ours != kept.versions.rend();
    if (!isOurs || ours.base() - 1 != kept.versions.begin())
        kept.wait = 0; // the server takes the key
    if (isOurs)
        kept.versions.erase(kept.versions.begin(), ours.base() - 1);
    else
        kept.versions = {told}; // by somebody else
    kept.isKnown = true;
    if (isFirst && kept.wait > 0) {
        // The longer one has waited, the later its turn: after a key that always ends the connection there is none.
        const auto isEarlier = [&](const auto& other) {
            return other.second.wait > 0 && std::pair(other.second.wait, other.first) < std::pair(kept.wait, key);
        };
        // With waits of 5 s for keys 3 and 7 and of 20 s for key 9, they are asked for after 5, 25
        // and 60 s.
        kept.secondsToAsk =
            std::min(kept.wait, longestPause) + betweenSuspects * std::ranges::count_if(keys, isEarlier);
        kept.pause = 0;
        kept.outdated = kept.open; // the key may have been asked for twice
    } else {
        kept.secondsToAsk = never;
        // Passes on the pause that has grown instead of starting at 5 s again, so a save that
        // doesn't take effect is checked ever more seldom.
        if (kept.versions.size() > 1)
            save(key, kept.pause);
    }
    // The owner handed this version over itself. Only the first answer, or a blob from elsewhere,
    // has to be passed on.
    if (isOurs && !isFirst)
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
    // Emptied first, so an empty blob leaves an empty set and nothing of the old parameters
    // remains.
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

Handlers ClientCustoms_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&ClientCustoms_Set::AC_QueryClientCustomData_Ack>(Proto::AC_QUERYCLIENTCUSTOMDATA_ACK,
                                                                 "P_AC_QueryClientCustomData_Ack,code="),
        notice<Proto::P_AC_UpdateClientCustomData_Ack>(Proto::AC_UPDATECLIENTCUSTOMDATA_ACK,
                                                       "P_AC_UpdateClientCustomData_Ack,code="),
    };
    return list;
}
