#include "book/map_sticker.h"

#include <array>
#include <glm/common.hpp>

#include "book/one_burst.h"
#include "content/catalogue/level_data.h"
#include "engine/tween.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

const PasteStickerAnimationConfig& NextPasteAnimation() {
    using enum EaseKind;
    static constexpr std::array<PasteStickerAnimationConfig, 4> Animations{{
        {0.6f, 0, false, 0.45f, OutCubic},
        {0.6f, 0, true, 0.45f, OutCubic},
        {0.75f, 0, false, 0.55f, OutQuart},
        {0.75f, 0, true, 0.5f, InOutSine},
    }};
    static size_t next = 0;
    return Animations[next++ % Animations.size()];
}

StickerBookMapSticker& StickerBookMapSticker::Create(Node& map, const content::StickerBookStickerInfo& info,
                                                     int index, bool isPasted) {
    constexpr float NumberSize = 0.44f;
    Node& node = map.AddChild("Sticker");
    node.SetPosition({info.WorldPosition.X, info.WorldPosition.Y});
    node.SetScale({info.WorldScale.X, info.WorldScale.Y});
    node.SetRotation(info.WorldEulerAngles.Z);
    node.SetOrder(info.OrderInLayer);

    auto& sticker = node.Add<StickerBookMapSticker>();
    sticker._index = index;
    sticker._empty = node.AddChild("Empty");
    sticker._empty->Add<Picture>(info.WhiteAndBlackBorder);
    const auto& number = info.StickerCanvasSettings;
    TextStyle style = ui::Theme::Text(NumberSize);
    style.smallest = 0;
    style.wrap = false;
    Node& label = ui::AddText(*sticker._empty, std::to_string(index + 1),
                              Place::Center(number.CanvasPosition, Vec2(1)), style)
                      .GetNode();
    label.SetScale(number.CanvasSize);
    label.SetRotation(-info.WorldEulerAngles.Z);
    sticker._mainSprite = node.AddChild("Main").Add<Picture>(info.Color);
    sticker.SetIsPasted(isPasted);
    return sticker;
}

void StickerBookMapSticker::SetIsPasted(bool isPasted) {
    _isPasted = isPasted;
    _mainSprite->GetNode().SetActive(isPasted);
    _empty->SetActive(!isPasted);
}

Box StickerBookMapSticker::Bounds() const {
    const Sprite& sprite = _mainSprite->GetSprite();
    return Box::Around(GetNode().Position(), (sprite ? sprite->Size() : Vec2(1)) * GetNode().Scale());
}

void StickerBookMapSticker::Paste(const PasteStickerAnimationConfig& how, std::optional<Vec2> from) {
    constexpr float SnapDuration = 0.16f, Lifted = 1.12f;
    _isPasted = true;
    Node& main = _mainSprite->GetNode();
    main.SetActive(true);
    // Above its neighbours until it lies.
    const int order = GetNode().Order();
    GetNode().SetOrder(order + 1000);
    if (from) {
        main.SetWorldPosition(*from);
        MoveTo(main, Vec2(0), SnapDuration).SetEase(EaseKind::OutCubic).Play();
    }
    main.SetScale(Lifted);
    ScaleTo(main, 1, how.Duration).SetEase(EaseKind::OutBack).Play();
    const float side = how.DirectionToggle ? -1.0f : 1.0f;
    Number(how.StartShaderValue, how.EndShaderValue, how.Duration,
           [this, side](float rolled) {
               _mainSprite->SetEffect({.kind = Effect::Kind::Peel, .amount = side * rolled});
           })
        .SetEase(how.Ease)
        .OnComplete([this, order] {
            _mainSprite->SetEffect({});
            GetNode().SetOrder(order);
            SetIsPasted(true);
            Celebrate();
        })
        .Link(GetNode())
        .Play();
}

void StickerBookMapSticker::Celebrate() {
    OneBurst::Play(*GetNode().Parent(), GetNode().Position(),
                   {.sprites = {Sprites::Get("sparkle"), Sprites::Get("star_white")},
                    .colors = {ui::Theme::Yellow.light, White, ui::Theme::Coral.light, ui::Theme::MintLight},
                    .lifetimeMin = 0.4f,
                    .lifetimeMax = 0.8f,
                    .speedMin = 1.5f,
                    .speedMax = 4,
                    .sizeMin = 0.18f,
                    .sizeMax = 0.45f,
                    .drag = 3.5f,
                    .boxSize = Bounds().Size() * 0.8f},
                   18);
}

void StickerBookMapSticker::Hop() {
    constexpr float Height = 0.35f;
    Node& main = _mainSprite->GetNode();
    PunchPosition(main, {0, Height}, 0.6f, 3, 0.4f).Play();
    PunchScale(main, {-0.06f, 0.1f}, 0.6f, 3, 0.5f).Play();
}

}  // namespace book
