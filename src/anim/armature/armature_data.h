// What armature files say: bones with their pictures, and movements made of key frames. One cache keeps
// all that was read, by name and across files. What it hands out never changes.
//
//   <skeleton>
//     <TextureAtlas><SubTexture name="arm" width="40" height="10" pX="0" pY="5"/></TextureAtlas>
//     <armatures><armature name="hero">
//       <b name="arm" parent="body" bi="arm" x="8" y="-20" z="1"/>
//     </armature></armatures>
//     <animations><animation name="hero"><mov name="wave" dr="20" to="5" drTW="20">
//       <b name="arm" sc="1" dl="0"><f dr="10"/><f dr="10" kX="45" kY="45" alpha="0.5"/></b>
//     </mov></animation></animations>
//   </skeleton>
//
// Lengths are pixels. In files y goes down, here it goes up. Angles are degrees clockwise, times are frames.
#pragma once

#include "engine/base/types.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

class TiXmlElement;

constexpr int armatureFramesPerSecond = 30;

template<class T> using ByName = std::map<std::string, T, std::less<>>;

struct KxPose { // of a bone, counted from where it rests
    engine::Vec2 position{0}, skew{0}, scale{1};
    float rotation = 0, alpha = 255;
    bool visible = true;
};

struct KxFrameNode { // a key frame
    KxPose pose;
    double start = 0, end = 1; // the next one starts at its end
};

struct KxFrameNodeList {             // of one bone in one movement
    float scale = 1;                 // its pass takes so many times as long as the movement's
    float delay = 0;                 // in a loop it is behind by this share of a pass
    std::vector<KxFrameNode> frames; // may be empty
};

struct KxBoneAniData {     // a movement
    int duration = 0;      // 1: a single pose
    int durationTo = 1;    // of the transition into it
    int durationTween = 0; // of a pass
    ByName<KxFrameNodeList> bones;
};

struct KxArmatureAniData {
    void addAnimation(const std::string& name, KxBoneAniData movement); // replaces one of that name

    const std::vector<std::string>& getAnimationNames() const { return names; } // in the order of the file
    const KxBoneAniData* getAnimation(std::string_view movement) const;         // null: none
    int milliseconds(std::string_view movement) const;                          // of one pass; 0: no such movement

private:
    ByName<KxBoneAniData> movements;
    std::vector<std::string> names;
};

struct KxBoneData {
    std::string name, parent, picture; // without a parent it is a root
    engine::Vec2 position{0};          // at rest, from its parent
    float rotation = 0;
    int z = 0;
    engine::Vec2 anchor{0}; // the share of its picture where the joint is
};
using KxArmatureData = std::vector<KxBoneData>; // in the order of the file; each name once

class KxConnectionData {
public:
    static KxConnectionData& sharedConnectionData();

    // Reads a file once. A missing or broken one costs a message box, and is tried again next time.
    // Armatures and pictures replace earlier ones of their name. Movements don't: a name that is taken
    // ends the reading of the file.
    void addData(const std::string& path);
    std::shared_ptr<const KxArmatureData> getArmatureData(std::string_view name) const;     // null: none
    std::shared_ptr<const KxArmatureAniData> getAnimationData(std::string_view name) const; // likewise
    void removeAll() { *this = {}; }

private:
    KxArmatureData readBones(const TiXmlElement& armature) const;

    ByName<engine::Vec2> anchors; // of the pictures
    ByName<std::shared_ptr<const KxArmatureData>> armatures;
    ByName<std::shared_ptr<const KxArmatureAniData>> animations;
    std::set<std::string> loaded;
};

// The scale at which a character's picture was drawn: "hero__150" gives 1.5, "hero" 1, "hero__x" 0.
float pictureScaleOf(const std::string& pictureName);
