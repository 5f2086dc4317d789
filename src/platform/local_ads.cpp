/*
 * Plays test ads through the replaceable functions in Screen and reports them by the same signals
 * and callbacks as any IAds. The configured failure decides which step goes wrong. A full-screen
 * ad holds _isShowing until its drawing reports an end; a banner has to be loaded before it can be
 * shown or has a size.
 */
#include "platform/local_ads.h"

#include "engine/log.h"
#include "engine/view.h"
#include "platform/reachability.h"

namespace platform {

/// Test ads earn nothing.
constexpr char TestCreative[] = "test";

LocalAds::LocalAds(Behaviour behaviour) : _behaviour(behaviour) {
    engine::log::Info("[ZMT] Ads are local: test ads of {} s", _behaviour.Seconds);
}

bool LocalAds::CanShow() const {
    if (!_behaviour.Enabled)
        engine::log::Info("[ZMT] Vesk Ads is not enabled.");
    else if (!IsInitialized())
        engine::log::Info("[ZMT] Vesk Ads is still initializing. Ad request ignored.");
    return _behaviour.Enabled && IsInitialized();
}

bool LocalAds::IsReady(AdFormat) const {
    return _behaviour.Enabled && IsInitialized() && _behaviour.Fails != Failure::NotReady && !_isShowing &&
           IsNetworkEnabled();
}

bool LocalAds::TryShow(FullScreenAd ad) {
    // CanShow goes first because it logs its reason. An ad requested while another is showing is
    // refused by IsReady.
    if (!CanShow() || !IsReady(ad.Format)) {
        if (ad.OnClosed) ad.OnClosed();
        return false;
    }
    engine::log::Info("[ZMT] Test ad: {} at {} {}", Name(ad.Format), ad.Placement, ToJson(ad.AdditionalData));
    // The ad counts as begun here, so the result is true and the failure is reported by the signal
    // alone.
    if (_behaviour.Fails == Failure::Display) {
        DisplayFailed.Raise(ad.Format);
        return true;
    }
    // Must be set before Screen.Show: the default drawing calls Ended at once, and setting the
    // flag afterwards would leave it true and block later ads.
    _isShowing = true;
    Seen.Raise({ad.Format, TestCreative});
    // The ad is captured by value because its end may come after TryShow has returned. The flag is
    // cleared first, so a handler may start the next ad; a reward comes before OnClosed, and
    // Hidden comes last.
    Screen.Show({ad.Format, ad.Placement, _behaviour.Seconds, [this, ad](End end) {
                     _isShowing = false;
                     if (end == End::Failed) return DisplayFailed.Raise(ad.Format);
                     if (end == End::Watched && ad.OnRewarded) ad.OnRewarded();
                     if (ad.OnClosed) ad.OnClosed();
                     Hidden.Raise(ad.Format);
                 }});
    return true;
}

void LocalAds::LoadBanner(const std::string&) {
    // Stops a load still under way, so that it does not answer as well.
    _bannerLoading.Stop();
    _bannerLoading = engine::RunGlobal(Load());
}

engine::Routine LocalAds::Load() {
    // Waiting a frame lets LoadBanner return before either signal is raised.
    co_await engine::NextFrame();
    _isBannerLoaded = IsNetworkEnabled() && _behaviour.Fails != Failure::BannerLoad;
    (_isBannerLoaded ? BannerLoaded : BannerLoadFailed).Raise();
}

void LocalAds::ShowBanner() {
    if (!CanShow() || !_isBannerLoaded) return;
    Screen.ShowBanner(BannerSize());
    Seen.Raise({AdFormat::Banner, TestCreative});
}

IAds::Size LocalAds::BannerSize() const {
    if (!_isBannerLoaded) return {};
    float width = engine::View::CanvasSize().x;
    return {width, AdaptiveBannerHeight(width)};
}

// A width of 1080 gives 168.75; from 1088 on the limit of 170 holds. Without a loaded banner the
// height is 0, so a layout reserves no space.
float LocalAds::AdaptiveBannerHeight(float width) const {
    // The height follows the usual banner's shape, but has a limit on wide screens.
    return _isBannerLoaded ? std::min(width * 50 / 320, 170.0f) : 0;
}

void LocalAds::ShowMediationDebugger() {
    engine::log::Info("[ZMT] The mediation debugger has nothing to show: ads are local");
}

}  // namespace platform
