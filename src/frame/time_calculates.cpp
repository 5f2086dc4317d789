/*
 * Derives play time and payment dates from a few stored values. At a load the last run is added to
 * the total from its enter and leave times, and only then may the enter time be overwritten. Seen
 * seconds are counted by the engine's clock alone, the other figures by the game's clock.
 */
#include "frame/time_calculates.h"

#include <algorithm>

#include "engine/absence.h"
#include "frame/time_utils.h"

namespace frame {

namespace {

const SavedTimeSaveWrapper firstPaymentTime("first_payment_time");
const SavedTimeSaveWrapper lastPaymentTime("last_payment_time");
const SavedIntWrapper totalOnlineTime("total_online_time");
/// Up to `seenUntil`, by the engine's clock.
const SavedIntWrapper seenTime("seen_time");
double seenUntil = 0;

/// The time that counts as entered and left while nothing is stored yet.
const TimeSave& FirstUse() {
    // Taken once, so enter and leave time fall back to the same moment and a first start adds a
    // session of 0 seconds.
    static const TimeSave time = TimeUtils::NowTime();
    return time;
}
SavedTimeSaveWrapper SavedLeaveTime() {
    return SavedTimeSaveWrapper("leave_time", FirstUse());
}
SavedTimeSaveWrapper SavedEnterTime() {
    return SavedTimeSaveWrapper("enter_time", FirstUse());
}

TimeSave PaymentTime(const SavedTimeSaveWrapper& saved) {
    return saved.IsHasSaves() ? saved.Value() : TimeUtils::NowTime().AddSeconds(-2147483648.0);
}

}  // namespace

TimeSave TimeCalculates::LeaveTime() {
    return SavedLeaveTime();
}

void TimeCalculates::SaveLeaveTime() {
    SavedLeaveTime() = TimeUtils::NowTime();
    // SeenTime counts from the old seenUntil, so it must be stored before seenUntil moves on; the
    // other order would lose the seconds in between.
    seenTime = SeenTime();
    seenUntil = engine::Time::SinceStart();
}

void TimeCalculates::SaveEnterTime() {
    SavedEnterTime() = TimeUtils::NowTime();
}

void TimeCalculates::RecalculateSessionTimeSave() {
    // After a crash the leave time is older than the enter time: such a run counts as 0 seconds.
    double session = std::max(0.0, LeaveTime().Date() - SavedEnterTime().Value().Date());
    // The sum is a double, so it can pass the range of int and is cut before the conversion.
    totalOnlineTime = int(std::min(totalOnlineTime + session, 2147483647.0));
}

double TimeCalculates::OnlineTimeSeconds() {
    return SavedEnterTime().Value().SecondsToNow();
}

int TimeCalculates::TotalOnlineTime() {
    // The stored total holds only runs that have been added at a load, so the current run is added
    // here.
    return totalOnlineTime + int(OnlineTimeSeconds());
}

int TimeCalculates::SeenTime() {
    const double now = engine::Time::SinceStart();
    if (now < seenUntil) seenUntil = 0;  // The engine's clock began anew.
    // With 100 stored, seenUntil at 50 and the clock at 80.5, this gives 100 + 30 = 130.
    return SafeSum(seenTime, int64_t(now - seenUntil));
}

bool TimeCalculates::IsHasFirstPaymentTime() {
    return firstPaymentTime.IsHasSaves();
}
bool TimeCalculates::IsHasLastPaymentTime() {
    return lastPaymentTime.IsHasSaves();
}
TimeSave TimeCalculates::FirstPaymentTime() {
    return PaymentTime(firstPaymentTime);
}
TimeSave TimeCalculates::LastPaymentTime() {
    return PaymentTime(lastPaymentTime);
}
void TimeCalculates::SetFirstPaymentTime(const TimeSave& time) {
    firstPaymentTime = time;
}
void TimeCalculates::SetLastPaymentTime(const TimeSave& time) {
    lastPaymentTime = time;
}

}  // namespace frame
