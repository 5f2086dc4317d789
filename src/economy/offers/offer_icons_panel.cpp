#include "economy/offers/offer_icons_panel.h"

#include <algorithm>

#include "economy/offers/offers.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "ui/animation_configs.h"
#include "ui/countdown.h"
#include "ui/icon_tile.h"

namespace economy {

using engine::Node;

Node& AddOfferTile(Node& parent, std::shared_ptr<IAPOfferData> offer, OfferType type,
                   std::function<void()> ended) {
    Node& node = parent.AddChild("OfferIcon", engine::Place::Center({0, 0}, ui::IconTile::Size));
    Node& face = node.AddChild("Face", engine::Place::Fill());
    auto [picture, time] = ui::AddIconTile(face, ui::Theme::Coral, offer->MiniIconSprite());
    time.SetText("Offer");
    if (offer->Duration > 1)
        node.Add<ui::Countdown>(time).Start(frame::TimeSave::FromDate(offer->EndTime()), std::move(ended));
    // The icon of an offer that sells time ticks.
    if (type == OfferType::EventTimeExtension)
        ui::TimerLoopAnimationConfig().GetTickingLoopSequence(picture.GetNode()).Play();
    node.Add<ui::ScaleButton>([offer = std::move(offer)] {
        if (offer->IsWithdrawn()) return offer->TimeLeft();
        // A player who has just looked at an offer isn't shown one unasked.
        OffersWrapper::BeginGap();
        offer->ShowPopUp("icon");
    });
    return node;
}

template <class T, class Condition>
bool OfferIconsPanel::TryCreateOffer(OfferType type, Condition condition) {
    const auto& black = _options.offerTypesBlackList;
    if (std::count(black.begin(), black.end(), type)) return false;
    Node* parent = _options.getParent ? _options.getParent(type) : nullptr;
    if (!parent) return false;
    for (const auto& offer : frame::Service<IIAPService>().GetActiveOffers<T>()) {
        if (!condition(*offer)) continue;
        _offerIcons.emplace_back(AddOfferTile(*parent, offer, type, [this] { OnChanged.Raise(); }));
        return true;
    }
    return false;
}

void OfferIconsPanel::SpawnIcon() {
    TryCreateOffer<IAPEventSpecialOfferData>(OfferType::BigStickerBookSpecial) ||
        TryCreateOffer<IAPEventOfferData>(OfferType::BigStickerBook) ||
        TryCreateOffer<IAPMultiOfferData>(OfferType::Multi) ||
        TryCreateOffer<IAPOfferData>(OfferType::Single);
    TryCreateOffer<IAPDoubleGameModeOfferData>(OfferType::Boost);
    TryCreateOffer<IAPMultiEnergyOfferData>(OfferType::MultiEnergy);
    TryCreateOffer<EventTimeExtensionOfferData>(OfferType::EventTimeExtension, [this](const auto& offer) {
        return offer.RunId() == _options.eventId;
    });
}

void OfferIconsPanel::DestroyPreviousIcon() {
    for (const auto& icon : std::exchange(_offerIcons, {}))
        if (icon) icon->Destroy();
}

}  // namespace economy
