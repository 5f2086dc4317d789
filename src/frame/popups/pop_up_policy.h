#pragma once

#include <functional>

namespace frame {

/// What open pop-ups ask of the banner ad. The newest wish counts that was not taken back. Taking back a wish
/// that doesn't exist is allowed.
class IBannerStates {
  public:
    virtual ~IBannerStates() = default;
    virtual void RegisterHideBanner(const void* owner) = 0;
    virtual void RegisterShowBanner(const void* owner) = 0;
    virtual void UndoBannerState(const void* owner) = 0;
    /// How much of the screen's lower end the banner covers now, in canvas units.
    virtual float CoveredHeight() const = 0;
};

/// The same for the currency bar: whether it is seen, and whether its counters answer fingers.
class ICurrencyBarStates {
  public:
    virtual ~ICurrencyBarStates() = default;
    virtual void RegisterShowAll(const void* owner) = 0;
    virtual void RegisterSoftHideAll(const void* owner) = 0;
    virtual void UndoPreviousShowStateAll(const void* owner) = 0;
    virtual void RegisterSetInteractToAll(const void* owner, bool value) = 0;
    virtual void UndoPreviousInteractState(const void* owner) = 0;
    /// How much of a pop-up's upper end the bar covers now, in canvas units.
    virtual float CoveredHeight() const = 0;
};

/// Where pop-ups find the banner and the bar. Both live in higher layers, which fill these in at start-up.
/// They return null while there is none, and never create one.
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

/// Carries out a policy for as long as it exists, for a pop-up or a part of a scene.
class PolicyInForce {
  public:
    explicit PolicyInForce(const PopUpPolicy& policy);
    PolicyInForce(const PolicyInForce&) = delete;
    ~PolicyInForce();
};

}  // namespace frame
