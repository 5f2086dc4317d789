#pragma once

#include "engine/routine.h"
#include "platform/ads.h"
#include "platform/settings.h"

namespace platform {

/// Stands in for the ads on the desktop with test ads. The interface draws them: it fills in
/// LocalAds::Screen.
class LocalAds : public IAds {
  public:
    enum class Failure { None, NotReady, Display, BannerLoad, Initialization };
    /// The member "Ads" of platform.json.
    struct Behaviour {
        bool Enabled = true;
        Failure Fails = Failure::None;
        int Seconds = 5;  ///< Until an ad may be closed and its reward is earned.
        RECORD(Enabled, Fails, Seconds)
    };

    enum class End { Watched, ClosedEarly, Failed };
    struct TestAd {
        AdFormat Format;
        std::string Placement;
        int Seconds;
        std::function<void(End)> Ended;  ///< Call it once.
    };
    struct Drawing {
        /// As long as nothing draws the ads, they count as watched at once.
        std::function<void(const TestAd&)> Show = [](const TestAd& ad) { ad.Ended(End::Watched); };
        std::function<void(Size)> ShowBanner = [](Size) {};
        std::function<void()> HideBanner = [] {};
    };
    static Drawing Screen;

    explicit LocalAds(Behaviour behaviour = Settings<Behaviour>("Ads"));
    ~LocalAds() override { _bannerLoading.Stop(); }

    bool IsInitialized() const override { return _behaviour.Fails != Failure::Initialization; }
    bool IsReady(AdFormat format) const override;
    bool TryShow(FullScreenAd ad) override;
    void LoadBanner(const std::string& key) override;
    void ShowBanner() override;
    void HideBanner() override { Screen.HideBanner(); }
    Size BannerSize() const override;
    float AdaptiveBannerHeight(float width) const override;
    void ShowMediationDebugger() override;

  private:
    engine::Routine Load();
    /// Logs the reason when it can't.
    bool CanShow() const;

    Behaviour _behaviour;
    engine::RoutineHandle _bannerLoading;
    bool _isBannerLoaded = false, _isShowing = false;
};
inline LocalAds::Drawing LocalAds::Screen;

}  // namespace platform
