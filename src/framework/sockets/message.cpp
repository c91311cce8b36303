#include "framework/sockets/message.h"

namespace Kelm {

namespace {

struct MessageExceptionMethod : BufferStream::ExceptionMethod {
    void onException(BufferStream& stream, const char* text) override {
        throwMessageOutOfBoundException("Message[%d] %s", static_cast<Message&>(stream).ID(), text);
    }
} naming;

}

Message::Message(std::string_view frame) : bytes(frame) {
    BufferStream header(frame.substr(lengthSize));
    header.readData(&number, sizeof number);
    resetForReadOnly(frame.data() + headerSize, frame.data() + frame.size());
    setExceptionMethod(&naming);
}

MessageFrame::MessageFrame(u16 number, std::string_view payload) : size(Message::headerSize + payload.size()) {
    if (size > Message::sizeMax)
        throwMessageOutOfBoundException("Message[%d] %s", number, "Write Data > Buffer Size !");

    BufferStream stream(bytes.data(), bytes.data() + bytes.size());
    const u16 length = static_cast<u16>(size);
    stream.writeData(&length, sizeof length);
    stream.writeData(&number, sizeof number);
    stream.writeData(payload.data(), payload.size());
}

MessageFrame transferMessageJoinMessage(u16 number, const Message& first, const Message& second) {
    const std::string_view payload = first.frame().substr(Message::headerSize);
    const std::string_view more = second.frame().substr(Message::headerSize);
    const std::size_t size = first.frame().size() + more.size();
    if (size >= Message::sizeMax)
        throwMessageOutOfBoundException("[ID:%d] Transfer Message::OUTPUT_SZIE(%d) > NETWORK_BUF_SIZE", number,
                                        int(size));
    return {number, std::string(payload).append(more)};
}

}
