// The records of the script console's messages. A reply begins with a u16 result; the rest of it is
// written where the request is answered (vesk_client.cpp).
#pragma once

#include "framework/bytes/record.h"

#include <utility>

namespace VeskProto {

using namespace Kelm::fields;

enum Result : u16 {
    done = 0,
    failed = 1,
    noSpace = 2,
    noItem = 3,
    notLoggedIn = 4,
    nameTaken = 5,
    noEvent = 6,
};

struct Nothing {};
struct Login {
    Text<33> account, password;
};
struct Chunk {
    Text<3001> text;
};
struct BeginScript {
    Text<101> path;
    u32 scriptLength{}, saveLength{};
    Text<65> title;
    u8 type{};
};
struct FileName {
    Text<101> name; // below the script folder, without its ending
};
struct ReloadSpace {
    u16 space{};
    Text<101> script;
    u8 closeOnFailure{};
};
struct SpaceType {
    u8 type{};
};
struct Space {
    u16 space{}; // its place in the bank
};
struct Item { // a trigger or an event
    u16 space{}, id{};
};
struct CreateTrigger {
    u16 space{};
    Text<65> name;
};
struct SetCondition {
    u16 space{}, trigger{};
    Text<1001> body;
};
struct BeginAction {
    u16 space{}, trigger{};
    u32 length{};
};
struct RunText {
    u16 space{};
    Text<3001> text;
};

// An event type by its number, or by its name: any kind but 0.
struct ByNumber {
    u16 type{};
};
struct ByName {
    Text<65> name;
};
template<std::size_t... kinds>
Choice<u8, On<ByNumber, 0>, On<ByName, kinds + 1 ...>> numberOrName(std::index_sequence<kinds...>);
using Vesk_EventType = decltype(numberOrName(std::make_index_sequence<255>()));

struct P_TS_CreateEvent_Req {
    u16 space{};
    Text<65> name;
    Vesk_EventType type;
    std::vector<Text<301>> arguments;
    u16 trigger{};
};

// Items of lists.
struct SpaceItem {
    u16 space{};
    Text<65> name;
    Text<101> script;
};
struct TriggerItem {
    u16 id{};
    Text<65> name;
    u8 on{};
};
struct EventItem {
    u16 id{};
    Text<65> name;
    Vesk_EventType type;
    u16 trigger{}; // 0xFFFF: unbound
    u8 on{};
};
struct EventInformation {
    Text<65> name;
    Vesk_EventType type;
    u8 on{};
    u16 trigger{};
};
struct ScriptItem {
    Text<101> path;
    Text<65> title;
    u8 type{};
};

}
