/*
 * Gives the game its present moment and turns lengths of time into short texts. Now chooses
 * between the remote clock and a base taken once from the device, and the rules for resets and
 * absence build on it. The texts share Span, which splits a length into days, hours, minutes and
 * seconds; the largest part above 0 then picks the format.
 */
#include "frame/time_utils.h"

#include <fmt/format.h>

#include <cmath>
#include <optional>

#include "engine/absence.h"
#include "engine/time.h"
#include "frame/remote_time.h"
#include "frame/time_calculates.h"

namespace frame {

namespace {

/// The device's time minus the real time since start, taken once.
std::optional<double> localBase;

/// A span's whole parts, rounded to the millisecond first.
struct Span {
    int64_t days, hours, minutes, seconds;

    explicit Span(double time) {
        // NaN fails this test too. Below the bound, the product with 1000 fits into the 64 bits of
        // llround.
        if (!(std::abs(time) < 1e14)) throw std::out_of_range("the time is too long to be shown");
        // 59.9996 becomes 60000 milliseconds and shows as one minute, while 59.9 stays at 59
        // seconds.
        int64_t whole = std::llround(time * 1000) / 1000;
        days = whole / engine::Time::SecondsInDay, hours = whole / 3600 % 24, minutes = whole / 60 % 60,
        seconds = whole % 60;
    }
};

}  // namespace

double TimeUtils::Now() {
    // If the device shows 1000 at 5 seconds after the start, the base is 995, and at 20 seconds
    // Now gives 1015 whatever the device shows by then.
    if (!localBase) localBase = double(engine::Time::DeviceClock()) - engine::Time::SinceStart();
    auto* remote = AllServices::Container().Single<IRemoteTimeService>();
    // Asked at each call, so the result can jump when the remote time arrives or its update fails.
    if (remote && remote->IsLastTryUpdateTimeSuccess()) return remote->UtcNow();
    return *localBase + engine::Time::SinceStart();
}

TimeSave TimeUtils::NowTime() {
    return TimeSave::FromDate(Now());
}

TimeSave TimeUtils::GetResetGameBalanceTimeSave() {
    return NowTime().StartOfDay().AddDays(1);
}

bool TimeUtils::IsNeedResetGameBalance(const TimeSave& time) {
    // On 10 March the next reset is 11 March 00:00. A use at 08:00 that day is 16 hours away and
    // keeps the counter; one at 23:00 on 9 March is 25 hours away and resets it.
    return std::abs(GetResetGameBalanceTimeSave().Date() - time.Date()) >= engine::Time::SecondsInDay;
}

double TimeUtils::GetTotalSecondsFromLastExit() {
    // While no leave time is stored, this counts from the moment that first stood in for it in
    // this run.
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
    // Parts are not padded: 3605 seconds give "1:0:5", where DisplayTimeWithSymbols gives
    // "01:00:05".
    Span span(seconds);
    if (span.days > 0) return fmt::format("{}d:{}h:{}m", span.days, span.hours, span.minutes);
    if (span.hours > 0) return fmt::format("{}:{}:{}", span.hours, span.minutes, span.seconds);
    if (span.minutes > 0) return fmt::format("{}:{}", span.minutes, span.seconds);
    return fmt::format("{}s", span.seconds);
}

void TimeUtils::Reset() {
    localBase.reset();
}

}  // namespace frame
