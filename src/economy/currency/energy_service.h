#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/signal.h"
#include "frame/all_services.h"
#include "frame/moments.h"
#include "services/analytics/sources.h"

namespace services {
class AnalyticsService;
}

namespace economy {

using services::EnergyType;

struct EnergyData {
    economy::EnergyType EnergyType = economy::EnergyType::Base;
    int MaxEnergy = 100;             ///< Only the refill stops at this number.
    int DefaultCurrentEnergy = 100;  ///< A new player's energy.
    float SecondsBetweenAddEnergy = 0;
    int EnergyValueForAdd = 0;
    std::string SaveKey;
    std::string AnalyticName;
    std::string Type;  ///< The type of the balance in analytics.
    RECORD(EnergyType, MaxEnergy, DefaultCurrentEnergy, SecondsBetweenAddEnergy, EnergyValueForAdd, SaveKey,
           AnalyticName, Type)
    USABLE(AsAmount(MaxEnergy), AsAmount(DefaultCurrentEnergy), AsDuration(SecondsBetweenAddEnergy),
           AsAmount(EnergyValueForAdd))

    /// Under this key stands the date until which playing costs none.
    std::string InfinityEndKey() const { return SaveKey + "_infinity_energy_end"; }
};

struct EnergyServiceConfig {
    static constexpr char ConfigKey[] = "EnergyServiceConfig";
    std::vector<EnergyData> Energies;  ///< Each type once.
    RECORD(Energies)
    USABLE(HasEachTypeOnce())

    bool HasEachTypeOnce() const;
};

/// One energy: its amount, the countdown to the next refill, and the time during which playing costs none. An
/// energy without a period or a step never refills.
class EnergyModel {
  public:
    explicit EnergyModel(EnergyData data);

    const EnergyData& Data() const { return _data; }
    int Energy() const { return _energy; }
    void SetEnergy(int energy) { _energy = energy; }
    bool IsFull() const { return Energy() >= _data.MaxEnergy; }
    bool IsRefilling() const { return _data.SecondsBetweenAddEnergy > 0 && _data.EnergyValueForAdd > 0; }

    float SecondsUntilAddEnergy() const { return _secondsUntilAddEnergy; }
    /// Moves the countdown, which stands still while the energy is full. Returns whether a refill is due.
    bool CountDown(float seconds);
    /// The energy gained during an absence; only whole periods count.
    int64_t GainFor(double seconds) const;

    bool IsInfinity() const;
    /// Corrects infinite energy when the device's clock was changed; called every frame. Only the network's
    /// time corrects what is stored: the device's may be the wrong one, for this visit.
    void CheckInfinity();
    float InfinityDuration() const;
    void IncreaseInfinityDuration(float seconds);
    void ResetInfinityEnergy();

  private:
    /// Infinite energy that was given under the device's clock lasts its whole length by the network's.
    void BeginUnconfirmed();
    double SecondsLeftBefore(double now) const;
    void SetInfinity(const frame::TimeSave& start, const frame::TimeSave& end);

    EnergyData _data;
    frame::SavedIntWrapper _energy;
    frame::SavedTimeSaveWrapper _infinityStart, _infinityEnd;
    /// The infinite energy that seemed to be over when the present one was given. If the clock was ahead
    /// then, what is left of it still counts.
    frame::SavedTimeSaveWrapper _startBefore, _endBefore;
    frame::UnconfirmedTime _unconfirmed;
    double _start = 0, _end = 0;  ///< The same moments as numbers, since they are read every frame.
    float _secondsUntilAddEnergy;
};

/// The moment up to which refills were granted, by the device's clock and by the network's. It is the last
/// time that the game went to the background or, if the game was killed, its last refill.
class EnergyExitTimeRepository {
  public:
    void Save();
    /// False before the first pause.
    bool TryGetSecondsFromLastExit(double& seconds) const;

  private:
    frame::SavedTimeSaveWrapper _local{"energy_exit_local_time"}, _remote{"energy_exit_remote_time"};
};

/// Energy is the price of stickers; each kind of board has its own. Energies refill by themselves, also while
/// the game is closed. Every change is stored and sent to analytics at once.
class EnergyService : public frame::IService, public frame::ITick {
  public:
    /// Called with the placement whenever the last energy was spent, to offer more.
    using TriggerOffers = std::function<void(const std::string& placement)>;
    EnergyService(services::AnalyticsService& analytics, TriggerOffers triggerOffers);

    engine::Signal<EnergyType> RecoverTimerUpdated;
    engine::Signal<EnergyType> EnergyIncreasedByTimer;
    engine::Signal<EnergyType> EnergyIncreased;
    engine::Signal<EnergyType> EnergyIncreasedAfterExit;
    engine::Signal<EnergyType> EnergyDecreased;
    /// Raised with the amount that was really taken.
    engine::Signal<EnergyType, int> EnergySpent;
    engine::Signal<EnergyType> InfinityDurationIncreased;

    /// Begins the countdowns anew and refills for the time away. Throws when a type is listed twice.
    void Initialize(const EnergyServiceConfig& config);
    bool IsInitialized() const { return !_models.empty(); }

    int GetEnergy(EnergyType type) const { return Model(type).Energy(); }
    float GetSecondsUntilAddEnergy(EnergyType type) const { return Model(type).SecondsUntilAddEnergy(); }
    float GetInfinityDuration(EnergyType type) const { return Model(type).InfinityDuration(); }
    /// Doesn't consider the running countdown. Infinite for an energy that does not refill.
    float GetSecondsForFullRefillEnergy(EnergyType type) const;
    int GetMaxEnergy(EnergyType type) const { return Model(type).Data().MaxEnergy; }
    bool IsEnough(EnergyType type, int value) const;
    bool IsFull(EnergyType type) const { return Model(type).IsFull(); }
    bool IsInfinity(EnergyType type) const { return Model(type).IsInfinity(); }

    /// Adds energy, even beyond the maximum.
    void Add(EnergyType type, int value);
    /// Takes this amount, or all when there is less. Takes nothing during infinite energy.
    void Minus(EnergyType type, int value);
    void IncreaseInfinityDuration(EnergyType type, float seconds);
    /// Sets the energy to that of a new player, without raising an event.
    void ResetEnergy(EnergyType type);
    /// Raises a lower energy to that of a new player. Infinite energy goes on.
    void FillToDefault(EnergyType type);

    /// The name in analytics.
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
/// The service is registered under this name.
using IEnergyService = EnergyService;

}  // namespace economy
