#pragma once

#include <filesystem>
#include <vector>

#include "instrument.h"

namespace sounds {

/// A sound as its author wrote it down, worked out into notes. assets/sounds/README.md describes the format.
struct Recipe {
    bool music = false;
    double seconds = 0;
    double loudness = 0;  // decibels, against other sounds of its sort
    double room = 0;      // how much of the room's echo is mixed in
    std::vector<Note> notes;
};

/// Throws std::runtime_error naming the file and the field at fault.
Recipe ReadRecipe(const std::filesystem::path& file);

}  // namespace sounds
