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
static constexpr float longestPause = 300;
// A connection that has lasted so long since was alive: the session ends a dead one earlier.
static constexpr float secondsToArrive = 120;

void ClientCustoms_Set::init() {
    questions.clear();
    contents.clear();
    sent.clear();
    for (auto& [key, save] : saves)
        save.secondsToWait.reset(); // first the server tells what it has
}

void ClientCustoms_Set::forgetPlayer() {
    forgetAnswers();
    saves.clear();
    std::ranges::fill(sent, std::nullopt);
}

void ClientCustoms_Set::forgetAnswers() {
    contents.clear();
    for (auto& [key, question] : questions)
        question = {.open = question.open};
}

// Each pause is twice as long as the one before: a database in trouble isn't helped by more questions.
void ClientCustoms_Set::update(float dt) {
    for (auto& [key, question] : questions)
        if (question.secondsToWait && (*question.secondsToWait -= dt) <= 0) {
            question.pause = std::min(question.pause * 2, longestPause);
            CA_QueryClientCustomData_Req(key);
        }

    if (!NetMessage::getInstance().isConnected())
        return;
    const float passed = std::min(dt, 1.0f); // after a pause of the game the session has yet to test the connection
    for (auto next = saves.begin(); next != saves.end();) {
        auto& [key, save] = *next++; // it may go
        if (!save.secondsToWait || (*save.secondsToWait -= passed) > 0)
            continue;
        if (!save.failed) {
            onSaved(key);
            continue;
        }
        save.pause = std::min(save.pause * 2, longestPause);
        save.secondsToWait = save.pause;
        CA_UpdateClientCustomData_Req(key, save.blob);
    }
}

void ClientCustoms_Set::QueryAllClientCustomData() {
    forgetAnswers(); // another one may have played on this connection
    CA_QueryClientCustomData_Req(cityKey);
    CA_QueryClientCustomData_Req(noviceKey);
    for (const auto& info : ClientCustomKeyInfoReader::getInstance())
        if (info->commitToServer)
            CA_QueryClientCustomData_Req(info->customKey);
}

void ClientCustoms_Set::CA_QueryClientCustomData_Req(u8 key) {
    Question& question = questions[key];
    if (!question.secondsToWait)
        question.outdated = question.open;
    ++question.open;
    question.secondsToWait = question.pause;
    sendRequest(Proto::CA_QUERYCLIENTCUSTOMDATA_REQ, requestKind, u32(Login_Set::getInstance().getPlayerID()), key);
}

bool ClientCustoms_Set::isKnown(u8 key) const {
    const auto question = questions.find(key);
    return question != questions.end() && question->second.answered;
}

bool ClientCustoms_Set::CA_UpdateClientCustomData_Req(u8 key, const Kelm::TinyBinary& blob) {
    if (!isKnown(key) || !sendRequest(Proto::CA_UPDATECLIENTCUSTOMDATA_REQ, requestKind,
                                      u32(Login_Set::getInstance().getPlayerID()), key, blob))
        return false;
    questions[key].secondsToWait.reset(); // any answer is older than this
    saves[key] = {.blob = blob, .secondsToWait = secondsToArrive, .pause = saves[key].pause};
    sent.push_back(key);
    return true;
}

BinaryParamSet* ClientCustoms_Set::getLoadedCustomData(u8 key) {
    const auto content = contents.find(key);
    return content == contents.end() ? nullptr : &content->second.params;
}

bool ClientCustoms_Set::commmitCustomDataToServer(u8 key) {
    const auto info = ClientCustomKeyInfoReader::getInstance().getItem(key);
    const auto content = contents.find(key);
    if (!info || !info->commitToServer || content == contents.end())
        return false;

    Kelm::TinyBinary blob;
    try {
        blob << content->second.params;
    } catch (const Kelm::OutOfBoundException&) {
        return false;
    }
    if (blob == content->second.blob)
        return true;
    if (info->maxLength && blob.getSize() > info->maxLength) {
        Kelm::Log::logerror_f("Client Custom Data %d length overflow( %d bytes )", key, blob.getSize());
        return false;
    }
    if (!CA_UpdateClientCustomData_Req(key, blob))
        return false;
    content->second.blob = blob;
    return true;
}

void ClientCustoms_Set::AC_QueryClientCustomData_Ack(const Proto::P_AC_QueryClientCustomData_Ack& ack) {
    const u8 key = ack.data.key;
    Question& question = questions[key];
    question.open = std::max(question.open - 1, 0);
    if (question.outdated > 0) {
        --question.outdated;
        return;
    }
    if ((ack.code != Proto::ERROR_OK && ack.code != Proto::ERROR_KEY) || !question.secondsToWait)
        return;
    question.answered = true;
    question.secondsToWait.reset();

    // The keys of the city and of the tutorial are no parameter sets.
    const Kelm::TinyBinary blob = ack.code == Proto::ERROR_OK ? ack.data.blob : Kelm::TinyBinary();
    if (key == cityKey)
        City_Set::getInstance().updateAllCraftPos(blob);
    else if (key == noviceKey)
        Novice_Set::getInstance().updateNovice(blob);
    else if (const auto save = saves.find(key); save == saves.end() || save->second.blob == blob) {
        saves.erase(key);
        onQueryClientCustomData({key, blob});
    } else { // it was lost with the last connection
        onQueryClientCustomData({key, save->second.blob});
        CA_UpdateClientCustomData_Req(key, save->second.blob);
    }
}

void ClientCustoms_Set::onQueryClientCustomData(const Proto::ClientCustomsData& data) {
    Content& content = contents[data.key];
    content = {data.blob, {}};
    if (data.blob.getSize() == 0)
        return;
    try {
        data.blob >> content.params;
    } catch (const Kelm::OutOfBoundException&) {
        content.params = {};
        Kelm::Log::logerror_f(
            "Client Custom Data %d format error!( %s )", data.key,
            Wrap::convertDataToHexString(data.blob.bytes(), Wrap::HexSpaces::no, Wrap::HexCase::upper).c_str());
    }
}

// It doesn't name the key, but the answers come in the order of the saves. The last one of a key decides.
void ClientCustoms_Set::AC_UpdateClientCustomData_Ack(const Proto::P_AC_UpdateClientCustomData_Ack& ack) {
    if (sent.empty())
        return;
    const std::optional<u8> key = sent.front();
    sent.pop_front();
    if (!key || std::ranges::count(sent, key) > 0)
        return;
    if (ack.code == Proto::ERROR_OK)
        return onSaved(*key);
    if (const auto save = saves.find(*key); save != saves.end()) {
        save->second.failed = true;
        save->second.secondsToWait = save->second.pause;
    }
}

void ClientCustoms_Set::onSaved(u8 key) {
    saves.erase(key);
    if (key == cityKey)
        City_Set::getInstance().craftPosSaved();
    else if (key == noviceKey)
        Novice_Set::getInstance().noviceSaved();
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
