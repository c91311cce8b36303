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
// Fields that depend on a byte of flags are `Flagged` (record.h).
//
// Handlers are the rows of a list. A row decodes, writes its trace line (with the code), and calls:
//
//   answer<&Login_Set::LC_ListPlayer_Ack>(Proto::LC_LISTPLAYER_ACK, "P_LC_ListPlayer_Ack,code="),
//   answer<&Engage_Set::onReplay>(Proto::AC_QUERYCOMBATREPLAY_ACK, {"P_AC_QueryCombatReplay_Ack", Trace::withoutCode}),
#pragma once

#include "framework/bytes/codec.h"
#include "framework/sockets/command.h"
#include "framework/sockets/message.h"
#include "framework/text/text.h"
#include "model/messages.h"
#include "model/trace_log.h"

#include <string>

// False when it is too long (a log line says so) or there is no connection.
bool sendPayload(u16 number, const std::string& payload);
void reportUnwritten(u16 number, const std::exception& error);

// The same, and false with a log line when a list or a text is beyond its bound.
template<class... Fields> bool sendRequest(u16 number, const Fields&... fields) {
    Kelm::GrowingStream stream;
    try {
        (write(stream, fields), ...);
    } catch (const Kelm::OutOfBoundException& error) {
        reportUnwritten(number, error);
        return false;
    }
    return sendPayload(number, stream.take());
}

// As many whole characters of a text that players will read as the field holds.
template<std::size_t size> Kelm::fields::Text<size> shownText(std::string_view text) {
    return std::string(Wrap::cutUtf8(text, size - 1));
}

// The trace line of a handler.
struct Trace {
    enum Form { withCode, withoutCode, afterWork };
    Trace(const char* text = nullptr, Form form = withCode) : text(text), form(form) {}
    Trace(std::string (*front)(), const char* text) : front(front), text(text) {} // with something in front

    void write(const std::string& rest = {}) const;

    std::string (*front)() = nullptr;
    const char* text; // null: no line
    Form form = withCode;
};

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

template<class T> T receivePayload(Kelm::Message& message, const Trace& trace) {
    T payload;
    readPayload(message, payload);
    if (!trace.text || trace.form == Trace::afterWork)
        return payload;
    std::string rest;
    if constexpr (requires { payload.code; })
        if (trace.form == Trace::withCode)
            rest = std::to_string(payload.code);
    if constexpr (requires { payload.traceRest(); })
        rest += payload.traceRest();
    trace.write(rest);
    return payload;
}

template<class Area, class Payload>
void receive(Kelm::Message& message, const Trace& trace, void (Area::*method)(const Payload&)) {
    (Area::getInstance().*method)(receivePayload<Payload>(message, trace));
}
template<class Area> void receive(Kelm::Message&, const Trace& trace, void (Area::*method)()) {
    if (trace.form != Trace::afterWork)
        trace.write();
    (Area::getInstance().*method)();
}

Kelm::SessionCommand handlerRow(u16 number, const Trace& trace, void (*handle)(Kelm::Message&, const Trace&));

template<auto method> Kelm::SessionCommand answer(u16 number, const Trace& trace = {}) {
    return handlerRow(number, trace, [](Kelm::Message& message, const Trace& line) { receive(message, line, method); });
}

// A message that changes nothing.
struct NoPayload {};
template<class Payload = NoPayload> Kelm::SessionCommand notice(u16 number, const Trace& trace = {}) {
    return handlerRow(number, trace,
                      [](Kelm::Message& message, const Trace& line) { receivePayload<Payload>(message, line); });
}
