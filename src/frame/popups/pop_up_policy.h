#pragma once

#include <functional>

namespace frame {

/// The banner ad's stack of states: each register is taken back by one undo.
class IBannerStates {
  public:
    virtual ~IBannerStates() = default;
    virtual void RegisterHideBanner() = 0;
    virtual void RegisterShowBanner() = 0;
    virtual void UndoBannerState() = 0;
};

/// The currency bar's two stacks: which counters are seen, and whether they answer fingers.
class ICurrencyBarStates {
  public:
    virtual ~ICurrencyBarStates() = default;
    virtual void RegisterShowAll() = 0;
    virtual void RegisterSoftHideAll() = 0;
    virtual void UndoPreviousShowStateAll() = 0;
    virtual void RegisterSetInteractToAll(bool value) = 0;
    virtual void UndoPreviousInteractState() = 0;
};

/// Where pop-ups find the banner and the bar, which live on higher floors: those fill these in at start-up.
/// They answer null while there is none, and never create one.
struct PopUpSurroundings {
    static std::function<IBannerStates*()> Banner;
    static std::function<ICurrencyBarStates*()> CurrencyBar;
};

/// What happens to the banner and the currency bar for as long as a pop-up is active.
struct PopUpPolicy {
    enum class Bar { Leave, Show, Hide };
    Bar banner = Bar::Leave;
    Bar currency = Bar::Leave;
    bool lockCurrency = false;
    bool operator==(const PopUpPolicy&) const = default;
};

using Bar = PopUpPolicy::Bar;
constexpr PopUpPolicy PopUpAutoHideBanner{Bar::Hide};
constexpr PopUpPolicy PopUpAutoShowBanner{Bar::Show};
constexpr PopUpPolicy PopUpAutoHideCurrency{Bar::Leave, Bar::Hide};
constexpr PopUpPolicy PopUpAutoShowCurrency{Bar::Leave, Bar::Show};
constexpr PopUpPolicy PopUpAutoHideBannerAndCurrency{Bar::Hide, Bar::Hide};
constexpr PopUpPolicy PopUpAutoShowBannerAndCurrency{Bar::Show, Bar::Show};
constexpr PopUpPolicy PopUpShowBannerAndHideCurrency{Bar::Show, Bar::Hide};
constexpr PopUpPolicy PopUpShowCurrencyAndHideBanner{Bar::Hide, Bar::Show, true};

}  // namespace frame
