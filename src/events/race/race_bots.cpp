#include "events/race/race_bots.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "frame/saved.h"
#include "frame/time_utils.h"

namespace events {

using frame::TimeSave;

NormalBot::NormalBot(Data data, const NormalBotSettings& botSettings, const Tour& tour,
                     std::shared_ptr<const RacePlayer> racePlayer, engine::Random& random)
    : RaceBot(std::move(data), botSettings.MaxScore),
      _botSettings(botSettings),
      _tour(tour),
      _racePlayer(std::move(racePlayer)),
      _random(random),
      _statePrefs(fmt::format("race_bot_is_online_{}", Id), botSettings.InitialState),
      _nextEventTime(fmt::format("race_bot_next_score_{}", Id), tour.Start),
      _activeEndTime(fmt::format("race_bot_next_state_{}", Id), tour.Start) {}

void NormalBot::CreateNewData() {
    _statePrefs.Delete();
    _nextEventTime.Delete();
    _activeEndTime.Delete();
    RaceBot::CreateNewData();
}

void NormalBot::Restart() {
    RaceBot::Restart();
    _statePrefs.Delete();
    _nextEventTime = _tour.Start;
    _activeEndTime = _tour.Start;
}

void NormalBot::LoadData() {
    RaceBot::LoadData();
    _scoreMultiplierRelativeToPlayer = Draw(_botSettings.Multiplier);
    _minimalTargetScore =
        _random.Range(_botSettings.MinimalTargetScore.Min, _botSettings.MinimalTargetScore.Max);
    // Store the state at once, so that the bot also races when the game is closed before its first step.
    const TimeSave now = frame::TimeUtils::NowTime();
    if (!_nextEventTime.IsHasSaves()) _nextEventTime = now.AddSeconds(_tour.AfkDurationSeconds);
    if (!_activeEndTime.IsHasSaves())
        _activeEndTime = now.AddSeconds(
            Draw(State() == BotState::Active ? _botSettings.OnlineTime : _botSettings.AfkTime));
}

BotState NormalBot::State() const {
    return _statePrefs == BotState::Active ? BotState::Active : BotState::Idle;
}

int NormalBot::GetMaxScoreLimit() const {
    const float relative = _scoreMultiplierRelativeToPlayer * float(_racePlayer->Score());
    return std::max(_minimalTargetScore, int(std::clamp(relative, 0.0f, float(MaxScore()))));
}

void NormalBot::AddScore(int delta) {
    RaceBot::AddScore(std::min(delta, frame::SafeSum(GetMaxScoreLimit(), -int64_t(Score()))));
}

void NormalBot::Process() {
    const double end = _tour.End.Date(), now = std::floor(frame::TimeUtils::Now());
    // Ignore stored times before the tour's start.
    double next = std::max(TimeSave(_nextEventTime).Date(), _tour.Start.Date());
    if (next >= end || next > now) return;

    // A long absence brings many events. Work them out in memory and store only the result.
    BotState state = State();
    double activeEnd = TimeSave(_activeEndTime).Date();
    int64_t scored = 0;
    while (next < end && next <= now) {
        if (state == BotState::Active) {
            scored += std::max(_tour.PointsToAdd, 0);
            next = std::floor(next + Draw(_botSettings.CooldownTime));
            if (next < activeEnd) continue;
            state = BotState::Idle;
            next = std::floor(activeEnd + Draw(_botSettings.AfkTime));
        } else {
            state = BotState::Active;
            activeEnd = std::floor(next + Draw(_botSettings.OnlineTime));
            next = std::floor(next + Draw(_botSettings.CooldownTime));
        }
    }
    _statePrefs = state;
    _nextEventTime = TimeSave::FromDate(next);
    _activeEndTime = TimeSave::FromDate(activeEnd);
    AddScore(int(std::min<int64_t>(scored, MaxScore())));
}

void TempBot::Process() {
    const double horizon = std::min(std::floor(frame::TimeUtils::Now()), _tour.End.Date());
    const double elapsed = horizon - _tour.Start.Date();
    if (elapsed < 0) return;
    if (elapsed >= _botSettings.TimeLifeBot) return AddScore(MaxScore());
    const float progress = CalculateScoreProgress(float(elapsed / _botSettings.TimeLifeBot));
    AddScore(int(std::floor(progress * float(MaxScore()))) - Score());
}

float TempBot::CalculateScoreProgress(float timeProgress) const {
    float sum = 0, start = 0;
    for (const SpeedPreset& part : _botSettings.SpeedPreset) {
        const float end = start + part.TimePercentage;
        const bool isLast = std::abs(end - 1) <= 1e-6f;
        if (part.TimePercentage > 0 && (timeProgress <= end || isLast)) {
            sum += part.ScorePercentage * std::clamp((timeProgress - start) / part.TimePercentage, 0.f, 1.f);
            break;
        }
        sum += part.ScorePercentage;
        start = end;
    }
    return std::clamp(sum, 0.f, 1.f);
}

}  // namespace events
