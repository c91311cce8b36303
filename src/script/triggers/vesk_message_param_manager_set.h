// Named parameters that travel with the custom events of the scripts. The incoming ones belong to the
// event being handled; the outgoing ones are collected by the running script for the events that it
// is about to send. Both are stacks, since deliveries nest.
#pragma once

#include "framework/service/service.h"
#include "script/vesk_game.h"

#include <deque>

class VeskMessageParamManager_Set : public Kelm::Singleton<VeskMessageParamManager_Set> {
public:
    // Around the raise of a custom event: `params` are what its handlers read.
    class Incoming {
    public:
        explicit Incoming(VeskMessageParams params) { getInstance().incoming.push_back(std::move(params)); }
        Incoming(const Incoming&) = delete;
        ~Incoming() { getInstance().incoming.pop_back(); }
    };
    // Around the delivery of a message to one space: an empty list for what its scripts send.
    class Outgoing {
    public:
        Outgoing() { getInstance().outgoing.emplace_back(); }
        Outgoing(const Outgoing&) = delete;
        ~Outgoing() { getInstance().outgoing.pop_back(); }
    };

    // What the running script has collected, to be handed to the raiser of a custom event.
    VeskMessageParams getCurBackList() const { return outgoing.empty() ? VeskMessageParams() : outgoing.back(); }

    const Kelm::TinyBinary* findMessageParam(const std::string& name) const;      // null: absent
    Kelm::TinyBinary getMessageParam(const std::string& name) const;              // absent: empty, and a trace line
    void setMessageParam(const std::string& name, const Kelm::TinyBinary& value); // lost outside a delivery
    void cloneAllMessageParam();                                                  // from the incoming to the outgoing

private:
    std::deque<VeskMessageParams> incoming, outgoing;
};
