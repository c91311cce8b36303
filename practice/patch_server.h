// A web server for versions, packages and server lists. It tells what was fetched, and fails in
// whatever way a test or a person asks for.
#pragma once

#include <httplib.h>

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace practice {

struct Page {
    std::string bytes;
    int status = 200;
    std::string redirect = "";                // to this address instead
    std::size_t cutAfter = std::string::npos; // the connection breaks after so many bytes
    bool ranges = true;                       // false: always sends everything from the start
    int rangeStatus = 0;                      // without ranges: the status for whoever asks for one
    bool length = true;                       // false: nobody knows how much will come
    int delayMs = 0;                          // before the answer
    int msPerBlock = 0;                       // pause after each 16 KiB
    const char* type = "application/octet-stream";
};

using Pages = std::map<std::string, Page>; // by path
Pages gatewayPages(int port);              // a version without patches, and a list with that server on this machine

class PatchServer {
public:
    explicit PatchServer(int port = 0, Pages pages = {}); // 0: any free one
    ~PatchServer();
    int port() const { return listeningPort; }
    std::string url(const std::string& path) const; // "/version" -> "http://127.0.0.1:…/version"

    void put(const std::string& path, Page page);
    void offerGateway(int port);
    void remove(const std::string& path);
    std::vector<std::string> requests() const;     // "GET /version", "GET /summary.zip bytes=100-"
    void setTalkative(bool on) { talkative = on; } // prints every request

private:
    void answer(const httplib::Request& request, httplib::Response& response);

    httplib::Server server;
    int listeningPort = 0;
    std::thread thread;
    std::atomic<bool> talkative = false;
    mutable std::mutex mutex; // of both below
    Pages pages;
    std::vector<std::string> seen;
};

}
