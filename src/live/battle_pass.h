#pragma once

#include <string>
#include <vector>

#include "content/packs/smart_bundle_loader.h"
#include "economy/iap_payout.h"
#include "frame/saved.h"

namespace live {

using economy::Payouts;

struct BattlePassCellInfo {
    economy::IAPPayout Payout;
    RECORD(Payout)
};

struct BattlePassLevelInfo {
    int CountForOpen = 0;  ///< Points from the level before to this one.
    BattlePassCellInfo Free, Paid;
    RECORD(CountForOpen, Free, Paid)
    USABLE(AsPrice(CountForOpen))
};

/// How far the player is on the way to the next level: what every bar of a pass shows.
struct PassProgress {
    int Level = 0;
    int Points = 0, Cost = 0;  ///< Of the level that the player works on.
    float Fraction = 0;
    bool IsMax = false;
    /// "15/20", and "max" at the end.
    std::string Text() const;
};

/// A pass as an event's configuration describes it. Points are counted from the event's beginning.
struct BattlePassConfig {
    /// Where its progress is stored. Each run of an event has a pass of its own: see ForEvent.
    std::string Id;
    std::string Name;       ///< The window's title.
    std::string ProductId;  ///< Opens the paid track.
    /// Rewards are stored as taken by their place here. A run keeps the levels with which it started.
    std::vector<BattlePassLevelInfo> Levels;
    content::SmartBundleDownloadRequest SkinBundle;
    RECORD(Id, Name, ProductId, Levels, SkinBundle)

    /// A copy for this run, as it was when the run started. Events make it early and hand out nothing else.
    BattlePassConfig ForEvent(const std::string& eventId) const;

    int MaxLevel() const { return int(Levels.size()); }
    /// Levels count from 1; a level that does not exist costs as much as the nearest.
    int GetCountForOpenLevel(int level) const;
    int CalculateSumCountForOpenLevel(int level) const;
    int CalculateLevelNumberByCount(int count) const;
    /// The levels that a part of the whole pass holds, 0 to 1.
    int CalculateLevelNumberByProgress(float percent) const { return int(float(MaxLevel()) * percent); }
    PassProgress CalculateProgress(int level, int count) const;
};

enum class BattlePassCellState { Default, CanCollect, Closed, Collected };

/// What the game remembers of one pass.
class BattlePassRepository {
  public:
    explicit BattlePassRepository(const std::string& id);
    int Level() const { return _level; }
    void IncrementLevel() const { _level += 1; }
    bool IsPurchased() const { return _purchased; }
    void Purchase() const { _purchased = true; }
    bool IsRewardCollect(const std::string& cellId) const { return RewardCollect(cellId); }
    void SetRewardCollect(const std::string& cellId) const { RewardCollect(cellId) = true; }
    /// Forgets level and purchase. Collected rewards stay collected.
    void ResetProgress() const;

  private:
    frame::SavedBoolWrapper RewardCollect(const std::string& cellId) const;
    std::string _prefix;
    frame::SavedIntWrapper _level;
    frame::SavedBoolWrapper _purchased;
};

/// The state of one pass: its level, whether it was bought, and which rewards were collected. Create a model
/// wherever you need one: all models of a pass share the same stored progress.
///
/// The model never pays out. The code that collects a cell also grants its reward, with the placement
/// RewardPlacement(type, "free") or "paid".
class BattlePassModel {
  public:
    explicit BattlePassModel(BattlePassConfig config);

    const BattlePassConfig& Config() const { return _config; }
    int Level() const { return _repository.Level(); }
    int MaxLevel() const { return _config.MaxLevel(); }
    bool IsMaxLevel() const { return MaxLevel() > 0 && Level() >= MaxLevel(); }
    bool IsPurchased() const { return _repository.IsPurchased(); }
    void Purchase() { _repository.Purchase(); }
    bool HasUncollectedRewards() const { return !CalculateUncollectedRewards().empty(); }
    bool IsComplete() const { return Level() == MaxLevel() && !HasUncollectedRewards(); }
    int CollectedRewardsCount() const { return int(CalculateCollectedRewards().size()); }
    PassProgress CalculateProgress(int count) const { return _config.CalculateProgress(Level(), count); }

    /// `count` is the event's total, not what was added to it. The level only rises; true when it has risen.
    bool UpdateBattlePassLevelBacked(int count);
    void IncrementLevel();

    // Cells are found by the level's index, which counts from 0.
    static std::string GetCellId(int index, bool isFree);
    BattlePassCellState CalculateCellState(int index, bool isFree) const;
    void SetRewardCollect(const std::string& cellId) { _repository.SetRewardCollect(cellId); }
    void SetAllRewardsCollected();

    // Level by level, the free reward before the paid one.
    Payouts CalculateUncollectedRewards() const;
    /// What the player could take if the pass were bought now.
    Payouts CalculateUncollectedRewardsWithBattlePass() const;
    /// The part of it that only the purchase opens.
    Payouts CalculateRewardsOfTicket() const;
    Payouts CalculateCollectedRewards() const;
    /// What the player can still take or win, with the ticket.
    Payouts CalculateRewardsLeft() const;

  private:
    bool IsWaitingForTicket(int index, bool isFree) const;
    template <class Choose>
    Payouts Collect(Choose choose) const;
    BattlePassConfig _config;
    BattlePassRepository _repository;
};

}  // namespace live
