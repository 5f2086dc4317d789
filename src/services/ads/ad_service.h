#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/ads_config.h"
#include "config/gameplay_access.h"
#include "engine/routine.h"
#include "frame/all_services.h"
#include "frame/popups/pop_up_policy.h"
#include "frame/popups/wishes.h"
#include "platform/ads.h"
#include "services/analytics/analytics_service.h"

namespace services {

using config::AdRewardPlacement;
/// The placement's text in requests.
const char* Name(AdRewardPlacement placement);

using config::AdReward;
using config::InterstitialAdResult;
using config::RewardedAdResult;

/// Announces an interstitial and rewards it; the interface has a pop-up for it.
class IAdBreak {
  public:
    virtual ~IAdBreak() = default;
    /// Calls showAd exactly once: at once, or after the announcement of an ad break.
    virtual void Show(bool isAdBreak, std::function<void()> showAd) = 0;
    virtual void InterstitialClosed() = 0;
    virtual void InterstitialFailed() = 0;
};

/// Shows the game's ads by placement and knows whether the player is free of them. Every request is answered
/// exactly once, and there is one of each format at a time.
///
/// Whether the banner is seen depends on the game's wish (ShowBanner, HideBanner), unless an open pop-up asks
/// for something else.
class AdService : public frame::IService, public frame::IBannerStates, public config::IFullScreenAds {
  public:
    AdService(IAnalyticsService& analytics, std::unique_ptr<platform::IAds> ads);
    ~AdService() override;

    engine::Signal<> OnBannerShow;
    /// A rewarded ad has ended, with or without a reward.
    engine::Signal<> OnRewardedHidden;
    /// The player has earned an ad's reward. Raised before the request's callback.
    engine::Signal<> RewardedVideoCompleted;
    /// Enough interstitials were watched for an offer of ad-free time.
    engine::Signal<> NoAdsOfferDue;
    /// Finds the announcement of interstitials. Without one they begin at once.
    std::function<IAdBreak*()> AdBreak = [] { return nullptr; };

    /// Call it before any ad is shown, and again whenever the configuration is new.
    void Initialize(std::shared_ptr<const config::AdsConfig> adsConfig);

    /// Calls back when the ads package has started, or at once if it has.
    void WhenStarted(std::function<void()> callback);

    bool IsNoAds() const;
    void NoAdsPurchased();
    /// Whether offers of ad-free time may be shown.
    bool IsShowNoAdsView() const;
    int LevelCompleteCountWhenNoAdsShow() const { return _noAdsMinLevel; }

    bool IsRewardedReady() const { return _ads->IsReady(platform::AdFormat::Rewarded); }
    /// From a request until its answer, which may come a second after the ad has left the screen.
    bool IsRewardedAsked() const { return _rewardedCallback.has_value(); }
    /// The same for any full-screen ad.
    bool IsAnyAsked() const { return IsRewardedAsked() || _interstitialCallback.has_value(); }
    bool IsRewardOn(AdRewardPlacement placement) const;
    /// `reward` names for analytics what the player gets for the ad.
    void TryShowRewardedVideo(const std::string& placement, std::function<void(RewardedAdResult)> callback,
                              AdReward reward = {}) override;
    /// The same, but tells a player without a network why there is no ad.
    void ShowRewardedVideo(std::function<void(bool)> callback, const std::string& placement,
                           AdReward reward = {});

    void TryShowInterstitialVideo(const std::string& placement,
                                  std::function<void(InterstitialAdResult)> callback) override;
    void ShowInterstitialVideo(const std::string& placement, std::function<void()> callback = {});
    /// For the debug panel: ignores all rules.
    void ForceShowInterstitialVideo();
    void ShowMediationDebugger() { _ads->ShowMediationDebugger(); }

    /// Seconds until the usual gap between interstitials has passed.
    float Gap() const;
    int SecondsFromLastAd() const;
    /// Lets the next interstitial come without a wait.
    void ResetGap();
    /// The next interstitial waits one gap longer than usual.
    void SetDefaultGap();

    void ShowBanner();
    void HideBanner();
    bool IsCanShowBanner(const std::string& placement) const;
    bool TryShowBanner(const std::string& placement);
    bool IsBannerShowed() const { return _isBannerShowed; }
    /// The banner's height in canvas units; 0 until a banner has loaded.
    float BannerOffset() const { return _ads->BannerSize().Height; }
    float BannerWidth() const { return _ads->BannerSize().Width; }
    float AdaptiveBannerHeight() const { return _ads->AdaptiveBannerHeight(BannerWidth()); }
    void RegisterHideBanner(const void* owner) override { RegisterBannerState(owner, false); }
    void RegisterShowBanner(const void* owner) override { RegisterBannerState(owner, true); }
    void UndoBannerState(const void* owner) override;
    float CoveredHeight() const override {
        return _isBannerShowedSilently && _isBannerLoaded ? BannerOffset() : 0;
    }

  private:
    /// `isClosed`: the ad was shown and closed.
    using ShowEnd = std::function<void(bool isClosed)>;
    void ShowFullScreen(platform::IAds::FullScreenAd ad, ShowEnd end);

    void StartInterstitial(const std::string& placement);
    void EndInterstitial(bool isClosed);
    void CompleteInterstitial(InterstitialAdResult result);

    void ReceiveReward(int request);
    void EndRewarded(bool isClosed);
    engine::Routine WaitForReward();
    void CompleteRewarded(RewardedAdResult result);

    void SetUpBanner();
    void LoadBanner();
    bool IsBannerAvailable() const;
    void RegisterBannerState(const void* owner, bool show);
    void ApplyBannerState() { _bannerStates.Newest(true) ? ShowBannerSilently() : HideBannerSilently(); }
    void ShowBannerSilently();
    void HideBannerSilently();
    void OnBannerLoaded();
    void OnBannerLoadFailed();
    engine::Routine RetryBanner(float delay);

    static constexpr float RewardedCallbackGracePeriod = 1;

    IAnalyticsService& _analytics;
    std::unique_ptr<platform::IAds> _ads;
    engine::Connection _seen;
    std::vector<engine::Connection> _notices;

    std::shared_ptr<const config::AdsConfig> _config = std::make_shared<config::AdsConfig>();
    bool _isInitialized = false;
    config::BannerSettings _banner;
    config::InterstitialSettings _interstitial;
    config::RewardedSettings _rewarded;
    int _noAdsMinLevel = 0;
    double _lastAdTime = 0;

    std::optional<std::function<void(InterstitialAdResult)>> _interstitialCallback;
    std::optional<std::function<void(RewardedAdResult)>> _rewardedCallback;
    int _rewardedRequest = 0;
    bool _isRewardReceived = false;
    engine::RoutineHandle _graceRoutine;

    bool _isBannerShowed = false, _isBannerShowedSilently = false, _isBannerLoaded = false;
    int _bannerRetryCount = 0;
    engine::RoutineHandle _bannerRetryRoutine;
    /// The state to return to; none: the game's wish at that time.
    frame::Wishes _bannerStates;
};
/// The service is registered under this name.
using IAdService = AdService;

}  // namespace services
