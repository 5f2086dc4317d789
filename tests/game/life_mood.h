#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "live/event_schedule.h"

namespace test {

/// Which of the books' cards above the board the player taps: mostly the first that is ready, one until it
/// rests and then another, or any.
enum class CardHabit { First, InTurn, Any };
inline const std::map<std::string_view, CardHabit> CardHabits{
    {"first", CardHabit::First}, {"turn", CardHabit::InTurn}, {"any", CardHabit::Any}};

/// The player's mood on a day: mostly there are only a few minutes for the game, sometimes a whole evening,
/// and now and then the player wants to finish one thing.
struct Mood {
    const char* name;
    float patience;                             ///< How much longer than usual a visit may last.
    float pace;                                 ///< Seconds from one tap to the next.
    int curiosity;                              ///< One tap of this many tries something new.
    int hints;                                  ///< One sticker of this many is pasted with a hint.
    bool isSpending;                            ///< Pays gems to save time.
    bool isWatchingAds;                         ///< Watches ads for rewards.
    std::vector<live::UniqueEventType> events;  ///< Events that the player prefers to the main board.

    /// The most that is ever paid in the store. Without a limit the player begins late, and buys now and
    /// then.
    std::optional<double> dollars = {};
    CardHabit cards = CardHabit::First;
    bool isQuickWithDeliveries = false;  ///< Sends and takes each as soon as it can.

    /// Of a player with firm habits: one visit is for the books, the shorter ones are for the events.
    static Mood Regular(bool isLongVisit, double dollars);
    /// The mood for one of the first visits, which count from 1; null for later ones.
    static const Mood* OfNewcomer(int visit);
    /// The player's weeks repeat after a while. The time is in seconds since 1970.
    static const Mood& Of(uint64_t seed, int64_t now);
};

}  // namespace test
