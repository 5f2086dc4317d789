#pragma once

#include <memory>
#include <string>
#include <vector>

#include "board/board_save.h"
#include "engine/node.h"
#include "frame/timers.h"
#include "ui/canvas_group_holder.h"

namespace board {
class Emitter;
class Sticker;
struct OnboardingConfig;
}  // namespace board

namespace core {

class CoreEntryPoint;
class SoftTutorPlusWrapper;
class TutorFingerAnimator;

/// Helps on the main board, anew at every visit.
///
/// A new player is taught: one sticker of the first book after the other, a finger shows which two belong
/// together, until the sticker is collected. It also shows where to get more stickers, and the trash when
/// nothing else is left to do. Afterwards, and for everyone else, two quiet hints come after a while without
/// a touch: a pair that could be merged, or the emitter when there is none.
class CoreTutor : public engine::Component, public ui::ICanvasGroupHolder {
  public:
    static CoreTutor& Create(CoreEntryPoint& scene);
    explicit CoreTutor(CoreEntryPoint& scene);

    /// Lets the quiet hint of a pair come at once, for a sticker that is new to the player.
    void ResetSoftMergeTutorCooldown();
    /// The node of all its hints: other tutorials hide it while they teach.
    engine::Node& Group() const override { return GetNode(); }
    TutorFingerAnimator& ClickFinger() const { return *_clickFinger; }
    TutorFingerAnimator& MergeFinger() const { return *_mergeFinger; }

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    // Teaching.
    void StartHardTutor();
    bool TakeNextTaughtSticker();
    void CountTaughtSticker();
    void StartMergeHints();
    void ShowHardMergeHint();
    void ShowMoveHint();
    void HandleTaughtMerge();
    void HandleTaughtCollect();
    engine::Routine OfferEmitter();
    // Quiet hints.
    void StartSoftTutor();
    void StartSoftMergeHint(float delay);
    engine::Routine PointAtPinata();
    void StartSoftClickHint(float delay);
    void ShowSoftClickHint();
    void ReportFirstSteps();

    /// The first open emitter; null when there is none.
    board::Emitter* TutorialEmitter() const;
    std::vector<board::Sticker*> TaughtStickers() const;
    /// Points at the emitter once the row has scrolled there.
    engine::Routine PointAt(engine::Ref<board::Emitter> emitter, bool hasArrow);
    void PlaceArrow();
    void HideClickHint();
    void Listen(engine::Connection connection) { _connections.push_back(std::move(connection)); }

    CoreEntryPoint& _scene;
    std::shared_ptr<const board::OnboardingConfig> _onboarding;
    engine::Ref<TutorFingerAnimator> _clickFinger, _mergeFinger, _moveFinger;
    engine::Ref<SoftTutorPlusWrapper> _pairHint;
    engine::Ref<engine::Node> _arrow, _card;  ///< The arrow stands below this card.
    frame::CustomTimer _clickTimer, _mergeTimer, _moveTimer;
    /// The connections of the present mode.
    std::vector<engine::Connection> _connections;

    std::string _firstBookId;
    std::vector<int> _taughtIndexes;
    std::vector<board::ActiveStickerInfo> _secondWave;
    int _taughtIndex = -1, _mergesCount = 0, _clicksOnEmitter = 1;
    /// All units of the taught sticker are on the board: from now on its pairs are shown, and the emitter
    /// when there is none.
    bool _isMergeTutorStarted = false;
    bool _areMergeHintsOn = false, _isSoftMergeTutorInitialized = false;
};

}  // namespace core
