#pragma once

#include <string_view>
#include <vector>

namespace sounds {

constexpr int SampleRate = 44100;

struct Stereo {
    std::vector<float> left, right;
};

/// One sine of an instrument's tone. `fade` is how long it takes to fall by 60 dB at A4 (higher notes fade
/// sooner, as on a real bar or string); 0 holds it as long as the note.
struct Partial {
    float ratio, level, fade;
};

/// Noise in a band around the note's pitch: mallet knocks, breath, paper, shakers.
struct Noise {
    float level = 0, fade = 0;
    float narrow = 1;  // the filter's quality factor
};

/// How an instrument sounds. Everything the game plays is a sum of fading sines and a band of noise.
struct Instrument {
    std::vector<Partial> partials = {};
    Noise noise = {};
    float attack = 0.002f, release = 0.05f;
    float detune = 0;     // cents between a left and a right copy, which widens held tones
    float vibrato = 0;    // cents
    bool damped = false;  // stops with the note although it would ring on
};

struct Note {
    const Instrument* instrument = nullptr;
    double start = 0, length = 0;       // seconds
    double frequency = 0, glideTo = 0;  // reached when the length is over
    float volume = 1, pan = 0;          // pan: -1 left, 1 right
};

/// Null when there is none of that name.
const Instrument* FindInstrument(std::string_view name);
std::vector<std::string_view> InstrumentNames();

/// Adds a note to the mix. What rings beyond the end of the mix is left out.
void Play(const Note& note, Stereo& mix);

}  // namespace sounds
