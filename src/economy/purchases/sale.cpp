/*
 * Asks the stored condition on every 60th frame and before each purchase, and closes the window
 * once it fails.
 */
#include "economy/purchases/sale.h"

#include "economy/purchases/iap_service.h"
#include "engine/time.h"

namespace economy {

using frame::Service;

void Sale::Begin(std::function<bool()> isOn) {
    _isOn = std::move(isOn);
}

void Sale::OnFrame() {
    if (engine::Time::Frame() % 60 == 0) IsOn();
}

bool Sale::IsOn() {
    if (!_isOn) return false;
    if (Service<IIAPService>().IsBusy() || _isOn()) return true;
    End();
    if (_window.IsOpen()) _window.HidePopUp();
    return false;
}

void Sale::Buy(const std::string& productId, std::function<void()> give, std::function<void()> show,
               const Payouts& payouts) {
    if (!IsOn()) return;
    Service<IIAPService>().TryBuy(
        productId,
        [give = std::move(give)](bool isComplete) {
            if (isComplete) give();
        },
        [sale = engine::Ref(this), show = std::move(show)](bool isComplete) {
            // The window may be gone by now, hence the Ref. IsOn closes it right after the goods
            // were bought, without waiting for the next 60th frame.
            if (sale) sale->IsOn();
            if (isComplete && show) show();
        },
        payouts);
}

}  // namespace economy
