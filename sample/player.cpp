#include "sample/player.h"

#include "app/assembly.h"
#include "framework/log/log.h"
#include "sample/package.h"
#include "ui/manager/ui_manager.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

using engine::Vec2;

Player::Player(Options given) : options(std::move(given)), host("dev.zadudazu", options.storage) {
    patches.offerGateway(gateway.port());
    const std::string package = options.storage + "sample.zip";
    expect(writeZip(package, samplePackage(patches.url("/version"))), package + " can be written");
    assembleGame();
    driver.emplace(engine::DriverOptions{.frame = options.window,
                                         .package = package,
                                         .storeFile = options.storage + "game.store",
                                         .hooks = &shell,
                                         .drawing = options.drawing});
}

void Player::tap(Name widget) {
    waitFor(widget);
    driver->step(); // only what was drawn can be touched
    driver->tap(placeOf(widget));
}

void Player::drag(Vec2 from, Vec2 to) {
    constexpr int moves = 10;
    driver->press(from);
    for (int move = 1; move <= moves; ++move) {
        driver->step();
        driver->drag(from + (to - from) * (float(move) / moves));
    }
    driver->step();
    driver->release();
    driver->step();
}

void Player::fill(Name field, const std::string& text) {
    tap(field);
    driver->step(); // the screen makes room for touches elsewhere
    driver->type(std::string(40, '\b') + text);
}

void Player::logIn(const std::string& account, const std::string& password) {
    fill("password", password);
    fill("account", account);
    tap("log in");
}

void Player::waitFor(Name widget) {
    waitUntil("the widget '" + widget + "' is there", [&] { return sees(widget); });
}

void Player::waitFor(Name label, const std::string& expected) {
    waitUntil("'" + label + "' says '" + expected + "'", [&] { return text(label) == expected; });
}

void Player::waitUntil(const std::string& what, const std::function<bool()>& reached) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!reached()) {
        expect(std::chrono::steady_clock::now() < end, what);
        driver->step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // for the workers and the servers
    }
}

void Player::pause(float seconds) { driver->step(1 / 30.0f, int(seconds * 30)); }

void Player::look(const std::string& name) {
    driver->step();
    if (!options.pictures.empty())
        expect(driver->picture().savePng(options.pictures + "/" + name + ".png"), name + ".png can be written");
}

bool Player::sees(Name widget) { return UIManager::getInstance().getUIObjectIsExist(widget); }
std::string Player::text(Name label) { return UIManager::getInstance().getLabelText(label).value_or(""); }
Vec2 Player::placeOf(Name widget) { return UIManager::getInstance().nodePosConvertToWorldSpaceAR(widget); }

void Player::expect(bool holds, const std::string& what) {
    if (!holds)
        throw std::runtime_error("expected that " + what);
}

std::vector<std::string> Player::complaints() {
    std::vector<std::string> all;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(Kelm::Log::getFileAbsolutePath() + "/log", none)) {
        const std::string name = file.path().filename();
        std::ifstream lines(file.path());
        for (std::string line; name.starts_with(Kelm::Log::getLogPrefix()) && std::getline(lines, line);)
            if (line.find("[ERROR]") != line.npos || line.find("[FATAL]") != line.npos ||
                line.find("[WARN] CLuaController:") != line.npos || // a script has failed
                line.find("not task group") != line.npos)           // its command is lost
                all.push_back(line);
    }
    for (const std::string& line : driver->log)
        if (line.starts_with("fault: "))
            all.push_back(line);
    for (const auto& box : driver->window().messages)
        all.push_back("box: " + box.text);
    return all;
}
