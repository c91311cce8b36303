// Patch server and game gateway in one program, to play against without any other server.
#include "gateway.h"
#include "patch_server.h"

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

static const char* const usage = "practice [options]\n"
                                 "\n"
                                 "  --patch-port N     8650 unless given; 0 is any free one\n"
                                 "  --gateway-port N   8651 unless given\n"
                                 "  --folder DIR       its files are offered beside /version and /serverlist\n";

int main(int argc, char** argv) {
    int patchPort = 8650, gatewayPort = 8651;
    std::string folder;
    // Options come in pairs with their values. argv[argc] is null, so a last option without a
    // value finds null here and ends in the error message.
    for (int i = 1; i < argc; i += 2) {
        const std::string option = argv[i];
        const char* const value = argv[i + 1];
        if (option == "--help") {
            std::fputs(usage, stdout);
            return 0;
        }
        if (value && option == "--patch-port") {
            patchPort = std::atoi(value);
        } else if (value && option == "--gateway-port") {
            gatewayPort = std::atoi(value);
        } else if (value && option == "--folder") {
            folder = value;
        } else {
            std::fprintf(stderr, "practice: %s needs a value, or is unknown\n\n%s", option.c_str(), usage);
            return 2;
        }
    }
    // Writes out each line at once, even when the output goes to a pipe or a file.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    // Must happen before the gateway starts its thread, which inherits the mask. SIGINT and
    // SIGTERM then stay pending for sigwait() instead of ending the program on the spot.
    sigprocmask(SIG_BLOCK, &ends, nullptr);

    try {
        practice::Gateway gateway(gatewayPort);
        gateway.setTalkative(true);
        // The gateway comes first, because with port 0 its number is known only once it listens.
        practice::Pages pages = practice::gatewayPages(gateway.port());
        if (!folder.empty())
            for (const auto& file : std::filesystem::directory_iterator(folder)) {
                // Each file is read whole at the start, so later changes on disk aren't offered.
                // The path is the bare file name; a file named "version" takes the place of the
                // page /version.
                std::ifstream stream(file.path(), std::ios::binary);
                pages["/" + file.path().filename().string()] = {
                    std::string(std::istreambuf_iterator<char>(stream), {})};
            }
        practice::PatchServer patches(patchPort, std::move(pages));
        patches.setTalkative(true);
        std::printf("patches at %s, gateway at port %d\n", patches.url("/version").c_str(), gateway.port());
        int signal;
        // Holds main() until a signal comes. Leaving the block then destroys the patch server
        // first and the gateway after it, whose destructor ends its thread.
        sigwait(&ends, &signal);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
