// Numbered messages, as they travel between programs:
//
//     [u16 length of the whole frame][u16 number][payload]
//
// To send one, encode a record and hand over its bytes: session.sendMessage(324, encode(record)).
// A received one is read in place: read(message, record).
#pragma once

#include "framework/bytes/stream.h"

#include <array>
#include <string_view>

namespace Kelm {

// A received message: a stream over its payload. The frame's bytes must outlive it. What reads
// beyond them throws OutOfBoundException "Message[number] …".
class Message : public BufferStream {
public:
    static constexpr std::size_t sizeMax = 16'384; // of a whole frame
    static constexpr std::size_t lengthSize = 2;
    static constexpr std::size_t headerSize = 4;

    explicit Message(std::string_view frame); // throws when the frame is too short for a number
    Message(const Message&) = delete;
    Message& operator=(const Message&) = delete;

    u16 ID() const { return number; }
    std::string_view frame() const { return bytes; }

private:
    std::string_view bytes;
    u16 number;
};

// The frame of a message to send. Throws OutOfBoundException when the payload is too long.
class MessageFrame {
public:
    MessageFrame(u16 number, std::string_view payload);
    operator std::string_view() const { return {bytes.data(), size}; }

private:
    std::array<char, Message::sizeMax> bytes;
    std::size_t size;
};

// One message with the payload of the first, then that of the second. Throws when both are too long for it.
MessageFrame transferMessageJoinMessage(u16 number, const Message& first, const Message& second);

}
