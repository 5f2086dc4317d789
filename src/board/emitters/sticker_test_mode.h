#pragma once

#include <vector>

namespace board {

class ICanEmitInformer;
class Sticker;
class StickersListWrapper;

/// For testers: emitters hand out whole stickers without any wait, and each tap merges what lies on the
/// board.
class StickerTestMode {
  public:
    static constexpr float CleanupThreshold = 0.7f;
    static constexpr int StickersToKeep = 10;
    inline static bool IsEnabled = false;
    static void Toggle() { IsEnabled = !IsEnabled; }

    /// Merges once the emitter is empty or the board rather full. While the emitter has more, the stickers of
    /// the highest stages stay, with those that fit them.
    static void AutoMergeIfNeeded(ICanEmitInformer& canEmitInformer, const StickersListWrapper& stickers,
                                  bool isEmitterEmpty);

  private:
    static bool TryMergeNext(const StickersListWrapper& stickers, const std::vector<Sticker*>& kept);
    static bool CanAutoMerge(const Sticker& sticker, const std::vector<Sticker*>& kept);
};

}  // namespace board
