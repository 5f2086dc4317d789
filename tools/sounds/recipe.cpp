#include "recipe.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <random>
#include <set>
#include <sstream>
#include <stdexcept>

#include "notation.h"

namespace sounds {
namespace {

using nlohmann::json;

/// One object of the recipe. Remembers what was asked for, so that a misspelt field is found instead of
/// silently ignored, and knows its place for messages.
class Fields {
  public:
    Fields(const json& object, std::string place) : _object(object), _place(std::move(place)) {
        if (!object.is_object()) Fail("", "must be an object");
    }

    bool Has(const std::string& name) const { return _object.contains(name); }

    double Number(const std::string& name, double min, double max) {
        const json& value = Get(name);
        if (!value.is_number() || value < min || value > max)
            Fail(name, fmt::format("must be a number from {} to {}", min, max));
        return value;
    }
    double Number(const std::string& name, double min, double max, double otherwise) {
        _known.insert(name);
        return Has(name) ? Number(name, min, max) : otherwise;
    }
    std::string Text(const std::string& name) {
        const json& value = Get(name);
        if (!value.is_string()) Fail(name, "must be a text");
        return value;
    }
    Fields Object(const std::string& name) { return {Get(name), Place(name)}; }
    std::vector<Fields> List(const std::string& name) {
        const json& value = Get(name);
        if (!value.is_array() || value.empty()) Fail(name, "must be a list with at least one entry");
        std::vector<Fields> entries;
        for (size_t i = 0; i < value.size(); ++i)
            entries.emplace_back(value[i], fmt::format("{}[{}]", Place(name), i));
        return entries;
    }

    /// Reads a text with a function of the notation and adds the place to its complaint.
    template <class Read>
    auto Parse(const std::string& name, Read read) {
        std::string text = Text(name);
        try {
            return read(text);
        } catch (const std::invalid_argument& fault) {
            Fail(name, fault.what());
        }
    }

    void RefuseOthers() const {
        for (const auto& [name, value] : _object.items())
            if (!_known.contains(name)) Fail(name, "is not a field of this object");
    }

    [[noreturn]] void Fail(const std::string& name, const std::string& message) const {
        throw std::runtime_error(fmt::format("{}: {}", Place(name), message));
    }

  private:
    std::string Place(const std::string& name) const {
        return _place.empty() || name.empty() ? _place + name : _place + "." + name;
    }
    const json& Get(const std::string& name) {
        _known.insert(name);
        if (!Has(name)) Fail(name, "is missing");
        return _object[name];
    }

    const json& _object;
    std::string _place;
    std::set<std::string> _known;
};

/// What all notes of a track have in common.
struct Track {
    const Instrument* instrument = nullptr;
    double volume = 1, pan = 0, delay = 0;
    int octave = 4;
};

Track ReadTrack(Fields& fields) {
    Track track;
    std::string name = fields.Text("instrument");
    track.instrument = FindInstrument(name);
    if (!track.instrument)
        fields.Fail("instrument",
                    fmt::format("'{}' is none of {}", name, fmt::join(InstrumentNames(), ", ")));
    track.volume = fields.Number("volume", 0, 2, 1);
    track.pan = fields.Number("pan", -1, 1, 0);
    track.delay = fields.Number("delay", 0, 1.5, 0);
    track.octave = int(fields.Number("octave", 1, 7, 4));
    return track;
}

struct Glide {
    int from = 0, to = 0;
};

/// "C5", or "C5>F5" for a pitch that glides.
Glide ReadGlide(const std::string& text) {
    size_t arrow = text.find('>');
    int from = ReadPitch(text.substr(0, arrow));
    return {from, arrow == std::string::npos ? from : ReadPitch(text.substr(arrow + 1))};
}

/// The pitches of a sign above a chord: "1" to "9" count its tones upwards from the root, "0" is its bass and
/// "*" all of them at once. Roots, and every tone of a held chord, stay within the octave above F, so that
/// hands move little from chord to chord. Held chords of four tones stay clear by leaving the root to the
/// bass.
std::vector<int> ChordPitches(const std::string& sign, const Chord& chord, int octave) {
    int c = 12 * (octave + 1);
    if (sign == "0") return {c + chord.bass};
    if (sign == "*") {
        std::vector<int> pitches;
        for (size_t i = chord.tones.size() > 3 ? 1 : 0; i < chord.tones.size(); ++i)
            pitches.push_back(c + 5 + (chord.root + chord.tones[i] + 7) % 12);
        return pitches;
    }
    int step = sign[0] - '1', count = int(chord.tones.size());
    std::vector<int> tones = chord.tones;
    for (int& tone : tones) tone %= 12;
    std::sort(tones.begin(), tones.end());
    return {c + 5 + (chord.root + 7) % 12 + tones[size_t(step % count)] + 12 * (step / count)};
}

bool IsChordSign(const std::string& sign) {
    return sign == "*" || (sign.size() == 1 && sign[0] >= '0' && sign[0] <= '9');
}

/// A short sound: every track's notes follow each other by `step` seconds.
void ReadEffect(Fields& fields, Recipe& recipe) {
    recipe.seconds = fields.Number("length", 0.05, 1.5);
    double step = fields.Number("step", 0.01, 1.5);
    for (Fields& entry : fields.List("tracks")) {
        Track track = ReadTrack(entry);
        entry.Parse("notes", [&](const std::string& text) {
            Line line = ReadLine(text);
            if (line.bars > 1) throw std::invalid_argument("'|' has no meaning in a short sound");
            double seconds = step / line.share;
            for (const Sign& sign : line.signs) {
                Glide glide = ReadGlide(sign.text);
                recipe.notes.push_back({track.instrument, track.delay + sign.start * seconds,
                                        sign.length * seconds, Frequency(glide.from), Frequency(glide.to),
                                        float(track.volume * (sign.quiet ? 0.5 : 1)), float(track.pan)});
            }
        });
        entry.RefuseOthers();
    }
}

/// A piece of music: sections of chords in an order, and tracks that say what they play in each section. A
/// track's line is repeated until its section is full; a section that it does not name is a rest.
class Score {
  public:
    Score(Fields& fields, Recipe& recipe) : _recipe(recipe) {
        _secondsPerBar = fields.Number("beats", 2, 8) * 60 / fields.Number("tempo", 40, 200);
        Fields chords = fields.Object("chords");
        std::istringstream order(fields.Text("order"));
        for (std::string name; order >> name;) {
            if (!chords.Has(name)) fields.Fail("order", fmt::format("section '{}' has no chords", name));
            _sections.push_back({name, chords.Parse(name, ReadLine)});
            const std::vector<Sign>& signs = _sections.back().chords.signs;
            if (signs.empty()) chords.Fail(name, "has no chord");
            for (const Sign& sign : signs)
                chords.Parse(name, [&](const std::string&) { ReadChord(sign.text); });
            _bars += _sections.back().chords.bars;
        }
        chords.RefuseOthers();
        if (_sections.empty()) fields.Fail("order", "names no section");
        recipe.seconds = _bars * _secondsPerBar;
        for (Fields& entry : fields.List("tracks")) {
            PlayTrack(entry);
            entry.RefuseOthers();
        }
    }

  private:
    struct Section {
        std::string name;
        Line chords;
    };

    void PlayTrack(Fields& entry) {
        Track track = ReadTrack(entry);
        Fields lines = entry.Object("play");
        int bar = 0;
        for (const Section& section : _sections) {
            if (lines.Has(section.name))
                lines.Parse(section.name, [&](const std::string& text) {
                    PlaySection(track, section, ReadLine(text), bar);
                });
            bar += section.chords.bars;
        }
        lines.RefuseOthers();
    }

    void PlaySection(const Track& track, const Section& section, const Line& line, int firstBar) {
        if (section.chords.bars % line.bars != 0)
            throw std::invalid_argument(fmt::format("has {} bars, which do not fill the section's {}",
                                                    line.bars, section.chords.bars));
        for (int bar = 0; bar < section.chords.bars; bar += line.bars)
            for (const Sign& sign : line.signs) {
                if (!IsChordSign(sign.text)) {
                    Glide glide = ReadGlide(sign.text);
                    Add(track, sign, firstBar + bar, glide.from, glide.to);
                    continue;
                }
                Chord chord = ChordAt(section, bar + sign.start);
                for (int pitch : ChordPitches(sign.text, chord, track.octave))
                    Add(track, sign, firstBar + bar, pitch, pitch);
            }
    }

    static Chord ChordAt(const Section& section, double bar) {
        const Sign* last = &section.chords.signs.front();
        for (const Sign& sign : section.chords.signs)
            if (sign.start < bar + 1e-6) last = &sign;
        return ReadChord(last->text);
    }

    /// Nobody plays like a machine: notes come a few milliseconds late and a little softer or louder.
    void Add(const Track& track, const Sign& sign, int bar, int from, int to) {
        double late = _chance(_random) * 0.012, force = 0.85 + _chance(_random) * 0.3;
        _recipe.notes.push_back({track.instrument, track.delay + (bar + sign.start) * _secondsPerBar + late,
                                 sign.length * _secondsPerBar, Frequency(from), Frequency(to),
                                 float(track.volume * force * (sign.quiet ? 0.5 : 1)), float(track.pan)});
    }

    Recipe& _recipe;
    std::vector<Section> _sections;
    double _secondsPerBar = 0;
    int _bars = 0;
    std::mt19937 _random;
    std::uniform_real_distribution<> _chance{0, 1};
};

}  // namespace

Recipe ReadRecipe(const std::filesystem::path& file) {
    try {
        std::ifstream stream(file);
        if (!stream) throw std::runtime_error("cannot be read");
        json document = json::parse(stream);
        Fields fields(document, "");
        Recipe recipe;
        recipe.music = fields.Has("tempo");
        recipe.loudness = fields.Number("loudness", -20, 6, 0);
        recipe.room = fields.Number("room", 0, 1, 0.15);
        if (recipe.music)
            Score(fields, recipe);
        else
            ReadEffect(fields, recipe);
        fields.RefuseOthers();
        return recipe;
    } catch (const std::exception& fault) {
        throw std::runtime_error(fmt::format("{}: {}", file.string(), fault.what()));
    }
}

}  // namespace sounds
