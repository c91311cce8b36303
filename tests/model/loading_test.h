// For tests of what scripts load: the player is in the game, and time can be held against a time-out.
#pragma once

#include "framework/service/clock.h"
#include "game_test.h"

class LoadingTest : public GameTest {
protected:
    LoadingTest() { enterGame(); }

    static std::string word(u32 value) { return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)}; }
    static std::string text(const std::string& letters) { return letters + '\0'; }

    void sayNickname(u32 player, const std::string& name) {
        say(SC_PLAYERSOCIALINFODESC_NTF, "01"_hex + word(player) + "05 01"_hex + text(name) + "00"_hex);
    }
    void sayNoCrafts(u32 player) { say(SC_PLAYERDETAILINFODESC_NTF, "01"_hex + word(player) + "02 00"_hex); }

    // Of a load that has just begun: nothing is heard until so many seconds have passed, and then this.
    void expectAfter(float seconds, const std::string& events) {
        frames();
        frames(1, seconds - 0.01f);
        EXPECT_EQ(heard(), "") << "before " << seconds << " s";
        frames(1, 0.02f);
        EXPECT_EQ(heard(), events) << "after " << seconds << " s";
    }

    // As the player might, by an hour. The next frame puts it right again.
    static void setClockBack() { Kelm::Clock::changeDate((startTime - 3600) * i64(1000)); }

    // "CS_QUERYGUILDINFO_REQ x50 ": the name of each request, and the count at its head.
    std::string batches() {
        std::string all;
        for (const practice::Request& request : requests())
            all += messageName(request.number) + " x" + std::to_string(u8(request.payload.at(0))) + " ";
        return all;
    }
    // A Lua list of the numbers from 1 on.
    static std::string upTo(int last) {
        return "(function() local t = {} for i = 1, " + std::to_string(last) + " do t[i] = i end return t end)()";
    }
};
