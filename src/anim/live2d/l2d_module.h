// One living character. Each frame it lays upon each other: the main motion (or, without one, the blinking),
// the layered motions, the expression, the lips, the breath, the look at the finger and the hair. Only
// what the main motion did stays for the next frame.
//
// It is fed bytes and reads no file; a file's name is for the log line that refuses it. What wasn't loaded
// is skipped, and answers 0.
#pragma once

#include "anim/live2d/l2d_expression_motion.h"
#include "anim/live2d/l2d_eye_blink.h"
#include "anim/live2d/l2d_physics.h"
#include "anim/live2d/model_setting.h"
#include "character/model.h"

// A queue that knows the priority of what it plays; 0 when it has finished.
class L2DMotionManager : character::MotionQueue {
public:
    bool reserveMotion(int priority); // false: not above what plays or is reserved
    int startMotionPrio(std::shared_ptr<const character::AMotion> motion, int priority, character::Milliseconds now);
    bool updateParam(character::Model& model, character::Milliseconds now);
    int getCurrentPriority() const { return currentPriority; }
    using MotionQueue::isFinished;
    using MotionQueue::stopAllMotions;

private:
    int currentPriority = 0, reservePriority = 0;
};

// From the model's canvas to clip space: the canvas hangs down from the origin of its node.
struct ZelL2dModelMatix {
    void reset(const glm::mat4& nodeToClip);

    glm::mat4 elements{1};
};

struct MotionRequest {
    std::size_t index = 0; // within the group
    int priority = -1;     // must be above the running one; below 0: everything else stops
    bool loopFadeIn = false, loop = false;
    bool force = false;   // also when this group was the last to start
    bool layered = false; // on top of what plays with a lower priority, instead of one with the same
    float weight = 1;     // of a layered one, 0 to 1
};

class L2DModule {
public:
    // Loading, in this order.
    bool loadModelSetting(std::string_view bytes, const std::string& file = ""); // false: broken
    const ModelSetting& getSetting() const { return setting; }
    void loadModelData(std::string_view bytes, const std::string& file = "");
    void loadModelTexture(std::size_t slot, engine::Ref<engine::Texture> texture);
    void releaseExpressions(); // the one that runs, too
    void loadExpression(const std::string& name, std::string_view bytes, const std::string& file = "");
    void loadPhysics(std::string_view bytes, const std::string& file = "");
    void preloadMotionGroup(const ModelSetting::Motion& entry, std::string_view bytes, const std::string& file = "");

    const character::Model* getModel() const { return model.get(); } // null: none
    engine::Vec2 getCanvasSize() const;

    // The number of its entry in the queue; 0: that group was the last to start; -1: refused, or no such motion.
    int startMotion(const std::string& group, const MotionRequest& request);
    void stopMotionWithPriority(int priority);               // of that layer; -1: the main motion
    void stopAllMotions();                                   // main and layers
    int getMotionDurationMsec(std::string_view group) const; // of its first motion
    static int getMotionDuration(std::string_view bytes, const std::string& file = ""); // ms

    // Fade times that are given stay with the expression, until its own are asked for.
    void runExpression(const std::string& name, bool useDefaultFade = true, int fadeIn = 0, int fadeOut = 0);
    // Of the lips. The number of its entry; 0: no motion.
    int startTempMotion(std::string_view bytes, const std::string& file = "");
    int getLipSyncMotionMSec() const { return lipSyncMsec; }

    void setBreathOn(bool on) { breathOn = on; }
    bool getBreathOn() const { return breathOn; }
    void setBreathDuration(float seconds) { breathDuration = seconds; }
    float getBreathDuration() const { return breathDuration; }
    void setEyeBlinkOn(bool on);
    void setPhysicsEnable(bool on);
    void setPhysicalController(engine::Vec2 value) { physicalController = value; } // a wind, for one
    void onModelDrag(engine::Vec2 face) { drag = face; }                           // -1 to 1, y goes up

    void update(); // by the clock of the characters
    void resetMatrix(const glm::mat4& nodeToClip) { modelMatrix.reset(nodeToClip); }
    void draw(engine::Canvas& canvas) const;

private:
    std::shared_ptr<character::Motion> findMotion(std::string_view group, std::size_t index) const;
    L2DMotionManager* reserveMain(int priority);
    L2DMotionManager* reserveLayer(int priority);
    void applyMotions(character::Milliseconds now);
    void applyBreathAndDrag(character::Milliseconds now);

    ModelSetting setting;
    std::unique_ptr<character::Model> model;
    ZelL2dModelMatix modelMatrix;
    std::map<std::string, std::shared_ptr<character::Motion>> motions; // by file
    std::map<std::string, std::shared_ptr<QorMotion>> expressions;

    L2DMotionManager mainMotions;
    std::vector<L2DMotionManager> layerMotions;
    character::MotionQueue expressionMotions, tempMotions;
    std::string currentMotionName;
    int lipSyncMsec = 0;

    std::optional<L2DEyeBlink> eyeBlink = L2DEyeBlink();
    bool breathOn = false;
    float breathDuration = 3;
    engine::Vec2 drag{0};

    L2DPhysics physics;
    bool physicsEnabled = false, physicsResetPending = false;
    engine::Vec2 physicalController{0};
};
