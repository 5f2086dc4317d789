#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/signal.h"
#include "frame/all_services.h"
#include "frame/time_save.h"
#include "services/analytics/sources.h"

namespace services {
class AnalyticsService;
}

namespace economy {

using services::EnergyType;
const char* Name(EnergyType type);

struct EnergyData {
    economy::EnergyType EnergyType = economy::EnergyType::Base;
    int MaxEnergy = 100;             ///< Only the refill stops there.
    int DefaultCurrentEnergy = 100;  ///< What a new player has.
    float SecondsBetweenAddEnergy = 0;
    int EnergyValueForAdd = 0;
    std::string SaveKey;
    std::string AnalyticName;
    std::string Type;  ///< Of the balance that analytics keeps.
    RECORD(EnergyType, MaxEnergy, DefaultCurrentEnergy, SecondsBetweenAddEnergy, EnergyValueForAdd, SaveKey,
           AnalyticName, Type)
    USABLE(IsAmount(MaxEnergy), IsAmount(DefaultCurrentEnergy), IsDuration(SecondsBetweenAddEnergy),
           IsAmount(EnergyValueForAdd))
};

struct EnergyServiceConfig {
    static constexpr char ConfigKey[] = "EnergyServiceConfig";
    std::vector<EnergyData> Energies;  ///< Each type once.
    RECORD(Energies)
    USABLE(HasEachTypeOnce())

    bool HasEachTypeOnce() const;
};

/// One energy: how much there is, the countdown to its next refill, and the time during which it costs
/// nothing. An energy without a period or a step never refills.
class EnergyModel {
  public:
    explicit EnergyModel(EnergyData data);

    const EnergyData& Data() const { return _data; }
    int Energy() const { return _energy; }
    void SetEnergy(int energy) { _energy = energy; }
    bool IsFull() const { return Energy() >= _data.MaxEnergy; }
    bool IsRefilling() const { return _data.SecondsBetweenAddEnergy > 0 && _data.EnergyValueForAdd > 0; }

    float SecondsUntilAddEnergy() const { return _secondsUntilAddEnergy; }
    /// Stands still while the energy is full, and goes on from there. Answers whether a refill is due.
    bool CountDown(float seconds);
    /// For the time away: only whole periods count.
    int64_t GainFor(double seconds) const;

    bool IsInfinity() const;
    /// Keeps it honest when the device's clock is changed; called every frame.
    void CheckInfinity();
    float InfinityDuration() const;
    void IncreaseInfinityDuration(float seconds);
    void ResetInfinityEnergy();

  private:
    void SetInfinity(const frame::TimeSave& start, const frame::TimeSave& end);

    EnergyData _data;
    frame::SavedIntWrapper _energy;
    frame::SavedTimeSaveWrapper _infinityStart, _infinityEnd;
    double _start = 0, _end = 0;  ///< The same moments, which are asked for every frame.
    float _secondsUntilAddEnergy;
};

/// Up to when the refill is paid, by the device's clock and by the network's: the moment at which the game
/// last went to the background or, for one that is killed while it runs, its last refill.
class EnergyExitTimeRepository {
  public:
    void Save();
    /// None before the first pause.
    bool TryGetSecondsFromLastExit(double& seconds) const;

  private:
    frame::SavedTimeSaveWrapper _local{"energy_exit_local_time"}, _remote{"energy_exit_remote_time"};
};

/// What the player pays for stickers with: one energy for each kind of board. They refill by themselves, also
/// while the game is away, and every count is stored and told to analytics at once.
class EnergyService : public frame::IService, public frame::ITick {
  public:
    /// Called with the placement whenever spending leaves nothing, to offer more.
    using TriggerOffers = std::function<void(const std::string& placement)>;
    EnergyService(services::AnalyticsService& analytics, TriggerOffers triggerOffers);

    engine::Signal<EnergyType> RecoverTimerUpdated;
    engine::Signal<EnergyType> EnergyIncreasedByTimer;
    engine::Signal<EnergyType> EnergyIncreased;
    engine::Signal<EnergyType> EnergyIncreasedAfterExit;
    engine::Signal<EnergyType> EnergyDecreased;
    /// With what was really taken.
    engine::Signal<EnergyType, int> EnergySpent;
    engine::Signal<EnergyType> InfinityDurationIncreased;

    /// Begins the countdowns anew and refills for the time away. Throws when a type is there twice.
    void Initialize(const EnergyServiceConfig& config);
    bool IsInitialized() const { return !_models.empty(); }

    int GetEnergy(EnergyType type) const { return Model(type).Energy(); }
    float GetSecondsUntilAddEnergy(EnergyType type) const { return Model(type).SecondsUntilAddEnergy(); }
    float GetInfinityDuration(EnergyType type) const { return Model(type).InfinityDuration(); }
    /// Without the countdown that is running; infinite for an energy that does not refill.
    float GetSecondsForFullRefillEnergy(EnergyType type) const;
    int GetMaxEnergy(EnergyType type) const { return Model(type).Data().MaxEnergy; }
    bool IsEnough(EnergyType type, int value) const;
    bool IsFull(EnergyType type) const { return Model(type).IsFull(); }
    bool IsInfinity(EnergyType type) const { return Model(type).IsInfinity(); }

    /// May pass the maximum.
    void Add(EnergyType type, int value);
    /// Takes what is there when it is less; nothing during infinite energy.
    void Minus(EnergyType type, int value);
    void IncreaseInfinityDuration(EnergyType type, float seconds);
    /// Back to what a new player has, without raising an event.
    void ResetEnergy(EnergyType type);
    /// Raises a lower energy to what a new player has. Infinite energy goes on.
    void FillToDefault(EnergyType type);

    /// Names in analytics.
    const std::string& GetName(EnergyType type) const { return Model(type).Data().AnalyticName; }
    const std::string& GetType(EnergyType type) const { return Model(type).Data().Type; }

    void Tick() override;

  private:
    const EnergyModel& Model(EnergyType type) const;
    EnergyModel& Model(EnergyType type) { return const_cast<EnergyModel&>(std::as_const(*this).Model(type)); }
    void SetEnergy(EnergyModel& model, int energy);
    bool AddEnergyWithClamp(EnergyModel& model, int64_t value);
    void RecalculateEnergyAfterExit();

    services::AnalyticsService& _analytics;
    TriggerOffers _triggerOffers;
    std::vector<EnergyModel> _models;  ///< In the order of the configuration.
    EnergyExitTimeRepository _exitTime;
    engine::Connection _pause, _unPause;
};
/// What it is registered under.
using IEnergyService = EnergyService;

}  // namespace economy
