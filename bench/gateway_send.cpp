// bench: net
// Requests on their way to the gateway beside their bare encryption. Measured up to the send buffer:
// what the system takes to send it comes on top, once per pass.
// limit: sendRequests/512 encryptOnly/512 1.2
#include "framework/service/clock.h"
#include "net/net_message.h"
#include "net/test_host.h"

#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/des.h>

#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>
#include <unistd.h>

namespace {

constexpr u16 port = 47'811;
constexpr int messagesPerPass = 20;

// Connects to a thread that reads everything and answers nothing.
NetMessage& connectedGateway() {
    if (NetMessage::exists())
        return NetMessage::getInstance();

    static TestHost host;
    host.keys = {std::string(574, 'c'), std::string(695, 'g')};
    host.configured.addresses = "127.0.0.1";
    host.configured.ports = std::to_string(port);

    const int listening = socket(AF_INET, SOCK_STREAM, 0), on = 1;
    setsockopt(listening, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (bind(listening, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || listen(listening, 1) != 0)
        std::abort();
    std::thread([listening] {
        const int peer = accept(listening, nullptr, nullptr);
        static char sink[1 << 20];
        while (read(peer, sink, sizeof sink) > 0) {
        }
    }).detach();

    Kelm::Clock::create();
    Kelm::Selector::create();
    NetMessage& gateway = NetMessage::create();
    gateway.setHost(host);
    Kelm::Service::getInstance().start();
    gateway.tryConnect(std::nullopt);
    while (!gateway.isConnected())
        Kelm::Service::getInstance().runOnce();
    return gateway;
}

void sendRequests(benchmark::State& state) {
    NetMessage& gateway = connectedGateway();
    const std::string payload(state.range(0) - 2, 'x');
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < messagesPerPass; ++i)
            if (!gateway.sendMessage(324, payload))
                state.SkipWithError("the reader is too slow");
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        Kelm::Service::getInstance().runOnce();
    }
    state.SetBytesProcessed(state.iterations() * messagesPerPass * state.range(0));
}

void encryptOnly(benchmark::State& state) {
    const std::string body(state.range(0), 'x');
    std::string cipher(body.size() + 8, 0);
    for (auto _ : state) {
        for (int i = 0; i < messagesPerPass; ++i) {
            DES_cblock vector{}, key{1, 2, 3, 4, 5, 6, 7, 8};
            DES_key_schedule schedule;
            DES_set_key_unchecked(&key, &schedule);
            DES_ncbc_encrypt(reinterpret_cast<const u8*>(body.data()), reinterpret_cast<u8*>(cipher.data()),
                             long(body.size()), &schedule, &vector, DES_ENCRYPT);
            benchmark::DoNotOptimize(cipher.data());
        }
    }
    state.SetBytesProcessed(state.iterations() * messagesPerPass * state.range(0));
}

BENCHMARK(encryptOnly)->Arg(64)->Arg(512)->Arg(8192);
BENCHMARK(sendRequests)->UseManualTime()->Arg(64)->Arg(512)->Arg(8192);

}
