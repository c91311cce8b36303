// A web server for versions, packages and server lists. It tells what was fetched, and fails in
// whatever way a test or a person asks for.
#pragma once

#include <httplib.h>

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
    int delayMs = 0;                          // before the answer
    int msPerBlock = 0;                       // pause after each 16 KiB
};

class PatchServer {
public:
    explicit PatchServer(int port = 0); // 0: any free one
    ~PatchServer();
    int port() const { return listeningPort; }
    std::string url(const std::string& path) const; // "/version" -> "http://127.0.0.1:…/version"

    void put(const std::string& path, Page page);
    void offerGateway(int port); // a version without patches, and a list with that server on this machine
    void remove(const std::string& path);
    std::vector<std::string> requests() const; // "GET /version", "GET /summary.zip bytes=100-"

private:
    void answer(const httplib::Request& request, httplib::Response& response);

    httplib::Server server;
    int listeningPort = 0;
    std::thread thread;
    mutable std::mutex mutex; // of both below
    std::map<std::string, Page> pages;
    std::vector<std::string> seen;
};

}
