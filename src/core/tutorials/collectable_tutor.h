#pragma once

#include <utility>
#include <vector>

#include "engine/node.h"

namespace board {
class Board;
class Sticker;
}  // namespace board

namespace core {

class CoreEntryPoint;
class CoreTutor;
class CollectRewardFromStickerPopUp;
class MaskableTutor;

/// Teaches reward balls, once in a player's life. After the player has first bought or won energy, the next
/// merge brings two balls. Nothing else answers until they are merged and the reward is collected. However
/// the lesson ends, the board works as before, and a player who has seen the balls is not taught again.
class CollectableTutor : public engine::Component {
  public:
    static void TryStart(CoreEntryPoint& scene);
    explicit CollectableTutor(CoreEntryPoint& scene);

  protected:
    void OnCreated() override;
    void OnDestroyed() override;

  private:
    engine::Routine Teach();
    /// Two equal balls, or nulls.
    std::pair<board::Sticker*, board::Sticker*> FindPair() const;
    void LockBoard();
    void UnlockBoard();

    CoreEntryPoint& _scene;
    engine::Ref<CollectRewardFromStickerPopUp> _rewardPopUp;
    engine::Ref<board::Board> _board;
    engine::Ref<CoreTutor> _otherHints;
    engine::Ref<MaskableTutor> _maskableTutor;
    std::vector<engine::Ref<board::Sticker>> _locked, _undeletable;
    bool _isStarted = false;
};

}  // namespace core
