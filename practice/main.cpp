// Patch server and game gateway in one program, to play against without any other server.
//
//   practice [--patch-port N] [--gateway-port N] [--folder DIR]
//
// The files of DIR are offered under their names, beside "/version" and "/serverlist".

#include "gateway.h"
#include "patch_server.h"

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

int main(int argc, char** argv) {
    int patchPort = 8650, gatewayPort = 8651;
    std::string folder;
    for (int i = 1; i + 1 < argc; i += 2) {
        const std::string option = argv[i];
        if (option == "--patch-port")
            patchPort = std::atoi(argv[i + 1]);
        else if (option == "--gateway-port")
            gatewayPort = std::atoi(argv[i + 1]);
        else if (option == "--folder")
            folder = argv[i + 1];
    }
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    sigprocmask(SIG_BLOCK, &ends, nullptr);

    try {
        practice::Gateway gateway(gatewayPort);
        gateway.setTalkative(true);
        practice::PatchServer patches(patchPort);
        patches.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
        patches.put("/serverlist", {"ServerNameList=practice\npracticeServerName=Practice\npracticeServerIP=127.0.0.1\n"
                                    "practiceServerPort=" +
                                    std::to_string(gateway.port()) + "\n"});
        if (!folder.empty())
            for (const auto& file : std::filesystem::directory_iterator(folder)) {
                std::ifstream stream(file.path(), std::ios::binary);
                patches.put("/" + file.path().filename().string(),
                            {std::string(std::istreambuf_iterator<char>(stream), {})});
            }
        std::printf("patches at %s, gateway at port %d\n", patches.url("/version").c_str(), gateway.port());
        int signal;
        sigwait(&ends, &signal);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
