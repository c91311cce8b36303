#include "model/session/client_customs_set.h"

#include "framework/log/log.h"
#include "framework/text/text.h"
#include "model/city/city_set.h"
#include "model/exchange.h"
#include "model/guide/novice_set.h"
#include "model/session/login_set.h"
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

void ClientCustoms_Set::init() {
    questions.clear();
    contents.clear();
}

void ClientCustoms_Set::forgetPlayer() {
    contents.clear();
    for (auto& [key, question] : questions)
        question = {.open = question.open, .outdated = question.open};
}

// Each pause is twice as long as the one before: a database in trouble isn't helped by more questions.
void ClientCustoms_Set::update(float dt) {
    for (auto& [key, question] : questions)
        if (question.secondsToWait && (*question.secondsToWait -= dt) <= 0) {
            question.pause = std::min(question.pause * 2, longestPause);
            CA_QueryClientCustomData_Req(key);
        }
}

void ClientCustoms_Set::QueryAllClientCustomData() {
    forgetPlayer(); // another one may have played on this connection
    CA_QueryClientCustomData_Req(cityKey);
    CA_QueryClientCustomData_Req(noviceKey);
    for (const auto& info : ClientCustomKeyInfoReader::getInstance())
        if (info->commitToServer)
            CA_QueryClientCustomData_Req(info->customKey);
}

void ClientCustoms_Set::CA_QueryClientCustomData_Req(u8 key) {
    Question& question = questions[key];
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
    questions[key].stored = true;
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
    if ((ack.code != Proto::ERROR_OK && ack.code != Proto::ERROR_KEY) || question.stored)
        return;
    question.answered = true;
    question.secondsToWait.reset();

    // The keys of the city and of the tutorial are no parameter sets.
    const Kelm::TinyBinary blob = ack.code == Proto::ERROR_OK ? ack.data.blob : Kelm::TinyBinary();
    if (key == cityKey)
        City_Set::getInstance().updateAllCraftPos(blob);
    else if (key == noviceKey)
        Novice_Set::getInstance().updateNovice(blob);
    else
        onQueryClientCustomData({key, blob});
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

Handlers ClientCustoms_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&ClientCustoms_Set::AC_QueryClientCustomData_Ack>(Proto::AC_QUERYCLIENTCUSTOMDATA_ACK,
                                                                 "P_AC_QueryClientCustomData_Ack,code="),
        notice<Proto::P_AC_UpdateClientCustomData_Ack>(Proto::AC_UPDATECLIENTCUSTOMDATA_ACK,
                                                       "P_AC_UpdateClientCustomData_Ack,code="),
    };
    return list;
}
