/*
 * Reads a particle effect from a property list. A table pairs each key with a pointer to a member,
 * and load() walks through it, with the member's type choosing the read() that converts the value.
 * Keys that the file lacks leave the member as a new ParticleEffect has it. To add a key takes a
 * line in the table, and for a new type also an alternative in Member and a read() above load().
 */
#include "engine/pictures/particle_effect.h"

#include "engine/files/files.h"
#include "engine/files/plist.h"

#include <algorithm>
#include <variant>

namespace engine {

using Member = std::variant<std::string ParticleEffect::*, int ParticleEffect::*, float ParticleEffect::*,
                            bool ParticleEffect::*, Vec2 ParticleEffect::*, Spread ParticleEffect::*,
                            SpreadColor ParticleEffect::*, Blend ParticleEffect::*>;

static const std::pair<const char*, Member> keys[] = {
    {"texture", &ParticleEffect::texture},
    {"total", &ParticleEffect::total},
    {"rate", &ParticleEffect::rate},
    {"duration", &ParticleEffect::duration},
    {"life", &ParticleEffect::life},
    {"angle", &ParticleEffect::angle},
    {"speed", &ParticleEffect::speed},
    {"startSize", &ParticleEffect::startSize},
    {"endSize", &ParticleEffect::endSize},
    {"startSpin", &ParticleEffect::startSpin},
    {"endSpin", &ParticleEffect::endSpin},
    {"startColor", &ParticleEffect::startColor},
    {"endColor", &ParticleEffect::endColor},
    {"area", &ParticleEffect::area},
    {"gravity", &ParticleEffect::gravity},
    {"radialPull", &ParticleEffect::radialPull},
    {"tangentialPull", &ParticleEffect::tangentialPull},
    {"radiusMode", &ParticleEffect::radiusMode},
    {"startRadius", &ParticleEffect::startRadius},
    {"endRadius", &ParticleEffect::endRadius},
    {"turnPerSecond", &ParticleEffect::turnPerSecond},
    {"blend", &ParticleEffect::blend},
};

static void read(const Plist& value, std::string& member) { member = value.text; }
// Limited before the conversion, as a float beyond the range of int has no defined result: -5
// becomes 0, and 2e9 becomes 1000000.
static void read(const Plist& value, int& member) { member = int(std::clamp(value.number(), 0.0f, 1e6f)); }
static void read(const Plist& value, float& member) { member = value.number(); }
static void read(const Plist& value, bool& member) { member = value.flag(); }
static void read(const Plist& value, Vec2& member) { member = value.point(); }

static void read(const Plist& value, glm::vec4& member) {
    // A shorter list sets only the first components and leaves the others alone; items after the
    // fourth are ignored.
    for (std::size_t i = 0; i < 4 && i < value.items.size(); ++i)
        member[int(i)] = value.items[i].number();
}

static void read(const Plist& value, Blend& member) {
    const auto factor = [&value](std::size_t i) {
        // Limited to the range of the enum, so a number past its end gives oneMinusDstAlpha.
        // Fractions are dropped: 1.7 counts as 1.
        return Factor(int(std::clamp(value.items[i].number(), 0.0f, float(Factor::oneMinusDstAlpha))));
    };
    // With any other number of items the member keeps its blend.
    if (value.items.size() == 2)
        member = {factor(0), factor(1)};
}

std::optional<ParticleEffect> ParticleEffect::load(std::string_view name) {
    const Plist file = Plist::parse(Files::get().read(name));
    if (file.entries.empty()) {
        Files::get().report(name, "no particle effect");
        return {};
    }

    ParticleEffect effect;
    const auto readKey = [&file](const std::string& key, auto& member) {
        if (const auto entry = file.entries.find(key); entry != file.entries.end())
            read(entry->second, member);
    };
    // The visitor is compiled once for each type in Member, so the right read() is picked at
    // compile time.
    for (const auto& [key, member] : keys)
        std::visit(
            [&, key = std::string(key)](auto pointer) {
                auto& target = effect.*pointer;
                // Members with a variance take two keys, such as "speed" and "speedVariance" if
                // speed is one; either may be absent without affecting the other.
                if constexpr (requires { target.variance; }) {
                    readKey(key, target.value);
                    readKey(key + "Variance", target.variance);
                } else {
                    readKey(key, target);
                }
            },
            member);
    // The picture is named relative to the effect's file: "spark.png" in "fx/fire.plist" becomes
    // "fx/spark.png". Without a slash rfind() gives npos, npos + 1 wraps to 0, and nothing is put
    // in front. An effect without a texture keeps the empty name rather than getting a bare
    // folder.
    if (!effect.texture.empty())
        effect.texture.insert(0, name.substr(0, name.rfind('/') + 1));
    return effect;
}

} // namespace engine
