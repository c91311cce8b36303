// The sample is played as a player would: by touches on what is on the screen, against the practice
// servers.
#include "app/game.h"
#include "framework/service/clock.h"
#include "practice/gateway.h"
#include "sample/package.h"
#include "scriptapi/functions.h"
#include "ui/manager/ui_manager.h"

namespace {

struct Player : Game {
    practice::Gateway gateway;

    Player() {
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
        server.put("/serverlist", {"ServerNameList=practice\npracticeServerName=Practice\npracticeServerIP=127.0.0.1\n"
                                   "practiceServerPort=" +
                                   std::to_string(gateway.port()) + "\n"});
        setScriptFunctions(gameScriptFunctions());
        driver.emplace(
            engine::DriverOptions{.package = storage.zip("sample.zip", samplePackage(server.url("/version"))),
                                  .storeFile = storage.path + "store",
                                  .hooks = &shell,
                                  .drawing = false});
    }

    void tap(const std::string& widget) {
        ASSERT_TRUE(waitFor(widget)) << widget;
        driver->tap(UIManager::getInstance().nodePosConvertToWorldSpaceAR(widget));
    }
    void fill(const std::string& field, const std::string& text) {
        tap(field);
        driver->step(); // the screen makes room for touches elsewhere
        driver->type(std::string(40, '\b') + text);
    }
    void logIn(const std::string& account, const std::string& password) {
        fill("password", password);
        fill("account", account);
        tap("log in");
    }
    static std::string text(const std::string& label) {
        return UIManager::getInstance().getLabelText(label).value_or("");
    }
    bool waitFor(const std::string& widget) {
        return runUntil([&] { return UIManager::getInstance().getUIObjectIsExist(widget); });
    }
    bool waitFor(const std::string& label, const std::string& expected) {
        return runUntil([&] { return text(label) == expected; });
    }
};

TEST(Road, LeadsIntoTheGameAndBack) {
    Player player;
    ASSERT_TRUE(player.waitFor("log in"));
    EXPECT_EQ(player.server.requests(), (Lines{"GET /version", "GET /serverlist"}));

    player.tap("log in"); // the fields hold a player of the practice server
    player.tap("log in");
    ASSERT_TRUE(player.waitFor("player", "Al"));
    const auto requests = player.gateway.requests();
    const auto logins = std::ranges::count(requests, 324, &practice::Request::number);
    EXPECT_EQ(logins, 1) << "the second tap came while the game was waiting";

    player.gateway.hangUp();
    ASSERT_TRUE(player.waitFor("status", "The connection was lost."));
    EXPECT_FALSE(UIManager::getInstance().getUIObjectIsExist("player"));

    player.tap("log in");
    ASSERT_TRUE(player.waitFor("player", "Al"));
    EXPECT_EQ(player.gateway.connections(), 2);

    player.tap("log out");
    EXPECT_TRUE(player.waitFor("status", "See you soon!"));
    EXPECT_EQ(player.driver->window().messages.size(), 0u) << player.driver->window().messages[0].text;
}

TEST(Road, GoesOnAfterEveryRefusal) {
    Player player;
    player.logIn("alice", "wrong");
    EXPECT_TRUE(player.waitFor("status", "The account or the password is wrong."));
    player.logIn("alice", "");
    EXPECT_TRUE(player.waitFor("status", "Please fill in both fields."));
    player.logIn("carol", "secret");
    EXPECT_TRUE(player.waitFor("status", "Your town doesn't let you in today."));

    player.logIn("dora", "secret");
    ASSERT_TRUE(player.runUntil([&] { return player.gateway.requests().back().number == 396; })) << "no answer to this";
    Kelm::Clock::freeze(Kelm::Clock::getMilliseconds() + 8100);
    EXPECT_TRUE(player.waitFor("status", "The server doesn't answer."));
    Kelm::Clock::unfreeze();

    player.logIn("bob", "secret"); // has no player yet
    player.tap("begin");
    EXPECT_TRUE(player.waitFor("status", "Please enter a name."));
    player.fill("name", "Bobby");
    player.tap("begin");
    EXPECT_TRUE(player.waitFor("player", "Bobby"));
}

TEST(Road, WaitsForThePatchServer) {
    Player player;
    player.fill("account", "carol");
    player.server.remove("/version");
    player.tap("log in");
    EXPECT_TRUE(player.waitFor("status", "The server of the game can't be found. (-8)"));
    EXPECT_EQ(player.text("account"), "carol");
    player.server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
    player.tap("log in");
    EXPECT_TRUE(player.waitFor("status", "Your town doesn't let you in today."));
    EXPECT_EQ(player.text("account"), "carol") << "the screen is still the same";
}

TEST(Road, BeginsWithANewAccount) {
    Player player;
    player.fill("account", "alice");
    player.tap("new account");
    EXPECT_TRUE(player.waitFor("status", "This name is taken."));
    player.fill("account", "emma");
    player.tap("new account");
    player.fill("name", "Emma");
    player.tap("begin");
    EXPECT_TRUE(player.waitFor("player", "Emma"));
}

}
