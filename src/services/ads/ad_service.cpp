/*
 * Decides when interstitials, rewarded videos and the banner may appear, and reports to the caller
 * how each request ended. Both full-screen kinds go through ShowFullScreen, which merges the
 * package's separate notices into one ending; that ending updates counters and the gap before the
 * stored callback is answered. A stored callback also marks its kind as busy, so each path must
 * complete it. The banner keeps the game's wish apart from its present state, so that it can be
 * hidden for a while and brought back. Initialize must run before requests, since they read the
 * configuration it stores.
 */
#include "services/ads/ad_service.h"

#include <algorithm>
#include <cmath>

#include "config/network_monitor.h"
#include "config/player_attributes.h"
#include "frame/time_utils.h"
#include "services/ads/ads_constants.h"
#include "services/publisher/vesk_user_data.h"

namespace services {

using frame::TimeUtils::Now;
using platform::AdFormat;

const char* Name(AdRewardPlacement placement) {
    // The enum's value is the index, so the order of these names must follow the order of the
    // enum.
    static constexpr const char* names[] = {"not_enough_energy",
                                            "unbubble_for_reward",
                                            "gem_pack_rewarded",
                                            "fruit_event_revive",
                                            "delivery_double_it",
                                            "delivery_speed_up",
                                            "endless_offer",
                                            "hints_offer",
                                            "buy_booster",
                                            "race_double_rewards",
                                            "player_profile_double_rewards",
                                            "auto_paste"};
    return names[int(placement)];
}

namespace {

/// Null when the placement is not listed.
template <class Placements>
auto Find(const Placements& placements, const auto& placement) -> decltype(&placements.front()) {
    for (const auto& listed : placements)
        if (listed.Placement == placement) return &listed;
    return nullptr;
}

platform::AnalyticsValues ActiveMission() {
    return AdditionalData{MissionAdditionalDataParameter().AppendActiveMission()}.Values();
}

}  // namespace

AdService::AdService(IAnalyticsService& analytics, std::unique_ptr<platform::IAds> ads)
    : _analytics(analytics), _ads(std::move(ads)) {
    frame::PopUpSurroundings::Banner = [this] { return this; };
    _seen = _ads->Seen.Subscribe(VeskUserData::AdSeen);

    namespace Names = config::AttributeNames;
    using config::GameAttributeValues::Register;
    Register(Names::RV_Views, [] { return AdsConstants::RewardViewsCount.Value(); });
    Register(Names::INT_Views, [] { return AdsConstants::InterstitialViewsCount.Value(); });
    Register(Names::NO_Ads, AdsConstants::HasNoAds);
    Register(Names::No_Ads_Duration, AdsConstants::NoAdsRemainingTime);
    Register(Names::No_Ads_Infinity, [] { return AdsConstants::IsNoAdsInfinity.Value(); });
}

// The banner hook is global and the routines run outside this object. Both hold `this`, so the
// hook is replaced and the routines are stopped before the members go.
AdService::~AdService() {
    frame::PopUpSurroundings::Banner = [] { return nullptr; };
    _graceRoutine.Stop();
    _bannerRetryRoutine.Stop();
}

void AdService::Initialize(std::shared_ptr<const config::AdsConfig> adsConfig) {
    _config = std::move(adsConfig);
    _banner = _config->BannerConfiguration.GetSettings();
    _interstitial = _config->InterstitialConfiguration.GetSettings();
    _rewarded = _config->RewardedConfiguration.GetSettings();
    _noAdsMinLevel = _config->AdInitialData.GetNoAdsMinLevelNumber();
    // A repeated call takes over new settings but stops here, so the gap isn't restarted and the
    // banner notices aren't subscribed twice.
    if (std::exchange(_isInitialized, true)) return;

    // Counts the start as an ad, so the first interstitial has to wait out the gap too.
    _lastAdTime = Now();
    // The ads package reads its settings from this preference.
    frame::SavedRecord<config::VeskAdsRemoteConfig>("vesk_ads_remote_config")
        .SetValue(_config->VeskAdsRemoteConfig.GetSettings());
    WhenStarted([this] { SetUpBanner(); });
}

// Runs the callback at once when the package is already up, otherwise on its notice.
void AdService::WhenStarted(std::function<void()> callback) {
    if (_ads->IsInitialized()) return callback();
    _notices.push_back(_ads->Initialized.Subscribe(std::move(callback)));
}

bool AdService::IsNoAds() const {
    return AdsConstants::HasNoAds();
}

// Leaves the game's wish for a banner untouched; IsBannerAvailable keeps it from showing from now
// on.
void AdService::NoAdsPurchased() {
    frame::SavedIntWrapper(config::AttributeNames::NO_Ads) = 1;
    HideBannerSilently();
}

bool AdService::IsShowNoAdsView() const {
    return _config->AdInitialData.IsNoAdsOn &&
           frame::Constants::ActualNumberOfLevelsComplete() >= _noAdsMinLevel;
}

// --- Full-screen ads

void AdService::ShowFullScreen(platform::IAds::FullScreenAd ad, ShowEnd end) {
    // The state of one show, shared by the callbacks below so that it outlives this function.
    // Success needs both the closing and the hiding, in either order, while a single failure ends
    // it.
    struct FullScreenShow {
        ShowEnd end;
        bool isClosed = false, isHidden = false;
        engine::Connection hidden, failed;
        void Finish(bool closed) {
            // Without disconnecting, the notices of a later ad of the same format would still
            // reach this finished show.
            hidden.Disconnect();
            failed.Disconnect();
            // Emptying `end` before the call makes a second Finish harmless, for example when a
            // failure notice is followed by TryShow returning false.
            if (auto ending = std::exchange(end, nullptr)) ending(closed);
        }
        /// Both notices may come first.
        void TryFinish() {
            if (isClosed && isHidden) Finish(true);
        }
    };
    auto show = std::make_shared<FullScreenShow>();
    show->end = std::move(end);
    show->hidden = _ads->Hidden.Subscribe([show, format = ad.Format](AdFormat hidden) {
        // The notices cover all formats, so a hidden rewarded video must not count as a hidden
        // interstitial.
        if (hidden != format) return;
        show->isHidden = true;
        show->TryFinish();
    });
    show->failed = _ads->DisplayFailed.Subscribe([show, format = ad.Format](AdFormat failed) {
        if (failed == format) show->Finish(false);
    });
    ad.OnClosed = [show] {
        show->isClosed = true;
        show->TryFinish();
    };
    try {
        if (!_ads->TryShow(std::move(ad))) show->Finish(false);
    } catch (...) {
        show->Finish(false);
        throw;
    }
}

void AdService::TryShowInterstitialVideo(const std::string& placement,
                                         std::function<void(InterstitialAdResult)> callback) {
    // Holds the callback by reference, so it may be used only until the callback is moved into the
    // member below.
    auto answer = [&callback](InterstitialAdResult result) {
        if (callback) callback(result);
    };
    // One request at a time. An open one gets its answer later, and this one is turned away
    // without touching it.
    if (_interstitialCallback) return answer(InterstitialAdResult::Busy);

    const auto* settings = Find(_interstitial.Placements, placement);
    if (IsNoAds() || !_interstitial.Preset.IsInterstitialAvailable || !settings || !settings->Preset)
        return answer(InterstitialAdResult::NotRequired);
    // The first condition that matches and holds replaces the default gap, so the order of the
    // list matters.
    int gap = _config->DefaultGapConfiguration.GetGap();
    for (const auto& longer : _config->AdsGapConditions)
        if (longer.Placement == placement && longer.Condition) {
            gap = longer.Seconds;
            break;
        }
    // The gap must be exceeded, not just reached: with a gap of 30, an ad is refused at 30 seconds
    // and possible at 31.
    if (SecondsFromLastAd() <= gap) return answer(InterstitialAdResult::NotRequired);
    if (!_ads->IsReady(AdFormat::Interstitial)) return answer(InterstitialAdResult::NotReady);

    // The optional is filled even when the caller passed an empty function, so such a request
    // still blocks others until it completes.
    _interstitialCallback = std::move(callback);
    auto show = [this, placement] { StartInterstitial(placement); };
    try {
        if (auto* adBreak = AdBreak())
            adBreak->Show(settings->IsAdBreak, show);
        else
            show();
    } catch (...) {
        // Without an answer this request would stay open and block all later interstitials.
        CompleteInterstitial(InterstitialAdResult::Failed);
        throw;
    }
}

void AdService::StartInterstitial(const std::string& placement) {
    ShowFullScreen(
        {.Format = AdFormat::Interstitial, .Placement = placement, .AdditionalData = ActiveMission()},
        [this](bool isClosed) { EndInterstitial(isClosed); });
}

// A failed show neither counts as a view nor restarts the gap. After a successful one, the count
// and the time are updated before the caller is answered, so a request made from the callback
// already meets the new gap.
void AdService::EndInterstitial(bool isClosed) {
    auto* adBreak = AdBreak();
    if (!isClosed) {
        if (adBreak) engine::log::Guard("ad break", [&] { adBreak->InterstitialFailed(); });
        return CompleteInterstitial(InterstitialAdResult::Failed);
    }
    const int count = AdsConstants::InterstitialViewsCount + 1;
    AdsConstants::InterstitialViewsCount = count;
    _analytics.SendInterstitialWatchedCount(count);
    _lastAdTime = Now();
    if (adBreak) engine::log::Guard("ad break", [&] { adBreak->InterstitialClosed(); });
    const int offerEvery = _config->AdInitialData.InterstitialsCountForNoAdsOffer;
    // With 3 configured, the offer is due after views 3, 6, 9 and so on. Zero turns it off and is
    // tested first, as it can't be a divisor.
    if (offerEvery != 0 && count % offerEvery == 0) NoAdsOfferDue.Raise();
    CompleteInterstitial(InterstitialAdResult::Closed);
}

void AdService::CompleteInterstitial(InterstitialAdResult result) {
    // The request is closed before the callback runs, so the callback may ask for another
    // interstitial without getting Busy.
    auto callback = std::exchange(_interstitialCallback, std::nullopt);
    if (callback && *callback) (*callback)(result);
}

void AdService::ShowInterstitialVideo(const std::string& placement, std::function<void()> callback) {
    TryShowInterstitialVideo(placement, [callback](InterstitialAdResult) {
        if (callback) callback();
    });
}

void AdService::ForceShowInterstitialVideo() {
    _ads->TryShow({.Format = AdFormat::Interstitial, .Placement = "develop"});
}

bool AdService::IsRewardOn(AdRewardPlacement placement) const {
    const auto* settings = Find(_rewarded.Placements, placement);
    // A placement that isn't listed counts as on, unlike interstitials and banners, where it is
    // refused.
    return !settings || settings->IsOn;
}

void AdService::TryShowRewardedVideo(const std::string& placement,
                                     std::function<void(RewardedAdResult)> callback, AdReward reward) {
    // The callback is called here without a test, so it must not be empty.
    if (_rewardedCallback) return callback(RewardedAdResult::Busy);
    if (!IsRewardedReady()) return callback(RewardedAdResult::NotReady);

    _rewardedCallback = std::move(callback);
    _isRewardReceived = false;
    auto data = ActiveMission();
    if (reward) data.emplace_back("reward", Describe(*reward));
    // Each show carries its own number, which lets ReceiveReward drop a reward that arrives late
    // from an earlier show.
    ShowFullScreen({.Format = AdFormat::Rewarded,
                    .Placement = placement,
                    .AdditionalData = std::move(data),
                    .OnRewarded = [this, request = ++_rewardedRequest] { ReceiveReward(request); }},
                   [this](bool isClosed) { EndRewarded(isClosed); });
}

// The reward may arrive before or after the closing. Before it, the flag is kept for EndRewarded;
// during the grace period the request is completed at once.
void AdService::ReceiveReward(int request) {
    if (!_rewardedCallback || request != _rewardedRequest) return;
    if (_rewarded.Preset.IsResetGapCondition) _lastAdTime = Now();
    _isRewardReceived = true;
    if (_graceRoutine.IsRunning()) CompleteRewarded(RewardedAdResult::RewardEarned);
}

// A video closed without its reward isn't refused yet: the grace routine waits for a late notice
// and answers ClosedWithoutReward only if none comes. The request stays busy meanwhile.
void AdService::EndRewarded(bool isClosed) {
    OnRewardedHidden.Raise();
    if (!isClosed)
        CompleteRewarded(RewardedAdResult::Failed);
    else if (_isRewardReceived)
        CompleteRewarded(RewardedAdResult::RewardEarned);
    else
        _graceRoutine = engine::RunGlobal(WaitForReward());
}

engine::Routine AdService::WaitForReward() {
    co_await engine::RealSeconds(RewardedCallbackGracePeriod);
    CompleteRewarded(RewardedAdResult::ClosedWithoutReward);
}

void AdService::CompleteRewarded(RewardedAdResult result) {
    // Taken out first, so the callback may start a new video. Stopping the grace routine keeps it
    // from answering that new request.
    auto callback = std::exchange(_rewardedCallback, std::nullopt);
    _graceRoutine.Stop();
    // Views count only when the reward was earned, not when a video was merely opened or closed
    // early.
    if (result == RewardedAdResult::RewardEarned) {
        const int count = AdsConstants::RewardViewsCount + 1;
        AdsConstants::RewardViewsCount = count;
        _analytics.SendRewardWatchedCount(count);
        RewardedVideoCompleted.Raise();
    }
    if (callback) (*callback)(result);
}

void AdService::ShowRewardedVideo(std::function<void(bool)> callback, const std::string& placement,
                                  AdReward reward) {
    auto answer = [callback](bool isEarned) {
        if (callback) callback(isEarned);
    };
    TryShowRewardedVideo(
        placement,
        [answer](RewardedAdResult result) {
            // When no video is ready, the connection is checked before answering. The answer is
            // false whatever the check finds, since no video was watched.
            if (result == RewardedAdResult::NotReady)
                config::CheckInternetConnection::Check([answer](bool) { answer(false); });
            else
                answer(result == RewardedAdResult::RewardEarned);
        },
        std::move(reward));
}

// --- The gap between interstitials

int AdService::SecondsFromLastAd() const {
    // The clamp keeps the difference within the range of int before the conversion. The result is
    // negative when the stored time lies in the future.
    return int(std::clamp(Now() - _lastAdTime, -1e9, 2e9));
}

// Uses the default gap alone, without the conditions per placement. With a gap of 30 and 12
// seconds gone, it gives 18.
float AdService::Gap() const {
    return std::clamp(float(_config->DefaultGapConfiguration.GetGap() - SecondsFromLastAd()), 0.0f, 1000.0f);
}

void AdService::ResetGap() {
    // A date long past makes the elapsed time larger than any ordinary gap, so the next
    // interstitial need not wait.
    _lastAdTime = frame::TimeSave(2023, 1, 1).Date();
}

void AdService::SetDefaultGap() {
    _lastAdTime = frame::TimeUtils::NowTime().AddSeconds(_config->DefaultGapConfiguration.GetGap()).Date();
}

// --- Banner

void AdService::SetUpBanner() {
    // Without a key the notices aren't subscribed, and LoadBanner does nothing either.
    if (_config->AdInitialData.BannerKey.empty()) return;
    _notices.push_back(_ads->BannerLoaded.Subscribe([this] { OnBannerLoaded(); }));
    _notices.push_back(_ads->BannerLoadFailed.Subscribe([this] { OnBannerLoadFailed(); }));
    _ads->HideBanner();
}

void AdService::LoadBanner() {
    const std::string& key = _config->AdInitialData.BannerKey;
    if (!key.empty()) _ads->LoadBanner(key);
}

bool AdService::IsBannerAvailable() const {
    return !IsNoAds() && _banner.Preset.GlobalIsBannerAvailable;
}

bool AdService::IsCanShowBanner(const std::string& placement) const {
    const auto* settings = Find(_banner.Placements, placement);
    return settings && settings->Preset && IsBannerAvailable();
}

bool AdService::TryShowBanner(const std::string& placement) {
    const bool canShow = IsCanShowBanner(placement);
    if (canShow) ShowBanner();
    return canShow;
}

void AdService::ShowBanner() {
    if (IsNoAds()) return;
    _isBannerShowed = true;
    // While a pop-up hides the banner, the game's own wish waits.
    ApplyBannerState();
}

// Withdraws the game's wish as well, so ShowBannerSilently will not bring the banner back until
// ShowBanner is called.
void AdService::HideBanner() {
    _isBannerShowed = false;
    HideBannerSilently();
}

// Shows the banner only if the game wants it and it is available; otherwise it makes sure that it
// is hidden. When nothing is loaded yet, it starts a load and returns without raising
// OnBannerShow. The flag set before that lets a failed load be retried.
void AdService::ShowBannerSilently() {
    if (!_isBannerShowed || !IsBannerAvailable()) return HideBannerSilently();
    _isBannerShowedSilently = true;
    if (!_isBannerLoaded) return LoadBanner();
    _ads->ShowBanner();
    OnBannerShow.Raise();
}

// Keeps the game's wish. Clearing the flag and stopping the routine also ends the retries, so no
// loading goes on for a hidden banner.
void AdService::HideBannerSilently() {
    _isBannerShowedSilently = false;
    _bannerRetryRoutine.Stop();
    _ads->HideBanner();
}

void AdService::OnBannerLoaded() {
    _isBannerLoaded = true;
    _bannerRetryCount = 0;
    _bannerRetryRoutine.Stop();
    ApplyBannerState();
}

void AdService::OnBannerLoadFailed() {
    // No retry is needed once a banner has loaded, while it is hidden, or when one is already
    // waiting.
    if (_isBannerLoaded || !_isBannerShowedSilently || _bannerRetryRoutine.IsRunning()) return;
    // The wait doubles with each failure: 2, 4, 8, 16, 32 and then 64 seconds at most. A
    // successful load starts the count afresh.
    _bannerRetryRoutine = engine::RunGlobal(RetryBanner(std::exp2(float(std::min(++_bannerRetryCount, 6)))));
}

engine::Routine AdService::RetryBanner(float delay) {
    co_await engine::Seconds(delay);
    // Forget this routine before loading: a load that fails at once starts the next one.
    _bannerRetryRoutine = {};
    LoadBanner();
}

// States are kept by owner, so the same pointer must be passed to UndoBannerState to withdraw one.
void AdService::RegisterBannerState(const void* owner, bool show) {
    _bannerStates.Add(owner, show);
    ApplyBannerState();
}

void AdService::UndoBannerState(const void* owner) {
    if (_bannerStates.TakeBack(owner)) ApplyBannerState();
}

}  // namespace services
