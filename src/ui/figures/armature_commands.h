// What scripts and the battle ask of armatures, by the names of widgets. An unknown name, movement, bone or
// table row does nothing and answers 0 or "".
#pragma once

#include <string>

void createArmature(const std::string& name, const std::string& parent, const std::string& armatureName,
                    const std::string& file, const std::string& sheet, const std::string& picture);
// A character, whose frames are those of addSpriteFramesWithFile. It is hidden until it plays a movement.
void createOffColorArmature(const std::string& name, const std::string& parent, const std::string& armatureName,
                            const std::string& file, const std::string& folder, const std::string& picture,
                            const std::string& frameSetName, float defaultScale);

struct MovementOptions {
    bool loop = false;
    bool restart = true; // even when it plays already; heads and buildings always do
    // These three count for animated characters alone.
    int priority = -1;
    bool layered = false;
    float weight = 1;
};
// On an armature, a head or a building. Shows the armature.
void playTo(const std::string& name, const std::string& movement, const MovementOptions& options);
// So fast that all passes together take the time, which follows the speed of the battle.
void playArmatureAnimation(const std::string& name, int durationMs, int actionId, int passes, bool restoreSpeed,
                           bool restart);
void setArmatureAnimationVelocity(const std::string& name, float speed); // of an armature or a role head

int GetArmatureTime(const std::string& name, const std::string& movement); // ms of one pass
int getArmatureTimeWithModelId(int modelId, const std::string& movement);  // likewise, from the model's files
std::string getArmatureBone(const std::string& name, int boneListId);      // the first of the list that it has

void attachUIToBone(const std::string& name, const std::string& armature, const std::string& bone);
// Points 1 to 9 of the bone's picture go down its left edge, its middle and its right edge; others mean 1.
void attachUINodeToBoneAndPoint(const std::string& name, const std::string& armature, const std::string& bone,
                                int point, int dx, int dy); // thousandths of a pixel
