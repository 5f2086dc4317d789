#include "board/sticker.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "board/animations.h"
#include "board/board.h"
#include "board/effects_pool.h"
#include "board/groups.h"
#include "board/merge_input.h"
#include "engine/physics.h"
#include "engine/tween.h"
#include "engine/visuals.h"
#include "frame/math_utils.h"

namespace board {

using namespace engine;

namespace {

constexpr float HardLanding = 1;
constexpr Color ShadowColor = Color::Hex(0x3a2a55, 0.22f);
constexpr float ShadowDrop = 0.045f;

}  // namespace

const StickerKind DefaultSticker{.Name = "Sticker"};

Sticker::Sticker(const StickerKind& kind, Board& board) : _kind(kind), _board(board) {}

Sticker& Sticker::Create(Node& parent, const StickerKind& kind, Board& board) {
    Node& root = parent.AddChild("Sticker", false);
    auto& sticker = root.Add<Sticker>(kind, board);
    sticker._body = root.Add<engine::Body>(engine::Body::Options{.density = kind.Density,
                                                                 .friction = kind.Friction,
                                                                 .bounce = kind.Bounce,
                                                                 .angularDamping = kind.AngularDamping,
                                                                 .group = Groups::Stickers});
    sticker._view = root.AddChild("View");
    // The light comes from above however the sticker lies, so the shadow's place turns against it.
    sticker._shade = sticker._view->AddChild("Shade");
    sticker._shadow = sticker._shade->AddChild("Shadow");
    sticker._shadowPicture = sticker._shadow->Add<Picture>(Sprite(), ShadowColor);
    sticker._main = sticker._view->AddChild("Main");
    sticker._mainPicture = sticker._main->Add<Picture>(Sprite());
    if (kind.Build) kind.Build(sticker);
    return sticker;
}

void Sticker::OnCreated() {
    Keep(_body->Touched.Subscribe([this](const Contact& contact) { HandleTouched(contact); }));
}

void Sticker::OnFrame() {
    const float rotation = GetNode().Rotation();
    if (rotation == _shadeRotation) return;
    _shadeRotation = rotation;
    const float angle = glm::radians(rotation);
    _shade->SetPosition(Vec2(-std::sin(angle), -std::cos(angle)) * (ShadowDrop / _baseViewScale));
}

void Sticker::Initialize(const content::StickerInitializeData& data, int stageIndex,
                         const std::string& stickerBookId, int stickerIndex, const std::string& templateId) {
    _stickerBookId = stickerBookId;
    _stickerIndex = stickerIndex;
    _templateId = templateId;
    _data = data;
    if (_data.Stages.empty() || (_kind.Prepare && !_kind.Prepare(*this, _data))) return;
    _id = stickerBookId + "_" + _data.Id;
    // The body keeps the outline of the first picture, so that a merge never pushes the neighbours about.
    TakeOutline(_data.Stages[0]);
    SetStage(std::clamp(stageIndex, 0, MaxStageIndex()));
    _isInitialized = true;
}

void Sticker::SetStage(int number) {
    _stageIndex = number;
    const Sprite& sprite = _data.Stages[size_t(std::clamp(number, 0, MaxStageIndex()))];
    _mainPicture->SetSprite(sprite);
    _shadowPicture->SetSprite(sprite);
    if (_kind.IsReshapedByStage) TakeOutline(sprite);
    Rescale();
    if (_kind.StageShown) _kind.StageShown(*this);
}

void Sticker::TakeOutline(const Sprite& sprite) {
    _outline = sprite ? sprite->outline : std::vector<Vec2>();
    _outlineScale = sprite ? frame::MathUtils::CalculateScale(*sprite, 1) : 1;
    _colliderSize = 0;
}

void Sticker::SetRim(const Effect& effect) {
    _rim = effect;
    ShowRim();
}

void Sticker::SetHighlight(const Effect& effect) {
    _highlight = effect;
    ShowRim();
}

void Sticker::SetGlow(bool glows) {
    constexpr Effect Glow{Effect::Kind::Glow, Color::Hex(0xffb300), 0.2f};
    SetHighlight(glows ? Glow : Effect{});
}

void Sticker::ShowRim() {
    Effect scaled = _highlight.kind == Effect::Kind::None ? _rim : _highlight;
    scaled.amount /= _baseViewScale;
    _mainPicture->SetEffect(scaled);
}

void Sticker::SetTargetWorldSize(float size) {
    _data.TargetWorldSize = size;
    Rescale();
}

void Sticker::Rescale() {
    const Sprite& sprite = _mainPicture->GetSprite();
    _baseViewScale = sprite ? frame::MathUtils::CalculateScale(*sprite, TargetWorldSize()) : 1;
    _view->SetScale(_baseViewScale);
    _shadeRotation = NAN;
    ShowRim();
    RescaleCollider();
}

void Sticker::FitBody() {
    _colliderSize = 0;
    RescaleCollider();
}

void Sticker::RescaleCollider() {
    if (_colliderSize == TargetWorldSize()) return;
    _colliderSize = TargetWorldSize();
    if (_kind.IsRound || _outline.size() < 3) {
        _body->SetShape(Shape::Circle(_colliderSize * 0.5f));
        return;
    }
    std::vector<Vec2> points = _outline;
    for (Vec2& point : points) point *= _outlineScale * _colliderSize;
    _body->SetShape(Shape::Polygon(std::move(points)));
}

void Sticker::RestPicture() {
    for (Node* node : {_main.Get(), _shadow.Get()}) {
        node->SetPosition(Vec2(0));
        node->SetScale(1);
    }
}

void Sticker::Reset() {
    for (Node* node : {&GetNode(), _view.Get(), _main.Get(), _shadow.Get()}) {
        KillTweens(node);
        node->SetScale(1);
    }
    RestPicture();
    AddOrderInLayer(-_currentOrderDelta);
    _main->SetLayer(Layer::Inherit);
    _rim = _highlight = {};
    ShowRim();
    _isCanDragAndDrop = _isCanDelete = true;
    SetActiveCollider(true);
    SetPhysicsActiveState(true);
    _isInitialized = _hasBouncedOnFall = false;
    _colliderSize = 0;
    if (_kind.Reset) _kind.Reset(*this);
    ++_life;
}

bool Sticker::IsCanMerge(const Sticker& other) const {
    if (_kind.MergeRule) return _kind.MergeRule(*this, other);
    return other.Id() == Id() && other._stageIndex == _stageIndex &&
           (!_kind.IsCanMerge || _kind.IsCanMerge(*this, other));
}

bool Sticker::TryMerge(Sticker& other) {
    if (!IsCanMerge(other)) return false;
    if (_kind.Merge) {
        _kind.Merge(*this, other);
        return true;
    }
    const int otherLife = other._life;
    if (IsNextStageAvailable()) {
        if (_kind.PlayMergeAnimation)
            _kind.PlayMergeAnimation(*this);
        else
            _board.Animations().MergeAnimation(*this);
        SetStage(_stageIndex + 1);
        if (_kind.SpawnParticle)
            _kind.SpawnParticle(*this);
        else
            _board.Effects().SpawnNewMergeEffect(GetNode().WorldPosition(), *_mainPicture);
        OnMerge.Raise(*this);
    } else {
        AddOrderInLayer(1);
        if (_kind.SpawnFullMergeParticle)
            _kind.SpawnFullMergeParticle(*this);
        else
            _board.Effects().SpawnFullMergeEffect(GetNode().WorldPosition(), *_mainPicture);
        OnStickerLastStageComplete.Raise(*this);
    }
    // Completing a sticker removes all its copies, and a listener may have taken this one out of the pool
    // again.
    if (other._life == otherLife) other.UseUp();
    return true;
}

void Sticker::UseUp() {
    GetNode().SetActive(false);
    OnStickerDestroyedByMerge.Raise(*this);
}

void Sticker::DestroySticker() {
    GetNode().SetActive(false);
    OnStickerDestroyed.Raise(*this);
}

bool Sticker::IsCanDragAndDrop() const {
    return _isCanDragAndDrop && (!_kind.IsCanDragAndDrop || _kind.IsCanDragAndDrop(*this));
}

bool Sticker::IsCanDelete() const {
    return _isCanDelete && (!_kind.IsCanDelete || _kind.IsCanDelete(*this));
}

void Sticker::AddOrderInLayer(int delta) {
    if (delta == 0) return;
    _currentOrderDelta += delta;
    GetNode().SetOrder(GetNode().Order() + delta);
}

void Sticker::SetActiveCollider(bool active) {
    _body->SetCollides(active);
}

void Sticker::ResetVelocity() {
    _body->SetVelocity(Vec2(0));
}

void Sticker::SetPhysicsActiveState(bool active) {
    _body->SetKind(active ? BodyKind::Dynamic : BodyKind::Kinematic);
}

void Sticker::HandleTouched(const Contact& contact) {
    if (std::exchange(_hasBouncedOnFall, true) || contact.speed <= HardLanding) return;
    // The player may have caught the sticker in its fall: then the picture follows the finger while the body
    // lands.
    if (_board.Input().Picked() == this) return;
    _board.Animations().FallAnimation(*this);
    if (_kind.Landed) _kind.Landed(*this);
}

}  // namespace board
