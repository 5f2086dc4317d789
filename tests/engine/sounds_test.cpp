/*
 * Checks the finished sound files for channels, length and loudness, and checks that the sounds
 * tool refuses broken recipes. The first test loads each file through ReadWave and measures
 * stretches of it with Peak. The second writes recipes into a temporary folder, runs the tool on
 * them and looks at its status, its output and what it leaves on disk.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>

#include "engine/game_loop.h"
#include "support/run_tool.h"
#include "support/temporary_folder.h"

namespace {

using std::filesystem::path;

const path Content = engine::GameLoop::ContentFolder();

struct Wave {
    int channels = 0;
    double seconds = 0;
    std::vector<int16_t> samples;
};

// Takes the channels and the rate from their fixed places in a plain 44-byte WAV header and the
// rest as 16-bit samples. A file that cannot be opened gives no bytes and so an empty Wave with 0
// channels.
Wave ReadWave(const path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(stream), {});
    if (bytes.size() < 44) return {};
    uint16_t channels;
    uint32_t rate;
    std::memcpy(&channels, bytes.data() + 22, 2);
    std::memcpy(&rate, bytes.data() + 24, 4);
    Wave wave{.channels = channels, .samples = std::vector<int16_t>((bytes.size() - 44) / 2)};
    std::memcpy(wave.samples.data(), bytes.data() + 44, wave.samples.size() * 2);
    // The samples of all channels lie in one row, so both divisions are needed: 88200 samples, 2
    // channels and a rate of 44100 make 1 second.
    wave.seconds = double(wave.samples.size()) / channels / rate;
    return wave;
}

/// The loudest sample of a stretch, 1 being the most a file can hold.
double Peak(const Wave& wave, size_t from, size_t to) {
    int peak = 0;
    // The end is cut to the samples there are, and a stretch that begins past them gives 0.
    // Widening to int comes before abs, because 32768 does not fit into 16 bits.
    for (size_t i = from; i < std::min(to, wave.samples.size()); ++i)
        peak = std::max(peak, std::abs(int(wave.samples[i])));
    return peak / 32768.0;
}

TEST(Sounds, EveryOneIsThereAndNeitherClipsNorClicks) {
    const char* names[] = {
        "EnergyChange", "HardChange",     "StickerBookTap",         "OpenBubble",          "MergeStickers",
        "PasteSticker", "ButtonClick",    "CollectSticker",         "RemoveSticker",       "BubbleFly",
        "LevelUp",      "ChestShow",      "TapOnClosedStickerBook", "StickerBookComplete", "ChestOpen",
        "PeniataHit",   "ResourceLanded", "PlayerProfileStar",      "ResourceExplosion",   "music_1",
        "music_2"};
    for (std::string name : names) {
        SCOPED_TRACE(name);
        Wave wave = ReadWave(Content / "sounds" / (name + ".wav"));
        bool music = name.starts_with("music");
        // Has to be an assertion that stops the test: an empty Wave would make end - 40 below wrap
        // around.
        ASSERT_EQ(wave.channels, music ? 2 : 1);
        EXPECT_GE(wave.seconds, music ? 60 : 0.05);
        EXPECT_LE(wave.seconds, music ? 180 : 1.5);
        size_t end = wave.samples.size();
        EXPECT_GT(Peak(wave, 0, end), 0.1);
        EXPECT_LT(Peak(wave, 0, end), 0.708) << "3 dB stay free for sounds that meet";
        // A sound that begins or ends far from zero is heard as a click. The last 40 samples must
        // stay under about 65 of 32768.
        EXPECT_LT(Peak(wave, 0, 4), 0.005);
        EXPECT_LT(Peak(wave, end - 40, end), 0.002);
    }
}

TEST(Sounds, ABadRecipeIsRefusedWithItsPlace) {
    struct {
        const char *recipe, *complaint;
    } cases[] = {
        {R"({"length": 1, "step": 0.1, "tracks": [{"instrument": "bell", "notes": "C5 H5"}]})",
         "tracks[0].notes: 'H5' is not a note"},
        {R"({"length": 1, "step": 0.1, "tracks": [{"instrument": "drum", "notes": "C5"}]})",
         "tracks[0].instrument: 'drum' is none of"},
        {R"({"length": 9, "step": 0.1, "tracks": []})", "length: must be a number from 0.05 to 1.5"},
        {R"({"length": 1, "step": 0.1, "tracks": [{"instrument": "bell", "notes": "C5", "volum": 1}]})",
         "tracks[0].volum: is not a field"},
        {R"({"length": 1, "step": 0.1})", "tracks: is missing"},
        {R"({"tempo": 90, "beats": 4, "order": "A B", "chords": {"A": "F"}, "tracks": []})",
         "order: section 'B' has no chords"},
        {R"({"tempo": 90, "beats": 4, "order": "A", "chords": {"A": "F | Hm"}, "tracks": []})",
         "chords.A: 'Hm' is not a chord"},
        {R"({"tempo": 90, "beats": 4, "order": "A", "chords": {"A": "F | C | F"},
             "tracks": [{"instrument": "bell", "play": {"A": "1 | 3"}}]})",
         "tracks[0].play.A: has 2 bars"},
        {"{\"length\": ", "[json.exception.parse_error"},
    };
    test::TemporaryFolder folder;
    path recipe = folder.Path() / "Broken.json", wave = folder.Path() / "Broken.wav";
    for (const auto& [text, complaint] : cases) {
        SCOPED_TRACE(complaint);
        // The stream is a temporary, so the text is flushed and the file closed before the tool
        // reads it.
        std::ofstream(recipe) << text;
        const auto run = test::RunTool("sounds", {recipe, wave});
        EXPECT_NE(run.Status, 0);
        EXPECT_THAT(run.Output, testing::HasSubstr("Broken.json: " + std::string(complaint)));
        EXPECT_FALSE(exists(wave));
    }
}

}  // namespace
