// What changes the parameters of a model as time passes, and the queue that plays it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace character {

class Model;

using Milliseconds = std::int64_t;

Milliseconds now(); // the clock of all characters. It stands still while the game does

// How a motion is played. A queue reads it when the motion starts.
struct Playback {
    int fadeIn = 1000, fadeOut = 1000; // ms; 0 or less: at once
    bool loop = false;
    bool loopFadeIn = false; // each pass fades in anew
    float weight = 1;
};

class AMotion {
public:
    virtual ~AMotion() = default;

    virtual std::optional<int> passMsec() const { return {}; } // nothing: it lasts until it is replaced
    virtual void updateParamExe(Model& model, Milliseconds inPass, float weight) const = 0;

    Playback playback;
};

// A curve for each parameter. docs/characters.md describes its file.
class Motion : public AMotion {
public:
    // Null, and a log line with the name of the file: no motion.
    static std::shared_ptr<Motion> load(std::string_view bytes, const std::string& file = "");

    std::optional<int> passMsec() const override { return length; }
    void updateParamExe(Model& model, Milliseconds inPass, float weight) const override;

private:
    struct Key {
        float at, value;
    };
    struct Curve {
        std::string parameter;
        std::vector<Key> keys;
    };

    int length = 1;
    bool smooth = false;
    std::vector<Curve> curves;
};

// Plays one motion, and those before it for as long as they fade out.
class MotionQueue {
public:
    int startMotion(std::shared_ptr<const AMotion> motion, Milliseconds time); // its entry number, from 1
    bool updateParam(Model& model, Milliseconds time);                         // false: nothing was applied
    bool isFinished() const { return entries.empty(); }
    void stopAllMotions() { entries.clear(); }

private:
    struct Entry {
        std::shared_ptr<const AMotion> motion;
        Playback playback;
        Milliseconds start;
        std::optional<Milliseconds> end;
    };

    std::vector<Entry> entries; // the oldest first
    int lastNumber = 0;
};

}
