#pragma once

#include <functional>

#include "economy/purchases/iap_data.h"
#include "economy/shop/payout_view.h"
#include "ui/widgets.h"

/// The parts of all views that sell something: the shop's cells, the offers' pop-ups, the offer beside an
/// empty energy. Positions are the parts' middles.
namespace economy {

/// The offer's own colours; purple for an offer without any.
ui::Theme::Candy CandyOf(const IAPOfferData& offer);
/// A white rim around the colours, as wide as a card's.
engine::PanelStyle OfferPanel(const ui::Theme::Candy& candy);
/// The same in the offer's colours, with a shadow below.
engine::PanelStyle OfferPanel(const IAPOfferData& offer);

/// The offer's picture, die-cut, before a soft light.
engine::Node& AddOfferIcon(engine::Node& parent, engine::Vec2 position, float size,
                           const IAPOfferData& offer);
/// "70% OFF" on a yellow badge; nothing when there is no discount.
void AddSale(engine::Node& parent, engine::Vec2 position, const IAPOfferData& offer);
/// The price without the discount, crossed out. Returns whether there is a discount.
bool AddOldPrice(engine::Node& parent, engine::Vec2 position, const IAPOfferData& offer,
                 engine::TextStyle style);
/// "Hot", "Best" or "New".
void AddMark(engine::Node& parent, engine::Vec2 position, IAPMarkType mark);
/// The time that is left; nothing for an offer without duration. At its end first the callback is called,
/// then all views of offers update themselves.
void AddTimer(engine::Node& parent, engine::Vec2 position, const IAPOfferData& offer,
              std::function<void()> ended = {});
/// A pill with a clock. Returns its text.
engine::Label& AddClockPill(engine::Node& parent, engine::Vec2 position);

/// "7 days": how long the offer's first reward lasts, in whole days.
std::string DaysOf(const IAPOfferData& offer);
/// The same on a panel in the offer's colour.
void AddDays(engine::Node& parent, engine::Vec2 position, const IAPNewNoAdsOfferData& offer);
/// "25% OFF"; empty below one percent.
std::string SaleText(float discount);

}  // namespace economy
