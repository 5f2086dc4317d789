#pragma once

#include <functional>
#include <vector>

#include "economy/purchases/sale.h"
#include "events/endless_offer/endless_offer_event.h"
#include "ui/window_pop_up.h"

namespace events {

/// The card of one pack. Only the first pack in the row can be taken; the others are locked.
class EndlessOfferPackExample : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{296, 560};
    static EndlessOfferPackExample& Create(engine::Node& parent, const EndlessOfferPackInfo& pack,
                                           int realIndex, std::function<void()> tapped);
    void SetLocked(bool isLocked);
    bool IsLocked() const { return _lock->IsActiveSelf(); }
    void ShowAds(int watched, int needed);
    /// The card shrinks until it is gone.
    void FinalAnimation();

  private:
    engine::Ref<engine::Node> _lock;
    engine::Ref<engine::Label> _price;
};
/// The colours of a pack, gold and purple in turn. The event's widget and card take those of the present
/// pack.
const ui::Theme::Candy& PackCandy(int realIndex);

/// The next packs in a row. When one is taken, the others move up.
class EndlessOfferEventPopUp : public ui::WindowPopUp {
  public:
    EndlessOfferEventPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    /// A pack was taken: views of the event must show the next one.
    engine::Signal<> OnPackPurchased;
    void Build() override;
    void Show(std::shared_ptr<EndlessOfferEventWrapper> event);
    /// Opens for the event that runs now; does nothing when there is none.
    void ShowPopUp() override;

  protected:
    void Close() override;

  private:
    static constexpr int Places = 3;
    engine::Vec2 PlaceOf(size_t index) const;
    void ShowTime();
    void Fill();
    void Take(EndlessOfferPackExample& card);
    void Taken(const economy::Payouts& rewards);
    void UpdateArrows(float delay);

    std::shared_ptr<EndlessOfferEventWrapper> _event;
    engine::Ref<economy::Sale> _sale;
    std::vector<engine::Ref<EndlessOfferPackExample>> _cards;
    engine::Ref<engine::Node> _row;
    std::vector<engine::Ref<engine::Node>> _arrows;
    engine::Ref<ui::Countdown> _timer;
    double _takenAt = -1;
};

}  // namespace events
