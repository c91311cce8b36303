// For tests of the way into the game: the player stands before the login screen, and the gateway answers by itself.
#pragma once

#include "game_test.h"
#include "message_names.h"
#include "model/session/login_set.h"

using namespace std::string_literals;

class SessionTest : public GameTest {
protected:
    SessionTest() {
        server.setAnswers(true);
        run(login, R"(
            for _, event in ipairs{"EvFailedLogin", "EvSucceedEnterGame", "EvSucceedLoadData", "EvReturnLogin",
                                   "EvCreatePlayer", "EvFailedCreatePlayer", "EvServerConnect", "EvServiceOffline",
                                   "EvSignLoginSuccess"} do
                hear(event)
            end
            hear("EvLoginCustomEventId", 5)
            hear("EvCreateAccountSuccess", true) hear("EvCreateAccountSuccess", false))");
    }

    void connect() {
        reconnect();
        EXPECT_EQ(heard(), "EvServerConnect() ");
    }
    // What the scripts have heard once the gateway has nothing more to say.
    std::string events() {
        frames();
        return heard();
    }
    // The requests since the last call, without their payloads.
    std::string askedNames() {
        std::string names;
        for (const practice::Request& request : requests())
            names += messageName(request.number) + " ";
        return names;
    }

    const std::string inTheGame = "EvSucceedEnterGame() EvSucceedLoadData() ";
    Login_Set& session = Login_Set::getInstance();
};
