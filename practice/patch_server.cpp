#include "patch_server.h"

#include <chrono>
#include <cstdio>
#include <stdexcept>

namespace practice {

static constexpr std::size_t block = 16'384;

Pages gatewayPages(int port) {
    return {{"/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"}},
            {"/serverlist",
             {"ServerNameList=practice\npracticeServerName=Practice\npracticeServerIP=127.0.0.1\n"
              "practiceServerPort=" +
              std::to_string(port) + "\n"}}};
}

PatchServer::PatchServer(int port, Pages given) : pages(std::move(given)) {
    // The library cuts out ranges by itself, so a page without ranges must not show it the question.
    server.set_pre_routing_handler([this](const httplib::Request& request, httplib::Response&) {
        std::lock_guard lock(mutex);
        const auto page = pages.find(request.path);
        if (page != pages.end() && !page->second.ranges)
            const_cast<httplib::Request&>(request).ranges.clear();
        return httplib::Server::HandlerResponse::Unhandled;
    });
    server.Get(".*",
               [this](const httplib::Request& request, httplib::Response& response) { answer(request, response); });
    server.set_keep_alive_max_count(1);
    listeningPort = port ? port : server.bind_to_any_port("127.0.0.1");
    if (listeningPort < 0 || (port && !server.bind_to_port("127.0.0.1", port)))
        throw std::runtime_error("the patch server can't listen on port " + std::to_string(port));
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running())
        std::this_thread::yield();
}

PatchServer::~PatchServer() {
    server.stop();
    thread.join();
}

std::string PatchServer::url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(listeningPort) + path;
}

void PatchServer::put(const std::string& path, Page page) {
    std::lock_guard lock(mutex);
    pages[path] = std::move(page);
}

void PatchServer::offerGateway(int port) {
    for (const auto& [path, page] : gatewayPages(port))
        put(path, page);
}

void PatchServer::remove(const std::string& path) {
    std::lock_guard lock(mutex);
    pages.erase(path);
}

std::vector<std::string> PatchServer::requests() const {
    std::lock_guard lock(mutex);
    return seen;
}

void PatchServer::answer(const httplib::Request& request, httplib::Response& response) {
    Page page;
    {
        std::lock_guard lock(mutex);
        const std::string range = request.get_header_value("Range");
        seen.push_back(request.method + " " + request.path + (range.empty() ? "" : " " + range));
        const auto found = pages.find(request.path);
        if (talkative)
            std::printf("patches: %s%s\n", seen.back().c_str(), found == pages.end() ? " (nothing here)" : "");
        if (found == pages.end()) {
            response.status = 404;
            response.set_content("nothing here", "text/plain");
            return;
        }
        page = found->second;
        if (page.rangeStatus && !range.empty())
            page = {.bytes = "only as a whole", .status = page.rangeStatus};
    }
    if (page.delayMs)
        std::this_thread::sleep_for(std::chrono::milliseconds(page.delayMs));
    if (!page.redirect.empty())
        return response.set_redirect(page.redirect);
    if (page.status != 200)
        response.status = page.status;
    if (!page.length)
        return response.set_chunked_content_provider(
            page.type, [page = std::move(page)](std::size_t offset, httplib::DataSink& sink) {
                const std::size_t count = std::min(page.bytes.size() - offset, block);
                sink.write(page.bytes.data() + offset, count);
                std::this_thread::sleep_for(std::chrono::milliseconds(page.msPerBlock));
                if (offset + count == page.bytes.size())
                    sink.done();
                return true;
            });
    if (page.cutAfter >= page.bytes.size() && !page.msPerBlock)
        return response.set_content(page.bytes, page.type);

    const std::size_t length = page.bytes.size(); // taken before the page moves
    response.set_content_provider(
        length, page.type, [page = std::move(page)](std::size_t offset, std::size_t count, httplib::DataSink& sink) {
            if (offset >= page.cutAfter)
                return false;
            const std::size_t there = std::min(count, page.cutAfter - offset);
            if (!page.msPerBlock) {
                sink.write(page.bytes.data() + offset, there);
                return there == count;
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(page.msPerBlock));
            return sink.write(page.bytes.data() + offset, std::min(there, block));
        });
}

}
