#pragma once

#include <string>

#include "core/sticker_book_payload.h"
#include "economy/iap_payout.h"
#include "engine/node.h"

namespace book {

class StickerBookEntryPoint;

/// The rewards of a finished book: its own, a star for every sticker with the levels that follow, and the
/// rewards of the groups of books that are complete then. All are granted when the last sticker is pasted.
/// They are shown one after another after the picture's celebration.
class StickerBookCompleteRewardsRoutine {
  public:
    StickerBookCompleteRewardsRoutine(StickerBookEntryPoint& entryPoint, const std::string& stickerBookId,
                                      int activeStickersCount,
                                      const core::StickerBookConfigurationFlags& flags);

    void GrantImmediateRewards();
    /// Shows the rewards and finally the way out of the book.
    static engine::Routine PlayAnimationsRoutine(std::shared_ptr<StickerBookCompleteRewardsRoutine> rewards);

  private:
    void GrantPlayerProfileRewards();
    engine::Routine PlayPlayerProfileRewardsRoutine();
    static engine::Routine ShowCurrencyRewards(economy::Payouts rewards, std::string placement);

    engine::Ref<StickerBookEntryPoint> _entryPoint;
    economy::Payouts _completeLevelRewards, _completeGroupRewards, _uncollectedRewards;
    economy::IAPPayout _starPayout;
    int _currentPlayerLevel = 0;
    bool _isLevelUp = false, _hasNextLevel = false;
};

}  // namespace book
