/*
 * Turns notes into sound by adding up fading sine tones and filtered noise, as a table of
 * instruments prescribes. Play works out how long a note sounds, shapes that time with an
 * envelope, renders the tones and the noise into a buffer and adds it to the stereo mix. Tones and
 * noise take their pitch from the same function, so glides and vibrato move them together. Nothing
 * is kept between notes, and they add to whatever the mix already holds.
 */
#include "instrument.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <map>
#include <numbers>
#include <random>

namespace sounds {
namespace {

constexpr double Pi = std::numbers::pi;
constexpr int Block = 32;  // pitch moves in steps of this many samples, too short to hear

// A fade of 0 means that a tone does not die away by itself. Play looks at the first partial, or
// at the noise if there are no partials, to tell whether the instrument holds its notes.
const std::map<std::string_view, Instrument> Instruments = {
    {"marimba",
     {.partials = {{1, 1, 1.1f}, {3.93f, 0.2f, 0.3f}, {9.3f, 0.05f, 0.1f}}, .noise = {0.12f, 0.03f, 0.7f}}},
    {"kalimba",
     {.partials =
          {{1, 1, 1.7f}, {2, 0.16f, 1}, {3.01f, 0.06f, 0.6f}, {5.42f, 0.12f, 0.3f}, {8.1f, 0.05f, 0.15f}},
      .noise = {0.08f, 0.02f, 0.7f}}},
    {"bell", {.partials = {{1, 1, 2.2f}, {2, 0.16f, 1.4f}, {3, 0.1f, 0.9f}, {5.2f, 0.08f, 0.4f}}}},
    {"guitar",
     {.partials = {{1, 1, 2.2f},
                   {2, 0.6f, 1.6f},
                   {3, 0.4f, 1.1f},
                   {4, 0.25f, 0.8f},
                   {5, 0.16f, 0.6f},
                   {6, 0.1f, 0.4f},
                   {7, 0.06f, 0.3f}},
      .noise = {0.06f, 0.02f, 0.7f},
      .attack = 0.003f}},
    {"bass",
     {.partials = {{1, 1, 1.6f}, {2, 0.5f, 0.9f}, {3, 0.2f, 0.5f}},
      .attack = 0.012f,
      .release = 0.12f,
      .damped = true}},
    {"pad",
     {.partials = {{1, 1, 0}, {2, 0.4f, 0}, {3, 0.2f, 0}, {4, 0.1f, 0}, {5, 0.05f, 0}, {6, 0.03f, 0}},
      .attack = 0.6f,
      .release = 1.1f,
      .detune = 9}},
    {"ocarina",
     {.partials = {{1, 1, 0}, {2, 0.08f, 0}, {3, 0.06f, 0}},
      .noise = {0.03f, 0, 3},
      .attack = 0.06f,
      .release = 0.14f,
      .vibrato = 9}},
    {"pop", {.partials = {{1, 1, 0.16f}, {2, 0.08f, 0.08f}}, .attack = 0.003f}},
    {"thump", {.partials = {{1, 1, 0.16f}, {2.1f, 0.3f, 0.07f}}, .noise = {0.2f, 0.05f, 0.5f}}},
    {"knock", {.partials = {{1, 1, 0.12f}, {2.7f, 0.4f, 0.06f}}, .noise = {0.25f, 0.03f, 0.7f}}},
    {"air", {.noise = {1, 0, 3}, .attack = 0.09f, .release = 0.16f}},
    {"paper", {.noise = {1, 0.09f, 0.6f}, .attack = 0.004f}},
    {"shaker", {.noise = {1, 0.13f, 1.2f}, .attack = 0.012f}},
};

/// The factor by which a tone shrinks from one sample to the next.
double FadePerSample(double seconds) {
    // After the given seconds a tone is down to a thousandth, which is -60 dB. Zero seconds give
    // the factor 1: no fading.
    return seconds > 0 ? std::pow(0.001, 1 / (seconds * SampleRate)) : 1;
}

/// High notes fade sooner.
double FadeAt(double frequency, double fadeAtA4) {
    // Two octaves above 440 Hz, at 1760 Hz, a tone lasts half as long; at 110 Hz and below it
    // lasts twice as long. A fade of 0 stays 0.
    return fadeAtA4 * std::clamp(std::sqrt(440 / frequency), 0.4, 2.0);
}

/// A faded tone is followed a little further than 60 dB, so that nobody hears it stop.
size_t AudibleSamples(double fade, size_t longest) {
    // 1.3 times the fade reaches -78 dB. Without a fade the whole buffer is used.
    return fade > 0 ? std::min(longest, size_t(1.3 * fade * SampleRate)) : longest;
}

/// Swells in, holds and, for instruments that hold their notes, lets go.
std::vector<float> Envelope(const Instrument& instrument, double length, bool held, size_t samples) {
    std::vector<float> envelope(samples, 1);
    auto swell = [](double x) {
        x = std::clamp(x, 0.0, 1.0);
        return float(x * x * (3 - 2 * x));
    };
    // Notes that fade by themselves still get 10 ms of closing at the end of the buffer, or the
    // cut would click.
    double release = held ? instrument.release : 0.01;
    double end = held ? length + release : double(samples) / SampleRate;
    for (size_t i = 0; i < samples; ++i) {
        double t = double(i) / SampleRate;
        // As the two swells are multiplied, a note let go during its attack has no jump; it just
        // stays quieter.
        envelope[i] = swell(t / instrument.attack) * swell((end - t) / release);
    }
    return envelope;
}

/// The note's frequency at a time: a glide is even in pitch, and vibrato sets in once the note stands.
double FrequencyAt(const Note& note, double t) {
    // Equal times give equal ratios: from 440 to 880 Hz the middle is about 622 Hz. The limit of 1
    // keeps the target pitch during the release.
    double glide = std::pow(note.glideTo / note.frequency, std::min(t / note.length, 1.0));
    // The vibrato swings 4.8 times a second and reaches its full depth, in cents, after half a
    // second.
    double cents = note.instrument->vibrato * std::sin(2 * Pi * 4.8 * t) * std::min(t / 0.5, 1.0);
    return note.frequency * glide * std::exp2(cents / 1200);
}

/// A damped sine is one complex number turned and shrunk a little for every sample.
void AddPartial(const Note& note, const Partial& partial, double detune, std::vector<float>& sound) {
    double seconds = FadeAt(note.frequency, partial.fade), fade = FadePerSample(seconds);
    // The imaginary part is what sounds, and it starts at 0, so the tone begins without a click.
    std::complex<double> tone(partial.level, 0), turn;
    for (size_t i = 0, end = AudibleSamples(seconds, sound.size()); i < end; ++i) {
        if (i % Block == 0) {
            double frequency =
                FrequencyAt(note, double(i) / SampleRate) * partial.ratio * std::exp2(detune / 1200);
            // Tones above half the sample rate would fold back as wrong pitches. The partial ends
            // here for good, even if the pitch glides down again.
            if (frequency > 0.4 * SampleRate) return;
            // Only the turn per sample is renewed; the phase lives on in tone, so a change of
            // pitch makes no jump.
            turn = std::polar(fade, 2 * Pi * frequency / SampleRate);
        }
        sound[i] += float(tone.imag());
        tone *= turn;
    }
}

/// White noise through a band-pass whose centre follows the pitch, equally strong at every pitch.
void AddNoise(const Note& note, std::vector<float>& sound) {
    const Noise& noise = note.instrument->noise;
    // Seeding with the start time makes every run give the same sound, and both detuned renderings
    // of a note get the same noise.
    std::minstd_rand random(unsigned(note.start * 1000) + 1);
    double fade = FadePerSample(noise.fade), level = noise.level;
    // low and band are the filter's memory and must outlive the blocks.
    double low = 0, band = 0, g = 0, damping = 1 / noise.narrow, gain = 0;
    for (size_t i = 0, end = AudibleSamples(noise.fade, sound.size()); i < end; ++i) {
        if (i % Block == 0) {
            // The tangent below grows without limit towards 0.5, so the centre stops at 0.4 of the
            // sample rate.
            double center = std::min(FrequencyAt(note, double(i) / SampleRate) / SampleRate, 0.4);
            g = std::tan(Pi * center);
            // A higher centre lets a wider band of noise through; four times the frequency
            // therefore halves the gain.
            gain = damping / std::sqrt(Pi * center * damping);
        }
        double white = double(random()) / double(std::minstd_rand::max()) * 2 - 1;
        // Uses low and band as the previous sample left them, so both are updated only afterwards.
        double high = (white - low - (g + damping) * band) / (1 + g * (g + damping));
        double passed = band + g * high;
        band = passed + g * high;
        low += 2 * g * passed;
        sound[i] += float(passed * gain * level);
        level *= fade;
    }
}

/// How long a note sounds: until it has been let go, or until its slowest part has faded.
double Duration(const Note& note, bool held) {
    // A held note needs its release on top of its length; for others the length plays no part
    // here.
    if (held) return note.length + note.instrument->release;
    double longest = note.instrument->noise.fade;
    for (const Partial& partial : note.instrument->partials)
        longest = std::max(longest, FadeAt(note.frequency, partial.fade));
    return longest;
}

}  // namespace

// Returns null for an unknown name. The table is constant, so the pointer stays valid while the
// program runs.
const Instrument* FindInstrument(std::string_view name) {
    auto found = Instruments.find(name);
    return found == Instruments.end() ? nullptr : &found->second;
}

// The names come in alphabetical order, as the map sorts them.
std::vector<std::string_view> InstrumentNames() {
    std::vector<std::string_view> names;
    for (const auto& [name, instrument] : Instruments) names.push_back(name);
    return names;
}

// The note must have an instrument, and the right channel must be at least as long as the left,
// whose size alone is checked.
void Play(const Note& note, Stereo& mix) {
    const Instrument& instrument = *note.instrument;
    // A note with a negative start is moved to the beginning, not cut.
    size_t first = size_t(std::max(0.0, note.start) * SampleRate);
    // Also keeps the subtraction below from wrapping around.
    if (first >= mix.left.size()) return;
    // A damped instrument ends with its note although its tones fade.
    bool held = instrument.damped ||
                (instrument.partials.empty() ? instrument.noise.fade : instrument.partials[0].fade) == 0;
    size_t samples = std::min(size_t(Duration(note, held) * SampleRate), mix.left.size() - first);
    std::vector<float> envelope = Envelope(instrument, note.length, held, samples);

    auto render = [&](double detune) {
        std::vector<float> sound(samples);
        for (const Partial& partial : instrument.partials) AddPartial(note, partial, detune, sound);
        if (instrument.noise.level > 0) AddNoise(note, sound);
        return sound;
    };
    // A detune of 9 cents puts the left side 4.5 below and the right 4.5 above the pitch. Without
    // detune one rendering serves both sides.
    std::vector<float> left = render(-instrument.detune / 2), other;
    if (instrument.detune > 0) other = render(instrument.detune / 2);
    const std::vector<float>& right = other.empty() ? left : other;

    // Pan runs from -1 to 1 and becomes 0 to 90 degrees. In the middle both sides get 0.71, so the
    // power stays the same wherever the note is.
    double angle = (note.pan + 1) * Pi / 4;
    float toLeft = float(std::cos(angle)) * note.volume, toRight = float(std::sin(angle)) * note.volume;
    for (size_t i = 0; i < samples; ++i) {
        mix.left[first + i] += left[i] * envelope[i] * toLeft;
        mix.right[first + i] += right[i] * envelope[i] * toRight;
    }
}

}  // namespace sounds
