#pragma once

#include <optional>

#include "engine/node.h"
#include "frame/popups/pop_up_policy.h"
#include "live/event_presenter.h"
#include "live/saved_of_run.h"
#include "minigame/fruit_event.h"
#include "minigame/fruit_event_progress.h"
#include "minigame/score.h"

namespace board {
class Sticker;
}
namespace core {
class BattlePassTutor;
}
namespace economy {
enum class CurrencyType;
}
namespace live {
class BattlePassView;
}

namespace minigame {

class BuyBoosterPopUp;
class CollisionMergeSticker;
class DestroyBoosterHandler;
class DestroyFallStickersAnimation;
class FallEventGamePopUp;
class LeaderboardView;
class LosePopUp;
class NextStickerTube;
class PassBar;
class RevivePopUp;
class StickerEnginFallStickersEvent;
class YourScorePopUp;

/// The scene of the fruit drop: the game itself (see fruit_game.h) with its scores, boosters and pop-ups.
/// Every merge pays stars, which are the run's score and the points of the event's pass. A run has no other
/// prize. A lost run can be revived once.
class FallStickerMergeEntryPoint : public engine::Component {
  public:
    FallStickerMergeEntryPoint();
    ~FallStickerMergeEntryPoint() override;

    engine::Signal<> BackButtonClicked, SettingsButtonClicked;
    /// Each merge raises these in this order. OnMergeCallback names the fruit that stayed.
    engine::Signal<> OnMerge;
    engine::Signal<board::Sticker&> OnMergeCallback;
    engine::Signal<> OnProgressBarUpdated;
    engine::Signal<int> ScoreChanged;
    /// Two of the last stage merged, which empties the box.
    engine::Signal<board::Sticker&> OnFullMerge;
    engine::Signal<> OnStickerSpawnedFromEmitter;
    engine::Signal<> BattlePassRewardCollect, BattlePassComplete;
    engine::Signal<> MissionFailed;        ///< Once a run.
    engine::Signal<int> MissionRestarted;  ///< With the number of the new attempt.
    engine::Signal<> OnDestroyBoosterUsed, OnShuffleBoosterUsed;

    /// Once, when the event's book is loaded.
    void Initialize(const FallStickersEventStatePayload& payload);
    /// Shown instead of the game while the book cannot be loaded: the player waits for the network or goes
    /// back.
    void ShowWaiting(const FallStickersEventStatePayload& payload);
    /// A lost run is not stored.
    void Save();
    void ForceLose();
    /// Gives stars for the event's pass, without a merge.
    void GrantStars(int stars);
    StickerEnginFallStickersEvent& Engine() const { return *_engine; }

  protected:
    /// A booster hides the banner and the currencies, which the next scene needs again.
    void OnDisabled() override { SetBoosterActive(false); }

  private:
    void BuildInterface(const FallStickersEventStatePayload& payload);
    void BuildTopBar(engine::Node& canvas);
    void BuildPopUps();
    void BuildPass(engine::Node& row, const FallStickersEventStatePayload& payload);
    void RenewPassLesson();
    void CountDown(const frame::TimeSave& end, engine::Label& label);
    void StandOnBanner(float height);
    void ConnectEngine();
    engine::Routine RunLogicAfterOneFrame();
    const FallStickersEventSettings& Settings() const { return _event->Info()->EventSettings; }

    void MergeStep(board::Sticker& merged);
    void AddStars(int stage, engine::Vec2 place);
    void CheckIsStickerOpened(int stage);
    void UpdatePass();
    void UpdateScores();
    /// Called whenever the box is stored. The first time in a run it drops the box and the score of the run
    /// before, which was lost or belonged to another event.
    void TryBeginRun();

    void EndRun();
    void OfferRevive();
    /// Nobody shall pay for the event's last moments.
    bool IsWorthReviving() const;
    engine::Routine WithdrawReviveInTime();
    void Revive();
    /// Clears these fruits and the one in the hand; then the run goes on.
    void GoOnWithout(std::vector<board::Sticker*> fruits);
    void ShowScore();
    void TryAgain();
    void Restart();

    bool IsCanActivateBooster() const;
    /// Takes a booster from the player. Call it together with what stores the booster's effect.
    bool TryTakeBooster(economy::CurrencyType type, engine::Signal<>& used);
    void ActivateDestroyBooster();
    /// Null: the player has hit no fruit and keeps the bomb.
    void DestroyBoosterUsed(CollisionMergeSticker* fruit);
    void ActivateShuffleBooster();
    /// The fruits go one by one; the hand waits until the last is gone.
    void Clear(std::vector<board::Sticker*> fruits);
    void SetBoosterActive(bool isActive);

    void HandlePause();
    void HandleUnPause();
    void EndEvent();

    std::shared_ptr<FallStickersEventWrapper> _event;
    std::optional<FallStickersEventRepository> _repository;
    std::optional<frame::SavedBoolWrapper> _isReviveAvailable;
    /// Tells which run the stored box and the score belong to.
    std::optional<live::SavedOfRun<std::string>> _savedBox;
    ScoreWrapper _score;

    engine::Ref<StickerEnginFallStickersEvent> _engine;
    engine::Ref<NextStickerTube> _nextStickerTube;
    engine::Ref<FallEventGamePopUp> _display;
    engine::Ref<PassBar> _passBar;
    engine::Ref<live::BattlePassView> _battlePass;
    engine::Ref<core::BattlePassTutor> _battlePassTutor;
    std::optional<live::RecurringPopUp> _passAfterCore;
    engine::Ref<DestroyBoosterHandler> _destroyBoosterHandler;
    engine::Ref<DestroyFallStickersAnimation> _destroyAnimation;
    engine::Ref<BuyBoosterPopUp> _buyBoosterPopUp;
    engine::Ref<RevivePopUp> _revivePopUp;
    engine::Ref<YourScorePopUp> _yourScorePopUp;
    engine::Ref<LosePopUp> _losePopUp;
    engine::Ref<LeaderboardView> _leaderboardView;
    engine::Ref<engine::Node> _bannerShelf;
    /// Hidden while a booster is at work.
    std::vector<engine::Ref<engine::Node>> _isBoosterActiveViews;

    std::optional<frame::PolicyInForce> _barsWhileAiming;
    bool _isBoosterActive = false, _isShuffleTaken = true, _isMissionFailedSent = false;
    int _lastCurrentScore = 0;
};

}  // namespace minigame
