#include "app/careful_start.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "app/game_bootstrapper.h"
#include "app/scenes.h"
#include "config/shipped_only.h"
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/watched_reads.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"

namespace app {

using namespace engine;

namespace {

/// What is known about the failed starts since the last good one.
struct Trouble {
    int Failures = 0;
    std::string Error;
    std::vector<std::string> Suspects;  ///< The last values that were read, the newest first.
    int AsideCount = 0;                 ///< How many of the suspects are put aside.
    std::vector<std::string> Guilty;    ///< Put aside earlier: without them the start got further.
    bool IsInPlay = false;              ///< The scene failed during play, not during the start.
    RECORD(Failures, Error, Suspects, AsideCount, Guilty, IsInPlay)
    USABLE(AsideCount >= 0 && AsideCount <= int(Suspects.size()))
};
const frame::SavedRecord<Trouble> trouble("start_trouble");

constexpr char Died[] = "the game died or froze";
/// After this time on a board the start counts as good.
constexpr double SecondsOnBoard = 5;

/// Settings that have failed twice are not tried again for a day.
constexpr int64_t Day = 86400;
const frame::SavedIntWrapper settingsFailures("start_settings_failures");
const frame::SavedStringWrapper settingsFailedAt("start_settings_failed_at");

/// Errors after the first one are its consequences.
bool isStarting = false, hasFailed = false;

bool HaveSettingsFailed() {
    if (settingsFailures < 2) return false;
    // The clock may have been corrected meanwhile.
    return std::abs(Time::DeviceClock() - std::atoll(settingsFailedAt.Value().c_str())) < Day;
}

std::string Aside(const std::string& key) {
    return key + "_put_aside";
}

void PutBack(Trouble& now) {
    for (int i = 0; i < now.AsideCount; ++i)
        Preferences::Rename(Aside(now.Suspects[size_t(i)]), now.Suspects[size_t(i)]);
    now.AsideCount = 0;
}

void GiveUp(Trouble& now) {
    PutBack(now);
    for (const auto& key : now.Guilty) Preferences::Rename(Aside(key), key);
    trouble.Delete();
}

/// Returns false when there is nothing left to try.
bool Prepare(Trouble& now, const std::string& error, const std::vector<std::string>& reads) {
    ++now.Failures;
    const bool isSame = now.AsideCount > 0 && error == now.Error;
    int count = 0;
    if (isSame) {
        if (now.AsideCount == int(now.Suspects.size())) return false;
        count = now.AsideCount * 4;
        PutBack(now);
    } else {
        now.Guilty.insert(now.Guilty.end(), now.Suspects.begin(), now.Suspects.begin() + now.AsideCount);
        now.AsideCount = 0;
        now.Error = error;
        now.Suspects = reads;
        // The first time only the settings are changed.
        count = now.Failures > 1 ? 1 : 0;
        if (count > 0 && reads.empty()) return false;
    }
    now.AsideCount = std::min(count, int(now.Suspects.size()));
    for (int i = 0; i < now.AsideCount; ++i) {
        const std::string& key = now.Suspects[size_t(i)];
        log::Error("No start succeeds with the stored value {}: it is kept as {}", key, Aside(key));
        Preferences::Rename(key, Aside(key));
    }
    return true;
}

/// One start that died says nothing about the stored values: the phone may have been switched off. Only when
/// two starts die at the same place, the values read there are suspected.
void NoteDeath(const std::vector<std::string>& reads) {
    log::Warning("The last start ended while it read {}", reads.front());
    Trouble now = trouble.Value();
    const auto place = std::ranges::find(now.Suspects, reads.front());
    const bool isSamePlace = now.AsideCount > 0 ? place != now.Suspects.end() : place == now.Suspects.begin();
    if (now.Failures > 0 && !isSamePlace) {
        GiveUp(now);
        now = {};
    }
    Prepare(now, Died, reads) ? trouble.SetValue(now) : GiveUp(now);
}

bool IsLoading() {
    using frame::StateName;
    const StateName state = frame::Constants::CurrentGameState();
    return state == StateName::bootstrap || state == StateName::gameload;
}

bool IsPlayable() {
    if (IsLoading()) return false;
    auto& popUps = frame::Service<frame::IPopUpService>();
    return !popUps.GetPopUp<ui::LoadingPopUp>().IsOpen() && !popUps.GetPopUp<ui::SoftLoadingPopUp>().IsOpen();
}

/// Without a connection the player decides when loading goes on.
bool IsAsking() {
    return frame::Service<frame::IPopUpService>().GetPopUp<ui::GameLoadNoInternetPopUp>().IsOpen();
}

void Succeed() {
    const Trouble before = trouble.Value();
    const bool areValuesAside = before.AsideCount > 0 || !before.Guilty.empty();
    if (before.Failures > 0 && !areValuesAside && !before.IsInPlay) {
        settingsFailures += 1;
        settingsFailedAt = std::to_string(Time::DeviceClock());
    } else if (!config::UseShippedOnly) {
        settingsFailures.Delete();
    }
    trouble.Delete();
    CarefulStart::End();
}

Routine Watch() {
    // Loading takes half of that when nothing answers.
    constexpr float MostSecondsOfLoading = 45;
    float loading = 0;
    for (double since = Time::RealNow(); Time::RealNow() - since < SecondsOnBoard;) {
        co_await EndOfFrame();
        Preferences::ForgetReads();
        if (!IsPlayable()) since = Time::RealNow();
        // Time in which the phone was asleep does not count.
        const bool isWaiting = IsLoading() && !IsAsking();
        loading = isWaiting ? loading + std::min(Time::UnscaledDelta(), 0.1f) : 0;
        if (loading > MostSecondsOfLoading) {
            CarefulStart::Fail("loading never ends");
            co_return;
        }
    }
    Succeed();
}

void Restart() {
    if (auto* bootstrapper = GameBootstrapper::Instance()) bootstrapper->KeepExitTime();
    GameLoop::Restart(StartGame);
}

/// Waits for the next frame, since the failed scene may still put its loading screen on top.
Routine OfferRetry() {
    co_await NextFrame();
    frame::Service<frame::IPopUpService>().GetPopUp<ui::CantStartPopUp>().Show(Restart);
}

}  // namespace

void CarefulStart::Begin() {
    const auto reads = Preferences::WatchReads(GameLoop::DataFolder() / "starting");
    if (!reads.empty()) NoteDeath(reads);
    config::UseShippedOnly = trouble.Value().Failures > 0 || HaveSettingsFailed();
    // Store this at once, so that a start that dies in this frame is counted, too.
    Preferences::Flush();
    Preferences::ForgetReads();
    isStarting = true;
    hasFailed = false;
    RunGlobal(Watch());
}

void CarefulStart::End() {
    isStarting = false;
    Preferences::StopWatchingReads();
}

bool CarefulStart::HasNews() {
    const Trouble now = trouble.Value();
    // A player who has closed a frozen game, or whose battery was empty, knows what happened.
    return now.Failures > 0 && (now.Error != Died || now.AsideCount > 0);
}

void CarefulStart::Fail(const std::string& error) {
    if (std::exchange(hasFailed, true)) return;
    const auto reads = Preferences::WatchedReads();
    // Destroy the scene, or half a board could be stored as the whole.
    Stage::Scene().Destroy();
    Trouble now = isStarting ? trouble.Value() : Trouble();
    now.IsInPlay = !isStarting;
    if (Prepare(now, error, reads)) {
        trouble.SetValue(now);
        return Restart();
    }
    log::Error("No start succeeds: {}", error);
    GiveUp(now);
    RunGlobal(OfferRetry());
}

}  // namespace app
