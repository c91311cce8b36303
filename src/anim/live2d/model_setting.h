// The settings file of a character, which names all its other files.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct ModelSetting {
    struct Expression {
        std::string name, file;
    };
    struct Motion {
        std::string file, sound;
        int fadeIn = 0, fadeOut = 0; // ms
    };
    struct MotionGroup {
        std::string name;
        std::vector<Motion> motions;
    };
    struct Value {
        std::string id;
        float value = 0;
    };
    struct HitArea {
        std::string id, name;
    };

    // Nothing, and a log line: the bytes are no JSON object, or its "model" is no text. Every member may be missing.
    static std::optional<ModelSetting> read(std::string_view bytes, const std::string& file = "");
    const Motion* findMotion(std::string_view group, std::size_t index) const; // null: absent

    std::string modelFile, physicsFile;
    std::vector<std::string> textureFiles; // by slot, without their ending
    std::vector<Expression> expressions;
    std::vector<MotionGroup> motionGroups; // in the order of the file

    // These are carried, and have no effect on the character.
    std::string name, poseFile;
    std::vector<Value> initParams, initPartsVisible;
    std::vector<HitArea> hitAreas;
    std::map<std::string, float> layout;
};
