#include "economy/shop/no_ads_view.h"

#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/payout_currency_views.h"
#include "engine/layout.h"
#include "engine/time.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"

namespace economy {

using namespace ui;
using frame::Service;
namespace Ads = services::AdsConstants;
namespace Place = engine::Place;

NoAdsView& NoAdsView::Build(Node& parent, Vec2 size) {
    Node& node = parent.AddChild("NoAdsView", Place::Center({}, size), false);
    node.Add<engine::Layout>(engine::Layout::Options{.fitContent = true});
    auto& view = node.Add<NoAdsView>();
    Node& card = AddPanel(node, Place::Center({}, size), Theme::Card()).GetNode();
    view._deactivateTarget = card;
    view._icon = AddPicture(card, "no_ads", {-size.x / 2 + 84, 0}, Vec2(size.y * 0.66f));
    engine::TextStyle style = Theme::Text(Theme::Large);
    style.align = engine::Align::Left;
    view._remainingTime = AddText(card, "", Place::Center({-60, 0}, {300, 80}), style);
    AddButton(card, Place::Center({size.x / 2 - 180, 2}, {300, 104}), Theme::Green, "No ads",
              [&view] { view.Buy(); });
    view.Keep(Service<IIAPService>().ONUpdateData.Subscribe([&view] { view.UpdateView(); }));
    node.SetActive(true);
    return view;
}

void NoAdsView::OnEnabled() {
    _deactivateTarget->SetActive(Service<services::IAdService>().IsShowNoAdsView());
    UpdateView();
}

void NoAdsView::OnFrame() {
    constexpr int FramesCountForUpdate = 30;
    if (engine::Time::Frame() % FramesCountForUpdate == 0) UpdateView();
}

void NoAdsView::UpdateView() {
    _icon->SetColor(Ads::HasNoAds() ? engine::White : engine::White.WithAlpha(0.5f));
    _remainingTime->SetText(AdFreeTimeText(Ads::NoAdsRemainingTime()));
}

void NoAdsView::Buy() {
    if (CurrencyBarLinks::IsFirstStickerBookComplete()) OpenShop();
}

}  // namespace economy
