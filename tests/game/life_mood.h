#pragma once

#include <cstdint>
#include <vector>

#include "live/event_schedule.h"

namespace test {

/// What the player is up to on a day: mostly a few minutes between two stops, sometimes a whole evening, and
/// now and then one thing that must be seen through.
struct Mood {
    const char* name;
    float patience;      ///< How long a visit may last, in usual ones; without anything left to do it ends.
    float pace;          ///< Seconds from one tap to the next.
    int curiosity;       ///< One tap in so many is for something new instead of the game.
    int hints;           ///< One sticker in so many is pasted with one.
    bool isSpending;     ///< Gems for whatever else takes time.
    bool isWatchingAds;  ///< For a reward.
    std::vector<live::UniqueEventType> events;  ///< They come before the main board.

    /// On the first visits, which count from 1; later null.
    static const Mood* OfNewcomer(int visit);
    /// The player's weeks repeat after a while. The time is in seconds since 1970.
    static const Mood& Of(uint64_t seed, int64_t now);
};

}  // namespace test
