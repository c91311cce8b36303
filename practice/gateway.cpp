/*
 * Runs the server on a thread of its own: serve() waits for a connection or for bytes, receive()
 * cuts the bytes into messages, and answer() handles login and players itself and hands other
 * requests to the current realm, which replies through send(). Tests or other threads may call
 * send() and hangUp() too, so connection, realm and ciphers are guarded by one mutex. It is
 * recursive because serve() already holds it when its own answers take it again. A send that fails
 * hangs up, so after it realm may be null.
 */
#include "gateway.h"

#include <arpa/inet.h>
#include <cstring>
#include <ctime>
#include <netinet/tcp.h>
#include <openssl/evp.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace practice {

namespace {

// Writes the high half of each byte first, in lower case: 0xA7 becomes "a7". login() compares this
// text with the digest that the client sends.
std::string md5(const std::string& input) {
    unsigned char digest[16];
    EVP_Digest(input.data(), input.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string hex;
    for (unsigned char byte : digest)
        for (int half : {byte >> 4, byte & 15})
            hex += "0123456789abcdef"[half];
    return hex;
}

constexpr int wrongUserOrPassword = 12, accountTaken = 33, townRefused = 39;

}

Gateway::Gateway(int port) {
    int number = 7;
    // These get the numbers 7 to 10. Later accounts take the size of the map plus 7, so the fifth
    // goes on with 11.
    for (const char* name : {"alice", "bob", "carol", "dora"})
        accounts[name] = {md5("secret"),
                          name == std::string("bob")     ? ""
                          : name == std::string("alice") ? "Al"
                                                         : name,
                          number++};

    listener = socket(AF_INET, SOCK_STREAM, 0);
    const int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(std::uint16_t(port));
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    // For port 0 the system picks a port in bind(), and getsockname() writes it into the address.
    // Each call gives 0 on success, so the first failure stops the chain.
    if (bind(listener, plain, size) || listen(listener, 1) || getsockname(listener, plain, &size))
        throw std::runtime_error("the gateway can't listen on port " + std::to_string(port));
    listeningPort = ntohs(address.sin_port);
    // Starts last, because serve() uses the listener and the accounts at once.
    thread = std::thread([this] { serve(); });
}

Gateway::~Gateway() {
    // serve() looks at this flag after at most one wait of 20 ms. The listener may be closed only
    // after the join, since the thread polls it until then.
    ending = true;
    thread.join();
    close(listener);
}

void Gateway::serve() {
    std::string buffer;
    while (!ending) {
        const auto awaited = [this] {
            std::lock_guard lock(mutex);
            return client < 0 ? listener : client;
        };
        // The wait happens without the lock, so that other threads can send or hang up meanwhile.
        // Its limit of 20 ms also keeps passTime() going when the client says nothing.
        pollfd waiting{awaited(), POLLIN, 0};
        const bool isReady = poll(&waiting, 1, 20) > 0;
        std::lock_guard lock(mutex);
        if (realm && answers)
            realm->passTime();
        // If the client went away during the wait, the readiness belongs to the old socket. Going
        // on to accept() could then block with the mutex held.
        if (!isReady || waiting.fd != awaited()) // somebody hung up in the meantime
            continue;
        if (client < 0) {
            client = accept(listener, nullptr, nullptr);
            const int on = 1;
            setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            // New ciphers put all key positions back to 0, where a new connection starts.
            incoming = Cipher(clientKey());
            outgoing = Cipher(gatewayKey());
            buffer.clear();
            present.clear();
            // Must follow present.clear(), since the realm is chosen by that name.
            enterRealm(); // that of nobody, for whoever asks without a login
            silent = false;
            ++accepted;
        } else {
            char piece[4096];
            const ssize_t count = recv(client, piece, sizeof piece, 0);
            // 0 means that the client closed the connection, less than 0 an error.
            if (count <= 0) {
                hangUp();
                continue;
            }
            buffer.append(piece, std::size_t(count));
            receive(buffer);
        }
    }
    hangUp();
}

// TCP may split messages or join them, so an unfinished one stays in the buffer until more
// arrives, and finished ones are answered in order. The length counts its own two bytes: a body of
// 17 bytes comes with 19.
void Gateway::receive(std::string& buffer) {
    while (buffer.size() >= 2) {
        const std::size_t length = std::uint8_t(buffer[0]) | std::size_t(std::uint8_t(buffer[1])) << 8;
        if (buffer.size() < length)
            return;
        const auto clear = incoming.reveal(buffer.substr(2, length - 2));
        buffer.erase(0, length);
        if (!clear || clear->size() < 2) {
            std::printf("gateway: a message that isn't one\n");
            return hangUp();
        }
        Request request{std::uint8_t((*clear)[0]) | std::uint8_t((*clear)[1]) << 8, clear->substr(2)};
        if (talkative)
            std::printf("gateway: asked %d (%zu bytes)\n", request.number, request.payload.size());
        seen.push_back(request);
        answer(request);
    }
}

void Gateway::answer(const Request& request) {
    // Stands before the test for silence, so pings are answered even after dora's login or
    // setAnswers(false).
    if (request.number == ask::ping && answersPings)
        return send(tell::pong, "");
    if (silent || !answers)
        return;
    switch (request.number) {
    case ask::login:
        return login(request.payload);
    case ask::registration:
        return registerAccount(request.payload);
    case ask::players:
        return listPlayers();
    case ask::newPlayer:
        return createPlayer(request.payload);
    case ask::choosePlayer:
        return selectPlayer();
    case ask::homeLoaded:
        return send(tell::homeLoaded, u16(0) + u16(0));
    case ask::joinTown:
        if (present == "carol") {
            send(tell::townJoined, u16(townRefused) + u16(0));
            return hangUp();
        }
        send(tell::townJoined, u16(0) + u16(1) + u16(1));
        return send(tell::homeLinked, "");
    }
    // answerCity() and answerCards() do nothing for a number that isn't theirs, so a request can
    // be offered to one theme after the other.
    for (const auto theme : {&Realm::answerCity, &Realm::answerCards, &Realm::answerOthers, &Realm::answerBattle})
        if (realm) // an answer may have found the client gone
            (realm->*theme)(request);
}

void Gateway::login(const std::string& payload) {
    std::string rest = payload.substr(1); // a byte for the way of signing in
    const std::string name = takeText(rest);
    const bool isSigned = payload[0] == 2; // by the application around the client
    if (isSigned)
        takeText(rest); // the sign itself
    // An ordinary login brings the digest itself; a signed one brings the clear code, which is
    // hashed here.
    const std::string word = takeText(rest), digest = isSigned ? md5(word) : word;
    const Account fresh{isSigned ? md5("secret") : digest, "", int(accounts.size()) + 7};
    // try_emplace() leaves a known account as it is, so its own digest decides. A new name is
    // stored with the digest it came with and passes, or, if signed, with that of "secret".
    const Account& account = accounts.try_emplace(name, fresh).first->second;
    if (account.digest != digest)
        return send(tell::loginResult, u16(wrongUserOrPassword));
    present = name;
    send(tell::loginResult, u16(0) + u32(account.number) + text(name) + u8(0) + u32(0));
    // Set after the reply, so that dora still learns that her login succeeded.
    silent = name == "dora";
}

void Gateway::registerAccount(const std::string& payload) {
    std::string rest = payload;
    const std::string name = takeText(rest);
    rest.erase(0, 1); // no further entries
    // An account that exists keeps its digest and player. Registering doesn't log in: present
    // changes only with login().
    const bool fresh = accounts.try_emplace(name, Account{takeText(rest), "", int(accounts.size()) + 7}).second;
    send(tell::registrationResult, fresh ? u16(0) + text(name) + u32(0) : u16(accountTaken) + text(name));
}

// at() throws for an unknown account, so callers first check that somebody is logged in. The
// player's id is the account's number plus 2, for alice 9.
std::string Gateway::snapshot() const {
    const Account& account = accounts.at(present);
    return u32(account.number + 2) + text(account.player) + u8(0) + u32(0);
}

void Gateway::listPlayers() {
    if (!accounts.contains(present))
        return;
    const bool any = !accounts[present].player.empty();
    send(tell::playerList, u16(0) + (any ? u8(1) + snapshot() : u8(0)));
}

void Gateway::createPlayer(const std::string& payload) {
    if (!accounts.contains(present))
        return;
    std::string rest = payload;
    accounts[present].player = takeText(rest);
    send(tell::playerMade, u16(0) + snapshot());
}

// The first visit creates the realm. It stays in the map after a hang-up, so the player finds the
// same city on the next connection, and a map doesn't move its elements, so the pointer stays
// valid.
void Gateway::enterRealm() {
    realm = &realms[present];
    realm->send = [this](int number, const std::string& payload) { send(number, payload); };
}

void Gateway::selectPlayer() {
    if (!accounts.contains(present))
        return;
    const Account& account = accounts[present];
    enterRealm();
    realm->playerId = account.number + 2;
    realm->name = account.player;
    if (realm->buildings.empty())
        realm->foundCity();
    send(tell::playerChosen, u16(0) + u32(account.number) + u32(account.number + 2));
    const std::int64_t now = std::time(nullptr);
    send(tell::playerBase, text(account.player) + u8(0) + u32(now) + u32(now - 10'000));
}

std::vector<Request> Gateway::requests() const {
    std::lock_guard lock(mutex);
    return seen;
}

// Hiding and sending share one lock, because packets must leave in the order in which they used up
// the key. A payload of 4 bytes makes 6 with its number, 8 padded, 9 with the padding's length,
// and 11 is the length sent.
void Gateway::send(int number, const std::string& payload) {
    std::lock_guard lock(mutex);
    const std::string body = outgoing.hide(u16(number) + payload);
    if (talkative)
        std::printf("gateway: says %d (%zu bytes)\n", number, payload.size());
    sendRaw(u16(int(body.size()) + 2) + body);
}

void Gateway::sendRaw(const std::string& bytes) {
    std::lock_guard lock(mutex);
    // MSG_NOSIGNAL turns a broken connection into an error here; otherwise SIGPIPE could end the
    // program. Without a client the bytes are dropped.
    if (client >= 0 && ::send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL) < 0)
        hangUp();
}

// Can be called again without harm when no client is left. Only the pointer to the realm is
// cleared, not the realm.
void Gateway::hangUp() {
    std::lock_guard lock(mutex);
    if (client >= 0) {
        shutdown(client, SHUT_RDWR); // at once: poll() may hold on to what is only closed
        close(client);
    }
    client = -1;
    realm = nullptr;
}

}
