/*
 * Emits, moves and draws the particles of one effect. A tick first adds what is due, then advances
 * old and new particles alike and last erases those whose life is over; painting only reads the
 * result. Positions are counted from the node's start point, and each particle also remembers
 * where the node stood at its birth, so that painting can undo what the node has moved since. For
 * this the node's place is noted on entering and at the end of each tick.
 */
#include "engine/pictures/particle_system.h"

#include "engine/gpu/canvas.h"
#include "engine/gpu/texture_cache.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <stdlib.h>

namespace engine {

// lrand48 gives 0 to 2^31 - 1, so the quotient runs from 0 to 2. The highest numbers round up to
// 2^31 as floats: 1 itself can come out.
static float chance() { return float(lrand48()) / float(1u << 30) - 1; } // -1 to 1

static float pick(const Spread& spread) { return spread.value + spread.variance * chance(); }

static glm::vec4 pick(const SpreadColor& spread) {
    glm::vec4 color;
    for (int i = 0; i < 4; ++i)
        color[i] = std::clamp(pick({spread.value[i], spread.variance[i]}), 0.0f, 1.0f);
    return color;
}

ParticleSystem::ParticleSystem(ParticleEffect effect) : effect(std::move(effect)) {
    // The parameter hides the member and has been moved from by now, so `this->` is needed here.
    if (!this->effect.texture.empty())
        texture = TextureCache::get().load(this->effect.texture);
    setTicking(true);
}

void ParticleSystem::stopEmitting() { emitting = false; }

// `started` stays as it is: a system that has begun once doesn't wait a tick again.
void ParticleSystem::restart() {
    particles.clear();
    elapsed = pending = 0;
    emitting = true;
}

void ParticleSystem::entered() { // the way from where it was before is no way that it went
    lastWorld = toWorld({0, 0});
    lastPosition = position();
}

void ParticleSystem::tick(float seconds) {
    const std::size_t before = particles.size();
    const Vec2 world = toWorld({0, 0}), here = position();
    if (emitting && effect.rate > 0) {
        const std::size_t total = std::max(effect.total, 0);
        // While the system is full nothing more falls due, so a long wait doesn't end in a burst.
        // Otherwise fractions carry over: a rate of 50 and a tick of 0.05 make 2.5, two are born
        // and 0.5 stays for the next tick.
        if (before < total)
            pending += seconds * effect.rate;
        if (started)
            for (; pending >= 1 && particles.size() < total; --pending)
                emit();
        started = true;

        const float born = float(particles.size() - before);
        for (std::size_t i = before; i < particles.size(); ++i) { // spread along the way since the last tick
            // Four newborns get the shares 0, 0.25, 0.5 and 0.75. With none born the loop doesn't
            // run, so nothing is divided by 0.
            const float share = float(i - before) / born;
            particles[i].birthWorld = glm::mix(lastWorld, world, share);
            particles[i].birthPosition = glm::mix(lastPosition, here, share);
        }
        elapsed += seconds;
        if (effect.duration >= 0 && elapsed > effect.duration)
            stopEmitting();
    }
    // Noted even while nothing is emitted, so that the first ones after a restart are spread over
    // the way of one tick and not of the whole pause.
    lastWorld = world;
    lastPosition = here;

    for (Particle& particle : particles)
        advance(particle, seconds);
    // Written as "not above 0" so that a life that is no number goes too.
    std::erase_if(particles, [](const Particle& particle) { return !(particle.life > 0); });
}

void ParticleSystem::emit() {
    Particle& born = particles.emplace_back();
    born.life = std::max(pick(effect.life), 0.0f);
    const float rate = 1 / std::max(born.life, 1e-6f); // finite, however short the life is

    born.color = pick(effect.startColor);
    // Changes are the whole difference divided by the life: from size 10 to 30 in 2 seconds makes
    // 10 a second, and the end value is reached just as the life ends.
    born.colorChange = (pick(effect.endColor) - born.color) * rate;
    born.size = std::max(pick(effect.startSize), 0.0f);
    if (effect.endSize.value >= 0)
        born.sizeChange = (std::max(pick(effect.endSize), 0.0f) - born.size) * rate;
    born.spin = pick(effect.startSpin);
    born.spinChange = (pick(effect.endSpin) - born.spin) * rate;

    born.angle = glm::radians(pick(effect.angle));
    const Vec2 direction{std::cos(born.angle), std::sin(born.angle)};
    if (effect.radiusMode) {
        born.radius = pick(effect.startRadius);
        born.radiusChange = (pick(effect.endRadius) - born.radius) * rate;
        born.turnPerSecond = glm::radians(pick(effect.turnPerSecond));
        born.position = direction * born.radius;
    } else {
        born.position = effect.area * Vec2(chance(), chance());
        born.velocity = direction * pick(effect.speed);
        born.radialPull = pick(effect.radialPull);
        born.tangentialPull = pick(effect.tangentialPull);
    }
}

void ParticleSystem::advance(Particle& particle, float seconds) const {
    particle.life -= seconds;
    if (effect.radiusMode) {
        particle.angle += particle.turnPerSecond * seconds;
        particle.radius += particle.radiusChange * seconds;
        particle.position = particle.radius * Vec2(std::cos(particle.angle), std::sin(particle.angle));
    } else {
        const float distance = glm::length(particle.position);
        // At the start point itself there is no outward direction; 0 leaves only gravity and
        // avoids dividing by 0.
        const Vec2 outward = distance > 0 ? particle.position / distance : Vec2(0);
        // Outward turned a quarter counter-clockwise: (1, 0) becomes (0, 1).
        const Vec2 across{-outward.y, outward.x};
        particle.velocity +=
            (outward * particle.radialPull + across * particle.tangentialPull + effect.gravity) * seconds;
        particle.position += particle.velocity * seconds;
    }
    particle.color += particle.colorChange * seconds;
    particle.size = std::max(particle.size + particle.sizeChange * seconds, 0.0f);
    particle.spin += particle.spinChange * seconds;
}

void ParticleSystem::paint(Canvas& canvas) {
    if (!texture && !effect.texture.empty()) // its picture is missing
        return;
    const Vec2 world = toWorld({0, 0}), here = position(), scale = worldScale();
    // The free place divides by the scale below.
    if (scale.x == 0 || scale.y == 0)
        return;

    const Paint look{texture, effect.blend};
    for (const Particle& particle : particles) {
        Vec2 middle = particle.position;
        // The canvas already applies the node's matrix, so a free particle takes off the way the
        // node went and its scale. Born at world x 100 with position 50, node now at 130 with
        // scale 2 and no turn: (50 - 30) / 2 = 10, which lands at 130 + 20 = 150, where it
        // belongs.
        if (place == Place::free)
            middle = (middle - (world - particle.birthWorld)) / scale;
        else if (place == Place::relative)
            middle -= here - particle.birthPosition;

        // Adding a half makes the cut to whole numbers round to the nearest; the clamp keeps the
        // sum at 255.5 at most, which still fits a byte.
        const glm::vec4 channels = glm::clamp(particle.color, 0.0f, 1.0f) * 255.0f + 0.5f;
        const Color color{std::uint8_t(channels.r), std::uint8_t(channels.g), std::uint8_t(channels.b),
                          std::uint8_t(channels.a)};
        const float angle = glm::radians(particle.spin);
        // Half an edge each way. The minus makes the spin clockwise: at 90 degrees `right` points
        // down.
        const Vec2 right = Vec2(std::cos(angle), -std::sin(angle)) * (particle.size / 2), up{-right.y, right.x};
        if (!isFinite(middle + right)) // an absurd speed or size, or a scale next to 0
            continue;
        canvas.quad({Vertex{middle - right - up, {0, 1}, color}, Vertex{middle + right - up, {1, 1}, color},
                     Vertex{middle - right + up, {0, 0}, color}, Vertex{middle + right + up, {1, 0}, color}},
                    look);
    }
}

} // namespace engine
