#pragma once

#include <functional>
#include <vector>

#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/iap_payout.h"
#include "engine/particles.h"
#include "engine/tween.h"
#include "frame/popups/pop_up.h"

namespace economy {

/// Functions of higher layers that the counters need. Those layers fill them in at start-up.
struct CurrencyBarLinks {
    static std::function<bool()> IsFirstStickerBookComplete;
};

/// The parts of a counter's pill.
struct CounterPill {
    static CounterPill Build(engine::Node& parent, std::string_view name, std::string_view icon);
    engine::Ref<engine::Node> node;
    engine::Ref<engine::Picture> icon;
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Node> plus;  ///< Seen while the counter answers fingers.
    engine::Ref<engine::Particles> sparks;
};

/// One counter of the currency bar. It is visible, and answers fingers, only while both the bar and its own
/// rules allow it. The bar tells the counter when to check again.
class IapPayoutCurrencyView : public engine::Component {
  public:
    IapPayoutCurrencyView(IAPPayoutType type, const CounterPill& pill) : _iapPayoutType(type), _pill(pill) {}

    virtual void SetAccrualStarted() = 0;
    virtual void SetAccrualEnded() = 0;
    virtual void AddDeltaDisplayCount(int count) = 0;
    virtual void UpdateViewFast() = 0;
    /// Whether rewards fly here, or the number still follows them.
    virtual bool IsCounting() const = 0;
    /// The target of flying rewards; null while the counter is hidden.
    virtual engine::Node* GetAttractor() const = 0;
    virtual bool IsContains(IAPPayoutType type) const { return type == _iapPayoutType; }

    bool IsActive() const { return _isActiveInternal && IsActiveInternal(); }
    bool IsInteract() const { return _isInteractInternal && IsInteractInternal(); }
    void UpdateActiveState() { GetNode().SetActive(IsActive()); }
    void UpdateInteractState();
    void SetActiveGlobal(bool value);
    void SetInteractGlobal(bool value);
    void SetText(std::string_view text) { _pill.text->SetText(text); }
    /// For where there are many: its picture is smaller and doesn't stick out.
    void SetNarrow(bool isNarrow);

  protected:
    virtual bool IsActiveInternal() const { return true; }
    virtual bool IsInteractInternal() const { return true; }
    virtual void OnClick() {}
    void OnCreated() override;

    IAPPayoutType _iapPayoutType;
    CounterPill _pill;

  private:
    bool _isInteractInternal = true, _isActiveInternal = true;
};

/// A number that counts up as rewards land on it. The balance itself has changed earlier: the number never
/// exceeds it, and takes its value whenever the counter is updated.
class DefaultPayoutCurrencyView : public IapPayoutCurrencyView {
  public:
    using IapPayoutCurrencyView::IapPayoutCurrencyView;
    void SetAccrualStarted() override { ++_accrualStartedCount; }
    void SetAccrualEnded() override { --_accrualStartedCount; }
    bool IsAccrualAnimationActive() const { return _accrualStartedCount > 0; }
    void AddDeltaDisplayCount(int count) override;
    void UpdateViewFast() override;
    bool IsCounting() const override;
    engine::Node* GetAttractor() const override;

  protected:
    virtual int RealCount() const;
    virtual void SetValue(int value);
    /// What is shown stays until the next reward lands.
    void CountFromZero() { _displayCount = 0; }
    void OnDisabled() override;
    void OnDestroyed() override { _accrualTween.Kill(); }

  private:
    void Jump();
    float _accrualDuration = 1;
    int _displayCount = 0;  ///< The number that is shown, or that the counter is counting to.
    engine::TweenHandle _accrualTween;
    int _accrualStartedCount = 0;
    double _lastSound = 0;
};

/// The counter of an energy: the amount and its maximum, with the time to the next refill. During infinite
/// energy it shows how long that lasts.
class EnergyPayoutCurrencyView : public DefaultPayoutCurrencyView {
  public:
    EnergyPayoutCurrencyView(IAPPayoutType type, const CounterPill& pill, EnergyType energyType,
                             std::vector<IAPPayoutType> additionalPayoutTypes);
    void UpdateViewFast() override;
    bool IsContains(IAPPayoutType type) const override;

  protected:
    int RealCount() const override;
    void SetValue(int value) override;
    bool IsActiveInternal() const override;
    bool IsInteractInternal() const override;
    void OnClick() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

  private:
    void UpdateView(EnergyType type);
    void UpdateTimer(EnergyType type);

    EnergyType _energyType;
    std::vector<IAPPayoutType> _additionalPayoutTypes;
    engine::Ref<engine::Node> _timerPanel;
    engine::Ref<engine::Label> _timer;
    int _framesCountForUpdate = 30;
    int _timerSeconds = -1, _shownValue = -1;
    bool _isPreviousInfinity = false;
    std::vector<engine::Connection> _events;
};

/// The counter of a currency, such as gems.
class MultiCurrencyView : public DefaultPayoutCurrencyView {
  public:
    MultiCurrencyView(IAPPayoutType type, const CounterPill& pill, CurrencyType currencyType)
        : DefaultPayoutCurrencyView(type, pill), _currencyType(currencyType) {}

  protected:
    bool IsInteractInternal() const override;
    void OnClick() override;
    void OnEnabled() override;
    void OnDisabled() override { _decreased.Disconnect(); }

  private:
    CurrencyType _currencyType;
    engine::Connection _decreased;
};

/// The remaining time; "ON" when it never ends, "OFF" when there is none.
std::string AdFreeTimeText(double secondsLeft);

/// The counter of ad-free time.
class NoAdsPayoutCurrencyView : public DefaultPayoutCurrencyView {
  public:
    NoAdsPayoutCurrencyView(IAPPayoutType type, const CounterPill& pill,
                            std::vector<IAPPayoutType> additionalPayoutTypes)
        : DefaultPayoutCurrencyView(type, pill), _additionalPayoutTypes(std::move(additionalPayoutTypes)) {}
    bool IsContains(IAPPayoutType type) const override;

  protected:
    void SetValue(int value) override;
    bool IsActiveInternal() const override;
    bool IsInteractInternal() const override;
    void OnClick() override;
    void OnFrame() override;

  private:
    int _framesCountForUpdate = 30;
    std::vector<IAPPayoutType> _additionalPayoutTypes;
};

}  // namespace economy
