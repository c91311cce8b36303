// A game gateway to practise against: it lets a player in, plays the server of the sample
// (realm.h), and remembers what it was asked. It serves one client at a time and shares no
// code with the game.
//
// The account says what happens, so that a person can try it too:
//   alice  has the player "Al" and enters the game
//   bob    has no player yet and must make one
//   carol  is refused by the town
//   dora   logs in, and then the gateway falls silent
// The password of all of them is "secret". Anyone else is new: an account that registers or logs in for
// the first time has the password that it came with. Users whom the application around the client has
// signed in are welcome with the code "secret".
#pragma once

#include "cipher.h"
#include "realm.h"

#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace practice {

class Gateway {
public:
    explicit Gateway(int port = 0); // 0: any free one
    ~Gateway();
    int port() const { return listeningPort; }

    std::vector<Request> requests() const; // of all connections
    int connections() const { return accepted; }
    void send(int number, const std::string& payload); // unasked
    void sendRaw(const std::string& bytes);            // as it is, cipher and all left out
    void hangUp();
    void setAnswersPings(bool on) { answersPings = on; }
    void setAnswers(bool on) { answers = on; }     // off: it says only what send() tells it to
    void setTalkative(bool on) { talkative = on; } // prints every message

private:
    struct Account {
        std::string digest, player;
        int number;
    };

    void serve();
    void receive(std::string& buffer);
    void answer(const Request& request);
    void login(const std::string& payload);
    void registerAccount(const std::string& payload);
    void listPlayers();
    void createPlayer(const std::string& payload);
    void enterRealm();
    void selectPlayer();
    std::string snapshot() const;

    int listener = -1, client = -1, listeningPort = 0;
    std::atomic<bool> ending = false, answersPings = true, answers = true, talkative = false;
    std::atomic<int> accepted = 0;
    bool silent = false;

    mutable std::recursive_mutex mutex; // of all below
    std::vector<Request> seen;
    Cipher incoming{clientKey()}, outgoing{gatewayKey()};
    std::map<std::string, Account> accounts;
    std::string present;                 // the account that is logged in
    std::map<std::string, Realm> realms; // by account
    Realm* realm = nullptr;              // of the player who is in the game
    std::thread thread;
};

}
