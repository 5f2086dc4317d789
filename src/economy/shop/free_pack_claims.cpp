#include "economy/shop/free_pack_claims.h"

#include <algorithm>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/time.h"
#include "frame/counters.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"

namespace economy {

using frame::TimeSave;
using frame::TimeUtils::NowTime;

namespace {

/// The ids that the free and the rewarded pack have in every catalogue.
constexpr int FreePackId = -1, RewardedPackId = -2;

}  // namespace

TimeSegment GetCurrentTimeSegment(const TimeSave& now, int segmentsPerDay) {
    const TimeSave day = now.StartOfDay();
    const int64_t count = std::clamp(segmentsPerDay, 1, engine::Time::SecondsInDay),
                  second = int64_t(now.Date() - day.Date());
    auto boundary = [&](int64_t index) { return index * engine::Time::SecondsInDay / count; };
    int64_t index = second * count / engine::Time::SecondsInDay;
    // Boundaries are cut to whole seconds and may lie a little before the exact one.
    if (boundary(index + 1) <= second) ++index;
    return {day.AddSeconds(double(boundary(index))), day.AddSeconds(double(boundary(index + 1)))};
}

frame::SavedTimeSaveWrapper FreePackClaims::SavedTime(int packId) {
    return frame::SavedTimeSaveWrapper("free_gem_pack_" + std::to_string(packId) + "_date");
}

FreePackClaims::FreePackClaims(int packId, int segmentsPerDay)
    : _savedTime(SavedTime(packId)), _segmentsPerDay(segmentsPerDay) {
    // Old versions of the game stored the time as one text.
    if (frame::SavedTimeText older(_savedTime.Key()); older.IsHasSaves()) {
        if (TimeSave time = older.Value(); time.IsValid()) _savedTime = time;
        older.Delete();
    }
}

bool FreePackClaims::IsAvailable() const {
    if (!_savedTime.IsHasSaves()) return true;
    const TimeSave claimed = _savedTime.Value(), now = NowTime();
    if (claimed <= now) return !GetCurrentTimeSegment(now, _segmentsPerDay).Contains(claimed);
    // The clock has gone back, and may do so again. If the network's time is known, limit the wait.
    if (frame::IsTimeTrusted()) Claim();
    return false;
}

TimeSave FreePackClaims::Next() const {
    return GetCurrentTimeSegment(NowTime(), _segmentsPerDay).End;
}

void FreePackClaims::Claim() const {
    _savedTime = NowTime();
}

bool FreePackClaims::IsAnyWaiting() {
    return std::ranges::any_of(std::initializer_list<int>{FreePackId, RewardedPackId}, [](int id) {
        auto claimed = SavedTime(id);
        return claimed.IsHasSaves() && claimed.Value().SecondsToNow() >= engine::Time::SecondsInDay;
    });
}

bool IsShopTriggerLogicEnabled() {
    const auto& condition = config::GetConfig<config::GeneralParams>()->IsShopTriggerLogicEnabled;
    return condition.IsNone() || condition.IsTrue();
}

}  // namespace economy
