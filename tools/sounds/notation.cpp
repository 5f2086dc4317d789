/*
 * Turns the text of a recipe's music into numbers. ReadLine only splits a line into timed signs
 * and leaves their text unread; ReadPitch and ReadChord give that text its meaning, both starting
 * with the same helper for the note's letter. Frequency then turns a pitch into hertz.
 */
#include "notation.h"

#include <fmt/format.h>

#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>

namespace sounds {
namespace {

/// Takes a letter and its sharp or flat off the front of the text; -1 when it begins with no note.
int TakePitchClass(std::string_view& text) {
    // A letter's place is its distance from C in half tones, so the gaps stand for the black keys:
    // E is at 4, F at 5. A space would match a gap and is refused first.
    constexpr std::string_view Letters = "C D EF G A B";
    size_t place = text.empty() || text[0] == ' ' ? std::string_view::npos : Letters.find(text[0]);
    if (place == std::string_view::npos) return -1;
    text.remove_prefix(1);
    int pitch = int(place);
    if (text.starts_with('#') || text.starts_with('b')) {
        // A flat adds 11 rather than taking 1, which is the same after the remainder of 12 and
        // never negative: Cb gives 11.
        pitch += text[0] == '#' ? 1 : 11;
        text.remove_prefix(1);
    }
    return pitch % 12;
}

const std::map<std::string_view, std::vector<int>> ChordTones = {
    {"", {0, 4, 7}},          {"m", {0, 3, 7}},    {"7", {0, 4, 7, 10}},    {"maj7", {0, 4, 7, 11}},
    {"m7", {0, 3, 7, 10}},    {"6", {0, 4, 7, 9}}, {"add9", {0, 4, 7, 14}}, {"sus4", {0, 5, 7}},
    {"7sus4", {0, 5, 7, 10}}, {"sus2", {0, 2, 7}},
};

}  // namespace

Line ReadLine(std::string_view text) {
    Line line;
    std::istringstream bars{std::string(text)};
    for (std::string bar; std::getline(bars, bar, '|'); ++line.bars) {
        std::istringstream signs(bar);
        std::vector<std::string> words;
        for (std::string word; signs >> word;) words.push_back(word);
        if (words.empty()) throw std::invalid_argument(fmt::format("bar {} is empty", line.bars + 1));

        // In "C5 - D5, ." each sign takes 0.25 of the bar: C5 lasts 0.5, and D5 starts at 0.5. The
        // share is overwritten by every bar.
        double length = line.share = 1.0 / double(words.size());
        for (size_t i = 0; i < words.size(); ++i) {
            double start = line.bars + double(i) * length;
            if (words[i] == "-") {
                if (line.signs.empty()) throw std::invalid_argument("'-' has no note before it to hold");
                // The sign held may stand in an earlier bar, so "C5 | -" lasts two bars.
                line.signs.back().length += length;
            } else {
                bool quiet = words[i].ends_with(',');
                if (quiet) words[i].pop_back();
                line.signs.push_back({words[i], start, length, quiet});
            }
        }
    }
    if (line.bars == 0) throw std::invalid_argument("is empty");
    // Rests go only now, because a '-' after a '.' must lengthen the rest and not the note before
    // it.
    std::erase_if(line.signs, [](const Sign& sign) { return sign.text == "."; });
    return line;
}

int ReadPitch(std::string_view text) {
    std::string_view rest = text;
    int pitch = TakePitchClass(rest);
    if (pitch < 0 || rest.size() != 1 || rest[0] < '0' || rest[0] > '9')
        throw std::invalid_argument(fmt::format("'{}' is not a note such as C5 or Bb4", text));
    // Octave 0 starts at 12, so A4 is 9 + 12 * 5 = 69.
    return pitch + 12 * (rest[0] - '0' + 1);
}

Chord ReadChord(std::string_view text) {
    std::string_view rest = text;
    int root = TakePitchClass(rest);
    int bass = root;
    if (size_t slash = rest.find('/'); slash != std::string_view::npos) {
        std::string_view below = rest.substr(slash + 1);
        bass = TakePitchClass(below);
        // Anything left after the bass note spoils the chord: "C/E7" is refused by the check
        // below.
        if (!below.empty()) bass = -1;
        rest = rest.substr(0, slash);
    }
    auto tones = ChordTones.find(rest);
    if (root < 0 || bass < 0 || tones == ChordTones.end())
        throw std::invalid_argument(fmt::format("'{}' is not a chord such as F, Dm7 or C/E", text));
    return {root, bass, tones->second};
}

double Frequency(double pitch) {
    // Twelve half tones double the frequency: 69 gives 440, 81 gives 880.
    return 440 * std::exp2((pitch - 69) / 12);
}

}  // namespace sounds
