/*
 * Pairs the transforms of both ends so that one end's sender and the other's receiver share kind
 * and key, and lets an end consume messages by their ID.
 */
#include "net/toolbox/gateway_sides.h"

using Sides = GatewayVariableDictionaryStrategy;

Sides::Side Sides::ClientSide(const std::string& clientToGateway, const std::string& gatewayToClient) {
    return {makeDesMaskStrategy(clientToGateway), makeVariableDictMaskStrategy(gatewayToClient), {}};
}

Sides::Side Sides::ServerSide(const std::string& clientToGateway, const std::string& gatewayToClient) {
    return {makeVariableDictMaskStrategy(gatewayToClient),
            makeDesMaskStrategy(clientToGateway),
            {{CG_SELECTDICTIONARY_NTF, [](Kelm::Message& name) { name.readString(33); }}}};
}

void Sides::Side::open() {
    sender->open();
    receiver->open();
}

void Sides::Side::close() {
    sender->close();
    receiver->close();
}

bool Sides::Side::parseMessageDecrypted(std::string_view frame) {
    if (parseLocked || commands.empty())
        return false;
    Kelm::Message message(frame);
    const auto command = commands.find(message.ID());
    if (command == commands.end())
        return false;
    // A handler that passes a frame in again gets false while the lock holds; the destructor
    // releases it even when the handler throws.
    const struct Lock {
        bool& locked;
        ~Lock() { locked = false; }
    } lock{parseLocked = true};
    command->second(message);
    return true;
}
