#include "book/paste_animation.h"

#include "book/map_sticker.h"

namespace book {

using namespace engine;

PasteStickerAnimationsConfig& PasteStickerAnimationsConfig::Shipped() {
    using enum EaseKind;
    static PasteStickerAnimationsConfig config({{0.6f, 0, false, 0.45f, OutCubic},
                                                {0.6f, 0, true, 0.45f, OutCubic},
                                                {0.75f, 0, false, 0.55f, OutQuart},
                                                {0.75f, 0, true, 0.5f, InOutSine}});
    return config;
}

const PasteStickerAnimationConfig& PasteStickerAnimationsConfig::GetConfig() {
    const PasteStickerAnimationConfig& config = _configs[_index];
    _index = (_index + 1) % _configs.size();
    return config;
}

PasteStickerPlane& PasteStickerPlane::Create(Node& map) {
    constexpr int Above = 1000;  // Above its neighbours until it lies.
    Node& node = map.AddChild("PasteStickerPlane");
    node.SetOrder(Above);
    auto& plane = node.Add<PasteStickerPlane>();
    plane._picture = node.AddChild("Sticker").Add<Picture>(Sprite());
    return plane;
}

void PasteStickerPlane::Play(const StickerBookMapSticker& place, const PasteStickerAnimationConfig& how,
                             std::optional<Vec2> from, std::function<void()> landed) {
    constexpr float SnapDuration = 0.16f, Lifted = 1.12f;
    Node &node = GetNode(), &sticker = _picture->GetNode();
    const Node& there = place.GetNode();
    node.SetPosition(there.Position());
    node.SetRotation(there.Rotation());
    node.SetScale(there.Scale());
    node.SetActive(true);
    _picture->SetSprite(place.MainSprite().GetSprite());

    sticker.SetPosition(Vec2(0));
    if (from) {
        sticker.SetWorldPosition(*from);
        MoveTo(sticker, Vec2(0), SnapDuration).SetEase(EaseKind::OutCubic).Play();
    }
    sticker.SetScale(Lifted);
    ScaleTo(sticker, 1, how.Duration).SetEase(EaseKind::OutBack).Play();
    const float side = how.DirectionToggle ? -1.0f : 1.0f;
    Number(how.StartShaderValue, how.EndShaderValue, how.Duration,
           [this, side](float rolled) {
               _picture->SetEffect({.kind = Effect::Kind::Peel, .amount = side * rolled});
           })
        .SetEase(how.Ease)
        .OnComplete([this, landed = std::move(landed)] {
            GetNode().SetActive(false);
            landed();
        })
        .Link(node)
        .Play();
}

void PasteStickerAnimationHandler::Initialize(Node& map) {
    constexpr int AtOnce = 3;
    _pool = engine::ObjectPool<PasteStickerPlane>({AtOnce, map, PasteStickerPlane::Create});
}

void PasteStickerAnimationHandler::DoPasteAnimationSticker(const StickerBookMapSticker& place,
                                                           std::optional<Vec2> from,
                                                           std::function<void()> landed) {
    const PasteStickerAnimationConfig& how = PasteStickerAnimationsConfig::Shipped().GetConfig();
    _lastDuration = how.Duration;
    PasteStickerPlane* plane = _pool.GetElement();
    plane->Play(place, how, from, [this, plane, landed = std::move(landed)] {
        _pool.ReturnElementToPool(*plane);
        landed();
    });
}

}  // namespace book
