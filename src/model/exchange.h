// How the game areas speak with the gateway. Includes the codec: use it in .cpp files.
//
// A payload is a record. Where it reports a result, it names its `code`, and the fields that come
// only with success stand last:
//
//   struct Proto::P_LC_ListPlayer_Ack {
//       static constexpr std::size_t onFailure = 1; // so many fields are there whatever the code is
//       u16 code{};
//       std::vector<PlayerSnapshot> players;
//   };
//
// Handlers are the rows of a list. A row decodes, writes its trace line (with the code), and calls:
//
//   answer<&Login_Set::LC_ListPlayer_Ack>(Proto::LC_LISTPLAYER_ACK, "P_LC_ListPlayer_Ack,code="),
#pragma once

#include "framework/bytes/codec.h"
#include "framework/sockets/command.h"
#include "framework/sockets/message.h"
#include "model/messages.h"
#include "model/trace_log.h"

#include <string>

// False when it is too long (a log line says so) or there is no connection.
bool sendPayload(u16 number, const std::string& payload);

template<class... Fields> bool sendRequest(u16 number, const Fields&... fields) {
    Kelm::GrowingStream stream;
    (write(stream, fields), ...);
    return sendPayload(number, stream.take());
}

template<class T> void readPayload(Kelm::Message& message, T& payload) {
    if constexpr (requires { T::onFailure; }) {
        std::size_t place = 0;
        Kelm::forEachField(payload, [&](auto& field) {
            if (place++ < T::onFailure || payload.code == Proto::ERROR_OK)
                read(message, field);
        });
    } else {
        read(message, payload);
    }
}

template<class T> T receivePayload(Kelm::Message& message, const char* trace) { // no trace: no line
    T payload;
    readPayload(message, payload);
    if (!trace)
        return payload;
    std::string line = trace;
    if constexpr (requires { payload.code; })
        line += std::to_string(payload.code);
    if constexpr (requires { payload.traceRest(); })
        line += payload.traceRest();
    doTraceLog(line);
    return payload;
}

template<class Area, class Payload>
void receive(Kelm::Message& message, const char* trace, void (Area::*method)(const Payload&)) {
    (Area::getInstance().*method)(receivePayload<Payload>(message, trace));
}
template<class Area> void receive(Kelm::Message&, const char* trace, void (Area::*method)()) {
    if (trace)
        doTraceLog(trace);
    (Area::getInstance().*method)();
}

template<auto method> Kelm::SessionCommand answer(u16 number, const char* trace = nullptr) {
    return {number, [trace](Kelm::Session&, Kelm::Message& message) {
                receive(message, trace, method);
                return true;
            }};
}

// A message that changes nothing.
template<class Payload> Kelm::SessionCommand notice(u16 number, const char* trace = nullptr) {
    return {number, [trace](Kelm::Session&, Kelm::Message& message) {
                receivePayload<Payload>(message, trace);
                return true;
            }};
}
