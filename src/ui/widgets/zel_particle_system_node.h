// An effect of particles as a widget. When it has finished it stays, empty, and can be started again.
#pragma once

#include "engine/pictures/particle_system.h"
#include "ui/zel_node_common_attr.h"

class ZelParticleSystemNode : public engine::Node, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelParticleSystemNode> create(const std::string& file); // null: no such effect
    explicit ZelParticleSystemNode(engine::ParticleEffect effect);

    void setPositionType(int type); // 0 free, 1 relative, 2 grouped; others change nothing
    void setStopped(bool stop);     // true: no more are emitted; false: from the beginning

    // The one that those two mean. Null changes nothing, and whoever gives another also places it.
    engine::ParticleSystem& getParticleSystemQuad() const { return *system; }
    void setParticleSystemQuad(engine::Ref<engine::ParticleSystem> other) { system = other ? other : system; }

private:
    engine::Ref<engine::ParticleSystem> system;
};
