#include "board/merge_input.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

#include "board/animations.h"
#include "board/groups.h"
#include "board/sticker.h"
#include "board/stickers_list.h"
#include "config/remote_settings.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "ui/widgets.h"

namespace board {

using namespace engine;

namespace {

constexpr float RadiusPercent = 0.9f;

Sticker* StickerAt(Vec2 world) {
    std::vector<Body*> found;
    Physics::OverlapPoint(world, Groups::Stickers, found);
    return found.empty() ? nullptr : found.front()->GetNode().Get<Sticker>();
}

/// The finger that went down on the board in this frame.
const Pointer* NewPointer() {
    for (const Pointer& pointer : Input::Pointers())
        if (pointer.phase == PointerPhase::Began && !pointer.overInterface) return &pointer;
    return nullptr;
}

bool IsOver(const Pointer* pointer) {
    return !pointer || pointer->phase == PointerPhase::Ended || pointer->phase == PointerPhase::Cancelled;
}

Vec2 Center(const Sticker& sticker) {
    return sticker.Body().Bounds().Center();
}

Sticker* Find(config::MergeFinderMethod method, const Sticker& picked, Vec2 place, float reach,
              const std::vector<Sticker*>& stickers) {
    std::vector<Sticker*> others;
    std::vector<MergeCandidate> candidates;
    for (Sticker* sticker : stickers) {
        if (sticker == &picked) continue;
        others.push_back(sticker);
        candidates.push_back({Center(*sticker), sticker->TargetWorldSize(), sticker->IsCanMerge(picked)});
    }
    const int found = TryFindMerge(method, place, picked.TargetWorldSize(), reach, candidates);
    return found < 0 ? nullptr : others[size_t(found)];
}

}  // namespace

StickersMergeInputHandler::StickersMergeInputHandler(const StickersListWrapper& stickers,
                                                     CoreLevelAnimations& animations)
    : DragAndDropInput(Groups::Stickers), _stickers(stickers), _animations(animations) {}

void StickersMergeInputHandler::PickLogic(Sticker& picked) {
    _dragFilter.reset();
    if (config::GetConfig<config::GeneralParams>()->UseOneEuroFilter) {
        _dragFilter.emplace(1.2f, 0.015f, 1.0f);
        _dragFilter->Reset(picked.MainSpriteView().WorldPosition());
    }
    _animations.PickAnimation(picked);
    SetGlow(picked, true);
}

void StickersMergeInputHandler::DragLogic(Sticker& picked, Vec2 pointer, Vec2 offset) {
    _finger = pointer;
    _place = pointer + offset;
    picked.MainSpriteView().SetWorldPosition(_dragFilter ? _dragFilter->Filter(_place, Time::UnscaledDelta())
                                                         : _place);
    if (config::GetConfig<config::GeneralParams>()->IsSwapEnabled) ShakeSwapCandidate(picked);
    _animations.HandleStickersHover(picked, _stickers.GetActiveStickers());
}

void StickersMergeInputHandler::DropLogic(Sticker& picked, bool isCancelled) {
    _animations.ResetHover();
    StopShake();
    SetGlow(picked, false);
    if (!isCancelled) {
        if (TryDelete(picked)) return;
        if (Sticker* target = FindTarget(picked)) {
            if (target->TryMerge(picked)) return;
            TrySwap(*target, picked);
        }
    }
    _animations.DropAnimation(picked);
}

bool StickersMergeInputHandler::TryDelete(Sticker& picked) {
    return std::ranges::any_of(_trashZones, [&](const Ref<TrashZone>& zone) {
        return zone && zone->IsRunning() && IsOver(*zone, picked) && zone->TryDelete(picked);
    });
}

bool StickersMergeInputHandler::IsOver(const TrashZone& zone, const Sticker& picked) const {
    const Box bin = zone.GetNode().WorldRect();
    if (bin.Contains(_place)) return true;
    if (!bin.Contains(_finger)) return false;
    // A sticker that is held at its lower edge may lie on its partner while the finger is on the bin.
    const Sticker* target = FindTarget(picked);
    return !target || !target->IsCanMerge(picked);
}

Sticker* StickersMergeInputHandler::FindTarget(const Sticker& picked) const {
    const auto params = config::GetConfig<config::GeneralParams>();
    const float reach = params->MergeFinderMethod == config::MergeFinderMethod::Default
                            ? RadiusPercent
                            : params->IsNewMergeRadius;
    if (params->MergeFinderMethod != config::MergeFinderMethod::Overlap)
        return Find(params->MergeFinderMethod, picked, _place, reach, _stickers.GetActiveStickers());

    constexpr size_t MostBodies = 10;
    std::vector<Body*> bodies;
    Physics::OverlapCircle(_place, reach, Groups::Stickers, bodies);
    std::vector<Sticker*> stickers;
    for (size_t i = 0; i < std::min(bodies.size(), MostBodies); ++i)
        if (auto* sticker = bodies[i]->GetNode().Get<Sticker>()) stickers.push_back(sticker);
    return Find(params->MergeFinderMethod, picked, _place, reach, stickers);
}

void StickersMergeInputHandler::TrySwap(Sticker& target, Sticker& picked) {
    const auto params = config::GetConfig<config::GeneralParams>();
    if (!params->IsSwapEnabled || !target.IsCanDragAndDrop() || !picked.IsCanDragAndDrop()) return;
    const float distance = glm::distance(picked.MainSpriteView().WorldPosition(), Center(target));
    const float reach = (picked.TargetWorldSize() + target.TargetWorldSize()) / 2 * params->SwapRadiusPercent;
    if (distance < reach) _animations.SwapStickers(target, picked);
}

void StickersMergeInputHandler::ShakeSwapCandidate(const Sticker& picked) {
    constexpr float Strength = 0.05f, Duration = 0.5f;
    Sticker* found = Find(config::MergeFinderMethod::Default, picked, picked.MainSpriteView().WorldPosition(),
                          RadiusPercent, _stickers.GetActiveStickers());
    if (!found || _shakingSticker == found) return;
    StopShake();
    _shakingSticker = found;
    _shakingTween = ShakePosition(found->MainSpriteView(), Strength / found->BaseViewScale(), Duration)
                        .SetLoops(-1)
                        .Link(found->GetNode(), true)
                        .Play();
}

void StickersMergeInputHandler::StopShake() {
    _shakingTween.Kill();
    if (Ref<Sticker> sticker = std::exchange(_shakingSticker, nullptr))
        sticker->MainSpriteView().SetPosition(Vec2(0));
}

void StickersMergeInputHandler::Forget(const Sticker& sticker) {
    if (Picked() == &sticker) Drop(true);
}

void StickersMergeInputHandler::SetGlow(const Sticker& picked, bool glows) {
    for (Sticker* sticker : _stickers.GetActiveStickers())
        if (sticker != &picked && sticker->IsCanMerge(picked)) sticker->SetGlow(glows);
}

bool TrashZone::TryDelete(Sticker& sticker) {
    if (!sticker.IsCanDelete()) return false;
    OnDelete.Raise(sticker);
    return true;
}

void TrashZone::SetActiveView(bool active) {
    if (_activeView) _activeView->SetActive(active);
}

void TrashZone::OnCreated() {
    _input.AddTrashZone(*this);
    SetActiveView(false);
    if (auto* button = GetNode().Get<ui::ScaleButton>())
        Keep(button->Clicked.Subscribe([this] { OnClick.Raise(); }));
}

void TrashZone::OnFrame() {
    const Sticker* picked = _input.Picked();
    SetActiveView(picked && picked->IsCanDelete() && _input.IsOver(*this, *picked));
}

void ClickInput::OnFrame() {
    // Many people rest their finger for two tenths of a second when they tap.
    constexpr float ClickDelay = 0.3f, MaxDistanceForDeclineClick = 50;
    _timeLeft -= Time::Delta();
    if (const Pointer* pointer = NewPointer()) {
        _clickable = StickerAt(View::ScreenToWorld(pointer->began));
        _pointer = pointer->id;
        _timeLeft = ClickDelay;
    }
    const Pointer* pointer = Input::Find(_pointer);
    if (!_clickable || !IsOver(pointer)) return;
    Ref<Sticker> clicked = std::exchange(_clickable, nullptr);
    if (!pointer || pointer->phase == PointerPhase::Cancelled || _timeLeft <= 0 ||
        glm::distance(pointer->screen, pointer->began) > MaxDistanceForDeclineClick)
        return;
    if (clicked->Kind().OnClick) clicked->Kind().OnClick(*clicked);
    if (clicked) OnClick.Raise(*clicked);
}

}  // namespace board
