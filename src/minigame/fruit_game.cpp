#include "minigame/fruit_game.h"

#include <algorithm>
#include <glm/common.hpp>

#include "board/board_space.h"
#include "board/sticker.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/time.h"
#include "minigame/fruit.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"
#include "ui/turns.h"

namespace minigame {

using namespace engine;

namespace {

/// Where the box stood when its fruits were stored: another screen, or a banner, moves and shrinks it.
const frame::SavedRecord<frame::CustomTransform> SavedBox("fall_stickers_event_box");

/// Moves the stored fruits to where the box stands now, and into it: they may have been stored in the middle
/// of a shuffle.
void MoveInto(const Node& box, board::ActiveStickersSaveData& data) {
    const frame::CustomTransform was = SavedBox.Value();
    constexpr float Margin = 0.25f, HighestPlace = 6;
    const Vec2 place{was.WorldPosition.X, was.WorldPosition.Y};
    for (board::ActiveStickerInfo& info : data.ActiveStickerInfos) {
        auto& position = info.CustomTransform.WorldPosition;
        const Vec2 lay = (Vec2(position.X, position.Y) - place) / std::max(0.1f, was.LocalScale.X);
        const Vec2 now = box.ToWorld(glm::clamp(lay, BoxWrapper::Inside.min + Margin,
                                                {BoxWrapper::Inside.max.x - Margin, HighestPlace}));
        position.X = now.x;
        position.Y = now.y;
    }
}

FruitInBox Describe(const board::Sticker& fruit) {
    const float y = fruit.GetNode().Position().y, half = fruit.TargetWorldSize() / 2;
    return {y - half, y + half, CollisionMergeSticker::Of(fruit)->IsAvailable()};
}

/// The hand always gets its next fruit, however full the box is.
class FruitMergeCanEmitInformer : public board::CoreCanEmitInformer {
  public:
    FruitMergeCanEmitInformer(const board::Board& board, const BoxWrapper& box)
        : CoreCanEmitInformer(board), _board(board), _box(box) {}
    bool CanEmit() override { return true; }
    bool IsNoSpace() override {
        return _box.IsNoSpace() &&
               std::ranges::any_of(_board.Stickers().GetActiveStickers(), [](const auto* fruit) {
                   return PlaceAtLine(Describe(*fruit), BoxWrapper::MaxTopLine) == LinePlace::Above;
               });
    }
    bool IsNoSpace(float) override { return false; }

  private:
    const board::Board& _board;
    const BoxWrapper& _box;
};

}  // namespace

StickerEnginFallStickersEvent& StickerEnginFallStickersEvent::Create(Node& parent,
                                                                     content::IStickerBooksInformer& informer,
                                                                     Options options) {
    Node& node = parent.AddChild("Engine");
    auto& engine = node.Add<StickerEnginFallStickersEvent>(informer, std::move(options));
    engine.Build();
    return engine;
}

StickerEnginFallStickersEvent::StickerEnginFallStickersEvent(content::IStickerBooksInformer& informer,
                                                             Options options)
    : _informer(informer),
      _options(std::move(options)),
      _emitCalculator(
          _options.settings.SpawnSettings, _options.eventId, [this] { return HighestStage(); },
          Random::Shared()) {}

StickerEnginFallStickersEvent::~StickerEnginFallStickersEvent() = default;

void StickerEnginFallStickersEvent::Build() {
    _box = BoxWrapper::Create(GetNode(), _options.look, _options.holder);
    auto kind = std::make_shared<board::StickerKind>(
        CollisionMergeSticker::MakeKind(_options.settings._fallStickers));
    _board =
        board::Board::Create(_box->Arena(), _informer,
                             {.saveKey = SaveKey,
                              .area =
                                  [box = _box] {
                                      return engine::Box{box->Arena().ToWorld(BoxWrapper::Inside.min),
                                                         box->Arena().ToWorld(BoxWrapper::Inside.max)};
                                  },
                              .kindOf =
                                  [kind](std::string_view templateId) {
                                      using board::StickerTemplateIdConventions::CollisionStickerTemplateId;
                                      return templateId == CollisionStickerTemplateId ? kind.get() : nullptr;
                                  },
                              .canEmitInformer =
                                  [box = _box](const board::Board& board) {
                                      return std::make_unique<FruitMergeCanEmitInformer>(board, *box);
                                  },
                              .place = [](board::Sticker&) {},
                              .isRegisteredAtOnce = false,
                              .dropsCollected = false,
                              .hasWalls = false});
    Keep(_board->Saving.Subscribe([this] { SavedBox.SetValue(frame::CustomTransform::Of(_box->Arena())); }));
    _hand = _box->Arena().Add<FallStickersInputHandler>(*_box);
    Keep(_hand->OnDrop.Subscribe([this](CollisionMergeSticker& fruit) {
        _box->SetActiveTrajectory(false);
        if (!_board->IsStored()) Store();
        _board->Register(fruit.Sticker());
        Emit();
    }));
    Keep(_hand->PickedObjectShowed.Subscribe([this] {
        // A booster may be at work since the last fruit fell.
        _box->SetActiveTrajectory(_hand->IsFree());
        if (auto* fruit = _hand->PickedObject()) FruitScale(fruit->Sticker().MainSpriteView(), 1);
    }));
}

void StickerEnginFallStickersEvent::Restore(bool isNewRun) {
    if (!isNewRun) {
        board::ActiveStickersSaveData saved = _board->GetSavedData();
        MoveInto(_box->Arena(), saved);
        _board->Spawn(saved);
        _board->SetCanSave(true);
    }
    _isRunning = true;
    Emit();
}

void StickerEnginFallStickersEvent::Emit() {
    using board::StickerTemplateIdConventions::CollisionStickerTemplateId;
    const auto [from, seenSize] =
        _tube ? _tube() : std::pair(_box->Arena().ToWorld({_box->HolderX(), BoxWrapper::HolderTips}), 0.3f);
    const int stage = _emitCalculator.CalculateEmitIdData();
    board::Sticker* fruit = _board->SpawnElementFromEmitter(_options.stickerBookId, 0,
                                                            std::string(CollisionStickerTemplateId), stage);
    if (fruit) _hand->SetPickedObject(*CollisionMergeSticker::Of(*fruit), from, seenSize);
}

int StickerEnginFallStickersEvent::HighestStage() const {
    int highest = 0;
    for (const board::Sticker* fruit : Fruits()) highest = std::max(highest, fruit->CurrentStageIndex());
    return highest;
}

std::vector<board::Sticker*> StickerEnginFallStickersEvent::GetStickerUpperPos(float height) const {
    std::vector<board::Sticker*> found;
    for (board::Sticker* fruit : Fruits())
        if (fruit->GetNode().Position().y >= height) found.push_back(fruit);
    return found;
}

void StickerEnginFallStickersEvent::OnFrame() {
    if (!_isRunning || _isLose) return;
    _watched.clear();
    for (const board::Sticker* fruit : Fruits()) _watched.push_back(Describe(*fruit));
    // Fruits that are thrown about lie nowhere: afterwards the count begins anew.
    // Behind a window nobody can save the run.
    const bool isWaiting = _isShaken || (_looseState.IsCounting() && ui::IsSceneCovered());
    _looseState.Update(isWaiting ? 0 : Time::Delta(), !_isShaken && _box->IsNoSpace(), BoxWrapper::MaxTopLine,
                       _watched);
    if (_isLose) return;
    _box->SetActiveNotEnoughSpaceWarning(_looseState.IsWarning());
    for (size_t i = 0; i < _watched.size(); ++i)
        CollisionMergeSticker::Of(*Fruits()[i])
            ->TrySetBlinkingState(_looseState.IsCounting() &&
                                  PlaceAtLine(_watched[i], BoxWrapper::MaxTopLine) == LinePlace::Above);
}

void StickerEnginFallStickersEvent::Shuffle(std::function<void()> onMixed, std::function<void()> onComplete) {
    _isShaken = true;
    _onMixed = std::move(onMixed);
    _box->Shuffle(
        [this] {
            if (_isLose) return;
            if (const auto mixed = std::exchange(_onMixed, nullptr)) mixed();
            // A jerk alone would only throw up the lowest fruits. Each flies its own way, so that all change
            // places.
            Random& random = Random::Shared();
            for (board::Sticker* fruit : Fruits()) {
                fruit->Body().SetVelocity({random.Range(-5.0f, 5.0f), random.Range(3.0f, 8.0f)});
                fruit->Body().SetSpin(random.Range(-300.0f, 300.0f));
            }
        },
        [this, onComplete = std::move(onComplete)] {
            _isShaken = false;
            onComplete();
        });
}

void StickerEnginFallStickersEvent::Lose() {
    if (std::exchange(_isLose, true)) return;
    _board->SetCanSave(false);
    frame::SavedStringWrapper(SaveKey).Delete();
    SetPhysics(false);
    Lost.Raise();
}

std::function<void()> StickerEnginFallStickersEvent::SecondChance() const {
    std::vector<board::Sticker*> rest = Fruits();
    for (board::Sticker* high : GetStickerUpperPos(BoxWrapper::UpperPosition)) std::erase(rest, high);
    return [box = frame::CustomTransform::Of(_box->Arena()),
            fruits = board::ActiveStickersSaver::Describe(rest)] {
        SavedBox.SetValue(box);
        board::ActiveStickersSaver(SaveKey).SaveData(fruits);
    };
}

void StickerEnginFallStickersEvent::Resume() {
    _isLose = false;
    SetPhysics(true);
    _looseState.ResetLoose();
}

void StickerEnginFallStickersEvent::Store() {
    if (!_isLose) _board->SetCanSave(true);
}

void StickerEnginFallStickersEvent::SetPhysics(bool isActive) {
    for (board::Sticker* fruit : Fruits()) CollisionMergeSticker::Of(*fruit)->SetStill(!isActive);
}

}  // namespace minigame
