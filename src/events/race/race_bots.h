#pragma once

#include <memory>

#include "engine/random.h"
#include "events/race/race_config.h"
#include "events/race/racers.h"

namespace events {

/// A rival who plays like a person: a spurt of points, a rest, the next spurt. It never gets far ahead of the
/// player, but waits until the player scores.
class NormalBot : public RaceBot {
  public:
    struct Tour {
        frame::TimeSave Start, End;
        int PointsToAdd = 1;
        int AfkDurationSeconds = 0;
    };
    NormalBot(Data data, const NormalBotSettings& botSettings, const Tour& tour,
              std::shared_ptr<const RacePlayer> racePlayer, engine::Random& random);

    void Process() override;
    void AddScore(int delta) override;
    void CreateNewData() override;
    void LoadData() override;
    void Restart() override;
    // For testers.
    bool IsOnline() const { return State() == BotState::Active; }
    frame::TimeSave ActiveEndTime() const { return _activeEndTime; }
    /// The score at which the bot waits for the player.
    int GetMaxScoreLimit() const;

  private:
    float Draw(const FloatRange& range) const { return _random.Range(range.Min, range.Max); }
    BotState State() const;

    NormalBotSettings _botSettings;
    Tour _tour;
    std::shared_ptr<const RacePlayer> _racePlayer;
    engine::Random& _random;
    // Drawn anew whenever the field is built.
    float _scoreMultiplierRelativeToPlayer = 0;
    int _minimalTargetScore = 0;
    frame::Saved<BotState> _statePrefs;
    frame::SavedTimeSaveWrapper _nextEventTime, _activeEndTime;
};

/// A rival who follows a fixed curve to its end, whatever the player does.
class TempBot : public RaceBot {
  public:
    struct Tour {
        frame::TimeSave Start, End;
    };
    TempBot(Data data, const TempBotSettings& botSettings, const Tour& tour)
        : RaceBot(std::move(data), botSettings.MaxScore), _botSettings(botSettings), _tour(tour) {}

    void Process() override;
    /// The part of the score that the bot has after a part of the time, both from 0 to 1.
    float CalculateScoreProgress(float timeProgress) const;

  private:
    TempBotSettings _botSettings;
    Tour _tour;
};

}  // namespace events
