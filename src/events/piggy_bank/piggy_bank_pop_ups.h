#pragma once

#include "events/piggy_bank/piggy_bank_event.h"
#include "ui/window_pop_up.h"

namespace events {

/// Shows the pig, the amount in it and the hammer.
class PiggyBankPopUp : public ui::WindowPopUp {
  public:
    PiggyBankPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    /// The hammer was tapped.
    std::function<void()> OnBreak;
    /// Shows the gems flying out; then the window closes and calls back.
    void ShowRewardAnimation(int amount, std::function<void()> callback);

  protected:
    void BuildPig(float y);
    void BuildHammer(float y);
    void Show(const PiggyBankEventWrapper& piggy);
    void ShowAmount(const std::string& text, float scale);
    /// Lets the player see the new gems since the last showing fall in, and then shows the amount.
    void ShowNewCoins(int collected);
    engine::Ref<engine::Label> _description;

  private:
    engine::Routine DropCoins(int count);
    engine::Routine PlayReward(int amount, std::function<void()> callback);
    void DropCoin();
    engine::Ref<engine::Node> _pig, _slot, _amountPanel, _price, _discount;
    engine::Ref<engine::Label> _amount, _discountText;
    engine::Ref<ui::ScaleButton> _hammer;
};

/// The pop-up while the bank fills.
class ActivePiggyBankPopUp : public PiggyBankPopUp {
  public:
    void Build() override;
    void Show(const PiggyBankEventWrapper& piggy);

  private:
    engine::Ref<ui::Countdown> _timer;
    engine::Ref<ui::ProgressBar> _bar;
    engine::Ref<engine::Node> _minimum, _maximum;
};

/// The pop-up after the event's time. When the player declines, it asks once more.
class LastChancePiggyBankPopUp : public PiggyBankPopUp {
  public:
    /// Called when the pop-up has closed, whatever the player decided.
    std::function<void()> OnLastChanceClose;
    void Build() override;
    void Show(const PiggyBankEventWrapper& piggy);
    void HidePopUp() override;

  protected:
    void Close() override;
};

/// A pill with a number that stands on a bar where that number is reached.
engine::Node& AddBankMarker(engine::Node& bar, bool isReached = false);
void PlaceBankMarker(engine::Node& marker, int amount, int maximum);

}  // namespace events
