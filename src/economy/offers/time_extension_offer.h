#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "economy/purchases/iap_data.h"
#include "economy/purchases/sale.h"
#include "frame/all_services.h"
#include "ui/window_pop_up.h"

namespace economy {

/// One showing of the offer.
struct EventTimeOfferPayload {
    std::shared_ptr<EventTimeExtensionOfferData> OfferData;
    std::shared_ptr<frame::IExtendableDurationEvent> Event;  ///< The run that gets the time.
    ExtensionOfferParameters Parameters;
    std::string Placement;
    frame::TimeSave EndTimeSave;  ///< The event's end.
    std::string LevelName;
};

/// Shows a red ticking clock and a price. When the player has paid, the clock turns green and the rewards can
/// be taken. Further showings wait for their turn.
class EventTimeExtensionOfferPopUp : public ui::WindowPopUp {
  public:
    EventTimeExtensionOfferPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(EventTimeOfferPayload payload);
    void HidePopUp() override;

  protected:
    void PopUpClose() override;

  private:
    void Show(EventTimeOfferPayload payload);
    void ShowState(bool isBought);
    void Buy();
    void Bought();
    void Get();

    EventTimeOfferPayload _payload;
    std::deque<EventTimeOfferPayload> _waiting;
    engine::Ref<Sale> _sale;
    engine::Ref<engine::Label> _description, _added;
    engine::Ref<engine::Node> _clock, _light, _time, _rewards, _buy, _get;
    engine::Ref<ui::Countdown> _countdown;
    engine::TweenHandle _clockSequence;
};

/// Looks after all time-extension offers of the present catalogue, once a second.
class TimeExtensionOffers : public frame::ITick {
  public:
    void Tick() override;
    /// Call it at each load, once the events exist.
    static void GiveUnfinished();
};

}  // namespace economy
