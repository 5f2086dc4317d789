#include "frame/popups/pop_up_policy.h"

namespace frame {

std::function<IBannerStates*()> PopUpSurroundings::Banner = [] { return nullptr; };
std::function<ICurrencyBarStates*()> PopUpSurroundings::CurrencyBar = [] { return nullptr; };

PolicyInForce::PolicyInForce(const PopUpPolicy& policy) {
    auto* banner = policy.banner == Bar::Leave ? nullptr : PopUpSurroundings::Banner();
    if (banner)
        policy.banner == Bar::Show ? banner->RegisterShowBanner(this) : banner->RegisterHideBanner(this);
    if (auto* bar = PopUpSurroundings::CurrencyBar()) {
        if (policy.currency == Bar::Show) bar->RegisterShowAll(this);
        if (policy.currency == Bar::Hide) bar->RegisterSoftHideAll(this);
        if (policy.lockCurrency) bar->RegisterSetInteractToAll(this, false);
    }
}

PolicyInForce::~PolicyInForce() {
    if (auto* banner = PopUpSurroundings::Banner()) banner->UndoBannerState(this);
    if (auto* bar = PopUpSurroundings::CurrencyBar()) {
        bar->UndoPreviousShowStateAll(this);
        bar->UndoPreviousInteractState(this);
    }
}

}  // namespace frame
