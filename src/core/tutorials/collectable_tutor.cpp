#include "core/tutorials/collectable_tutor.h"

#include <optional>

#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "core/core_entry_point.h"
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/maskable_tutor.h"
#include "core/tutorials/tutor_constants.h"
#include "frame/popups/pop_up_service.h"
#include "services/analytics/analytics_service.h"

namespace core {

using namespace engine;
using board::Sticker;
using services::TutorStep;

namespace {

constexpr char Ball[] = "energy_ball_2";
constexpr float DelayBeforeStart = 1, DelayAfterAutoSpawn = 3.33f, DelayAfterMerge = 1;
constexpr float MostOfTheBoard = 0.6f;

}  // namespace

void CollectableTutor::TryStart(CoreEntryPoint& scene) {
    if (TutorConstants::IsCollectableMergeHardTutorStarted ||
        TutorConstants::IsCollectableMergeHardTutorComplete ||
        scene.GetNode().GetInChildren<CollectableTutor>())
        return;
    scene.GetNode().AddChild("CollectableTutor").Add<CollectableTutor>(scene);
}

CollectableTutor::CollectableTutor(CoreEntryPoint& scene)
    : _scene(scene),
      _rewardPopUp(frame::Service<frame::IPopUpService>().GetPopUp<CollectRewardFromStickerPopUp>()),
      _board(scene.Board()),
      _otherHints(scene.GetNode().GetInChildren<CoreTutor>()) {}

void CollectableTutor::OnCreated() {
    _maskableTutor = MaskableTutor::Create(GetNode());
    Run(Teach());
}

Routine CollectableTutor::Teach() {
    co_await Seconds(DelayBeforeStart);
    std::optional<Vec2> place;
    Connection merges = _scene.OnMergeCallback.Subscribe([this, &place](Sticker& sticker) {
        if (!_board->CanEmitInformer().IsNoSpace(MostOfTheBoard)) place = sticker.GetNode().WorldPosition();
    });
    std::function<bool()> isDone = [&place] { return place.has_value(); };
    co_await Until(isDone);

    _scene.CustomEmitter().TrySpawn(Ball, *place);
    co_await NextFrame();
    _scene.CustomEmitter().TrySpawn(Ball, *place);
    auto [first, second] = FindPair();
    if (!first) co_return GetNode().Destroy();
    const Ref<Node> firstBall = first->GetNode(), secondBall = second->GetNode();
    const float size = first->TargetWorldSize();
    LockBoard();
    // Until the hint appears the player can touch nothing.
    _maskableTutor->ShowSmartMask(firstBall, {0, 0}, true);
    co_await Seconds(DelayAfterAutoSpawn);

    Ref<Sticker> merged;
    merges = _scene.OnMergeCallback.Subscribe([&merged](Sticker& sticker) {
        // Stickers that came while a ball was out of reach aren't locked, and can merge too.
        if (&sticker.Kind() == &board::EnergyBall) merged = sticker;
    });
    _maskableTutor->ShowMergeHint(firstBall, secondBall);
    _maskableTutor->ShowMask(firstBall, secondBall, size);
    isDone = [&merged, firstBall, secondBall] { return merged || !firstBall || !secondBall; };
    co_await Until(isDone);
    _maskableTutor->StopShowHint();
    if (!merged) co_return GetNode().Destroy();

    services::Analytics().SendTutorMissionEnd(TutorStep::energy_merge);
    services::Analytics().SendTutorMissionStart(TutorStep::energy_collect);
    merged->SetCanDragAndDrop(false);
    _locked.push_back(merged);
    bool isOpen = false, isCollected = false;
    const Connection opened =
        _rewardPopUp->OnPopUpOpen.Subscribe([&isOpen](frame::PopUp&) { isOpen = true; });
    const Connection collected = _rewardPopUp->OnCollect.Subscribe([&isCollected] { isCollected = true; });
    _rewardPopUp->SetCanOpen(true);
    _rewardPopUp->SetCanClose(false);
    co_await Seconds(DelayAfterMerge);
    if (merged && !isOpen) {
        _maskableTutor->ShowSmartClickHint(merged->GetNode(), {0.1f, -0.15f});
        _maskableTutor->ShowMask(merged->GetNode(), size);
    }
    isDone = [&isOpen, &merged] { return isOpen || !merged; };
    co_await Until(isDone);
    _maskableTutor->ShowSmartClickHint(_rewardPopUp->CollectButton(), {0.1f, -0.1f});
    _maskableTutor->Finger().GetNode().SetLayer(Layer::Hints);
    isDone = [&isCollected, &merged] { return isCollected || !merged; };
    co_await Until(isDone);
    if (isCollected) services::Analytics().SendTutorMissionEnd(TutorStep::energy_collect);
    GetNode().Destroy();
}

std::pair<Sticker*, Sticker*> CollectableTutor::FindPair() const {
    const auto balls = _board->Stickers().GetStickers(board::EnergyBall);
    for (Sticker* first : balls)
        for (Sticker* second : balls)
            if (first != second && first->IsCanMerge(*second)) return {first, second};
    return {};
}

// --- The board ---

void CollectableTutor::LockBoard() {
    _isStarted = true;
    TutorConstants::IsCollectableMergeHardTutorStarted = true;
    _rewardPopUp->SetCanOpen(false);
    if (_otherHints) _otherHints->HideGroup();
    for (Sticker* sticker : _board->Stickers().GetActiveStickers()) {
        const bool isBall = sticker->GetNode().Get<board::ICollectableSticker>();
        isBall ? sticker->SetCanDelete(false) : sticker->SetCanDragAndDrop(false);
        (isBall ? _undeletable : _locked).push_back(*sticker);
    }
}

void CollectableTutor::UnlockBoard() {
    for (const auto& sticker : _locked)
        if (sticker) sticker->SetCanDragAndDrop(true);
    for (const auto& sticker : _undeletable)
        if (sticker) sticker->SetCanDelete(true);
    if (_otherHints) _otherHints->ShowGroup();
}

void CollectableTutor::OnDestroyed() {
    if (!_isStarted) return;
    TutorConstants::IsCollectableMergeHardTutorComplete = true;
    UnlockBoard();
    if (!_rewardPopUp) return;
    _rewardPopUp->SetCanOpen(true);
    _rewardPopUp->SetCanClose(true);
    if (_rewardPopUp->IsOpen()) _rewardPopUp->HidePopUp();
}

}  // namespace core
