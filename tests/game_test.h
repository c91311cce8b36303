// The game as its scripts and its server know it: one script space of each type with all functions, the
// game areas, the widgets on the root layers "main" and "loading", and a real session with a gateway that
// says only what the test tells it to, unless server.setAnswers(true) lets it play. The clock stands still
// between frames.
//
//   load<FundTypeInfoReader>({{.fundId = 1}});
//   enterGame();
//   run(city, "hear('EvFundUpdate', 1)");
//   say(ZC_PLAYERFUND_NTF, "01 0100 64000000"_hex);
//   frames();
//   EXPECT_EQ(heard(), "EvFundUpdate(1) ");
//   EXPECT_EQ(value(city, "getFundValue(1)"), "100");
#pragma once

#include "framework/hex.h"
#include "message_names.h"
#include "practice/gateway.h"
#include "tables/fixture.h"
#include "ui/ui_test.h"

class GameTest : public UITest {
protected:
    static constexpr auto uiSpace = VESK_SPACETYPE::ui, login = VESK_SPACETYPE::login,
                          competition = VESK_SPACETYPE::competition, effects = VESK_SPACETYPE::effects,
                          hints = VESK_SPACETYPE::hints, cards = VESK_SPACETYPE::cards, city = VESK_SPACETYPE::city,
                          formulas = VESK_SPACETYPE::formulas, scramble = VESK_SPACETYPE::scramble,
                          social = VESK_SPACETYPE::social, invoke = VESK_SPACETYPE::invoke;
    static constexpr int accountId = 7, playerId = 9, startTime = 1'700'000'000; // seconds, ours and the server's

    explicit GameTest(bool drawing = false); // connected, but nobody is logged in
    ~GameTest() override;

    // The player "Al" of the account comes as far as the linked home base. What was asked is forgotten.
    void enterGame(int account = accountId);
    void selectPlayer(int account = accountId);        // only that: the server has yet to tell the data that it keeps
    void reconnect(const std::string& serverKey = ""); // the areas are reset, as before every connection

    // The gateway.
    void say(int number, const std::string& payload = ""); // handled when it returns; no frame passes
    std::vector<practice::Request> requests();             // since the last call of this or asked()
    std::string asked();                 // the same as "CZ_CREATEPRODUCEPROCESS_REQ:01000000 CZ_LOADPLAYERFUND_REQ: "
    std::string lastPayload(int number); // of all such requests so far; "(none)"

    // The scripts. In every space Note(text) adds to what was heard. So does hear("EvFundUpdate", 1), as
    // "EvFundUpdate(1) ", for each such event from then on; script/listener.h tells more.
    void run(VESK_SPACETYPE space, const std::string& chunk);
    void command(VESK_SPACETYPE space, const std::string& chunk);           // within a task group; then two frames
    std::string value(VESK_SPACETYPE space, const std::string& expression); // tables as "{1,2}" or "{a=1,b=2}"
    std::string heard();                                                    // since the last call

    void frames(int count = 1, float seconds = 1 / 30.0f); // each of that length
    void passUntil(const std::function<bool()>& reached);  // the session alone, without a frame or a ping
    std::string logged();                                  // since the last call: warnings, errors, trace lines

    // What the application and the patch updater were told since the last call, like "patchCheck logout signOut
    // account(7,alice,9,Al,pay,http://pay) ": the account, its player, and where to buy.
    std::string outerCalls();

    practice::Gateway server;

private:
    struct Parts;

    std::optional<ScriptLists> getScriptLists() override;
    void triggerTimer(int eventId, const VeskMessageParams& data) override;
    void queueTask(std::chrono::milliseconds delay, std::function<void()> task) override;
    void initCity(const std::string& viewName) override;
    void notifyCityTouch(bool moved) override;
    void clearCity() override;
    void waitForGateway();

    std::unique_ptr<Parts> parts;
};
