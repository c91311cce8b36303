// The two ends of a connection whose gateway may compress, each with its sender and its receiver. An end may
// keep messages about the transforms for itself: the gateway takes the client's choice of a dictionary, which
// changes nothing; the client keeps none.
#pragma once

#include "net/toolbox/dict_transform.h"

#include <functional>
#include <map>

class GatewayVariableDictionaryStrategy {
public:
    static constexpr u16 CG_SELECTDICTIONARY_NTF = 125;

    class Side {
    public:
        void open();
        void close();

        // Whether a restored frame was this end's own. One that a handler passes in again is the owner's.
        bool parseMessageDecrypted(std::string_view frame);

        std::unique_ptr<MessageTransStrategy> sender, receiver;
        std::map<u16, std::function<void(Kelm::Message&)>> commands;
        bool parseLocked = false;
    };

    static Side ClientSide(const std::string& clientToGateway, const std::string& gatewayToClient);
    static Side ServerSide(const std::string& clientToGateway, const std::string& gatewayToClient);
};
