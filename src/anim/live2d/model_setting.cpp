/*
 * Translates the JSON settings of a character into plain structures and looks up motions in them.
 * The readers work from the inside out: values and groups first, then the whole setting, which
 * read() hands out only if the document could be used.
 */
#include "anim/live2d/model_setting.h"

#include "character/json.h"

#include <algorithm>

using character::Json;

namespace {

std::vector<ModelSetting::Value> readValues(const Json& list) {
    std::vector<ModelSetting::Value> values;
    for (const Json& item : list.items())
        values.push_back({item["id"].toString(), item["val"].toFloat()});
    return values;
}

ModelSetting::MotionGroup readGroup(const Json& list) {
    // The group's name is not a member of its own but the key under which its list stands.
    ModelSetting::MotionGroup group{list.key(), {}};
    for (const Json& item : list.items())
        group.motions.push_back(
            {item["file"].toString(), item["sound"].toString(), item["fade_in"].toInt(), item["fade_out"].toInt()});
    return group;
}

ModelSetting readSetting(const Json& json) {
    ModelSetting setting;
    setting.modelFile = json["model"].toString();
    // "model" is the one member that is insisted upon. The check comes before the others are read,
    // so a refused file costs no further work.
    character::require(setting.modelFile != Json::typeMismatch, "\"model\" needs a text");

    setting.physicsFile = json["physics"].toString();
    for (const Json& texture : json["textures"].items())
        setting.textureFiles.push_back(texture.toString());
    for (const Json& expression : json["expressions"].items())
        setting.expressions.push_back({expression["name"].toString(), expression["file"].toString()});
    for (const Json& group : json["motions"].items())
        setting.motionGroups.push_back(readGroup(group));

    setting.name = json["name"].toString();
    setting.poseFile = json["pose"].toString();
    setting.initParams = readValues(json["init_param"]);
    setting.initPartsVisible = readValues(json["init_parts_visible"]);
    for (const Json& area : json["hit_areas"].items())
        setting.hitAreas.push_back({area["id"].toString(), area["name"].toString()});
    // The layout has no fixed set of names; whatever keys the file holds are taken over with their
    // numbers.
    for (const Json& value : json["layout"].items())
        setting.layout[value.key()] = value.toFloat();
    return setting;
}

}

std::optional<ModelSetting> ModelSetting::read(std::string_view bytes, const std::string& file) {
    // Filled only by the last step of the callback, so a file refused on the way leaves it empty
    // and no half-read setting gets out.
    std::optional<ModelSetting> setting;
    character::readDocument(bytes, file, "settings", [&](const Json& json) { setting = readSetting(json); });
    return setting;
}

// If two groups share a name, the first one counts. The index starts at 0, so a group of three
// answers null for 3. The pointer leads into this object and is good only as long as its groups
// stay unchanged.
const ModelSetting::Motion* ModelSetting::findMotion(std::string_view group, std::size_t index) const {
    const auto found = std::ranges::find(motionGroups, group, &MotionGroup::name);
    return found != motionGroups.end() && index < found->motions.size() ? &found->motions[index] : nullptr;
}
