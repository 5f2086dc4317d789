/*
 * Tests the audio service on the shipped sounds and on broken data. The fixture opens the engine's
 * audio for each test and closes it afterwards, while frames drive the time that lets a track end.
 * Music depends on two switches, a callback and the player's stored setting, and both must allow
 * it.
 */
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/world.h"
#include "frame/audio_service.h"
#include "frame/settings_constants.h"

namespace frame {
namespace {

const std::filesystem::path Sounds = engine::GameLoop::ContentFolder() / "sounds";

class Sound : public World {
  protected:
    Sound() {
        engine::Preferences::Close();
        engine::Audio::Open(true);
    }
    ~Sound() override { engine::Audio::Close(); }
    // Converts seconds to frames at eight each, so 55 seconds run 440 frames.
    void Seconds(int count) { Frames(count * 8); }
};

TEST_F(Sound, EveryKindThatTheGamePlaysHasItsOwn) {
    auto data = AudioServiceData::Default();
    std::vector<int> kinds;
    for (const auto& sound : data.SoundsData) {
        kinds.push_back(int(sound.Kind));
        EXPECT_GT(engine::Audio::Length(engine::Audio::Load(Sounds / (sound.Clip + ".wav"))), 0.05f)
            << sound.Clip;
    }
    // The order counts, and so does each number: a kind that is missing, doubled or moved fails.
    EXPECT_THAT(kinds, testing::ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 18, 19, 20, 21, 22, 23, 24,
                                            25, 26, 27, 28, 29));
}

TEST_F(Sound, MusicGoesOnWithAnotherTrackUntilStopped) {
    bool enabled = false;
    // The switch is captured by reference, so the service sees later changes without being
    // rebuilt.
    AudioService audio(AudioServiceData::Default(), Sounds, [&] { return enabled; });
    audio.PlayMusic();
    EXPECT_FALSE(audio.IsMusicPlaying()) << "switched off remotely";
    enabled = true;
    SettingsConstants::Save(SettingsType::Music, false);
    audio.PlayMusic();
    EXPECT_FALSE(audio.IsMusicPlaying()) << "switched off by the player";
    SettingsConstants::Save(SettingsType::Music, true);

    audio.PlayMusic();
    int first = audio.CurrentMusicTrackIndex();
    Seconds(55);
    audio.PlayMusic();
    EXPECT_EQ(audio.CurrentMusicTrackIndex(), first) << "a track is at least a minute long";
    // The bound of 300 keeps a track that never changes from hanging the test.
    for (int i = 0; i < 300 && audio.CurrentMusicTrackIndex() == first; ++i) Seconds(1);
    // There are two tracks, so the other one is 1 - first.
    EXPECT_EQ(audio.CurrentMusicTrackIndex(), 1 - first);
    audio.StopPlayMusic();
    EXPECT_FALSE(audio.IsMusicPlaying());
}

TEST_F(Sound, WhatIsMissingIsSilentAndNeverHangs) {
    AudioService none({}, Sounds, [] { return true; });
    none.PlaySound(KindOfSound::ButtonClick);
    none.PlayMusic();
    EXPECT_FALSE(none.IsMusicPlaying());

    // One sound and one track lack their file, and another track has no name at all.
    AudioServiceData broken{.SoundsData = {{KindOfSound::ButtonClick, "missing"}},
                            .Musics = {{KindOfSound::Music, ""}, {KindOfSound::Music, "missing"}}};
    AudioService audio(broken, Sounds, [] { return true; });
    audio.PlaySound(KindOfSound::ButtonClick);
    audio.PlaySound(KindOfSound::ButtonClick);
    EXPECT_EQ(Errors(), 1) << "said once";
    audio.PlayMusic();
    Frames(10);
    // The sound's error is included, so the two broken tracks together add just one.
    EXPECT_EQ(Errors(), 2);
}

}  // namespace
}  // namespace frame
