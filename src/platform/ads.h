#pragma once

#include <functional>
#include <string>

#include "engine/signal.h"
#include "platform/analytics.h"

namespace platform {

enum class AdFormat { Interstitial, Rewarded, Banner };
constexpr const char* Name(AdFormat format) {
    constexpr const char* names[] = {"interstitial", "rewarded", "banner"};
    return names[int(format)];
}

/// The publisher's ads package on top of the service that brings the ads. Everything happens on the main
/// thread.
class IAds {
  public:
    virtual ~IAds() = default;
    virtual bool IsInitialized() const = 0;
    engine::Signal<> Initialized;

    virtual bool IsReady(AdFormat format) const = 0;
    struct FullScreenAd {
        AdFormat Format = AdFormat::Interstitial;
        std::string Placement;
        AnalyticsValues AdditionalData;
        /// The reward is earned. This may come after the ad has closed.
        std::function<void()> OnRewarded;
        std::function<void()> OnClosed;
    };
    /// False when the ad can't begin; then OnClosed was already called.
    virtual bool TryShow(FullScreenAd ad) = 0;
    /// A full-screen ad has left the screen, or could not be displayed. This may come before or after
    /// OnClosed.
    engine::Signal<AdFormat> Hidden, DisplayFailed;

    /// An ad has appeared on the screen. Its revenue is in US dollars.
    struct Impression {
        AdFormat Format = AdFormat::Interstitial;
        std::string CreativeId;
        double Revenue = 0;
        std::string NetworkName = "";  ///< The network that the mediation chose.
    };
    engine::Signal<const Impression&> Seen;

    /// A strip at the bottom of the screen. It is loaded once, then shown and hidden.
    virtual void LoadBanner(const std::string& key) = 0;
    engine::Signal<> BannerLoaded, BannerLoadFailed;
    virtual void ShowBanner() = 0;
    virtual void HideBanner() = 0;
    /// In canvas units.
    struct Size {
        float Width = 0, Height = 0;
    };
    virtual Size BannerSize() const = 0;
    virtual float AdaptiveBannerHeight(float width) const = 0;

    virtual void ShowMediationDebugger() = 0;
};

}  // namespace platform
