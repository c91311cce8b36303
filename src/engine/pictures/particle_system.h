// The living particles of one effect. The first tick emits nothing. A finished system stays,
// empty. Chance comes from lrand48.
#pragma once

#include "engine/gpu/texture.h"
#include "engine/pictures/particle_effect.h"
#include "engine/scene/node.h"

#include <vector>

namespace engine {

class ParticleSystem : public Node {
public:
    enum class Place {
        free,     // stay in the world when the node moves
        relative, // stay in the parent
        grouped   // move with the node
    };

    explicit ParticleSystem(ParticleEffect effect);

    Place place = Place::free;
    void stopEmitting(); // those alive live on
    void restart();      // from the beginning, without particles
    int alive() const { return int(particles.size()); }

protected:
    void entered() override;
    void tick(float seconds) override;
    void paint(Canvas& canvas) override;

private:
    struct Particle {
        Vec2 position{0}, velocity{0};
        float angle = 0, radius = 0, turnPerSecond = 0, radiusChange = 0; // changes are those in a second
        float radialPull = 0, tangentialPull = 0;
        float size = 0, sizeChange = 0, spin = 0, spinChange = 0;
        glm::vec4 color{0}, colorChange{0};
        float life = 0;
        Vec2 birthWorld{0}, birthPosition{0}; // where the node was
    };
    void emit();
    void advance(Particle& particle, float seconds) const;

    ParticleEffect effect;
    Ref<Texture> texture;
    std::vector<Particle> particles;
    bool emitting = true, started = false;
    float elapsed = 0, pending = 0;     // seconds; particles that are due
    Vec2 lastWorld{0}, lastPosition{0}; // of the node at its last tick
};

} // namespace engine
