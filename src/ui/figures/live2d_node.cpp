#include "ui/figures/live2d_node.h"

#include "engine/audio/audio.h"
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"

using engine::Files;
using engine::TextureCache;
using engine::Vec2;

namespace {

constexpr const char* expressionTimer = "runDefaultExpression";
constexpr const char* accelerationTimer = "physicsAcceleration";

// Hands on the bytes and the name of a file, when it has any.
template<class Use> void withFile(const std::string& name, Use use) {
    if (const std::string bytes = readCharacterFile(name); !bytes.empty())
        use(bytes, name);
}

}

std::string readCharacterFile(const std::string& name) {
    std::string bytes = Files::get().read(name);
    if (bytes.empty())
        Files::get().report(name, "is empty");
    return bytes;
}

int getMotionDurationOfFile(const std::string& name) {
    return L2DModule::getMotionDuration(readCharacterFile(name), name);
}

engine::Ref<Live2DNode> Live2DNode::create(const std::string& folder, const std::string& settingFile) {
    const auto node = engine::make<Live2DNode>();
    if (!node->module.loadModelSetting(readCharacterFile(settingFile), settingFile))
        return nullptr;
    node->load(folder);
    node->setAnchor(Vec2(0.5f));
    node->setSize(node->module.getCanvasSize());
    return node;
}

void Live2DNode::load(const std::string& folder) {
    const ModelSetting& setting = module.getSetting();
    withFile(folder + setting.modelFile, [&](const auto&... file) { module.loadModelData(file...); });
    for (const std::string& file : setting.textureFiles) {
        const auto texture = TextureCache::get().load(folder + file + engine::pictureExtension);
        module.loadModelTexture(textures.size(), texture);
        textures.emplace_back(texture.get());
    }
    for (const ModelSetting::Expression& entry : setting.expressions)
        withFile(folder + entry.file, [&](const auto&... file) { module.loadExpression(entry.name, file...); });
    if (!setting.physicsFile.empty())
        withFile(folder + setting.physicsFile, [&](const auto&... file) { module.loadPhysics(file...); });
    for (const ModelSetting::MotionGroup& group : setting.motionGroups)
        for (const ModelSetting::Motion& entry : group.motions)
            withFile(folder + entry.file, [&](const auto&... file) { module.preloadMotionGroup(entry, file...); });
}

Live2DNode::~Live2DNode() {
    module = {}; // lets go of the textures
    for (const auto& texture : textures)
        if (TextureCache* cache = TextureCache::find(); cache && texture.get() && texture.get()->uses() == 1)
            cache->drop(*texture.get());
}

void Live2DNode::runExpression(const std::string& name, bool useDefaultFade, int fadeIn, int fadeOut) {
    module.runExpression(name, useDefaultFade, fadeIn, fadeOut);
    currentExpression = name;
}

void Live2DNode::runTempExpression(const std::string& name) {
    cancel(expressionTimer);
    module.runExpression(name);
}

unsigned Live2DNode::playLipSyncMotionWithPath(const std::string& voiceFile, const std::string& motionFile,
                                               bool restore) {
    engine::Audio::get().stopEffect(voice);
    voice = engine::Audio::get().playEffect(voiceFile);
    withFile(motionFile, [&](const auto&... file) { module.startTempMotion(file...); });
    if (restore) {
        cancel(expressionTimer); // or its count would go on
        once(expressionTimer, float(module.getLipSyncMotionMSec()) / 1000 + 0.5f, [this] { runDefaultExpression(); });
    }
    return voice;
}

void Live2DNode::setPhysicsAcceleration(Vec2 target, float seconds) {
    cancel(accelerationTimer);
    if (seconds <= 0)
        return accelerate(target);
    every(accelerationTimer, 0, [this, start = acceleration, target, seconds, elapsed = 0.0](float dt) mutable {
        elapsed += dt;
        if (elapsed < seconds)
            return accelerate(start + (target - start) * float(elapsed / seconds));
        accelerate(target);
        cancel(accelerationTimer);
    });
}

void Live2DNode::accelerate(Vec2 value) {
    acceleration = value;
    module.setPhysicalController(value);
}

void Live2DNode::paint(engine::Canvas& canvas) {
    module.resetMatrix(canvas.projection() * canvas.view());
    module.update();
    module.draw(canvas);
}
