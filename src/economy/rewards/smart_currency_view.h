#pragma once

#include <vector>

#include "economy/rewards/payout_currency_views.h"
#include "frame/popups/pop_up_policy.h"
#include "frame/popups/wishes.h"

namespace economy {

/// The strip of counters over every scene. Whether it is seen and whether it answers fingers follow the
/// newest wish of what is open. Rewards fly to the first counter that shows their type.
///
/// It lies under the pop-ups like the rest of a scene's interface, and comes to the front when a pop-up asks
/// for it or rewards are shown.
///
/// Gems follow spending and landing rewards by themselves; code that grants gems without showing them calls
/// UpdateFastAll.
class SmartCurrencyView : public engine::Component, public frame::ICurrencyBarStates {
  public:
    /// With a counter for gems, each energy and ad-free time.
    static SmartCurrencyView& Build(engine::Node& parent);

    void ShowAll();
    /// For when no pop-up asks for anything else.
    void SetInteractToAll(bool value);
    void UpdateFastAll();
    /// For as long as rewards are shown.
    void SetRaised(bool value);

    void RegisterShowAll(const void* owner) override { RegisterState(owner, false); }
    void RegisterSoftHideAll(const void* owner) override { RegisterState(owner, true); }
    void UndoPreviousShowStateAll(const void* owner) override;
    void RegisterSetInteractToAll(const void* owner, bool value) override;
    void UndoPreviousInteractState(const void* owner) override;
    float CoveredHeight() const override;
    bool IsSoftHidden() const { return _isSoftHidden; }

    /// Null when no counter of that type is seen.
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
    /// Of the pop-ups, not under them.
    bool IsInFront() const { return _isRaised || !_softHideStates.IsEmpty(); }
    void ChooseLayer();

    std::vector<engine::Ref<IapPayoutCurrencyView>> _iapPayoutCurrencyViews;
    frame::Wishes _softHideStates, _interactStates;
    bool _isSoftHidden = false;
    bool _isInteractAll = true, _isRaised = false;
    int _arranged = -1;  ///< One bit for each counter that is seen.
};

}  // namespace economy
