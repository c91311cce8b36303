// The sample is played as a player would: by touches on what is on the screen, against the practice
// servers.
#include "engine/input/keys.h"
#include "engine/scratch.h"
#include "engine/text/fonts.h"
#include "framework/service/clock.h"
#include "practice/messages.h"
#include "sample/building.h"
#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_label_ttf.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

// Each test gets a fresh folder and a fresh game. The player is built with storage.path, so
// storage has to stand before it; for the same reason the folder outlives the game, as members end
// in the opposite order.
struct Road : testing::Test {
    Scratch storage;
    Player player{{.storage = storage.path, .drawing = false}};

    // Only the beginning is compared, so a caller can leave out what follows, as with "Welcome
    // home, " before any name.
    void hearTheGuide(const std::string& start) {
        player.waitUntil("the guide says '" + start + "'", [&] { return player.text("words").starts_with(start); });
    }
    // Messages keep their order: with the answer to a ping, all before it has arrived.
    void reachTheGateway() {
        const auto answers = [&] {
            return std::ranges::count(player.gateway.requests(), practice::tell::pong, &practice::Request::number);
        };
        // Pongs of earlier calls stay in the record. Only a count above this one shows that the
        // new ping has been answered.
        const auto before = answers();
        player.gateway.send(practice::ask::ping, "");
        player.waitUntil("the gateway has heard all", [&] { return answers() > before; });
    }
    // This leaves the new building unconfirmed: the caller goes on with confirm() or cancel().
    void buy(const std::string& building) {
        player.tap("build");
        player.tap("buy " + building);
    }
};

// The node has to exist already. One that is no label makes the cast throw, which fails the test.
const ZelLabelTTF& label(Player::Name name) {
    return dynamic_cast<ZelLabelTTF&>(*UIManager::getInstance().getNode(name));
}

// Works on a copy of the style without the height of its box, so the result can be held against
// that height. The width stays, and so the lines break as on the screen.
float heightOfText(const ZelLabelTTF& label) {
    engine::TextStyle style = label.style();
    style.box.y = 0;
    return engine::Fonts::get().measure(label.getString(), style).y;
}

TEST_F(Road, LeadsIntoTheGameAndBack) {
    player.waitFor("log in");
    EXPECT_EQ(player.patches.requests(), (std::vector<std::string>{"GET /version", "GET /serverlist"}));

    // The place is asked for once, while the button is there; the loop below taps the spot itself,
    // even if the button has gone.
    const engine::Vec2 button = player.placeOf("log in"); // the fields hold a player of the practice server
    // The condition does the tapping: every time it is checked, the same spot is pressed and
    // released, until the name shows.
    player.waitUntil("Al is in the game", [&] {
        player.driver->press(button);
        player.driver->release();
        return player.text("player") == "Al";
    });
    // A second login might still be on its way, so the count waits until the gateway has heard
    // everything.
    reachTheGateway();
    const auto requests = player.gateway.requests();
    const auto logins = std::ranges::count(requests, 324, &practice::Request::number);
    EXPECT_EQ(logins, 1) << "the other taps came while the game was waiting, or had begun";

    player.gateway.hangUp();
    player.waitFor("status", "The connection was lost.");
    EXPECT_FALSE(player.sees("player"));

    player.tap("log in");
    player.waitFor("player", "Al");
    // One connection before the gateway hung up and one after it.
    EXPECT_EQ(player.gateway.connections(), 2);

    for (const char* button : {"build", "cards"}) {
        player.tap(button);
        player.waitFor("back");
        engine::Keys::get().feedBack(); // as a phone's key does
    }
    player.tap("log out");
    player.waitFor("status", "See you soon!");
    // The text behind << is only evaluated when the check fails, so there is a first message
    // whenever it is read.
    EXPECT_EQ(player.driver->window().messages.size(), 0u) << player.driver->window().messages[0].text;
}

// One game goes through all the refusals in a row, so each login also shows that the refusal
// before it has left the screen usable.
TEST_F(Road, GoesOnAfterEveryRefusal) {
    player.logIn("alice", "wrong");
    player.waitFor("status", "The account or the password is wrong.");
    player.logIn("alice", "");
    player.waitFor("status", "Please fill in both fields.");
    player.logIn("carol", "secret");
    player.waitFor("status", "Your town doesn't let you in today.");

    player.logIn("dora", "secret");
    player.waitUntil("she asks for her players, in vain",
                     [&] { return player.gateway.requests().back().number == practice::ask::players; });
    // The frozen clock brackets the time limit: 29 seconds on, the game still waits, and 30.1
    // seconds on, it has given up. The request went out shortly before now was read, and the
    // second to spare covers that.
    const auto now = Kelm::Clock::getMilliseconds();
    Kelm::Clock::freeze(now + 29'000);
    // The status may have read so before the clock moved. The pause gives the game frames in which
    // it could give up too early.
    player.pause(0.1f);
    player.waitFor("status", "Knocking at the gate …");
    Kelm::Clock::freeze(now + 30'100);
    player.waitFor("status", "The server doesn't answer.");
    // With the clock standing still, no later wait of the game could run out.
    Kelm::Clock::unfreeze();

    player.logIn("bob", "secret"); // has no player yet
    player.tap("begin");
    player.waitFor("status", "Please enter a name.");
    player.fill("name", "Bobby");
    player.tap("begin");
    player.waitFor("player", "Bobby");
}

TEST_F(Road, WaitsForThePatchServer) {
    player.fill("account", "carol");
    player.patches.remove("/version");
    player.tap("log in");
    player.waitFor("status", "The server can't be found. (-8)");
    // Two lines of 18 would be 36 high, so anything lower is a single line.
    EXPECT_LT(heightOfText(label("status")), 2 * 18) << "the number stands in the same line";
    EXPECT_EQ(player.text("account"), "carol");
    player.patches.offerGateway(player.gateway.port());
    player.tap("log in");
    player.waitFor("status", "Your town doesn't let you in today.");
    EXPECT_EQ(player.text("account"), "carol") << "the screen is still the same";

    // Nor does a patch whose download fails keep the player out for good.
    player.patches.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=1\nPatchSummaryVer=\nIsUseLoginList=1\n"});
    // The version names a patch now, but /patch.zip is put on the server only further down.
    player.tap("log in");
    player.waitFor("status", "The new version came incomplete. (-54)");
    // What the archive holds doesn't matter, only that it arrives whole.
    storage.zip("patch.zip", {{"notes", "nothing that the game reads"}});
    player.patches.put("/patch.zip", {storage.read("patch.zip")});
    player.logIn("dave", "secrets"); // the game knows him, and the gateway has forgotten him
    player.waitFor("status", "The game is up to date now.");
    EXPECT_EQ(player.text("account") + ", " + player.text("password"), "dave, secrets") << "nobody types it twice";
    // The patch has interrupted the login. It takes another tap, with the fields as they were, to
    // go on to the choice of a name.
    player.tap("log in");
    player.waitFor("begin");
}

// The gateway's answers come when the test gives them.
TEST_F(Road, ChangesTheFormationOverASlowLine) {
    using practice::u16, practice::u32, practice::u8;
    // Waits for the gateway before counting, so that an unchanged number means that the game has
    // sent nothing, not that it is late.
    const auto requests = [&] {
        reachTheGateway();
        return std::ranges::count(player.gateway.requests(), practice::ask::arrange, &practice::Request::number);
    };
    // Plays the gateway's part by hand: code 0 accepts the formation, and the 72 used below
    // refuses it.
    const auto answer = [&](int code) {
        player.gateway.send(practice::tell::arrangeResult, u32(1) + u8(0) + u16(code));
    };
    // A space follows each name, the last one too, so the expected texts end in a space.
    const auto formation = [&] {
        std::string names;
        for (const char* place : {"place 1 name", "place 2 name", "place 3 name", "place 4 name"})
            names += player.text(place) + " ";
        return names;
    };
    const auto put = [&](Player::Name card, Player::Name place) {
        player.tap(card);
        player.tap(place);
    };
    // Runs once per connection. The second time it expects the same formation as the first,
    // although the test has changed it in between.
    const auto openCards = [&] {
        player.tap("log in");
        player.tap("cards");
        player.waitFor("place 4 name", "Mira");
        EXPECT_EQ(formation(), "Bram Hilda Wren Mira ");
    };

    openCards();
    player.gateway.setAnswers(false);
    // A card that is put on a taken place swaps with the one there. From Bram Hilda Wren Mira the
    // three moves lead to Wren Hilda Bram Mira, then Wren Mira Bram Hilda, then Wren Mira Hilda
    // Bram.
    put("card 1002", "place 1");
    put("card 1003", "place 2");
    put("card 1004", "place 3");
    // Only one request is under way at a time; the second and third move wait for its answer.
    EXPECT_EQ(requests(), 1);
    EXPECT_EQ(player.text("formation hint"), "Choose a card, then tap its place.");
    answer(0);
    player.waitFor("formation hint", "Ready for battle!");
    // Both waiting moves went out together as one request, which is why three moves cost two
    // requests and the next answer brings no third.
    EXPECT_EQ(requests(), 2);
    answer(0);
    EXPECT_EQ(requests(), 2);
    EXPECT_EQ(formation(), "Wren Mira Hilda Bram ");

    put("card 1001", "place 1");
    EXPECT_EQ(requests(), 3);
    answer(72);
    player.waitFor("formation hint", "The server keeps the old one.");
    EXPECT_EQ(formation(), "Wren Mira Hilda Bram ");
    // After the refusal card 1001 is still chosen, so a tap on the place alone asks again. The
    // second tap finds the card there already.
    player.tap("place 1");
    player.tap("place 1");
    EXPECT_EQ(requests(), 4);
    answer(0);
    player.waitFor("formation hint", "Ready for battle!");
    EXPECT_EQ(requests(), 4) << "the second tap has changed nothing";
    EXPECT_EQ(formation(), "Bram Mira Hilda Wren ");

    // What waits when the connection ends is forgotten.
    put("card 1001", "place 2");
    // The move before this one is under way without an answer, so this one is still waiting when
    // the gateway hangs up.
    put("card 1002", "place 4");
    player.gateway.hangUp();
    player.gateway.setAnswers(true);
    openCards();
    put("card 1001", "place 1"); // it is there already, so nobody is asked
    player.waitFor("formation hint", "Ready for battle!");
    EXPECT_EQ(formation(), "Bram Hilda Wren Mira ");
    EXPECT_EQ(player.driver->window().messages.size(), 0u);
}

TEST_F(Road, ReadsTheRankingOverASlowLine) {
    using practice::u16, practice::u32, practice::u8;
    player.tap("log in");
    player.waitFor("ranking");
    reachTheGateway();
    player.gateway.setAnswers(false);
    // Sends sixteen ranks, from player 1000 with 4000 points down to player 1015 with 3985, and
    // then the own rank. The first wait makes sure that the game's question is out, the last that
    // the game has received both messages.
    const auto answer = [&] {
        reachTheGateway();
        std::string ranks;
        for (int other = 0; other < 16; ++other)
            ranks += u32(1000 + other) + u32(4000 - other);
        player.gateway.send(practice::tell::ranking, u16(0) + u8(16) + ranks + u32(61));
        player.gateway.send(practice::tell::ownRank, u16(0) + u32(18));
        reachTheGateway();
    };

    // The list is left before its answer comes, so the answer meets the cards instead.
    player.tap("ranking");
    player.waitFor("list");
    player.tap("back");
    player.tap("cards");
    player.waitFor("pages");
    answer();
    player.pause(6); // until nobody waits for the names any longer
    EXPECT_FALSE(player.sees("own rank")) << "it would lie over the cards";
    player.tap("back");

    // Opened, left and opened again: the late answer has to fill the list that is open now.
    player.tap("ranking");
    player.tap("back");
    player.tap("ranking");
    player.waitFor("list");
    answer();
    // Ranks are sent counting from 0 and shown counting from 1, so 18 becomes 19.
    player.waitFor("own rank", "19");
    // The ranking carries only numbers. Names are asked for separately, and nobody has answered
    // that yet.
    EXPECT_EQ(player.text("rank 1 name"), "");
    player.gateway.setAnswers(true);
    player.pause(6); // then the names count as lost
    player.waitFor("rank 1 name", "Isolde the Bold");
}

// A tap in the very frame in which the connection is lost.
TEST_F(Road, EndsAtTheLoginScreen) {
    player.waitFor("log in");
    // Counts what lies directly on the ui layer. The same number as at the first login screen
    // means that no widget of the game was left behind.
    const auto widgets = [] { return UIManager::getInstance().getNode("ui")->children().size(); };
    const std::size_t ofLogin = widgets();
    for (const char* button : {"answer", "battle", "cards", "ranking", "build", "log out"}) {
        player.tap("log in");
        player.waitFor(button);
        player.pause(0.1f);
        // The press lands on the game's screen and the release comes after the connection has
        // ended, with no frame in between to clear the button away.
        player.driver->press(player.placeOf(button));
        player.driver->step();
        player.gateway.hangUp();
        player.driver->release();
        player.waitFor("log in");
        // Time for a screen that the tap might still open to show itself.
        player.pause(0.2f);
        EXPECT_TRUE(player.sees("log in")) << button;
        EXPECT_EQ(widgets(), ofLogin) << button;
    }
}

TEST_F(Road, BeginsWithANewAccount) {
    player.fill("account", "alice");
    player.tap("new account");
    player.waitFor("status", "This name is taken.");
    player.fill("account", "emma");
    player.tap("new account");
    // W is a wide letter, so this is about the widest name there can be. Seventeen are typed, and
    // the field keeps sixteen.
    const std::string name(16, 'W'); // none is longer
    player.fill("name", name + "W");
    player.tap("begin");
    player.waitFor("player", name);
    hearTheGuide("Welcome home, ");

    UIManager& ui = UIManager::getInstance();
    // Widths come in thousandths, so this is 240.
    EXPECT_LE(ui.getControlHeightWide("player", UIManager::horizontal), 240'000) << "it stays on its plate";
    EXPECT_LE(heightOfText(label("words")), label("words").style().box.y) << "no line is cut off";
}

TEST_F(Road, GoesOnWhereEachPlayerLeftIt) {
    const Building cottage{Building::newCottage}, tower{Building::newTower}, secondTower{Building::newTower + 1};
    player.tap("log in");
    player.tap("answer");
    player.tap("callout 2"); // of the mine
    hearTheGuide("Now let us spend it.");
    buy("cottage");
    // The guide's cottage can't be declined: it is still there to be confirmed after the pause.
    cottage.cancel(player); // she insists
    player.pause(0.2f);
    cottage.confirm(player);
    hearTheGuide("Well done!");
    const engine::Vec2 site = cottage.site();
    player.pause(2.1f); // then the places are saved
    // The save must have arrived before the connection ends, or alice would not find her cottage
    // later.
    reachTheGateway();

    player.gateway.hangUp();
    player.logIn("bob", "secret");
    player.fill("name", "Bobby");
    player.tap("begin");
    hearTheGuide("Welcome home, Bobby!");
    // Bob's town shows nothing of what alice did, neither her cottage nor what she paid for it.
    EXPECT_FALSE(cottage.stands());
    EXPECT_EQ(player.text("gold"), "500");

    player.tap("log out");
    player.logIn("alice", "secret");
    hearTheGuide("Well done!");
    EXPECT_EQ(cottage.site(), site);
    EXPECT_EQ(player.text("gold"), "450");
    player.tap("answer");

    buy("tower");
    tower.cancel(player);
    player.waitUntil("the tower is gone", [&] { return !tower.stands(); });
    buy("tower");
    tower.confirm(player);
    // The tower costs 200 of the 450 gold. The cancelled one before it cost nothing.
    player.waitFor("gold", "250");
    buy("tower");
    secondTower.confirm(player);
    // The 250 gold left would pay for another tower; it is the grain that falls short.
    player.waitFor("notice text", "You need 30 more grain.");
    EXPECT_EQ(player.driver->window().messages.size(), 0u);
}

// A phone may end it in the background, or close it, without another frame.
TEST_F(Road, SavesAMoveThatTheGameEndsWith) {
    const Building cottage{Building::cottage};
    // Counts only the saves of places, told apart by the sixth byte of the payload.
    const auto saves = [&] {
        return std::ranges::count_if(player.gateway.requests(), [](const practice::Request& request) {
            return request.number == practice::ask::keepData && request.payload.at(5) == 1; // the places
        });
    };
    player.tap("log in");
    player.tap("answer");
    // Longer than a save is put off, so none from the login is still to come and disturb the
    // count.
    player.pause(3);
    player.driver->tap(cottage.middle()); // it stays selected
    // Closing comes last, because it destroys the driver and nothing can be played after it.
    for (const bool isClosed : {false, true}) {
        reachTheGateway();
        const auto before = saves();
        // The second drag goes the opposite way, back to where the first began, so both change the
        // place.
        player.drag(cottage.middle(), cottage.middle() + (isClosed ? 1.0f : -1.0f) * engine::Vec2(70, 40));
        // A move isn't saved at once. The save that follows is therefore owed to the background or
        // the closing.
        EXPECT_EQ(saves(), before);
        if (isClosed)
            player.driver.reset();
        else
            player.driver->app().background();
        // Waits up to five seconds without running a frame: a frame could save by itself, and
        // after the closing there is no driver to run one.
        for (int i = 0; i < 1000 && saves() == before; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(saves(), before + 1) << isClosed;
        if (!isClosed)
            player.driver->app().foreground();
    }
}

}
