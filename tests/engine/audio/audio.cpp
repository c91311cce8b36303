/*
 * Checks the audio services with sounds made on the spot, each a constant level, so that a mix can
 * be predicted by adding and scaling numbers. AudioTest packs the sounds into a zip, collects log
 * lines and picks SDL's dummy device. The EveryAudio tests run on both SdlAudio and RecordedAudio
 * and hold them to the same behaviour, while the SdlAudioTest ones measure what the mixer puts
 * out.
 */
#include "engine/audio/recorded_audio.h"
#include "engine/audio/sdl_audio.h"
#include "engine/files/files.h"
#include "engine/scratch.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <atomic>
#include <gtest/gtest.h>
#include <set>

using namespace engine;

namespace {

// Lowest byte first, as WAV wants it: little(8000, 2) gives the bytes 40 1F in hex.
std::string little(unsigned value, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, value >>= 8)
        text += static_cast<char>(value & 0xFF);
    return text;
}

// A sound that can be measured: every sample has the same value.
std::string wave(int level, double seconds) {
    // One channel of 16 bits takes two bytes a sample: 2 seconds are 88200 samples and 176400
    // bytes. The RIFF size adds the 36 header bytes that follow it.
    const unsigned rate = 44100, size = 2 * unsigned(rate * seconds);
    std::string bytes = "RIFF" + little(36 + size, 4) + "WAVEfmt " + little(16, 4) + little(1, 2) + little(1, 2) +
                        little(rate, 4) + little(rate * 2, 4) + little(2, 2) + little(16, 2) + "data" + little(size, 4);
    for (unsigned sample = 0; sample < size / 2; ++sample)
        bytes += little(unsigned(level), 2);
    return bytes;
}

// The order matters: files needs scratch, and the driver's name is set before a derived fixture
// builds its audio. That audio is destroyed before the sink is reset, so its last lines still find
// log alive.
struct AudioTest : testing::Test {
    Scratch scratch;
    std::vector<std::string> log;
    Files files{scratch.zip("game.zip", {{"assets/music/click.wav", wave(8000, 0.2)},
                                         {"assets/music/short.wav", wave(8000, 0.03)},
                                         {"assets/music/theme.wav", wave(2000, 2)},
                                         {"assets/music/broken.wav", "RIFF or not"},
                                         {"assets/music/empty.wav", ""}})};

    AudioTest() {
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        setLogSink([this](const std::string& line) { log.push_back(line); });
    }
    ~AudioTest() override { setLogSink({}); }
};

template<class Form> struct EveryAudio : AudioTest { Form audio; };
using Forms = testing::Types<SdlAudio, RecordedAudio>;
TYPED_TEST_SUITE(EveryAudio, Forms);

// What would come out of the loudspeaker.
struct SdlAudioTest : AudioTest {
    SdlAudio audio;
    // Static, because the mixer takes a plain function pointer and the callback can't capture the
    // fixture; atomic, because it runs on the audio thread.
    static inline std::atomic<int> blocks, level;

    int heard() {
        Mix_SetPostMix(
            [](void*, Uint8* stream, int) {
                level = *reinterpret_cast<Sint16*>(stream);
                ++blocks;
            },
            nullptr);
        const int last = blocks + 2; // the next one may have begun already
        // Gives up after 2000 rounds of at least a millisecond each, so a dead device yields -1,
        // which no expected level matches.
        for (int wait = 0; blocks < last; ++wait) {
            if (wait == 2000)
                return -1; // the device stands still
            SDL_Delay(1);
        }
        return level;
    }
};

} // namespace

TYPED_TEST(EveryAudio, playsOneMusicAtATime) {
    Audio& audio = this->audio;
    EXPECT_FALSE(audio.musicPlaying());
    audio.playMusic("music/theme.wav", true);
    EXPECT_TRUE(audio.musicPlaying());
    audio.pauseMusic(true);
    EXPECT_TRUE(audio.musicPlaying());
    audio.playMusic("music/missing.wav", true);
    EXPECT_FALSE(audio.musicPlaying());
    audio.playMusic("music/theme.wav", true);
    audio.stopMusic();
    EXPECT_FALSE(audio.musicPlaying());
}

// The set starts with 0, the answer for a failure, so an insert succeeds only for a real and new
// id. The second round shows that end() doesn't make the ids start over.
TYPED_TEST(EveryAudio, givesEachEffectAnIdOfItsOwn) {
    Audio& audio = this->audio;
    EXPECT_EQ(audio.playEffect("music/missing.wav"), 0u);
    std::set<unsigned> ids{0};
    for (int round = 0; round < 2; ++round) {
        audio.preloadEffect("music/click.wav");
        for (const char* name : {"music/click.wav", "music/click.wav", "package:music/short.wav"})
            EXPECT_TRUE(ids.insert(audio.playEffect(name)).second) << name;
        audio.stopEffect(*ids.rbegin());
        audio.stopEffect(*ids.rbegin() + 1); // not given yet
        audio.unloadEffect("music/click.wav");
        audio.unloadEffect("music/missing.wav");
        audio.end();
    }
    EXPECT_EQ(this->log.size(), 1u); // about the missing one
}

// Levels add up after scaling: 2000 + 8000 = 10000, then 2000 + 4000 = 6000 with effects at half,
// then 4000 without music. The click lasts only 0.2 seconds, so it has to loop to be measured.
TEST_F(SdlAudioTest, mixesEffectsAndMusicByTheirVolumes) {
    audio.playMusic("music/theme.wav", true);
    EXPECT_NEAR(heard(), 2000, 50);
    const unsigned click = audio.playEffect("music/click.wav", true);
    EXPECT_NEAR(heard(), 10000, 100);

    audio.setEffectVolume(0.5f);
    EXPECT_NEAR(heard(), 6000, 100);
    audio.setMusicVolume(0);
    EXPECT_NEAR(heard(), 4000, 50);
    audio.setEffectVolume(std::numeric_limits<float>::quiet_NaN()); // changes nothing
    EXPECT_NEAR(heard(), 4000, 50);

    audio.pauseEffects(true);
    EXPECT_EQ(heard(), 0);
    audio.pauseEffects(false);
    EXPECT_NEAR(heard(), 4000, 50);
    audio.stopEffect(click);
    EXPECT_EQ(heard(), 0);
}

TEST_F(SdlAudioTest, volumesSurviveTheEnd) {
    audio.setEffectVolume(0.5f);
    audio.setMusicVolume(0.5f);
    audio.playEffect("music/click.wav", true);
    audio.playMusic("music/theme.wav", true);
    EXPECT_NEAR(heard(), 5000, 50);
    audio.end();
    EXPECT_FALSE(audio.musicPlaying());
    audio.playEffect("music/click.wav", true);
    EXPECT_NEAR(heard(), 4000, 50);
    audio.playMusic("music/theme.wav", true);
    EXPECT_NEAR(heard(), 5000, 50);
}

// Waits for silence, so that the second effect can take over the channel. The old id must not stop
// the new effect, but unloading its sound does.
TEST_F(SdlAudioTest, idOfAFinishedEffectStopsNoOther) {
    const unsigned first = audio.playEffect("music/short.wav");
    while (heard() != 0) {
    }
    const unsigned second = audio.playEffect("music/click.wav", true); // on the channel of the first
    EXPECT_NE(first, second);
    audio.stopEffect(first);
    EXPECT_NEAR(heard(), 8000, 50);
    audio.unloadEffect("music/click.wav");
    EXPECT_EQ(heard(), 0);
}

// The log line is for the name, not for the call: broken.wav fails three times, as effect and as
// music, and costs one line. A failed playMusic() still ends the theme.
TEST_F(SdlAudioTest, brokenSoundIsSilenceAndOneLogLine) {
    EXPECT_EQ(audio.playEffect("music/broken.wav"), 0u);
    EXPECT_EQ(audio.playEffect("music/broken.wav"), 0u);
    audio.playMusic("music/theme.wav", true);
    audio.playMusic("music/broken.wav", true);
    EXPECT_FALSE(audio.musicPlaying());
    EXPECT_EQ(log.size(), 1u);
    audio.playMusic("music/empty.wav", true);
    EXPECT_EQ(audio.playEffect("music/empty.wav"), 0u);
    EXPECT_EQ(log.size(), 2u);
}

// The fixture has built audio already, yet the change still counts, as the device is opened only
// when first needed. Its failure is logged once for both calls.
TEST_F(SdlAudioTest, withoutADeviceAllIsSilent) {
    setenv("SDL_AUDIODRIVER", "none such", 1);
    EXPECT_EQ(audio.playEffect("music/click.wav"), 0u);
    audio.playMusic("music/theme.wav", true);
    EXPECT_FALSE(audio.musicPlaying());
    audio.stopEffects();
    audio.pauseMusic(true);
    EXPECT_EQ(log.size(), 1u);
}
