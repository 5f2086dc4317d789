/*
 * Tests sound without a device, where a clock moved by hand decides when a sound is over, and with
 * SDL's disk driver, whose output is read back and measured. The fixture writes a sine as a WAV
 * file to play. After each test it closes the audio, resets the clock and clears the choice of
 * driver, so that the next test starts afresh.
 */
#include "engine/audio.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <vector>

#include "engine/log.h"
#include "engine/time.h"
#include "support/temporary_folder.h"

using namespace engine;

namespace {

class AudioTest : public testing::Test {
  protected:
    // This body runs before the members are destroyed, so the audio is closed while the folder it
    // may write into still exists.
    ~AudioTest() override {
        Audio::Close();
        Time::Reset();
        unsetenv("SDL_AUDIODRIVER");
    }

    /// A sine of 441 Hz, in one or two channels of 16 bits.
    std::filesystem::path WriteTone(float seconds, int channels = 1, uint32_t rate = 44100) const {
        std::vector<int16_t> samples;
        for (int i = 0; i < int(seconds * float(rate)); ++i)
            for (int channel = 0; channel < channels; ++channel)
                samples.push_back(int16_t(16000 * std::sin(6.2831853 * 441 * i / rate)));
        auto file = folder.Path() / "tone.wav";
        std::ofstream out(file, std::ios::binary);
        // Writes the lowest bytes of the value first, as WAV wants them; this relies on a
        // little-endian machine.
        auto number = [&](uint32_t value, int bytes) { out.write(reinterpret_cast<char*>(&value), bytes); };
        uint32_t size = uint32_t(samples.size() * 2), frame = uint32_t(channels) * 2;
        out << "RIFF";
        // The size counts what follows this field: 4 bytes of WAVE, 24 of the format chunk, 8 of
        // the data chunk's head, which makes 36, and then the samples.
        number(36 + size, 4);
        out << "WAVEfmt ";
        number(16, 4);
        number(1, 2);
        number(uint32_t(channels), 2);
        number(rate, 4);
        // Bytes per second: 44100 frames of two channels with 2 bytes each give 176400.
        number(rate * frame, 4);
        number(frame, 2);
        number(16, 2);
        out << "data";
        number(size, 4);
        out.write(reinterpret_cast<char*>(samples.data()), size);
        return file;
    }

    test::TemporaryFolder folder;
};

TEST_F(AudioTest, WithoutADeviceSoundsTakeTheirTimeAllTheSame) {
    Time::SetManual(true);
    Audio::Open(true);
    // One second in two channels is 88200 samples, so a length taken from samples instead of
    // frames would come out as 2.
    Audio::Clip clip = Audio::Load(WriteTone(1, 2));
    EXPECT_NEAR(Audio::Length(clip), 1, 1e-3f);
    // At twice the pitch the sound lasts half as long: it still plays at 0.4 seconds and is over
    // at 0.6, while the plain one goes on to 1.
    auto once = Audio::Play(clip), high = Audio::Play(clip, 1, 2), loop = Audio::Play(clip, 1, 1, true);
    Time::Advance(0.4);
    EXPECT_TRUE(once.IsPlaying() && high.IsPlaying() && loop.IsPlaying());
    Time::Advance(0.2);
    EXPECT_TRUE(once.IsPlaying());
    EXPECT_FALSE(high.IsPlaying());
    Audio::Pause(true);
    // Time in a pause doesn't count. The plain sound has played 0.6 of its second, so it outlives
    // these 5 seconds and ends in the next 0.5.
    Time::Advance(5);
    Audio::Pause(false);
    EXPECT_TRUE(once.IsPlaying());
    Time::Advance(0.5);
    EXPECT_FALSE(once.IsPlaying());
    EXPECT_TRUE(loop.IsPlaying());
    loop.Stop();
    EXPECT_FALSE(loop.IsPlaying());
    // A voice whose sound is over can still be called.
    once.SetVolume(1);
    EXPECT_FALSE(Audio::Play(nullptr).IsPlaying());
    // No time passes between these calls, so none of the 500 sounds ends to make room for the
    // next.
    for (int i = 0; i < 500; ++i) EXPECT_TRUE(Audio::Play(clip).IsPlaying());
}

TEST_F(AudioTest, ABrokenFileIsNoSound) {
    std::ofstream(folder.Path() / "broken.wav") << "RIFF....WAVE and nothing else";
    int errors = log::ErrorCount();
    EXPECT_EQ(Audio::Load(folder.Path() / "broken.wav"), nullptr);
    EXPECT_EQ(Audio::Load(folder.Path() / "missing.wav"), nullptr);
    EXPECT_EQ(log::ErrorCount(), errors + 2);
}

TEST_F(AudioTest, WhatIsHeardHasTheRightPitchAndNoClicks) {
    // This SDL driver writes all sound into a file.
    auto heard = folder.Path() / "heard.raw";
    // SDL reads these when the audio is opened, so they must be set before that. The short delay
    // lets the driver write faster than the sound would play.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    Audio::Open(false);
    Audio::Clip clip = Audio::Load(WriteTone(1));
    // The sound is mixed on another thread in real time, so this polls every millisecond and gives
    // up after about ten seconds.
    auto wait = [](Audio::Voice voice) {
        for (int i = 0; i < 10000 && voice.IsPlaying(); ++i) usleep(1000);
        EXPECT_FALSE(voice.IsPlaying());
    };
    auto read = [&] {
        std::ifstream in(heard, std::ios::binary);
        std::vector<float> left;
        for (float frame[2]; in.read(reinterpret_cast<char*>(frame), sizeof frame);) left.push_back(frame[0]);
        return left;
    };
    wait(Audio::Play(clip, 0.5f, 2));
    Audio::Voice loop = Audio::Play(clip, 0.5f, 2, true);
    usleep(20000);
    // The volume changes and the loop stops somewhere within a wave, where a sudden step would be
    // heard as a click. The sleeps let some sound be written in between.
    loop.SetVolume(0.1f);
    usleep(20000);
    loop.Stop();
    usleep(50000);
    Audio::Close();

    std::vector<float> samples = read();
    int waves = 0;
    float loudest = 0, steepest = 0;
    // The driver may have written silence before the first sound began.
    auto start = std::find_if(samples.begin(), samples.end(), [](float s) { return s != 0; });
    ASSERT_GT(samples.end() - start, 24000);
    for (auto s = start; s + 1 != samples.end(); ++s) {
        // A rise through zero happens once in a wave. 441 Hz at double pitch is 882 Hz, so 24000
        // samples at 48000 a second hold 441 of them.
        if (s - start < 24000) waves += s[0] < 0 && s[1] >= 0;
        loudest = std::max(loudest, std::abs(*s));
        // The largest jump between neighbouring samples gives a click away. The sine itself rises
        // by at most about 0.028 here, and a fifth more is allowed.
        steepest = std::max(steepest, std::abs(s[1] - s[0]));
    }
    EXPECT_NEAR(waves, 441, 2) << "half a second, an octave higher";
    EXPECT_NEAR(loudest, 0.5f * 16000 / 32768, 0.01f);
    // The limit is the rise of the sine itself from one sample to the next.
    EXPECT_LT(steepest, loudest * 6.2831853f * 882 / 48000 * 1.2f);
    EXPECT_EQ(samples.back(), 0);
}

}  // namespace
