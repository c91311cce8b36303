#include "anim/live2d/l2d_eye_blink.h"

#include "character/model.h"

#include <cstdlib>

using character::Milliseconds;

void L2DEyeBlink::setEyeMotion(int closingMs, int closedMs, int openingMs) {
    closingMotionMsec = float(closingMs);
    closedMotionMsec = float(closedMs);
    openingMotionMsec = float(openingMs);
}

void L2DEyeBlink::setParam(character::Model& model, Milliseconds now) { setEyes(model, advance(now)); }

void L2DEyeBlink::setEyes(character::Model& model, float open) {
    model.setParamFloat("PARAM_EYE_L_OPEN", open);
    model.setParamFloat("PARAM_EYE_R_OPEN", open);
}

void L2DEyeBlink::begin(State next, Milliseconds now) {
    state = next;
    stateStartTime = now;
}

Milliseconds L2DEyeBlink::calcNextBlink(Milliseconds now) const {
    return now + Milliseconds(double(lrand48()) / 2147483647.0 * (2.0 * blinkInterval - 1));
}

float L2DEyeBlink::advance(Milliseconds now) {
    const auto passed = float(now - stateStartTime);
    switch (state) {
    case State::interval:
        if (nextBlinkTime < now)
            begin(State::closing, now);
        return 1;
    case State::closing:
        if (passed < closingMotionMsec)
            return 1 - passed / closingMotionMsec;
        begin(State::closed, now);
        return 0;
    case State::closed:
        if (passed >= closedMotionMsec)
            begin(State::opening, now);
        return 0;
    case State::opening:
        if (passed < openingMotionMsec)
            return passed / openingMotionMsec;
        break;
    case State::first:
        break;
    }
    begin(State::interval, now);
    nextBlinkTime = calcNextBlink(now);
    return 1;
}
