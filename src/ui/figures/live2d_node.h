// The node that loads a character from its folder and shows it. It has the size of the model's canvas, which
// hangs down from its lower left corner. The character only advances while it is drawn.
#pragma once

#include "anim/live2d/l2d_module.h"
#include "engine/scene/node.h"

std::string readCharacterFile(const std::string& name); // "", and a log line: it is missing or empty
int getMotionDurationOfFile(const std::string& name);   // ms; 0: no motion

class Live2DNode : public engine::Node {
public:
    // The folder ends with "/". Null: the settings are missing or broken. Whatever else is, is left out.
    static engine::Ref<Live2DNode> create(const std::string& folder, const std::string& settingFile);
    ~Live2DNode() override; // its textures leave the cache, unless somebody else shows them

    L2DModule& getL2DModule() { return module; }

    void runExpression(const std::string& name, bool useDefaultFade, int fadeIn, int fadeOut); // and keep it
    void runTempExpression(const std::string& name);
    void runDefaultExpression() { module.runExpression(currentExpression); } // the kept one
    // The voice replaces the last one. `restore`: half a second after it the kept expression comes back.
    unsigned playLipSyncMotionWithPath(const std::string& voiceFile, const std::string& motionFile, bool restore);
    void setPhysicsAcceleration(engine::Vec2 target, float seconds); // gets there evenly; 0 or less: at once

protected:
    void paint(engine::Canvas& canvas) override;

private:
    void load(const std::string& folder);
    void accelerate(engine::Vec2 value);

    L2DModule module;
    std::vector<engine::Weak<engine::Texture>> textures;
    std::string currentExpression = "normal";
    unsigned voice = 0;
    engine::Vec2 acceleration{0};
};
