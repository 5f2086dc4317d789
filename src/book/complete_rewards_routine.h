#pragma once

#include <string>

#include "core/sticker_book_payload.h"
#include "economy/iap_payout.h"
#include "engine/node.h"

namespace book {

class StickerBookEntryPoint;

/// What a finished book pays: its own rewards, a star for every sticker with the levels they open, and the
/// reward of the group of books it completes. All of it is granted the moment the last sticker is pasted, and
/// shown one after the other when the picture has celebrated.
class StickerBookCompleteRewardsRoutine {
  public:
    StickerBookCompleteRewardsRoutine(StickerBookEntryPoint& entryPoint, const std::string& stickerBookId,
                                      int activeStickersCount,
                                      const core::StickerBookConfigurationFlags& flags);

    void GrantImmediateRewards();
    /// Ends with the way out of the book.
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
