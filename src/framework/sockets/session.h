// A connected socket that exchanges numbered messages and never waits. Its owner calls routine()
// once per service pass: what has arrived goes to the handlers, what was sent before leaves.
// Programs use its two kinds: SessionC connects to a server, SessionS belongs to a SessionBank
// that listens.
#pragma once

#include "framework/sockets/command.h"
#include "framework/sockets/selector.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

struct sockaddr;

namespace Kelm {

// Silence, in milliseconds, after which a session asks for a sign of life; the last one ends the
// connection.
using SysPingTime = std::vector<u32>;
inline const SysPingTime g_sysPingTime = {30'000, 40'000, 50'000, 60'000};

// Why a connection ended.
enum SessionError : int {
    PEER_CLOSED = -2,
    PING_TIMEOUT = -3,
    SEND_BUFFER_FULL = -4,
    BAD_MESSAGE_LENGTH = -6,
    HANDLER_FAILED = -7,
    RECEIVE_FAILED = -9,
    SENT_NOTHING = -10,
    SEND_FAILED = -11,
    RECEIVE_BUFFER_FULL = -14,
};

struct BufferRule {
    std::size_t size; // at first
    bool growable = false;
    std::size_t sizeMax = 10'485'760;
};

// Bytes that arrive at the end and leave at the front.
class DataBuffer {
public:
    explicit DataBuffer(const BufferRule& rule);

    void open();
    void close(); // empties; memory beyond the rule's first size is given back

    std::string_view data() const { return {bytes.get() + offset, size}; }
    void consume(std::size_t count); // the bytes stay in place until the next call of room() or push()
    std::span<char> room();          // all free space, in one piece
    void commit(std::size_t count) { size += count; }
    bool push(std::string_view source); // false when it doesn't fit, and the rule allows no growth
    bool grow();

    bool hasDoubled() const { return capacity >= 2 * rule.size; }
    std::size_t getCapacity() const { return capacity; }

private:
    BufferRule rule;
    std::unique_ptr<char[]> bytes;
    std::size_t capacity = 0, offset = 0, size = 0;
};

class Session : public Selectable {
public:
    explicit Session(const BufferRule& sendRule = {131'072}, const BufferRule& receiveRule = {32'768});
    virtual ~Session();

    // Takes a connected socket; on false it still belongs to the caller.
    bool openForSocket(int socket, const sockaddr* address);
    virtual bool open();  // the part of it that a kind of session extends: begins a new connection
    virtual void close(); // what was sent before still leaves
    bool isSocketValid() const { return socket != -1; }

    bool routine(); // false when the connection is broken: getError() says why, the owner closes it

    // Queues a message for a later pass. False, and never an exception, when the session is closed
    // or broken or the payload is too long.
    bool sendMessage(u16 number, std::string_view payload = {});
    void flush(); // at once, as far as the system takes it: when no pass may follow
    bool requestPing();
    bool checkVersion(); // tells the other side our protocol version

    void setSysPingTime(SysPingTime intervals) { pingIntervals = std::move(intervals); }
    // Once a pass has handled frames of so many bytes, the rest waits for the next; 0: no limit. The
    // last pass of a broken connection handles all that has arrived.
    void setUnpackLimit(u32 bytes) { unpackLimit = bytes; }

    int getError() const { return error; }         // the first one of this connection, 0 for none
    int getLastErrno() const { return lastErrno; } // of the last failed send or receive
    const std::string& getPeerAddress() const { return peerAddress; }
    u16 getPeerPort() const { return peerPort; }
    const std::string& getLocalAddress() const { return localAddress; }
    u16 getLocalPort() const { return localPort; }

protected:
    // Whole frames on their way out and in. A kind of session may look at them or change them on
    // the way to Session::sendFrame and to its handlers.
    virtual bool sendFrame(std::string_view frame);
    virtual bool parseFrame(std::string_view frame) = 0; // of at least 2 bytes; false ends the connection

    bool isInUnpack() const { return inUnpack; }
    void setError(int code) { error = error ? error : code; } // the next routine() is the last one
    void setPeer(std::string address, u16 port) { peerAddress = std::move(address), peerPort = port; }

private:
    class Unpacking;

    void receiveOnce();
    void checkPing();
    void unpack();

    int socket = -1;
    std::string peerAddress, localAddress;
    u16 peerPort = 0, localPort = 0;
    DataBuffer sendBuffer, receiveBuffer;
    SysPingTime pingIntervals = g_sysPingTime;
    std::size_t pingStage = 0;
    i64 lastReceiveTime = 0;  // milliseconds
    bool inUnpack = false;    // handlers are running; what they send must wait
    u32 connectionSerial = 0; // a handler may close the connection; the unpack loop looks here
    u32 unpackLimit = 0;
    int error = 0;
    int lastErrno = 0;
};

}

namespace Common {

// Four intervals, each a sixth of the total longer than the one before.
inline void setSysPingTime(Kelm::SysPingTime& intervals, u32 total) {
    const u32 step = total / 6;
    intervals = {step, 2 * step, 3 * step, 4 * step};
}

}
