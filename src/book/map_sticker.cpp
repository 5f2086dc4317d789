#include "book/map_sticker.h"

#include "content/catalogue/level_data.h"
#include "engine/tween.h"
#include "ui/particle_animation.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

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
    _mainSprite->GetNode().SetActive(isPasted);
    _empty->SetActive(!isPasted);
}

Box StickerBookMapSticker::Bounds() const {
    const Sprite& sprite = _mainSprite->GetSprite();
    return Box::Around(GetNode().Position(), (sprite ? sprite->Size() : Vec2(1)) * GetNode().Scale());
}

void StickerBookMapSticker::ShowMainSticker() {
    SetIsPasted(true);
    ui::UiParticleAnimation::Create(
        *GetNode().Parent(), GetNode().Position(),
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
        AboveStickers)
        .StartEffect(18);
}

void StickerBookMapSticker::Hop() {
    constexpr float Height = 0.35f;
    Node& main = _mainSprite->GetNode();
    PunchPosition(main, {0, Height}, 0.6f, 3, 0.4f).Play();
    PunchScale(main, {-0.06f, 0.1f}, 0.6f, 3, 0.5f).Play();
}

}  // namespace book
