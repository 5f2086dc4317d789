#include "economy/currency/energy_service.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "config/player_attributes.h"
#include "economy/iap_payout.h"
#include "engine/enum_values.h"
#include "engine/time.h"
#include "engine/utf8.h"
#include "frame/app_events.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "services/analytics/analytics_service.h"

namespace economy {

using frame::TimeSave;
using frame::TimeUtils::NowTime;

bool EnergyServiceConfig::HasEachTypeOnce() const {
    return std::ranges::all_of(engine::EnumValues<economy::EnergyType>, [this](EnergyType type) {
        return std::ranges::count(Energies, type, &EnergyData::EnergyType) == 1;
    });
}

EnergyModel::EnergyModel(EnergyData data)
    : _data(std::move(data)),
      _energy(_data.SaveKey, _data.DefaultCurrentEnergy),
      _infinityStart(_data.SaveKey + "_infinity_energy_start", NowTime()),
      _infinityEnd(_data.InfinityEndKey(), NowTime()),
      _startBefore(_infinityStart.Key() + "_before", TimeSave::FromDate(0)),
      _endBefore(_infinityEnd.Key() + "_before", TimeSave::FromDate(0)),
      _unconfirmed(_data.SaveKey + "_infinity_energy"),
      _start(_infinityStart.Value().Date()),
      _end(_infinityEnd.Value().Date()),
      _secondsUntilAddEnergy(_data.SecondsBetweenAddEnergy) {
    if (_unconfirmed.IsHasSaves() && frame::IsTimeTrusted()) BeginUnconfirmed();
}

bool EnergyModel::CountDown(float seconds) {
    if (!IsRefilling()) return false;
    if (!IsFull()) _secondsUntilAddEnergy -= seconds;
    if (_secondsUntilAddEnergy > 0) return false;
    _secondsUntilAddEnergy = _data.SecondsBetweenAddEnergy;
    return true;
}

int64_t EnergyModel::GainFor(double seconds) const {
    if (!IsRefilling() || IsFull()) return 0;
    // More periods than this fill any energy, and the product still fits.
    double periods = std::min(std::trunc(seconds / double(_data.SecondsBetweenAddEnergy)), 0x1p31);
    return int64_t(periods) * _data.EnergyValueForAdd;
}

void EnergyModel::CheckInfinity() {
    const double now = std::floor(frame::TimeUtils::Now());
    if (_start <= now && (_end <= _start || now < _end)) return;
    const bool isCertain = frame::IsTimeTrusted();
    if (_start > now) {
        // It was bought while the clock was ahead, or the clock is behind. Either way it begins now.
        const double length = _end - _start + SecondsLeftBefore(now);
        if (isCertain) return SetInfinity(NowTime(), NowTime().AddSeconds(length));
        _start = now;
        _end = now + length;
    } else if (isCertain) {
        // What has ended once stays ended, even if the clock is turned back later.
        ResetInfinityEnergy();
    }
}

bool EnergyModel::IsInfinity() const {
    double now = std::floor(frame::TimeUtils::Now());
    return now > _start && now < _end;
}

float EnergyModel::InfinityDuration() const {
    return float(_end - frame::TimeUtils::Now());
}

void EnergyModel::BeginUnconfirmed() {
    const double now = std::floor(frame::TimeUtils::Now());
    const double before = SecondsLeftBefore(now), length = _end - _start;
    // The stored times may also hold what was given earlier. If that only seemed to be over, the clock was
    // ahead, and the rest comes after it.
    const double known = before > 0 ? before + length : _start > now ? 0 : _end - now;
    const double left = std::max(known, _unconfirmed.SecondsLeft());
    ResetInfinityEnergy();
    SetInfinity(NowTime(), NowTime().AddSeconds(left));
}

void EnergyModel::IncreaseInfinityDuration(float seconds) {
    if (!frame::IsTimeTrusted()) _unconfirmed.Add(seconds);
    const TimeSave end = _infinityEnd;
    if (end > NowTime()) return SetInfinity(_infinityStart, end.AddSeconds(seconds));
    _startBefore = _infinityStart.Value();
    _endBefore = end;
    SetInfinity(NowTime(), NowTime().AddSeconds(seconds));
}

double EnergyModel::SecondsLeftBefore(double now) const {
    return _startBefore.Value().Date() > now ? 0 : std::max(0.0, _endBefore.Value().Date() - now);
}

void EnergyModel::ResetInfinityEnergy() {
    _unconfirmed.Delete();
    _startBefore.Delete();
    _endBefore.Delete();
    SetInfinity(NowTime(), NowTime());
}

void EnergyModel::SetInfinity(const TimeSave& start, const TimeSave& end) {
    _infinityStart = start;
    _infinityEnd = end;
    _start = start.Date();
    _end = end.Date();
}

void EnergyExitTimeRepository::Save() {
    _local = TimeSave::FromDate(double(engine::Time::DeviceClock()));
    auto* remoteTime = frame::AllServices::Container().Single<frame::IRemoteTimeService>();
    if (remoteTime && remoteTime->IsLastTryUpdateTimeSuccess())
        _remote = TimeSave::FromDate(remoteTime->UtcNow());
    else
        _remote.Delete();
}

bool EnergyExitTimeRepository::TryGetSecondsFromLastExit(double& seconds) const {
    auto* remoteTime = frame::AllServices::Container().Single<frame::IRemoteTimeService>();
    if (remoteTime && remoteTime->IsLastTryUpdateTimeSuccess() && _remote.IsHasSaves()) {
        seconds = remoteTime->UtcNow() - _remote.Value().Date();
        return true;
    }
    if (!_local.IsHasSaves()) return false;
    seconds = double(engine::Time::DeviceClock()) - _local.Value().Date();
    return true;
}

EnergyService::EnergyService(services::AnalyticsService& analytics, TriggerOffers triggerOffers)
    : _analytics(analytics), _triggerOffers(std::move(triggerOffers)) {
    _pause = frame::AppEvents::OnPause().Subscribe([this] {
        if (IsInitialized()) _exitTime.Save();
    });
    _unPause = frame::AppEvents::OnUnPause().Subscribe([this] { RecalculateEnergyAfterExit(); });
}

void EnergyService::Initialize(const EnergyServiceConfig& config) {
    std::vector<EnergyModel> models;
    for (const auto& data : config.Energies) {
        if (!std::ranges::count(engine::EnumValues<economy::EnergyType>, data.EnergyType)) continue;
        for (const auto& model : models)
            if (model.Data().EnergyType == data.EnergyType)
                throw std::invalid_argument("two energies of type " + engine::ToText(data.EnergyType));
        models.emplace_back(data);
    }
    _models = std::move(models);
    RecalculateEnergyAfterExit();
}

const EnergyModel& EnergyService::Model(EnergyType type) const {
    for (const auto& model : _models)
        if (model.Data().EnergyType == type) return model;
    throw std::out_of_range("no energy of type " + engine::ToText(type));
}

float EnergyService::GetSecondsForFullRefillEnergy(EnergyType type) const {
    const auto& model = Model(type);
    const auto& data = model.Data();
    if (!model.IsRefilling()) return std::numeric_limits<float>::infinity();
    return data.SecondsBetweenAddEnergy * (float(data.MaxEnergy) - float(model.Energy())) /
           float(data.EnergyValueForAdd);
}

bool EnergyService::IsEnough(EnergyType type, int value) const {
    const auto& model = Model(type);
    return model.IsInfinity() || model.Energy() >= value;
}

void EnergyService::SetEnergy(EnergyModel& model, int energy) {
    model.SetEnergy(energy);
    _analytics.SetCurrencyBalance(model.Data().Type, model.Data().AnalyticName, energy);
}

bool EnergyService::AddEnergyWithClamp(EnergyModel& model, int64_t value) {
    int before = model.Energy();
    if (model.IsFull()) return false;
    SetEnergy(model, int(std::clamp<int64_t>(before + value, 0, model.Data().MaxEnergy)));
    return model.Energy() != before;
}

void EnergyService::Tick() {
    for (auto& model : _models) {
        auto type = model.Data().EnergyType;
        model.CheckInfinity();
        if (!model.IsInfinity() && model.CountDown(engine::Time::UnscaledDelta())) {
            AddEnergyWithClamp(model, model.Data().EnergyValueForAdd);
            _exitTime.Save();
            EnergyIncreased.Raise(type);
            EnergyIncreasedByTimer.Raise(type);
        }
        RecoverTimerUpdated.Raise(type);
    }
}

void EnergyService::RecalculateEnergyAfterExit() {
    if (!IsInitialized()) return;
    double seconds = 0;
    if (!_exitTime.TryGetSecondsFromLastExit(seconds))
        seconds = frame::TimeUtils::GetTotalSecondsFromLastExit();
    if (seconds <= 0) return;
    for (auto& model : _models) {
        int64_t gain = model.GainFor(seconds);
        if (gain < 1 || !AddEnergyWithClamp(model, gain)) continue;
        EnergyIncreased.Raise(model.Data().EnergyType);
        EnergyIncreasedAfterExit.Raise(model.Data().EnergyType);
    }
    // Store that this absence was paid, since the game may be killed before it can do so.
    _exitTime.Save();
}

void EnergyService::Add(EnergyType type, int value) {
    auto& model = Model(type);
    SetEnergy(model, SafeSum(model.Energy(), value));
    EnergyIncreased.Raise(type);
}

void EnergyService::Minus(EnergyType type, int value) {
    auto& model = Model(type);
    if (model.IsInfinity()) return;
    int before = model.Energy();
    int now = std::clamp(SafeSum(before, -int64_t(value)), std::min(0, before), before);
    // A full energy has earned nothing so far.
    if (model.IsFull()) _exitTime.Save();
    SetEnergy(model, now);
    EnergyDecreased.Raise(type);
    EnergySpent.Raise(type, before - now);
    if (now != 0) return;

    _triggerOffers(engine::Utf8::LowerCase(
        fmt::format("{}_{}", config::AttributePlacementNames::NotEnoughEnergy, engine::ToText(type))));
}

void EnergyService::IncreaseInfinityDuration(EnergyType type, float seconds) {
    Model(type).IncreaseInfinityDuration(seconds);
    InfinityDurationIncreased.Raise(type);
}

void EnergyService::FillToDefault(EnergyType type) {
    auto& model = Model(type);
    if (model.Energy() >= model.Data().DefaultCurrentEnergy) return;
    SetEnergy(model, model.Data().DefaultCurrentEnergy);
    // No reward flies to the counters, so they are told as of a refill for the time away.
    EnergyIncreased.Raise(type);
    EnergyIncreasedAfterExit.Raise(type);
}

void EnergyService::ResetEnergy(EnergyType type) {
    auto& model = Model(type);
    SetEnergy(model, model.Data().DefaultCurrentEnergy);
    model.ResetInfinityEnergy();
}

}  // namespace economy
