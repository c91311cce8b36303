// Plays the whole sample, from its installation on. Fails on whatever the game complains of.
#include "sample/tour/stations.h"

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr const char* usage = "tour [options]\n"
                              "\n"
                              "  --pictures DIR   gets a picture of each screen, or of the failure\n"
                              "  --storage DIR    the game's files stay in a new folder below it; else they go\n"
                              "  --size WxH       of the window, 960x640 unless given\n";

void play(Player& player) {
    player.waitFor("log in");
    player.look("login");
    player.tap("log in"); // the fields hold a player of the practice server
    player.waitFor("player", "Al");
    // The order matters. The guide leaves the gold that buildTheCity expects, the first battle
    // needs untrained cards and the second trained ones, and findTheCityAsItWas logs in anew
    // before the cards are looked at again.
    for (const auto station : {followTheGuide, buildTheCity, loseABattle, trainACard, readTheRanking, fightABattle,
                               findTheCityAsItWas, findTheCardsAsTheyWere})
        station(player);
}

bool takeTour(const Player::Options& options) {
    Player player(options);
    // Comes after the player is made, because the game sets its own handlers as it starts and
    // would replace these.
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) // the game would end after its frame; a script may hang in one
        std::signal(signal, SIG_DFL);
    std::vector<std::string> faults;
    try {
        play(player);
    } catch (const std::runtime_error& error) {
        // The first failure ends the play, but the complaints are still collected below, as they
        // may tell the cause.
        faults.push_back(error.what());
        player.look("failure");
    }
    // findTheCityAsItWas hangs up on purpose, so the two messages of a lost connection are no
    // faults.
    for (const std::string& line : player.complaints()) // but for the connection that was cut
        if (line.find("Connection Disconnected") == line.npos && line.find("Service Offline") == line.npos)
            faults.push_back(line);
    for (const std::string& fault : faults)
        std::fprintf(stderr, "tour: %s\n", fault.c_str());
    return faults.empty();
}

}

int main(int argc, char** argv) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0); // for whoever follows the log of a tour
    Player::Options options;
    fs::path keptIn;
    // Options come in pairs. After the last one argv holds a null pointer, so a missing value can
    // be read and falls through to the error.
    for (int i = 1; i < argc; i += 2) {
        const std::string option = argv[i];
        const char* const value = argv[i + 1];
        unsigned width = 0, height = 0;
        if (value && option == "--pictures") {
            options.pictures = fs::absolute(value);
        } else if (value && option == "--storage") {
            // The folder must exist already, since only the one below it is made.
            keptIn = fs::absolute(value);
        } else if (value && option == "--size" && std::sscanf(value, "%4ux%4u", &width, &height) == 2 && width &&
                   height) {
            options.window = {width, height};
        } else if (option == "--help") {
            std::fputs(usage, stdout);
            return 0;
        } else {
            std::fprintf(stderr,
                         "tour: it can't take %s %s. Without a display ./run plays the tour; for the game's own\n"
                         "options, let the first one be --headless.\n\n%s",
                         option.c_str(), value ? value : "", usage);
            return 2;
        }
    }
    // mkdtemp writes the name it has chosen over the six X, so the string must be writable and
    // holds the real path afterwards.
    std::string storage = (keptIn.empty() ? fs::temp_directory_path() : keptIn) / "tour-XXXXXX";
    if (!mkdtemp(storage.data())) {
        std::perror(storage.c_str());
        return 1;
    }
    options.storage = storage + "/";
    // The player lives inside takeTour, so the game is gone before its files are removed.
    const bool passed = takeTour(options);
    if (keptIn.empty())
        fs::remove_all(storage);
    // 0 for a tour without faults, 1 for a failed one or a folder that couldn't be made, 2 for
    // wrong options.
    return passed ? 0 : 1;
}
