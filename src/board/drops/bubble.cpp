/*
 * Wraps a kind of sticker so that it comes closed in a timed bubble, and runs that bubble on the
 * sticker's node. InBubble copies the kind and chains its callbacks: Build adds the Bubble
 * component, Prepare closes it and StageShown fits it to the sticker. While it is closed, OnFrame
 * drives the wobble and the timer. SetBubble(false) opens it and leaves the sticker in place,
 * whereas the end of the timer destroys the sticker through Burst.
 */
#include "board/drops/bubble.h"

#include <algorithm>
#include <cmath>

#include "board/board.h"
#include "board/effects_pool.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "frame/audio_service.h"
#include "frame/math_utils.h"
#include "frame/time_utils.h"

namespace board {

using namespace engine;

namespace {

constexpr float BubbleMultiplier = 1.5f;

// BubbleTime is the seconds left at the moment BubbleTimeSave; restoring takes off the time passed
// since, unless IsTimeStopped.
struct BubbleSaveData {
    float BubbleTime = 0;
    bool IsHasBubble = false;
    frame::TimeSave BubbleTimeSave;
    bool IsTimeStopped = false;
    RECORD(BubbleTime, IsHasBubble, BubbleTimeSave, IsTimeStopped)
};

}  // namespace

bool IsInBubble(const Sticker& sticker) {
    const auto* bubble = sticker.GetNode().Get<StickerInBubble>();
    return bubble && bubble->IsHasBubble();
}

bool IsInBubble(const ActiveStickerInfo& stored) {
    const auto save = frame::TryFromJson<BubbleSaveData>(stored.UniqueSavesJson.value_or(""));
    return save && save->IsHasBubble;
}

StickerKind InBubble(const char* name, const StickerKind& kind, Bubble::Terms terms) {
    const auto bubble = [](const Sticker& sticker) { return sticker.GetNode().Get<Bubble>(); };
    StickerKind bubbled = kind;
    bubbled.Name = name;
    bubbled.Density = 0.4f;
    // These lambdas hold copies of the wrapped kind's callbacks, not a reference to the kind,
    // which may be a temporary, as it is for CustomStickerInBubble.
    bubbled.Build = [build = kind.Build, terms = std::move(terms)](Sticker& sticker) {
        if (build) build(sticker);
        sticker.GetNode().Add<Bubble>(sticker, terms);
    };
    bubbled.Prepare = [prepare = kind.Prepare, bubble](Sticker& sticker,
                                                       content::StickerInitializeData& data) {
        if (prepare && !prepare(sticker, data)) return false;
        bubble(sticker)->SetBubble(true);
        return true;
    };
    bubbled.StageShown = [stageShown = kind.StageShown, bubble](Sticker& sticker) {
        if (stageShown) stageShown(sticker);
        bubble(sticker)->Fit();
    };
    bubbled.Landed = [landed = kind.Landed, bubble](Sticker& sticker) {
        if (IsInBubble(sticker))
            bubble(sticker)->Land();
        else if (landed)
            landed(sticker);
    };
    bubbled.IsCanDragAndDrop = [isCan = kind.IsCanDragAndDrop](const Sticker& sticker) {
        return !IsInBubble(sticker) && (!isCan || isCan(sticker));
    };
    // This stays so after the bubble has been opened, as the answer doesn't depend on its state.
    bubbled.IsCanDelete = [](const Sticker&) { return false; };
    bubbled.IsCanMerge = [isCan = kind.IsCanMerge](const Sticker& sticker, const Sticker& other) {
        return !IsInBubble(sticker) && !IsInBubble(other) && (!isCan || isCan(sticker, other));
    };
    bubbled.GetUniqueSavesJson = [bubble](const Sticker& sticker) {
        return bubble(sticker)->GetUniqueSavesJson();
    };
    bubbled.HandleUniquesSaves = [handle = kind.HandleUniquesSaves, bubble](Sticker& sticker,
                                                                            const std::string& json) {
        // Restoring the bubble can destroy the sticker, so the reference is tested before the
        // wrapped kind gets its turn.
        const engine::Ref<Sticker> restored = sticker;
        bubble(sticker)->HandleUniquesSaves(json);
        if (handle && restored) handle(sticker, json);
    };
    return bubbled;
}

Bubble::Bubble(Sticker& sticker, Terms terms) : _sticker(sticker), _terms(std::move(terms)) {
    _timer.OnEnd = [this] { Burst(); };
    _view = sticker.GetNode().AddChild("Bubble", false);
    _view->Add<Picture>("bubble");
    sticker.GetNode().GetInParents<Board>()->Effects().SpawnBubbleIdleEffect({0, 0}, *_view);
}

void Bubble::Close(float seconds) {
    constexpr float Floating = 0.35f;
    // Must be set before Fit, which does nothing while there is no bubble.
    _isHasBubble = true;
    _sticker.Body().SetGravityScale(Floating);
    _view->SetActive(true);
    _timer.Start(seconds);
    Fit();
}

// A target size of 0.6 gives a bubble of 0.9 and passes 0.432 to the body's circle, so neighbours
// collide with the bubble and not with the sticker inside.
void Bubble::Fit() {
    if (!_isHasBubble) return;
    const float size = _sticker.TargetWorldSize() * BubbleMultiplier;
    _viewScale = frame::MathUtils::CalculateScale(*_view->Get<Picture>()->GetSprite(), size);
    _sticker.Body().SetShape(Shape::Circle(size * 0.48f));
}

// Asking for the state it already has restarts no timer and doesn't call Opened.
void Bubble::SetBubble(bool hasBubble) {
    if (hasBubble == _isHasBubble) return;
    if (hasBubble) return Close(_terms.Seconds(_sticker));
    Open();
    if (_terms.Opened) _terms.Opened(_sticker);
}

void Bubble::Open() {
    _isHasBubble = false;
    _timer.Break();
    _view->SetActive(false);
    _sticker.Body().SetGravityScale(1);
    _sticker.FitBody();
    if (auto* board = GetNode().GetInParents<Board>()) {
        board->Effects().SpawnOpenBubbleEffect(GetNode().WorldPosition());
        board->SaveThisFrame();
    }
}

void Bubble::SetBubbleTimerStopped(bool isStopped) {
    // Goes on only for a real change: stopping a timer that runs, or starting one that doesn't.
    if (!_isHasBubble || isStopped != _timer.TimerStarted()) return;
    isStopped ? _timer.Break() : _timer.Start(BubbleTime());
    GetNode().GetInParents<Board>()->SaveThisFrame();
}

// Calls Open directly and not SetBubble, so Opened, which is for the player's own opening, doesn't
// run.
void Bubble::Burst() {
    frame::PlaySound(frame::KindOfSound::OpenBubble);
    Open();
    _sticker.DestroySticker();
}

void Bubble::OnFrame() {
    if (!_isHasBubble) return;
    // The bubble's gleam stays on top however the sticker rolls.
    _view->SetRotation(-GetNode().Rotation());
    Wobble();
    _timer.Tick(Time::Delta());
}

void Bubble::Wobble() {
    constexpr float AtRest = 0.015f, Calming = 0.12f, Speed = 9;
    // A landing sets the swing to 0.12, which fades to the resting 0.015 in 0.875 seconds; width
    // and height swing in opposite directions.
    _wobble = std::max(_wobble - Calming * Time::Delta(), AtRest);
    const float swing = _wobble * float(std::sin(Time::Now() * Speed));
    _view->SetScale(Vec2(1 + swing, 1 - swing) * _viewScale);
}

void Bubble::Land() {
    constexpr float Hard = 0.12f;
    _wobble = Hard;
    frame::PlaySound(frame::KindOfSound::BallLanded);
}

services::Product Bubble::GetProduct() const {
    return {
        .items = {{BubbleAnalyticName() + "_" + std::to_string(_sticker.CurrentStageIndex()), "sticker", 1}}};
}

std::string Bubble::GetUniqueSavesJson() const {
    // An opened bubble has no running timer either, so the flag is set only while the bubble is
    // closed.
    return frame::ToJson(BubbleSaveData{BubbleTime(), _isHasBubble, frame::TimeUtils::NowTime(),
                                        _isHasBubble && !_timer.TimerStarted()});
}

void Bubble::HandleUniquesSaves(const std::string& json) {
    if (json.empty()) return;
    const auto save = frame::TryFromJson<BubbleSaveData>(json);
    if (!save || !save->BubbleTimeSave.IsValid()) return _sticker.DestroySticker();
    if (!save->IsHasBubble) return SetBubble(false);
    const double passed = save->IsTimeStopped ? 0 : save->BubbleTimeSave.SecondsToNow();
    // With 200 seconds saved, 50 passed leave 150, and 260 passed leave 0 rather than -60.
    Close(std::clamp(save->BubbleTime - float(passed), 0.0f, _timer.MaxTime()));
    // Close has just started the timer, so a stopped one has to be halted again.
    if (save->IsTimeStopped) _timer.Break();
}

}  // namespace board
