#include "model/guide/novice_set.h"

#include "model/loading_test.h"
#include "tables/drama.h"

namespace {

class NoviceTest : public LoadingTest {
protected:
    NoviceTest() {
        load<NoviceInfoReader>({{1, 2, {11, 12}}, {2, 3, {30, 31, 32}}, {3, -1, {50, 0, 51}}});
        run(uiSpace, "for step = 11, 50 do hear('EvNoviceStepBegin', step) hear('EvNoviceStepFinish', step) end");
    }

    void sayProgress(std::initializer_list<u32> steps) {
        std::string blob(1, char(steps.size()));
        for (const u32 step : steps)
            blob += word(step);
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 02"_hex + word(u32(blob.size())).substr(0, 2) + blob);
    }
    std::string steps(const std::string& question) {
        return value(city, "(function() local t = {} for step = 1, 60 do t[#t + 1] = " + question +
                               "(step) and step or nil end return t end)()");
    }

    Novice_Set& novice = Novice_Set::getInstance();
};

TEST_F(NoviceTest, StepsFinishInTheirOrderAndAreStored) {
    EXPECT_EQ(steps("GetNoviceStepIsProcessing"), "{11}");
    run(city, "SetNoviceFinished(12)");
    EXPECT_NE(logged().find("12 qian xu not  finish\n"), std::string::npos);
    run(city, "SetNoviceFinished(11) SetNoviceFinished(11) SetNoviceBegin(50)");
    EXPECT_EQ(asked() + heard() + logged(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000020500010b000000 ");
    EXPECT_EQ(steps("GetNoviceFinished"), "{}");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepBegin(50) EvNoviceStepFinish(11) EvNoviceStepBegin(12) ");

    run(city, "SetNoviceFinished(12)");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepFinish(12) EvNoviceStepBegin(30) ");
    EXPECT_EQ(steps("GetNoviceFinished") + steps("GetNoviceStepIsProcessing"), "{1}{30}");

    requests();
    run(city, "SetNoviceBegin(11) ClearNoviceInfo()");
    frames();
    EXPECT_EQ(asked() + heard() + steps("GetNoviceStepFinished"),
              "CA_UPDATECLIENTCUSTOMDATA_REQ:010900000002010000 {}");

    selectPlayer();
    run(city, "SetNoviceBegin(11) ClearNoviceInfo()");
    frames();
    EXPECT_EQ(heard(), "") << "the progress isn't known";
}

TEST_F(NoviceTest, GoesOnAfterANewLogin) {
    run(city, "SetNoviceFinished(11)");
    const std::string stored = requests().at(0).payload.substr(5);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000"_hex + stored);
    reconnect();
    enterGame();
    EXPECT_EQ(steps("GetNoviceStepFinished"), "{}");
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000"_hex + stored);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0100 02 0100 00"_hex); // a failure changes nothing
    command(uiSpace, "StartNovice(0, 1)");
    EXPECT_EQ(heard(), "EvNoviceStepBegin(30) ") << "a record that was begun is skipped";
    EXPECT_EQ(steps("GetNoviceStepFinished") + asked(), "{11,12}");

    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 02 0600 01 0b000000 00"_hex);
    EXPECT_EQ(steps("GetNoviceStepFinished"), "{}") << "a byte too many";
}

TEST_F(NoviceTest, WaitsUntilTheServerHasToldTheProgress) {
    selectPlayer();
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 01 0000"_hex);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0b00 02 0000"_hex); // its database fails
    command(uiSpace, "StartNovice(0, 1)");
    run(city, "SetNoviceFinished(11) SetNoviceFinished(30)");
    frames();
    EXPECT_EQ(heard() + asked(), "");

    sayProgress({11, 12});
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000020d00030b0000000c0000001e000000 ");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepBegin(30) EvNoviceStepFinish(30) EvNoviceStepBegin(31) ");
}

TEST_F(NoviceTest, KeepsAStepUntilTheServerHasIt) {
    const auto stepsAfterLogin = [&] {
        reconnect();
        enterGame();
        return steps("GetNoviceStepFinished");
    };
    run(city, "SetNoviceFinished(11)");
    EXPECT_EQ(stepsAfterLogin(), "{11}") << "the connection was dead";
    frames(6, 1); // they are asked for again
    requests();
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 02 0000"_hex);
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000020500010b000000 ");
    sayProgress({11});
    EXPECT_EQ(stepsAfterLogin(), "{}") << "somebody has cleared it";
}

TEST_F(NoviceTest, KeepsWhatWaitsForTheProgressBeyondTheConnection) {
    selectPlayer();
    run(city, "SetNoviceFinished(11)");
    novice.createProduceLineSucceed();
    command(uiSpace, "StartNovice(0, 2)");
    reconnect();
    selectPlayer();
    EXPECT_EQ(heard(), "");
    sayProgress({12});
    EXPECT_EQ(steps("GetNoviceStepFinished"), "{11,12,30}");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepBegin(30) EvNoviceStepFinish(11) EvNoviceStepBegin(12) EvNoviceStepFinish(30) "
                       "EvNoviceStepBegin(31) ");
}

TEST_F(NoviceTest, MayBeginBeforeThereIsAPlayer) {
    reconnect("another server");
    run(city, "SetNoviceFinished(11)");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepFinish(11) EvNoviceStepBegin(12) ");
    selectPlayer();
    reconnect("another server"); // before the answer
    selectPlayer();
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 02 0000"_hex);
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000020500010b000000 ");
    EXPECT_EQ(steps("GetNoviceStepFinished"), "{11}");

    reconnect("a third server");
    run(city, "SetNoviceFinished(11)");
    selectPlayer();
    sayProgress({11, 12});
    EXPECT_EQ(steps("GetNoviceStepFinished") + asked(), "{11,12}") << "what is stored counts";
}

TEST_F(NoviceTest, OddTablesEndNowhere) {
    sayProgress({11, 30, 32, 50, 0});
    EXPECT_EQ(steps("GetNoviceStepIsProcessing"), "{12,31}") << "none follows a step 0";
    load<NoviceInfoReader>({{1, 2, {11}}, {2, 1, {30}}});
    command(uiSpace, "StartNovice(0, 1) StartNovice(0, 7)");
    EXPECT_EQ(heard(), "");
}

TEST_F(NoviceTest, TheCityFinishesItsSteps) {
    EXPECT_FALSE(novice.noviceCreateBuilding());
    sayProgress({11, 12});
    EXPECT_TRUE(novice.noviceCreateBuilding());
    novice.createProduceLineSucceed();
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepFinish(30) EvNoviceStepBegin(31) ");
    frames();
    EXPECT_EQ(heard(), "EvNoviceStepFinish(31) EvNoviceStepBegin(32) ");

    for (const auto& [level, finished] : {std::pair{"0200"_hex, false}, {"0100"_hex, true}}) {
        say(ZC_PLAYERCRAFTSTATUS_NTF, "01 b90b 0000"_hex + level + word(0) + word(0));
        novice.NotifyCraftBuildingupdate(3001);
        EXPECT_EQ(novice.getNoviceStepFinished(32), finished);
    }
}

TEST_F(NoviceTest, AnotherPlayerGathersNothingForTheLastOne) {
    for (const auto& [account, finished] : {std::pair{accountId, true}, {accountId + 1, false}}) {
        sayProgress({11, 12});
        novice.createProduceLineSucceed();
        frames();
        reconnect();
        enterGame(account);
        sayProgress({11, 12, 30});
        frames();
        EXPECT_EQ(novice.getNoviceStepFinished(31), finished);
    }
}

TEST_F(NoviceTest, ScriptsMayAddStepsWhileTheyHearOfOne) {
    run(uiSpace,
        "hear('EvNoviceStepBegin', 7, function() for i = 1, 9 do SetNoviceBegin(8) end SetNoviceBegin(7) end)");
    run(uiSpace, "SetNoviceBegin(7)");
    frames(2);
    EXPECT_EQ(heard(), "EvNoviceStepBegin(7) EvNoviceStepBegin(7) ");
}

TEST_F(NoviceTest, TooManyStepsCostOneLine) {
    load<NoviceInfoReader>({});
    run(city, "for step = 100, 354 do SetNoviceFinished(step) end");
    EXPECT_EQ(requests().size(), 255u);
    run(city, "SetNoviceFinished(355)");
    EXPECT_EQ(asked(), "");
    EXPECT_NE(logged().find("vector size(256) larger than 255"), std::string::npos);
}

}
