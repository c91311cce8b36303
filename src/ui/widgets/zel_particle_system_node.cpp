#include "ui/widgets/zel_particle_system_node.h"

using engine::ParticleSystem;

engine::Ref<ZelParticleSystemNode> ZelParticleSystemNode::create(const std::string& file) {
    auto effect = engine::ParticleEffect::load(file);
    return effect ? engine::make<ZelParticleSystemNode>(std::move(*effect)) : nullptr;
}

ZelParticleSystemNode::ZelParticleSystemNode(engine::ParticleEffect effect)
    : system(engine::make<ParticleSystem>(std::move(effect))) {
    add(system);
}

void ZelParticleSystemNode::setPositionType(int type) {
    if (type >= int(ParticleSystem::Place::free) && type <= int(ParticleSystem::Place::grouped))
        system->place = ParticleSystem::Place(type);
}

void ZelParticleSystemNode::setStopped(bool stop) { stop ? system->stopEmitting() : system->restart(); }
