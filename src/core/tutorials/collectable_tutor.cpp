#include "core/tutorials/collectable_tutor.h"

#include <optional>

#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "core/core_entry_point.h"
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/show_mask_handler.h"
#include "core/tutorials/tutor_constants.h"
#include "engine/view.h"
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

services::IAnalyticsService& Analytics() {
    return frame::Service<services::IAnalyticsService>();
}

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
    _mask = ShowMaskHandler::Create(GetNode());
    _finger = TutorFingerAnimator::Create(GetNode());
    Run(Teach());
}

Routine CollectableTutor::Teach() {
    co_await Seconds(DelayBeforeStart);
    std::optional<Vec2> place;
    Connection merged = _scene.OnMergeCallback.Subscribe([this, &place](Sticker& sticker) {
        if (!_board->CanEmitInformer().IsNoSpace(MostOfTheBoard)) place = sticker.GetNode().WorldPosition();
    });
    std::function<bool()> isMerged = [&place] { return place.has_value(); };
    co_await Until(isMerged);
    merged.Disconnect();

    _scene.CustomEmitter().TrySpawn(Ball, *place);
    co_await NextFrame();
    _scene.CustomEmitter().TrySpawn(Ball, *place);
    if (!TakePair()) {
        GetNode().Destroy();
        co_return;
    }
    LockBoard();
    _board->Input().SetEnabled(false);
    co_await Seconds(DelayAfterAutoSpawn);
    _board->Input().SetEnabled(true);

    merged = _scene.OnMergeCallback.Subscribe([this](Sticker& sticker) {
        _first = sticker;
        _second = nullptr;
    });
    PointAtPair();
    isMerged = [this] { return !_second || !_first; };
    co_await Until(isMerged);
    merged.Disconnect();
    StopHint();
    if (!_first) {
        GetNode().Destroy();
        co_return;
    }

    Analytics().SendTutorMissionEnd(TutorStep::energy_merge);
    Analytics().SendTutorMissionStart(TutorStep::energy_collect);
    _first->SetCanDragAndDrop(false);
    _locked.push_back(_first);
    bool isOpen = false, isCollected = false;
    Connection opened = _rewardPopUp->OnPopUpOpen.Subscribe([&isOpen](frame::PopUp&) { isOpen = true; });
    Connection collected = _rewardPopUp->OnCollect.Subscribe([&isCollected] { isCollected = true; });
    _rewardPopUp->SetCanOpen(true);
    _rewardPopUp->SetCanClose(false);
    co_await Seconds(DelayAfterMerge);
    if (_first && !isOpen) PointAt(*_first);
    std::function<bool()> isAnswered = [&isOpen] { return isOpen; };
    co_await Until(isAnswered);
    StopHint();
    _finger->GetNode().SetLayer(Layer::Hints);
    _finger->ShowClickHint(_rewardPopUp->CollectButton(), {0.1f, -0.1f});
    isAnswered = [&isCollected] { return isCollected; };
    co_await Until(isAnswered);
    Analytics().SendTutorMissionEnd(TutorStep::energy_collect);
    GetNode().Destroy();
}

bool CollectableTutor::TakePair() {
    const auto balls = _board->Stickers().GetStickers(board::EnergyBall);
    for (Sticker* first : balls)
        for (Sticker* second : balls)
            if (first != second && first->IsCanMerge(*second)) {
                _first = *first;
                _second = *second;
                return true;
            }
    return false;
}

// --- The board ---

void CollectableTutor::LockBoard() {
    _isStarted = true;
    TutorConstants::IsCollectableMergeHardTutorStarted = true;
    _rewardPopUp->SetCanOpen(false);
    if (_otherHints) _otherHints->GetNode().SetAlpha(0);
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
    if (_otherHints) _otherHints->GetNode().SetAlpha(1);
    if (_board) _board->Input().SetEnabled(true);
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

// --- The hints ---

void CollectableTutor::PointAtPair() {
    if (_first && _second) _finger->ShowMergeHint(_first->GetNode(), _second->GetNode());
}

void CollectableTutor::PointAt(Sticker& merged) {
    _finger->ShowClickHint(merged.GetNode(), {0.1f, -0.15f});
}

void CollectableTutor::StopHint() {
    _finger->StopShowHint();
    _mask->Hide();
}

void CollectableTutor::OnLateFrame() {
    // It follows what may still roll.
    if (!_finger->IsShown() || !_first || _rewardPopUp->IsOpen()) return;
    const float size = _first->TargetWorldSize() / View::CanvasScale() * 1.5f;
    if (_second)
        _mask->ShowMask(_first->GetNode().WorldPosition(), _second->GetNode().WorldPosition(), size, size,
                        false);
    else
        _mask->ShowMask(_first->GetNode().WorldPosition(), Vec2(size), false);
}

}  // namespace core
