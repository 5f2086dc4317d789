#include "ui/ads.h"

#include "config/gameplay_access.h"
#include "frame/constants.h"
#include "frame/popups/match_calculator.h"
#include "frame/rotate_phone_monitor.h"
#include "services/ads/ad_service.h"
#include "ui/idle.h"
#include "ui/price.h"
#include "ui/turns.h"

namespace ui {

namespace Place = engine::Place;

namespace {

constexpr float BannerUpdateRate = 1;
/// In canvas units, until the true height is known.
constexpr float ExpectedBannerHeight = 168;

services::IAdService* Ads() {
    return frame::AllServices::Container().Single<services::IAdService>();
}

}  // namespace

void TryBreakForAd(const std::string& placement) {
    if (!IsSceneCovered() && !IsLessonLocking())
        frame::Service<config::IGameplayAccessController>().TryShowInterstitial(placement);
}

void RewardedScaleButton::OnEnabled() {
    ShowReady(true);
    if (auto* ads = Ads()) _rewardedHidden = ads->OnRewardedHidden.Subscribe([this] { ShowReady(true); });
}

void RewardedScaleButton::OnDisabled() {
    _rewardedHidden = {};
    ScaleButton::OnDisabled();
}

void RewardedScaleButton::ShowReady(bool isReady) {
    if (_readyView) _readyView->SetActive(isReady);
    if (_inactiveView) _inactiveView->SetActive(!isReady);
}

void RewardedScaleButton::Click() {
    if (PlayClickSound) PlayClickSound();
    auto* ads = Ads();
    // For a moment after an ad its reward may still come.
    if (!ads || !ads->IsRewardedReady() || ads->IsRewardedAsked()) return;
    ShowReady(false);
    Clicked.Raise();
    if (!ads->IsRewardedAsked()) ShowReady(true);
}

RewardedScaleButton& AddRewardedButton(Node& parent, const Placement& placement, std::string_view text,
                                       std::function<void()> clicked) {
    Node& node = parent.AddChild("Button", placement);
    node.Add<engine::Panel>(Theme::Button(Theme::Blue));
    Node& ready = node.AddChild("Ready", Place::Fill());
    FillButton(ready, text, "video");
    Node& inactive = AddPicture(node, "hourglass", {0, 4}, Vec2(placement.size.y * 0.6f)).GetNode();
    inactive.SetActive(false);
    inactive.Add<IdleMotion>(Swing(14, 0.6f));
    auto& button = node.Add<RewardedScaleButton>(std::move(clicked));
    button._readyView = ready;
    button._inactiveView = inactive;
    Priced(button);
    return button;
}

BannerSetter::BannerSetter(std::string placement, Node& row)
    : BannerSetter(std::move(placement),
                   {{.RectTransform = row,
                     .BannerActivePosition = row.AnchoredPosition() + Vec2(0, ExpectedBannerHeight),
                     .BannerInactivePosition = row.AnchoredPosition()}}) {}

float BannerSetter::ConvertBannerHeightToLocalUnits(float bannerHeight, float bannerWidth,
                                                    float targetParentWidth) {
    return bannerHeight <= 0 || bannerWidth <= 0 ? 0 : bannerHeight * targetParentWidth / bannerWidth;
}

Vec2 BannerSetter::CalculateBannerActivePosition(Vec2 fallbackActivePosition, float localBannerHeight) {
    return localBannerHeight > 0 ? Vec2(fallbackActivePosition.x, localBannerHeight) : fallbackActivePosition;
}

void BannerSetter::OnEnabled() {
    if (auto* ads = Ads()) _changes.push_back(ads->OnBannerShow.Subscribe([this] { Initialize(); }));
    if (auto* monitor = frame::AllServices::Container().Single<frame::IRotatePhoneMonitor>())
        _changes.push_back(monitor->OrientationChanged().Subscribe([this] { Initialize(); }));
    Run(Watch());
}

engine::Routine BannerSetter::Watch() {
    while (true) {
        Initialize();
        co_await engine::Seconds(BannerUpdateRate);
    }
}

void BannerSetter::Initialize() {
    auto* ads = Ads();
    // Whose ad-free time ends in this scene gets the banner together with the room for it. Whose progress
    // brings the first banner gets it in the next scene, not in the middle of a celebration.
    const bool wasAdFree = std::exchange(_isAdFree, ads && ads->IsNoAds());
    if (ads && wasAdFree && !_isAdFree) ads->TryShowBanner(_placement);
    _isShown = ads && ads->IsCanShowBanner(_placement) && (_isShown || ads->IsBannerShowed());
    float height = 0;
    for (const auto& target : _targets) {
        if (!target.RectTransform) continue;
        Vec2 position = target.BannerInactivePosition;
        if (_isShown) {
            float width = target.RectTransform->Parent()->Rect().Size().x;
            float height = ConvertBannerHeightToLocalUnits(ads->BannerOffset(), ads->BannerWidth(), width);
            position = CalculateBannerActivePosition(target.BannerActivePosition, height);
            if (frame::MatchCalculator::IsLandscape())
                position.y += frame::Constants::TABLETS_PIXEL_BANNER_OFFSET;
        }
        target.RectTransform->SetAnchoredPosition(position);
        height = position.y - target.BannerInactivePosition.y;
    }
    if (_blackPanel) _blackPanel->SetActive(_isShown);
    if (std::exchange(_height, height) != height) HeightChanged.Raise(height);
}

}  // namespace ui
