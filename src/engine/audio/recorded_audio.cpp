/*
 * Keeps the books of a sound player without playing anything. Names are looked up through Files,
 * and a missing one is reported there. Effects are only ever appended and merely marked as
 * stopped, so an id stays tied to its place in the list, even after end().
 */
#include "engine/audio/recorded_audio.h"

#include "engine/files/files.h"

namespace engine {

static bool found(std::string_view name) {
    if (Files::get().exists(name))
        return true;
    Files::get().report(name, "is missing");
    return false;
}

void RecordedAudio::playMusic(std::string_view name, bool) { music = found(name) ? name : ""; }

void RecordedAudio::stopMusic() { music.clear(); }

bool RecordedAudio::musicPlaying() const { return !music.empty(); }

// The id is the index plus one: the third effect lies at index 2 and gets id 3. That leaves 0 free
// for failure.
unsigned RecordedAudio::playEffect(std::string_view name, bool loop) {
    if (!found(name))
        return 0;
    effects.push_back({std::string(name), loop, unsigned(effects.size() + 1), true});
    return effects.back().id;
}

void RecordedAudio::stopEffect(unsigned id) {
    if (id > 0 && id <= effects.size())
        effects[id - 1].playing = false;
}

void RecordedAudio::stopEffects() {
    for (Effect& effect : effects)
        effect.playing = false;
}

void RecordedAudio::preloadEffect(std::string_view name) { found(name); }

// Marks every running effect of that name, however often it was started; names are compared as
// given, not resolved.
void RecordedAudio::unloadEffect(std::string_view name) {
    for (Effect& effect : effects)
        effect.playing = effect.playing && effect.name != name;
}

void RecordedAudio::setMusicVolume(float share) { setShare(musicVolume, share); }

void RecordedAudio::setEffectVolume(float share) { setShare(effectVolume, share); }

void RecordedAudio::pauseMusic(bool) {}
void RecordedAudio::pauseEffects(bool) {}

void RecordedAudio::end() {
    stopMusic();
    stopEffects();
}

} // namespace engine
