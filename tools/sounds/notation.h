#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace sounds {

/// One sign of a line of music: a note or chord, when it starts and how long it lasts, both in bars.
struct Sign {
    std::string text;
    double start = 0, length = 0;
    bool quiet = false;
};

/// A line of music, written as a musician would tap it: "C5 - D5, . | F5".
/// Bars are divided by '|' and shared evenly by their signs; '-' holds the sign before it, '.' rests and a
/// comma after a sign plays it softly.
struct Line {
    std::vector<Sign> signs;
    int bars = 0;
    double share = 0;  // how much of the last bar one sign takes
};

/// A chord's notes as half tones above its root, and the note that the bass plays ("F/A" has A below F).
struct Chord {
    int root = 0, bass = 0;  // 0 is C, 11 is B
    std::vector<int> tones;
};

// All throw std::invalid_argument with a message for the author of the recipe.
Line ReadLine(std::string_view text);
/// "Bb4" as the number of half tones that MIDI gives it (A4 is 69).
int ReadPitch(std::string_view text);
Chord ReadChord(std::string_view text);

double Frequency(double pitch);

}  // namespace sounds
