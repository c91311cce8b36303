#include "anim/armature/armature_data.h"

#include "engine/app/platform.h"
#include "engine/base/log.h"
#include "engine/files/files.h"
#include "engine/files/xml.h"
#include "framework/numbers.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <tinyxml.h>

using engine::Vec2;

namespace {

// What is absent or no number is the fallback. The bound keeps sums and differences finite.
float number(const TiXmlElement& element, const char* attribute, float fallback = 0) {
    constexpr double largest = 1e9;
    double value = 0;
    const bool given = element.QueryDoubleAttribute(attribute, &value) == TIXML_SUCCESS && std::isfinite(value);
    return given ? float(std::clamp(value, -largest, largest)) : fallback;
}

std::string text(const TiXmlElement& element, const char* attribute) {
    const char* value = element.Attribute(attribute);
    return value ? value : "";
}

std::vector<const TiXmlElement*> children(const TiXmlElement& parent, const char* kind) {
    std::vector<const TiXmlElement*> all;
    for (const TiXmlElement* child = parent.FirstChildElement(kind); child; child = child->NextSiblingElement(kind))
        all.push_back(child);
    return all;
}

// The entries of one of the three sections, which need names.
std::vector<const TiXmlElement*> entries(const TiXmlElement& root, const char* sectionName, const char* kind) {
    const TiXmlElement* section = root.FirstChildElement(sectionName);
    if (!section)
        return {};
    auto all = children(*section, kind);
    if (std::erase_if(all, [](const TiXmlElement* entry) { return !entry->Attribute("name"); }))
        engine::logFault("an element %s of an armature file has no name", kind);
    return all;
}

Vec2 readAnchor(const TiXmlElement& region) {
    const Vec2 size(number(region, "width"), number(region, "height"));
    if (size.x == 0 || size.y == 0)
        return Vec2(0);
    return Vec2(number(region, "pX"), size.y - number(region, "pY")) / size;
}

KxPose readPose(const TiXmlElement& frame) {
    KxPose pose{.position = {number(frame, "x"), -number(frame, "y")},
                .scale = {number(frame, "cX", 1), number(frame, "cY", 1)},
                .alpha = number(frame, "alpha", 1) * 255,
                .visible = number(frame, "hide") <= 0};
    // The file turns the two axes each by itself. These two angles alone count, not its "rotation".
    const float kX = number(frame, "kX"), kY = number(frame, "kY");
    if (kY == 0) {
        pose.skew.x = kX;
    } else {
        pose.rotation = kX;
        pose.skew.y = kX - kY;
    }
    return pose;
}

KxFrameNodeList readFrames(const TiXmlElement& bone) {
    const float delay = number(bone, "dl");
    KxFrameNodeList list{.scale = number(bone, "sc", 1), .delay = delay - std::floor(delay)};
    for (const TiXmlElement* frame : children(bone, "f")) {
        const double start = list.frames.empty() ? 0 : list.frames.back().end;
        list.frames.push_back({readPose(*frame), start, start + std::max(int(number(*frame, "dr")), 1)});
    }
    return list;
}

KxArmatureAniData readMovements(const TiXmlElement& animation) {
    KxArmatureAniData data;
    for (const TiXmlElement* element : children(animation, "mov")) {
        const auto frames = [&](const char* attribute, float fallback) {
            return std::max(int(number(*element, attribute, fallback)), 0);
        };
        KxBoneAniData movement{frames("dr", 0), frames("to", 1), frames("drTW", 0)};
        for (const TiXmlElement* bone : children(*element, "b"))
            movement.bones.try_emplace(text(*bone, "name"), readFrames(*bone));
        data.addAnimation(text(*element, "name"), std::move(movement));
    }
    return data;
}

template<class Pointer> Pointer find(const ByName<Pointer>& all, std::string_view name) {
    const auto found = all.find(name);
    return found == all.end() ? nullptr : found->second;
}

}

void KxArmatureAniData::addAnimation(const std::string& name, KxBoneAniData movement) {
    if (movements.insert_or_assign(name, std::move(movement)).second)
        names.push_back(name);
}

const KxBoneAniData* KxArmatureAniData::getAnimation(std::string_view movement) const {
    const auto found = movements.find(movement);
    return found == movements.end() ? nullptr : &found->second;
}

int KxArmatureAniData::milliseconds(std::string_view movement) const {
    const KxBoneAniData* data = getAnimation(movement);
    return data ? saturate(i64(data->durationTween) * 1000 / armatureFramesPerSecond) : 0;
}

KxConnectionData& KxConnectionData::sharedConnectionData() {
    static KxConnectionData data;
    return data;
}

void KxConnectionData::addData(const std::string& path) {
    engine::logLine("Enter KxConnectionData::addData");
    if (loaded.contains(path))
        return;
    TiXmlDocument document;
    if (const std::string error = engine::parseXml(engine::Files::get().read(path), document); !error.empty())
        return engine::messageBox("Target \"" + path + "\" :" + error, "Con_DocError");
    const TiXmlElement* root = document.FirstChildElement();
    if (!root) {
        engine::logFault("XML error  or  XML is empty.");
        return engine::messageBox("Target Error Or Empty:" + path, "Con_AddData");
    }

    loaded.insert(path);
    for (const TiXmlElement* region : entries(*root, "TextureAtlas", "SubTexture"))
        anchors[text(*region, "name")] = readAnchor(*region);
    for (const TiXmlElement* armature : entries(*root, "armatures", "armature"))
        armatures[text(*armature, "name")] = std::make_shared<const KxArmatureData>(readBones(*armature));
    for (const TiXmlElement* animation : entries(*root, "animations", "animation")) {
        const std::string name = text(*animation, "name");
        if (animations.contains(name))
            return engine::logLine("KxArmatureAniData (%s) is already exit", name.c_str());
        animations[name] = std::make_shared<const KxArmatureAniData>(readMovements(*animation));
    }
}

KxArmatureData KxConnectionData::readBones(const TiXmlElement& armature) const {
    KxArmatureData bones;
    ByName<std::size_t> places;
    for (const TiXmlElement* element : children(armature, "b")) {
        // A name that comes again keeps its parent and its place in both orders.
        const auto [place, isNew] = places.try_emplace(text(*element, "name"), bones.size());
        if (isNew)
            bones.push_back(
                {.name = place->first, .parent = text(*element, "parent"), .z = int(number(*element, "z"))});
        KxBoneData& bone = bones[place->second];
        bone.picture = text(*element, "bi");
        bone.position = {number(*element, "x"), -number(*element, "y")};
        bone.rotation = number(*element, "kX");
        const auto anchor = anchors.find(bone.picture);
        if (anchor == anchors.end())
            engine::logFault("no SubTexture \"%s\" for the bone \"%s\"", bone.picture.c_str(), bone.name.c_str());
        bone.anchor = anchor == anchors.end() ? Vec2(0) : anchor->second;
    }
    return bones;
}

std::shared_ptr<const KxArmatureData> KxConnectionData::getArmatureData(std::string_view name) const {
    return find(armatures, name);
}

std::shared_ptr<const KxArmatureAniData> KxConnectionData::getAnimationData(std::string_view name) const {
    return find(animations, name);
}

float pictureScaleOf(const std::string& pictureName) {
    const std::size_t mark = pictureName.find("__");
    if (mark == std::string::npos)
        return 1;
    return float(saturate(std::strtoll(pictureName.c_str() + mark + 2, nullptr, 10))) / 100;
}
