#pragma once

#include <functional>
#include <string>

#include "economy/iap_payout.h"
#include "frame/popups/pop_up.h"

namespace economy {

/// What a window sells for money. The sale ends when the goods are bought, over or out of reach; then the
/// window closes by itself, and nothing is charged any more, however often the player taps.
///
///     void TicketPopUp::ShowPopUp() {
///         _sale->Begin([this] { return _event->State() == Available && !_pass.IsPurchased(); });
///         PopUp::ShowPopUp();
///     }
///     void TicketPopUp::Buy() {
///         _sale->Buy(_productId, [this] { _pass.Purchase(); });
///     }
class Sale : public engine::Component {
  public:
    explicit Sale(frame::PopUp& window) : _window(window) {}

    /// For the present showing. `isOn` is asked once a second, and right before the store is.
    void Begin(std::function<bool()> isOn);
    /// The window stays open from now on, but sells nothing.
    void End() { _isOn = nullptr; }
    /// Closes the window if the sale is over, and answers whether it goes on. While the store is busy the
    /// window waits for the answer.
    bool IsOn();
    /// When the player has paid, `give` is called as soon as the store has answered: it grants the goods, and
    /// must not need the window. `show` follows when the store's overlay is gone.
    void Buy(const std::string& productId, std::function<void()> give, std::function<void()> show = {},
             const Payouts& payouts = {});

  protected:
    void OnFrame() override;

  private:
    frame::PopUp& _window;
    std::function<bool()> _isOn;
};

}  // namespace economy
