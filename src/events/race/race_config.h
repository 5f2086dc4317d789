#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "economy/chests_config.h"
#include "frame/data_collection.h"

namespace events {

/// The reward for one place.
struct RaceEventReward {
    std::vector<economy::IAPPayoutChest> Rewards;
    RECORD(Rewards)
};

/// One tour. A tour has as many prize places as rewards.
struct RaceOneTourConfig {
    std::string TourName;
    int TargetScore = 100;
    int DurationSeconds = 7200;
    std::string PresetBotId = "example: race_horse_tour_1 or  race_horse_tour_1.1";
    int AfkDurationSeconds = 5;        ///< How long the rivals wait after the start.
    int PlayerPlaceForNextLeague = 1;  ///< This place and those before it lead on to the next tour.
    /// Seconds, by the player's place. Places beyond the list wait as long as its last.
    std::vector<int> BreakAfterSeconds;
    economy::Payouts RewardsForStartTour;  ///< Only the first is given.
    std::vector<RaceEventReward> Rewards;
    RECORD(TourName, TargetScore, DurationSeconds, PresetBotId, AfkDurationSeconds, PlayerPlaceForNextLeague,
           BreakAfterSeconds, RewardsForStartTour, Rewards)
    USABLE(AsPrice(TargetScore), AsDuration(DurationSeconds), AsDuration(AfkDurationSeconds),
           AsDuration(BreakAfterSeconds))
};

/// A race: its tours from the easiest to the hardest.
struct RaceConfig {
    std::string Id;  ///< Live events name the race by it.
    std::string SkinId;
    int DropCount = 1;  ///< Points for a merge.
    /// The player's promotion is stored as a position: add new tours only at the end.
    std::vector<RaceOneTourConfig> Tours;

    template <class FieldVisitor>
    void VisitFields(FieldVisitor& visit) {
        visit("UniqueId", Id);
        FOR_EACH(RECORD_FIELD, SkinId, DropCount, Tours)
    }
};

struct RaceConfigCollection : frame::DataCollection<RaceConfig> {
    static constexpr char ConfigKey[] = "RaceConfigCollection";
};

/// The most rivals in each group of a tour.
inline constexpr int MostRivals = 20;

template <class T>
struct RangeValue {
    T Min{}, Max{};
    RECORD(Min, Max)
    USABLE(AsAmount(Min), AsAmount(Max))
};
using IntRange = RangeValue<int>;
using FloatRange = RangeValue<float>;

/// Stored.
enum class BotState { Active, Idle };

/// Rivals who play like people: now and then, and never far ahead of the player.
struct NormalBotSettings {
    int Count = 0;
    int MaxScore = 0;
    BotState InitialState = BotState::Active;
    IntRange MinimalTargetScore;                   ///< Up to this score the player doesn't matter.
    FloatRange Multiplier;                         ///< Beyond that: at most the player's score times this.
    FloatRange AfkTime, OnlineTime, CooldownTime;  ///< Seconds: of a rest, of a spurt, between two points.
    RECORD(Count, MaxScore, InitialState, MinimalTargetScore, Multiplier, AfkTime, OnlineTime, CooldownTime)
    USABLE(Cut(Count, 0, MostRivals), AsAmount(MaxScore))

    /// Times of at least a second, or a bot would never come to the end of its day.
    void Validate() {
        for (FloatRange* time : {&AfkTime, &OnlineTime, &CooldownTime}) {
            time->Min = std::max(time->Min, 1.f);
            time->Max = std::max(time->Max, time->Min);
        }
    }
};

/// One part of a temporary bot's run, as fractions of its time and of its score.
struct SpeedPreset {
    float TimePercentage = 0, ScorePercentage = 0;
    RECORD(TimePercentage, ScorePercentage)
};

/// Rivals who follow their own course, whatever the player does.
struct TempBotSettings {
    int Count = 0;
    int MaxScore = 0;
    int TimeLifeBot = 0;  ///< Seconds.
    std::vector<events::SpeedPreset> SpeedPreset;
    RECORD(Count, MaxScore, TimeLifeBot, SpeedPreset)
    USABLE(Cut(Count, 0, MostRivals), AsAmount(MaxScore), AsDuration(TimeLifeBot))
};

/// The rivals of one tour.
struct BotPreset {
    std::string Id = "example: race_horse_tour_1 or  race_horse_tour_1.1";
    std::vector<events::NormalBotSettings> NormalBotSettings;
    std::vector<events::TempBotSettings> TempBotSettings;

    template <class FieldVisitor>
    void VisitFields(FieldVisitor& visit) {
        visit("PresetId", Id);
        FOR_EACH(RECORD_FIELD, NormalBotSettings, TempBotSettings)
    }
    void Validate() {
        for (auto& settings : NormalBotSettings) settings.Validate();
    }
};

struct BotConfigCollection : frame::DataCollection<BotPreset> {
    static constexpr char ConfigKey[] = "BotConfigCollection";
};

}  // namespace events
