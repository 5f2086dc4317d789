// Renders one sound recipe into a WAV file: sounds RECIPE.json SOUND.wav
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <exception>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "master.h"
#include "recipe.h"

namespace sounds {
namespace {

// Music lies well below the short sounds, which must be heard over it.
constexpr double MusicLoudness = -25, EffectLoudness = -16;

// Each step works on what the one before left in the mix. The fade follows the room so that the
// echo's tail falls silent too, and the loudness is set last because folding to one channel and
// fading both change it.
Stereo Render(const Recipe& recipe) {
    size_t samples = size_t(recipe.seconds * SampleRate);
    Stereo mix{std::vector<float>(samples), std::vector<float>(samples)};
    for (const Note& note : recipe.notes) Play(note, mix);
    AddRoom(mix, recipe.room);
    FadeOut(mix, recipe.music ? 0.5 : recipe.seconds * 0.4);
    // Both channels take the average, since only the left one of a short sound is written.
    if (!recipe.music)
        for (size_t i = 0; i < samples; ++i) mix.left[i] = mix.right[i] = (mix.left[i] + mix.right[i]) / 2;
    SetLoudness(mix, (recipe.music ? MusicLoudness : EffectLoudness) + recipe.loudness, recipe.music);
    return mix;
}

void WriteWave(const std::filesystem::path& file, const Stereo& mix, int channels) {
    std::string data;
    auto put = [&](uint32_t value, int bytes) {
        // Lowest byte first, as WAV wants: 44100, or 0xAC44, goes out as 44 AC 00 00.
        for (int i = 0; i < bytes; ++i) data += char(value >> 8 * i & 255);
    };
    uint32_t frame = uint32_t(channels) * 2, size = uint32_t(mix.left.size()) * frame;
    data.reserve(size + 44);
    data += "RIFF";
    // 36 bytes lie between this field and the samples: 4 for WAVE, 24 for the format chunk and 8
    // for the data chunk's head.
    put(36 + size, 4);
    data += "WAVEfmt ";
    put(16, 4);
    put(1, 2);  // plain samples
    put(uint32_t(channels), 2);
    put(SampleRate, 4);
    put(SampleRate * frame, 4);
    put(frame, 2);
    put(16, 2);
    data += "data";
    put(size, 4);
    auto sample = [&](float value) { put(uint32_t(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767)), 2); };
    for (size_t i = 0; i < mix.left.size(); ++i) {
        sample(mix.left[i]);
        if (channels == 2) sample(mix.right[i]);
    }
    std::ofstream stream(file, std::ios::binary);
    // Flushing before the check brings a failed write to light here; the stream's destructor would
    // not report it.
    if (!stream.write(data.data(), std::streamsize(data.size())).flush())
        throw std::runtime_error(fmt::format("{}: cannot be written", file.string()));
}

}  // namespace
}  // namespace sounds

int main(int count, char** arguments) {
    if (count != 3) {
        fmt::print(stderr, "usage: sounds RECIPE.json SOUND.wav\n");
        return 2;
    }
    try {
        // WriteWave opens its file only after reading and rendering, so a faulty recipe leaves an
        // older sound untouched.
        sounds::Recipe recipe = sounds::ReadRecipe(arguments[1]);
        sounds::WriteWave(arguments[2], sounds::Render(recipe), recipe.music ? 2 : 1);
    } catch (const std::exception& fault) {
        fmt::print(stderr, "{}\n", fault.what());
        return 1;
    }
}
