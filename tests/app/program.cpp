// The program itself, as a player starts it.
#include "app/game.h"
#include "engine/files/image.h"

#include <csignal>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Ended {
    int code; // -1: by a signal
    std::string output;
};

// Stands for a moment and not for output: run() then signals without waiting for a line.
const std::string whileSetUp = "while set up";

// The game is the first to catch SIGTERM. Most of the set-up comes after that.
bool isBeingSetUp(pid_t program) {
    // SigCgt is a hexadecimal mask of the signals that are caught, with signal n at bit n - 1:
    // SIGTERM is 15, so bit 14, or 4000. If the status can't be read, the answer is no.
    std::ifstream status("/proc/" + std::to_string(program) + "/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("SigCgt:"))
            return std::stoull(line.substr(7), nullptr, 16) >> (SIGTERM - 1) & 1;
    return false;
}

// Runs the program until it ends. When a line shows up in its output, it gets the signal, and twice: so does a
// terminal that closes.
Ended run(Lines options, const std::string& line = "", int signal = SIGTERM) {
    int ends[2];
    EXPECT_EQ(pipe(ends), 0);
    options.insert(options.begin(), PROGRAM);
    std::vector<char*> arguments;
    for (std::string& option : options)
        arguments.push_back(option.data());
    // execv() finds the end of the list by this null. The pointers lead into options, which must
    // not change from here on.
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        dup2(ends[1], STDOUT_FILENO);
        dup2(ends[1], STDERR_FILENO);
        close(ends[0]);
        execv(PROGRAM, arguments.data());
        // Reached if execv() fails. _exit() leaves the parent's exit handlers and buffered output
        // alone.
        _exit(127);
    }
    // The parent has to close its writing end, or read() would never come to the end of the
    // output.
    close(ends[1]);
    Ended ended;
    // Without a line no signal is sent, and the program has to end by itself.
    bool signalled = line.empty();
    if (line == whileSetUp) {
        for (int tries = 0; tries < 30'000 && !isBeingSetUp(child); ++tries)
            usleep(1000);
        signalled = true;
        kill(child, signal);
    }
    char bytes[4096];
    // Reading goes on after the signal: it collects the last words and keeps the program from
    // blocking on a full pipe.
    for (ssize_t count; (count = read(ends[0], bytes, sizeof bytes)) > 0;) {
        ended.output.append(bytes, std::size_t(count));
        // Searches everything so far, as a line can be split between two reads.
        if (!signalled && ended.output.find(line) != std::string::npos) {
            signalled = true;
            kill(child, signal);
            kill(child, signal);
        }
    }
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    ended.code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return ended;
}

struct Program : testing::Test {
    practice::PatchServer server;
    Scratch folder;
    Entries package = smallestPackage(server.url("/version"));

    Program() {
        // Release 1.0 as in the package and no patch, so the start goes straight to the login. The
        // script flushes because output to a pipe is buffered, and run() would wait for the line
        // in vain.
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n"});
        package["assets/Resources/VeskScripts/login.lua"] =
            script("listen('EvReturnLogin', {}, function() print('login screen') io.flush() end)");
    }
    Lines options() const {
        // --headless stays last, since one test overwrites the last option.
        return {"--package", folder.path + "game.zip", "--storage", folder.path + "storage", "--headless"};
    }
    std::string marker() const { return folder.path + "storage/Android/data/dev.zadudazu/Resources/marker"; }
};

TEST_F(Program, installsOnceForARelease) {
    folder.zip("game.zip", package);
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        // SIGTERM marks the first start, which finds no marker. The later two must leave the one
        // written here.
        const Ended ended = run(options(), "login screen", signal);
        ASSERT_EQ(ended.code, 0) << ended.output;
        EXPECT_EQ(std::filesystem::exists(marker()), signal != SIGTERM) << "the second start keeps what is there";
        std::ofstream(marker()) << "here";
    }
    package["assets/Resources/login.conf"] = "PatchVersionUrl=" + server.url("/version") + "\nGameBinaryVersion=1.1\n";
    // The server names the new release too; the package has to be packed again to hold it.
    server.put("/version", {"PelixBinaryRelease=1.1\nPatchActiveVer=\nPatchSummaryVer=\n"});
    folder.zip("game.zip", package);
    EXPECT_EQ(run(options(), "login screen").code, 0);
    EXPECT_FALSE(std::filesystem::exists(marker())) << "another release";
}

TEST_F(Program, endsForASignalThatCameWhileItWasSetUp) {
    folder.zip("game.zip", package);
    Lines all = options();
    // A lost signal would let the program run on to the login screen and end after 300 frames,
    // which the last check notices.
    all.insert(all.end(), {"--frames", "300"});
    const Ended ended = run(all, whileSetUp, SIGHUP);
    EXPECT_EQ(ended.code, 0) << ended.output;
    EXPECT_EQ(ended.output.find("login screen"), std::string::npos);
}

TEST_F(Program, endsAScriptThatLoopsForEver) {
    package["assets/Resources/VeskScripts/login.lua"] =
        script("listen('EvReturnLogin', {}, function() print('login screen') io.flush() while true do end end)");
    folder.zip("game.zip", package);
    const Ended ended = run(options(), "login screen", SIGINT);
    // The script never gives control back, so the program can't end in order; run() gives -1 for
    // an end by signal.
    EXPECT_EQ(ended.code, -1);
    EXPECT_NE(ended.output.find("does a script loop for ever?"), std::string::npos) << ended.output;
}

TEST_F(Program, playsNothingUnseen) {
    folder.zip("game.zip", package);
    // The child inherits this environment, in which no display can be found.
    unsetenv("SDL_VIDEODRIVER");
    unsetenv("WAYLAND_DISPLAY");
    setenv("XDG_RUNTIME_DIR", folder.path.c_str(), 1); // another place to find a display
    setenv("DISPLAY", ":nowhere", 1);
    Lines all = options();
    all.back() = "--frames"; // in place of --headless
    all.push_back("300");
    const Ended ended = run(all);
    EXPECT_EQ(ended.code, 1);
    EXPECT_NE(ended.output.find("there is no window to play in"), std::string::npos) << ended.output;
}

TEST_F(Program, endsAfterItsFramesAndKeepsThePicture) {
    folder.zip("game.zip", package);
    Lines all = options();
    all.insert(all.end(), {"--frames", "3", "--size", "300x200", "--screenshot", folder.path + "last.png"});
    const Ended ended = run(all);
    EXPECT_EQ(ended.code, 0) << ended.output;
    const engine::Image picture = engine::Image::decode(folder.read("last.png"));
    EXPECT_EQ(picture.width, 300);
    EXPECT_EQ(picture.height, 200);
}

// Who sends the log from a phone has no terminal.
TEST_F(Program, logsWhatTheEngineMisses) {
    package["assets/Resources/VeskScripts/ui/main.lua"] = script(
        "listen('EvUICustomMessage', {1}, function() CreateUINodeSprite(0, 'picture', 'ui', 'missing.png') end)");
    package["assets/Resources/VeskScripts/login.lua"] =
        script("listen('EvReturnLogin', {}, function() SendMessageToUI(1, {}) end)");
    folder.zip("game.zip", package);
    // The name in the output shows that the miss has been reported; the log is read once the
    // program has ended.
    EXPECT_EQ(run(options(), "missing.png").code, 0);
    std::string log;
    for (const auto& file : std::filesystem::directory_iterator(folder.path + "storage/Android/data/dev.zadudazu/log"))
        log += folder.read(std::filesystem::relative(file, folder.path));
    EXPECT_NE(log.find("[WARN] fault: missing.png"), std::string::npos) << log;
}

TEST_F(Program, saysWhatIsWrong) {
    const std::string game = folder.zip("game.zip", package), empty = folder.zip("empty.zip", {});
    // Code 2 stands for options that can't be used, 1 for a game that can't start. The storage
    // below the package leads through a file, so no folder can be made there.
    const struct {
        Lines options;
        int code;
        std::string text;
    } cases[] = {
        {{}, 2, "--package is missing"},
        {{"--package", "/nowhere.zip"}, 2, "there is no package /nowhere.zip"},
        {{"--package", game, "--size", "300"}, 2, "not '300'"},
        {{"--package", game, "--frames", "-1"}, 2, "not '-1'"},
        {{"--package", game, "--tap", "3:10"}, 2, "not '3:10'"},
        {{"--package", game, "--fast", "yes"}, 2, "there is no option --fast"},
        {{"--package", game, "--frames"}, 2, "--frames needs a value"},
        {{"--package", empty, "--storage", folder.path + "other", "--headless"}, 1, "can't be started"},
        {{"--package", game, "--storage", game + "/below", "--headless"}, 1, "can't keep files in"},
    };
    for (const auto& [options, code, text] : cases) {
        const Ended ended = run(options);
        EXPECT_EQ(ended.code, code) << text;
        EXPECT_NE(ended.output.find(text), std::string::npos) << text << " isn't in " << ended.output;
    }
}

}
