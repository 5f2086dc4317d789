#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "live/events_system.h"
#include "live/saved_of_run.h"

namespace events {

/// One bank: how much it holds, how fast it fills and what breaking it costs.
struct PiggyBankInfo {
    int Id = 0;
    int MinSize = 0;        ///< Gems before it can be broken.
    int Size = 0;           ///< Gems that it holds.
    std::string ProductId;  ///< Breaks it.
    float ScoreChance = 0;  ///< For each collected sticker, 0 to 1.
    int StickerScore = 0;   ///< Gems that fall in then.
    float Discount = 0;
    config::ConditionWrapper ExpressionCondition = config::ConditionWrapper::None();
    RECORD(Id, MinSize, Size, ProductId, ScoreChance, StickerScore, Discount, ExpressionCondition)
    USABLE(IsAmount(MinSize), IsAmount(Size), IsAmount(StickerScore), Within(Discount, 0, 1))
};

struct PiggyBankConfig {
    static constexpr char ConfigKey[] = "PiggyBankConfig";
    int PopUpGap = 600;  ///< Seconds between two pop-ups of its own accord.
    config::ConditionWrapper AvailableCondition = config::ConditionWrapper::None();
    std::vector<PiggyBankInfo> Configurations;
    RECORD(PopUpGap, AvailableCondition, Configurations)
};

/// Every collected sticker may drop gems into a bank. A player who buys the hammer gets all that is in the
/// bank; what is not taken in time is lost. Each run begins with an empty bank.
class PiggyBankEventWrapper : public live::UniqueEventWrapper {
  public:
    PiggyBankEventWrapper(live::EventRow row, live::LevelGetter level);

    void SetStarted() override;
    bool IsCanCreateView() const override { return _config->AvailableCondition.IsTrue(); }
    bool HasContents() const override { return FindBank(); }
    bool IsHasReward() const override { return IsBreakAvailable(); }
    void GiveUnfinished() override;

    const PiggyBankConfig& Config() const { return *_config; }
    /// That of this run; an empty one when the configuration has lost it.
    const PiggyBankInfo& Bank() const;
    int CollectedReward() const { return _collectedReward; }
    bool IsFull() const { return CollectedReward() >= Bank().Size; }
    bool IsBreakAvailable() const { return CollectedReward() >= Bank().MinSize; }
    bool IsFillPercent(float percent) const { return CollectedReward() >= int(float(Bank().Size) * percent); }
    /// 0 to 1.
    float FillPercent() const;
    /// 0 empty, 1 something in it, 2 ready to be broken.
    int Stage() const;

    /// A sticker was collected; `draw` is between 0 and 1. Answers how many gems the player sees fall in.
    int StickerCollected(float draw);
    void HandleCollect(engine::Vec2 from) override;
    void IncrementCollectedReward() { Add(1); }
    /// It was paid for when it held so much: ends the event, gives the gems, whatever has ended since, and
    /// answers with them.
    economy::Payouts Break(int amount);
    /// A bank that can't be broken ends with the event's time.
    void EndIfWorthless();

  private:
    const PiggyBankInfo* FindBank() const;
    void Add(int gems);
    std::shared_ptr<const PiggyBankConfig> _config;
    live::SavedOfRun<int> _collectedReward{*this, "piggy_bank_collected_reward"};
    live::ChoiceOfRun _bankId{*this, "piggy_bank_config_id",
                              [this] { return live::ChooseId(_config->Configurations); }};
};

/// Lets a gem fly into the piggy bank's widget, if that is in sight.
void ShowGemInPiggyBank();

live::EventKind PiggyBankKind();

}  // namespace events
