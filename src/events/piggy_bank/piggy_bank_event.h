#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "live/event_kind.h"
#include "live/saved_of_run.h"

namespace events {

/// One bank: its size, how fast it fills, and the product that breaks it.
struct PiggyBankInfo {
    int Id = 0;
    int MinSize = 0;        ///< Gems before it can be broken.
    int Size = 0;           ///< The most gems in the bank.
    std::string ProductId;  ///< The product that breaks the bank.
    float ScoreChance = 0;  ///< For each collected sticker, 0 to 1.
    int StickerScore = 0;   ///< The gems that such a sticker drops.
    float Discount = 0;
    config::ConditionWrapper ExpressionCondition = config::ConditionWrapper::None();
    RECORD(Id, MinSize, Size, ProductId, ScoreChance, StickerScore, Discount, ExpressionCondition)
    USABLE(AsAmount(Size), Cut(MinSize, 0, Size, Size), AsAmount(StickerScore), Cut(Discount, 0, 1))
};

struct PiggyBankConfig {
    static constexpr char ConfigKey[] = "PiggyBankConfig";
    int PopUpGap = 600;  ///< Seconds between two pop-ups that open by themselves.
    config::ConditionWrapper AvailableCondition = config::ConditionWrapper::None();
    std::vector<PiggyBankInfo> Configurations;
    RECORD(PopUpGap, AvailableCondition, Configurations)
};

/// Collected stickers may drop gems into a bank. A player who buys the hammer gets all gems in it. Without
/// the hammer they are lost at the event's end. Each run begins with an empty bank.
class PiggyBankEventWrapper : public live::UniqueEventWrapper {
  public:
    PiggyBankEventWrapper(live::EventRow row, live::LevelGetter level);

    void SetStarted() override;
    bool IsCanCreateView() const override { return _config->AvailableCondition.IsTrue(); }
    bool HasContents() const override { return Bank().Size > 0 && !Bank().ProductId.empty(); }
    bool IsHasReward() const override { return IsBreakAvailable(); }
    void GiveUnfinished() override;

    const PiggyBankConfig& Config() const { return *_config; }
    /// The bank of this run. Its size is 0 when the configuration has none.
    const PiggyBankInfo& Bank() const { return _bank; }
    int CollectedReward() const { return _collectedReward; }
    bool IsFull() const { return CollectedReward() >= Bank().Size; }
    bool IsBreakAvailable() const { return CollectedReward() >= Bank().MinSize; }
    bool IsFillPercent(float percent) const { return CollectedReward() >= int(float(Bank().Size) * percent); }
    /// 0 to 1.
    float FillPercent() const;
    /// 0: empty, 1: has some gems, 2: can be broken.
    int Stage() const;

    /// Call it when a sticker was collected, with a random number between 0 and 1. Returns how many gems the
    /// player sees fall in.
    int StickerCollected(float draw);
    void HandleCollect(const std::string&, engine::Vec2 from) override;
    bool IsFedByStickers() const override { return true; }
    void IncrementCollectedReward() { Add(1); }
    /// All gems in the bank, for whoever breaks it now.
    economy::Payouts ForSale() const;
    /// The player has paid for the bank when it held these gems. Grants them, even if the event has ended
    /// since, and ends the event.
    void Break(const economy::Payouts& gems);
    /// Ends the event when its time is over and the bank can't be broken.
    void EndIfWorthless();

  private:
    void FindBank();
    void Add(int gems);
    std::shared_ptr<const PiggyBankConfig> _config;
    live::SavedOfRun<int> _collectedReward{*this, "piggy_bank_collected_reward"};
    live::ChoiceOfRun _bankId{*this, "piggy_bank_config_id",
                              [this] { return live::ChooseId(_config->Configurations); }};
    PiggyBankInfo _bank;
};

/// Lets a gem fly into the piggy bank's widget, if that is visible.
void ShowGemInPiggyBank();

live::EventKind PiggyBankKind();

}  // namespace events
