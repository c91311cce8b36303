// How one bone follows a movement. A play has two phases: the transition from the pose that the bone has,
// then one pass over the key frames, or many. Times are frames.
#pragma once

#include "anim/armature/armature_data.h"

struct KxPlay {
    int durationTo = -1, durationTween = -1; // of transition and pass; below 0: the movement's own
    bool loop = false;
    int easing = 0;            // between key frames. 0: none, 2: in and out, other positive: out, negative: in
    int count = 0;             // passes after which a loop completes; 0 or less: never
    bool restoreSpeed = false; // then, or at the next play, the speed goes back to what it was before its last change
};

// The clock of those phases: one for each bone, and one for the movement as a whole.
class KxProcessBase {
public:
    enum class Kind { pose, once, loop }; // a pose has only its transition
    enum class Step { none, within, start, loopComplete, complete };
    struct Plan {
        Kind kind = Kind::pose;
        int transition = 0; // 0: never ends
        int pass = 0;       // a single one includes the transition's frames
        int count = 0;
        float delay = 0;
    };

    void play(const Plan& plan);
    Step advance(double frames);
    void stop() { complete = true; }

    bool isComplete() const { return complete; }
    bool isStuck() const { return !complete && !paused && plan.transition == 0; }
    bool showsKeyFrames() const { return passing; }
    float share() const { return done; } // of the phase

    float scale = 1; // of its speed
    bool paused = false;

private:
    Step beginPasses();
    Step finish();

    Plan plan;
    bool complete = true, passing = false;
    double current = 0, passes = 0; // frames of this phase; finished passes
    float done = 0;
};

class KxTween {
public:
    // Both durations are given. The list has to outlive the play; without key frames the bone is hidden.
    void playTo(const KxFrameNodeList* list, const KxPlay& play);
    void update(double frames);

    const KxPose& pose() const { return now; } // as it shows

    KxProcessBase process;

private:
    float seek(float shareOfPass);

    KxPose now, from, to;
    const KxFrameNodeList* list = nullptr;
    const KxFrameNode* key = nullptr; // that `from` is; null in the transition
    double length = 0;                // of a pass, in the frames of the list
    int easing = 0;
};
