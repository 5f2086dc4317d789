#include "app/careful_start.h"

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/game_bootstrapper.h"
#include "app/scenes.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "config/shipped_defaults.h"
#include "config/shipped_only.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/purchase_history.h"
#include "engine/enum_values.h"
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/watched_reads.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "frame/time_utils.h"
#include "profile/player_info_repository.h"
#include "services/cloud/remote_cloud_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"

namespace app {

using namespace engine;

namespace {

/// What earlier starts have found out. Nothing is stored while all is well.
struct Trouble {
    int Failures = 0;                ///< Since the last good start.
    std::vector<std::string> Aside;  ///< Values that are put aside, the most suspicious first.
    bool MayReturn = false;          ///< The last start was good without them.
    int Back = 0;                    ///< So many of the last ones are there again, on trial.
    int MostBack = std::numeric_limits<int>::max();
    RECORD(Failures, Aside, MayReturn, Back, MostBack)
    USABLE(Failures >= 0 && MostBack > 0 && Back >= 0 && Back <= int(Aside.size()))

    using Keys = std::span<const std::string>;
    Keys Away() const { return Keys(Aside).first(Aside.size() - size_t(Back)); }
    Keys OnTrial() const { return Keys(Aside).last(size_t(Back)); }
};
const frame::SavedRecord<Trouble> trouble("start_trouble");

/// After this time on a board the start counts as good.
constexpr double SecondsOnBoard = 5;

/// Errors after the first one are its consequences.
bool isStarting = false, hasFailed = false, hasNews = false;

std::string AsideKey(const std::string& key) {
    return key + "_put_aside";
}

/// A date is one value, though each of its parts has a key of its own. Other values have only the first.
constexpr const char* PartsOfDate[] = {"", "_year", "_month", "_day", "_hour", "_minute", "_second"};

/// Exchanges the values with what the game has stored in their place meanwhile.
void Exchange(Trouble::Keys keys) {
    for (const auto& key : keys)
        for (const auto* part : PartsOfDate) Preferences::Swap(key + part, AsideKey(key) + part);
}

/// The values that can be put aside, of those that were read.
Preferences::Reads Suspects(const Preferences::Reads& reads) {
    Preferences::Reads suspects;
    for (std::string key : reads) {
        for (const std::string_view part : PartsOfDate)
            if (!part.empty() && key.ends_with(part)) {
                key.resize(key.size() - part.size());
                break;
            }
        // Without this one, pasted stickers would become stars a second time.
        if (key == profile::PlayerInfoRepository().IsPastedStickersStarsMigrationCompleted.Key()) continue;
        if (!std::ranges::count(suspects, key)) suspects.push_back(std::move(key));
    }
    return suspects;
}

void TakeBack(Trouble& now) {
    now.MayReturn = false;
    now.Back = std::min(now.MostBack, int(now.Aside.size()));
    Exchange(now.OnTrial());
}

/// A start has failed with values that had just come back. When there were many, fewer come back the next
/// time, until the guilty one is found: that one stays away.
void Refuse(Trouble& now) {
    Exchange(now.OnTrial());
    now.MostBack = now.Back / 2;
    if (now.Back == 1) {
        log::Error("No start succeeds with the stored value {}: it is kept as {}", now.Aside.back(),
                   AsideKey(now.Aside.back()));
        now.Aside.pop_back();
        now.MostBack = Trouble().MostBack;
    }
    now.Back = 0;
}

/// Returns false when there is nothing left to try.
bool PutAside(Trouble& now, Preferences::Reads reads) {
    std::erase_if(reads, [&now](const auto& key) { return std::ranges::count(now.Aside, key); });
    if (reads.empty()) return false;
    constexpr int FirstWithValues = 2;
    size_t count = 1;
    for (int i = FirstWithValues; i < now.Failures && count < reads.size(); ++i) count *= 4;
    reads.resize(std::min(count, reads.size()));
    for (const auto& key : reads) {
        log::Warning("The next start goes without the stored value {}", key);
        for (const auto* part : PartsOfDate) Preferences::Delete(AsideKey(key) + part);
    }
    Exchange(reads);
    now.Aside.insert(now.Aside.begin(), reads.begin(), reads.end());
    return true;
}

/// Changes something for the next start. Returns false when nothing helps: then all is as it was before.
bool Prepare(Trouble& now, const Preferences::Reads& reads) {
    hasNews = true;
    const auto suspects = Suspects(reads);
    const auto isOnTrial = [&now](const auto& key) { return std::ranges::count(now.OnTrial(), key); };
    if (std::ranges::any_of(suspects, isOnTrial)) {
        Refuse(now);
    } else if (++now.Failures > 1 && !PutAside(now, suspects)) {
        Exchange(now.Away());
        now = {};
        trouble.Delete();
        return false;
    }
    trouble.SetValue(now);
    return true;
}

bool IsLoading() {
    return frame::Constants::CurrentGameState() == frame::StateName::bootstrap;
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

/// What a balance that is back has won since its stand-in began.
int Gain(Trouble::Keys back, const std::string& key, int beginning = 0) {
    if (!std::ranges::count(back, key)) return 0;
    return std::max(0, frame::SavedIntWrapper(AsideKey(key), beginning) - beginning);
}

void AddGains(Trouble::Keys back) {
    for (const char* key :
         {"player_info_stars", "ActualLevelIndex", frame::Constants::PastedStickersCountKey})
        if (const int gain = Gain(back, key)) frame::SavedIntWrapper(key) += gain;
    // The stand-ins began in a visit without the server's settings.
    const config::ShippedDefaults shipped(GameLoop::ContentFolder() / "config" / "settings");
    using economy::CurrencyConfigData, economy::EnergyServiceConfig;
    const auto currencies = frame::FromJson<CurrencyConfigData>(shipped.Value(CurrencyConfigData::ConfigKey));
    for (const auto& currency : currencies.CurrencyInformations)
        if (const int gain = Gain(back, "Currency" + ToText(currency.CurrencyType), currency.DefaultValue))
            frame::Service<economy::IMultiCurrencyStorage>().Get(currency.CurrencyType).AddCurrency(gain);
    const auto energies = frame::FromJson<EnergyServiceConfig>(shipped.Value(EnergyServiceConfig::ConfigKey));
    for (const auto& energy : energies.Energies) {
        auto& service = frame::Service<economy::IEnergyService>();
        if (const int gain = Gain(back, energy.SaveKey, energy.DefaultCurrentEnergy))
            service.Add(energy.EnergyType, gain);
        const std::string endless = energy.InfinityEndKey();
        const frame::SavedTimeSaveWrapper end(AsideKey(endless), frame::TimeUtils::NowTime());
        const double left = -end.Value().SecondsToNow();
        if (left > 0 && std::ranges::count(back, endless))
            service.IncreaseInfinityDuration(energy.EnergyType, float(left));
    }
}

/// What was won, bought or reached while the values were put aside is the player's, too. All else is as it
/// was.
void JoinWithStandIns(Trouble::Keys back) {
    if (back.empty()) return;
    AddGains(back);
    for (const auto& key : back) {
        const std::string standIn = AsideKey(key);
        // A book that is played again has stored what it hasn't reached yet.
        const bool isOfBook = key.find("_Sticker_") != key.npos || key.find("_StickerBook_") != key.npos;
        if (isOfBook && frame::SavedBoolWrapper(standIn)) frame::SavedBoolWrapper(key).SetValue(true);
        if (key == config::AttributeNames::Purchase_Save_Data && Preferences::Has(standIn)) {
            auto& cloud = frame::Service<services::IRemoteCloudService>();
            cloud.SetString(
                key, economy::IAPSaveData::Merge(cloud.GetString(key), Preferences::GetString(standIn)));
        }
        for (const auto* part : PartsOfDate) Preferences::Delete(standIn + part);
    }
}

void Succeed() {
    Trouble now = trouble.Value();
    JoinWithStandIns(now.OnTrial());
    now.Aside.resize(now.Away().size());
    now.Failures = now.Back = 0;
    now.MayReturn = true;
    now.Aside.empty() ? trouble.Delete() : trouble.SetValue(now);
    hasNews = false;
    CarefulStart::End();
}

Routine Watch() {
    // Loading takes half of that when nothing answers.
    constexpr float MostSecondsOfLoading = 45;
    float loading = 0;
    for (double since = Time::RealNow(); Time::RealNow() - since < SecondsOnBoard;) {
        co_await EndOfFrame();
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
    // Read this before the watch begins, or it would be suspected, too.
    Trouble now = trouble.Value();
    if (const auto reads = Preferences::WatchReads(GameLoop::DataFolder() / "starting")) {
        log::Error("The last start crashed or froze while it read {}",
                   reads->empty() ? "nothing" : reads->front());
        Prepare(now, *reads);
    }
    if (now.MayReturn) {
        TakeBack(now);
        trouble.SetValue(now);
    }
    config::UseShippedOnly = now.Failures > 0;
    // Store this at once, so that a start that dies in this frame is counted, too.
    Preferences::Flush();
    isStarting = true;
    hasFailed = false;
    RunGlobal(Watch());
}

void CarefulStart::End() {
    isStarting = false;
    Preferences::StopWatchingReads();
}

bool CarefulStart::HasNews() {
    return hasNews;
}

void CarefulStart::Fail(const std::string& error) {
    if (std::exchange(hasFailed, true)) return;
    log::Warning("The game begins anew: {}", error);
    const auto reads = Preferences::WatchedReads();
    // Destroy the scene, or half a board could be stored as the whole.
    Stage::Scene().Destroy();
    // What fails in play says nothing about the start.
    hasNews = true;
    Trouble now = trouble.Value();
    if (!isStarting || Prepare(now, reads)) return Restart();
    log::Error("No start succeeds: {}", error);
    RunGlobal(OfferRetry());
}

}  // namespace app
