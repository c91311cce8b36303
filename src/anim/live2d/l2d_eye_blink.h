// Blinks now and then: between two blinks lie 0 to 8 seconds, unless another interval is set.
#pragma once

#include "character/motion.h"

class L2DEyeBlink {
public:
    void setInterval(int ms) { blinkInterval = ms; } // the average pause, from the next one on
    void setEyeMotion(int closingMs, int closedMs, int openingMs);

    void setParam(character::Model& model, character::Milliseconds now);
    static void setEyes(character::Model& model, float open); // 0: closed, 1: open

private:
    enum class State { first, interval, closing, closed, opening };

    float advance(character::Milliseconds now); // how far the eyes are open
    void begin(State next, character::Milliseconds now);
    character::Milliseconds calcNextBlink(character::Milliseconds now) const;

    int blinkInterval = 4000;
    float closingMotionMsec = 100, closedMotionMsec = 50, openingMotionMsec = 150;
    State state = State::first;
    character::Milliseconds stateStartTime = 0, nextBlinkTime = 0;
};
