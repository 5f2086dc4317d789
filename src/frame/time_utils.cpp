#include "frame/time_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/time.h"
#include "frame/remote_time.h"

namespace frame {

namespace {

constexpr double DaySeconds = 86400;

/// Device time less real time since start, taken once.
std::optional<double> localBase;
/// What counts as entered and left while nothing is stored yet.
TimeSave firstUse;

/// A span's whole parts, rounded to the millisecond first.
struct Span {
    int64_t days, hours, minutes, seconds;

    explicit Span(double time) {
        if (!(std::abs(time) < 1e14)) throw std::out_of_range("the time is too long to be shown");
        int64_t whole = std::llround(time * 1000) / 1000;
        days = whole / 86400, hours = whole / 3600 % 24, minutes = whole / 60 % 60, seconds = whole % 60;
    }
};

const SavedTimeSaveWrapper firstPaymentTime("first_payment_time");
const SavedTimeSaveWrapper lastPaymentTime("last_payment_time");
const SavedIntWrapper totalOnlineTime("total_online_time");

const TimeSave& FirstUse() {
    if (!firstUse) firstUse = TimeUtils::NowTime();
    return firstUse;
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

double TimeUtils::Now() {
    if (!localBase) localBase = double(engine::Time::DeviceClock()) - engine::Time::RealNow();
    auto* remote = AllServices::Container().Single<IRemoteTimeService>();
    if (remote && remote->IsLastTryUpdateTimeSuccess()) return remote->UtcNow();
    return *localBase + engine::Time::RealNow();
}

TimeSave TimeUtils::NowTime() {
    return TimeSave::FromDate(Now());
}

TimeSave TimeUtils::GetResetGameBalanceTimeSave() {
    return NowTime().StartOfDay().AddDays(1);
}

bool TimeUtils::IsNeedResetGameBalance(const TimeSave& time) {
    return std::abs(GetResetGameBalanceTimeSave().Date() - time.Date()) >= DaySeconds;
}

double TimeUtils::GetTotalSecondsFromLastExit() {
    return TimeCalculates::LeaveTime().SecondsToNow();
}

std::string TimeUtils::DisplayTimeWithSymbols(double seconds) {
    Span span(seconds);
    if (span.days > 0) return fmt::format("{:02}d:{:02}h", span.days, span.hours);
    if (span.hours > 0) return fmt::format("{:02}:{:02}:{:02}", span.hours, span.minutes, span.seconds);
    if (span.minutes > 0) return fmt::format("{:02}:{:02}", span.minutes, span.seconds);
    return fmt::format("{}", span.seconds);
}

std::string TimeUtils::DisplayTimeWithSymbolsMiniVersion(double seconds) {
    Span span(seconds);
    if (span.days > 0) return fmt::format("{:02}D", span.days);
    if (span.hours > 0) return fmt::format("{:02}h", span.hours);
    if (span.minutes > 0) return fmt::format("{:02}m", span.minutes);
    return fmt::format("{}s", span.seconds);
}

std::string TimeUtils::DisplayLongerTimeWithSymbols(double seconds) {
    Span span(seconds);
    if (span.days > 0) return fmt::format("{}d:{}h:{}m", span.days, span.hours, span.minutes);
    if (span.hours > 0) return fmt::format("{}:{}:{}", span.hours, span.minutes, span.seconds);
    if (span.minutes > 0) return fmt::format("{}:{}", span.minutes, span.seconds);
    return fmt::format("{}s", span.seconds);
}

void TimeUtils::Reset() {
    localBase.reset();
    firstUse = {};
}

TimeSave TimeCalculates::LeaveTime() {
    return SavedLeaveTime();
}

void TimeCalculates::SaveLeaveTime() {
    SavedLeaveTime() = TimeUtils::NowTime();
}

void TimeCalculates::SaveEnterTime() {
    SavedEnterTime() = TimeUtils::NowTime();
}

void TimeCalculates::RecalculateSessionTimeSave() {
    // After a crash the leave time is older than the enter time: that run counts as nothing.
    double session = std::max(0.0, LeaveTime().Date() - SavedEnterTime().Value().Date());
    totalOnlineTime = int(std::min(totalOnlineTime + session, 2147483647.0));
}

double TimeCalculates::OnlineTimeSeconds() {
    return SavedEnterTime().Value().SecondsToNow();
}

int TimeCalculates::TotalOnlineTime() {
    return totalOnlineTime + int(OnlineTimeSeconds());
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
