#pragma once

#include <vector>

#include "economy/rewards/payout_currency_views.h"
#include "frame/popups/pop_up_policy.h"
#include "frame/popups/wishes.h"

namespace economy {

/// The strip of counters over every scene. The newest wish of an open pop-up decides whether the strip is
/// visible and answers fingers. Rewards fly to the first counter that shows their type.
///
/// The strip lies below the pop-ups, but comes to the front when a pop-up asks for that or rewards are shown.
/// While a counter counts, the strip can be seen there whatever the pop-ups wish.
///
/// The counter of gems follows spending and landing rewards by itself. Code that grants gems without showing
/// them must call UpdateFastAll.
class SmartCurrencyView : public engine::Component, public frame::ICurrencyBarStates {
  public:
    /// Makes the strip with counters for gems, each energy and ad-free time.
    static SmartCurrencyView& Build(engine::Node& parent);

    void ShowAll();
    /// Holds while no pop-up asks for anything else.
    void SetInteractToAll(bool value);
    void UpdateFastAll();
    /// True while rewards are shown: the strip then comes to the front.
    void SetRaised(bool value);

    void RegisterShowAll(const void* owner) override { RegisterState(owner, false); }
    void RegisterSoftHideAll(const void* owner) override { RegisterState(owner, true); }
    void UndoPreviousShowStateAll(const void* owner) override;
    void RegisterSetInteractToAll(const void* owner, bool value) override;
    void UndoPreviousInteractState(const void* owner) override;
    float CoveredHeight() const override;
    bool IsSoftHidden() const { return _softHideStates.Newest(false); }
    /// Whether rewards fly to a counter, or its number still follows them.
    bool IsCounting() const { return _isCounting; }

    /// Null when no counter of this type is visible.
    engine::Node* TryGetAttractor(IAPPayoutType type) const;
    void SetAccrualStarted(IAPPayoutType type);
    void SetAccrualEnded(IAPPayoutType type);
    bool TryAddDelta(int count, IAPPayoutType type);

  protected:
    void OnLateFrame() override;

  private:
    IapPayoutCurrencyView* Find(IAPPayoutType type) const;
    void RegisterState(const void* owner, bool isSoftHidden);
    void ApplyShowState();
    void ApplyInteractState();
    /// Whether the strip lies in front of the pop-ups.
    bool IsInFront() const { return _isRaised || _isCounting || !_softHideStates.IsEmpty(); }
    void ChooseLayer();
    void Arrange();

    std::vector<engine::Ref<IapPayoutCurrencyView>> _iapPayoutCurrencyViews;
    frame::Wishes _softHideStates, _interactStates;
    bool _isSeen = true, _isCounting = false;
    bool _isInteractAll = true, _isRaised = false;
    int _arranged = -1;  ///< One bit for each visible counter.
};

}  // namespace economy
