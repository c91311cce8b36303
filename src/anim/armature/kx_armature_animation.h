// Plays the movements of one armature: moves the tweens of its bones, counts the passes and says when a
// movement has ended. A movement that it doesn't have changes nothing.
//
//     animation.playTo("idle", {.loop = true});
#pragma once

#include "anim/armature/kx_tween.h"

#include <functional>

class KxArmatureAnimation {
public:
    KxArmatureAnimation(std::shared_ptr<const KxArmatureData> bones, std::shared_ptr<const KxArmatureAniData> data,
                        float secondsPerFrame);

    const KxArmatureAniData& getData() const { return *data; }
    const KxTween& getTween(std::size_t bone) const { return tweens[bone]; } // stays at its address

    void playTo(std::string_view movement, KxPlay play = {});
    void playToByCount(std::string_view movement, int count, bool restoreSpeed); // a loop that ends
    std::string_view getPlayingAniID() const;                                    // "" once it is complete
    void pause() { setPaused(true); }                                            // until resume() or the next play
    void resume() { setPaused(false); }
    void stop();

    void setAnimationAcceleration(float speed); // 1: as in the file
    void returnOriginallySpeed() { speed = savedSpeed; }
    void setAnimationScale(float scale, std::string_view bone = ""); // one more factor, for one bone or for all

    void update(float seconds);

    // Hears "start" when the transition is over, "loopComplete" after a pass and "complete" after the last.
    // It is called last in update(), and may start the next movement.
    std::function<void(std::string_view event, const std::string& movement)> listener;

private:
    void setPaused(bool paused);
    void restoreSpeedIfAsked();
    void report(std::string_view event);

    std::shared_ptr<const KxArmatureData> bones;
    std::shared_ptr<const KxArmatureAniData> data;
    std::vector<KxTween> tweens; // in the order of the bones
    KxProcessBase process;
    std::string movementId;
    float secondsPerFrame, speed = 1, savedSpeed = 1;
    bool loops = false, restoresSpeed = false;
};
