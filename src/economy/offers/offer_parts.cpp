#include "economy/offers/offer_parts.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "economy/purchases/iap_service.h"
#include "economy/purchases/price_format.h"
#include "economy/rewards/reward_pictures.h"
#include "engine/time.h"
#include "ui/countdown.h"

namespace economy {

using namespace ui;
namespace Place = engine::Place;

namespace {

constexpr float SmallestDiscount = 0.01f;

Node& AddPill(Node& parent, Vec2 position, Vec2 size, const engine::PanelStyle& style) {
    auto& pill = AddPanel(parent, Place::Center(position, size), style);
    pill.SetCatchesInput(false);
    return pill.GetNode();
}

}  // namespace

Theme::Candy CandyOf(const IAPOfferData& offer) {
    return offer.Main.a > 0 && offer.Second.a > 0 ? Theme::Candy{offer.Main, offer.Second} : Theme::Purple;
}

engine::PanelStyle OfferPanel(const Theme::Candy& candy) {
    engine::PanelStyle style = Theme::Card();
    style.top = candy.light;
    style.bottom = candy.deep;
    style.rim = 9;
    return style;
}

engine::PanelStyle OfferPanel(const IAPOfferData& offer) {
    engine::PanelStyle style = OfferPanel(CandyOf(offer));
    if (offer.Shadow.a > 0) style.edgeColor = offer.Shadow;
    return style;
}

Node& AddOfferIcon(Node& parent, Vec2 position, float size, const IAPOfferData& offer) {
    auto& light = AddPicture(parent, "glow", position, {size * 2, size * 1.2f});
    light.SetColor(Theme::Cream.WithAlpha(0.75f));
    light.SetKeepShape(false).SetCatchesInput(false);
    auto& icon = AddPicture(parent, AsSticker(offer.IconSprite()), position, Vec2(size));
    icon.SetKeepShape().SetCatchesInput(false);
    return icon.GetNode();
}

std::string SaleText(float discount) {
    return discount < SmallestDiscount ? "" : fmt::format("{}% OFF", std::lrint(discount * 100));
}

void AddSale(Node& parent, Vec2 position, const IAPOfferData& offer) {
    const std::string sale = SaleText(offer.Discount);
    if (sale.empty()) return;
    Node& badge = AddPill(parent, position, {214, 74}, Theme::Badge(Theme::Yellow));
    AddText(badge, sale, Place::Fill(16, 6, 16, 2), Theme::Text(42)).SetCatchesInput(false);
}

bool AddOldPrice(Node& parent, Vec2 position, const IAPOfferData& offer, engine::TextStyle style) {
    if (offer.Discount < SmallestDiscount || offer.Discount >= 1) return false;
    auto& iap = frame::Service<IIAPService>();
    const float price = iap.GetPriceValue(offer.ProductId) / (1 - offer.Discount);
    style.wrap = false;
    auto& label =
        AddText(parent, IAPConstants::FormatPriceFromTemplate(price, iap.GetPriceText(offer.ProductId)),
                Place::Center(position, {170, 60}), style);
    label.SetCatchesInput(false);
    const engine::Color line = style.color == Theme::Ink ? Theme::Coral.deep : Theme::Ink;
    AddPill(parent, position, {std::min(170.0f, label.PreferredSize().x + 24), 6},
            {.top = line, .bottom = line, .radius = 3})
        .SetRotation(12);
    return true;
}

void AddMark(Node& parent, Vec2 position, IAPMarkType mark) {
    constexpr const char* texts[] = {"", "Hot", "Best", "New"};
    const size_t index = size_t(mark);
    if (index == 0 || index >= std::size(texts)) return;
    Node& badge = AddPill(parent, position, {122, 56},
                          Theme::Badge(mark == IAPMarkType::New ? Theme::Purple : Theme::Coral));
    AddText(badge, texts[index], Place::Fill(10, 4, 10, 0), Theme::OnCandy(34)).SetCatchesInput(false);
}

engine::Label& AddClockPill(Node& parent, Vec2 position) {
    Node& pill = AddPill(parent, position, {284, 74}, Theme::Pill());
    AddPicture(pill, "clock", {-94, 2}, {54, 54}).SetCatchesInput(false);
    auto& label = AddText(pill, "", Place::Fill(84, 6, 24, 2), Theme::Text(42));
    label.SetCatchesInput(false);
    return label;
}

void AddTimer(Node& parent, Vec2 position, const IAPOfferData& offer, std::function<void()> ended) {
    if (offer.Duration <= 0) return;
    auto& label = AddClockPill(parent, position);
    auto shown = offer.shared_from_this();
    label.GetNode().Add<Countdown>(label).Start(frame::TimeSave::FromDate(shown->EndTime()),
                                                [shown, ended = std::move(ended)] {
                                                    if (ended) ended();
                                                    shown->TimeLeft();
                                                });
}

std::string DaysOf(const IAPOfferData& offer) {
    const Payouts payouts = offer.GetPayouts();
    return payouts.empty() ? "" : fmt::format("{} days", payouts[0].Amount / engine::Time::SecondsInDay);
}

void AddDays(Node& parent, Vec2 position, const IAPNewNoAdsOfferData& offer) {
    engine::PanelStyle style = Theme::Badge(Theme::Purple);
    if (offer.DescriptionBg.a > 0) style.top = style.bottom = offer.DescriptionBg;
    Node& badge = AddPill(parent, position, {200, 64}, style);
    AddText(badge, DaysOf(offer), Place::Fill(16, 4, 16, 0), Theme::OnCandy(40)).SetCatchesInput(false);
}

}  // namespace economy
