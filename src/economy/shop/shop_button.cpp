/*
 * Builds the button that opens the shop and keeps its exclamation mark up to date. The mark is
 * worked out on creation, whenever the button is enabled, and each time the shop closes in
 * between, since a free pack may have been claimed there. The connection to the shop lasts from
 * OnEnabled to OnDisabled.
 */
#include "economy/shop/shop_button.h"

#include <algorithm>

#include "economy/paying.h"
#include "economy/shop/free_pack_claims.h"
#include "economy/shop/shop_view.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "services/ads/ad_service.h"

namespace economy {

using frame::Service;
namespace Place = engine::Place;

OpenShopPopUpButton::OpenShopPopUpButton() : ScaleButton(OpenShop) {}

OpenShopPopUpButton& OpenShopPopUpButton::Create(engine::Node& parent, const engine::Placement& placement) {
    const int level = Service<services::IAdService>().LevelCompleteCountWhenNoAdsShow() - 1;
    // If the ad service says 3, two completed levels are enough. A 0 would give -1, which is
    // lifted to 0.
    const bool isSeen = frame::Constants::ActualNumberOfLevelsComplete() >= std::max(0, level);
    engine::Node& node = parent.AddChild("OpenShopPopUpButton", placement, isSeen);
    node.Add<engine::Panel>(ui::Theme::SquareButton(ui::Theme::Blue));
    ui::AddPicture(node, "cart", {0, 3}, placement.size * 0.62f);
    auto& button = node.Add<OpenShopPopUpButton>();
    const engine::Vec2 corner = placement.size / 2.0f - engine::Vec2(10, 10);
    engine::Node& badge =
        ui::AddPanel(node, Place::Center(corner, {48, 48}), ui::Theme::Badge(ui::Theme::Coral)).GetNode();
    ui::AddText(badge, "!", Place::Fill(0, 2, 0, 0), ui::Theme::OnCandy(34));
    button._trigger = badge;
    button.AvailableStatus();
    return button;
}

void OpenShopPopUpButton::OnEnabled() {
    _shopClosed = Service<frame::IPopUpService>().GetPopUp<ShopView>().OnPopUpClose.Subscribe(
        [this](auto&) { AvailableStatus(); });
    AvailableStatus();
}

void OpenShopPopUpButton::OnDisabled() {
    _shopClosed.Disconnect();
    ScaleButton::OnDisabled();
}

void OpenShopPopUpButton::AvailableStatus() {
    // The reference is empty until Create has added the badge, so a call before that does nothing.
    if (_trigger) _trigger->SetActive(FreePackClaims::IsAnyWaiting() && IsShopTriggerLogicEnabled());
}

}  // namespace economy
