/*
 * Builds a small card with a masked tube and a "Next" tag, and drops each new fruit picture into
 * the tube from above. Only one fruit node exists at a time: UpdateNextSticker destroys the old
 * one before it adds another.
 */
#include "minigame/next_fruit_tube.h"

#include "engine/tween.h"
#include "minigame/fruit.h"
#include "ui/widgets.h"

namespace minigame {

using namespace engine;

NextStickerTube& NextStickerTube::Create(Node& parent, const Placement& placement) {
    Node& node = ui::AddPanel(parent, placement, ui::Theme::Card()).GetNode();
    auto& tube = node.Add<NextStickerTube>();
    tube._tube = node.AddChild("Tube", Place::Center({0, 26}, {150, 150}));
    tube._tube->Add<Mask>(30.0f);
    Node& tag = ui::AddPanel(node, Place::Center({0, -Size.y / 2 + 30}, {150, 58}),
                             ui::Theme::Badge(ui::Theme::Purple))
                    .GetNode();
    ui::AddText(tag, "Next", Place::Fill(8, 4, 8, 0), ui::Theme::OnCandy(ui::Theme::Small));
    return tube;
}

void NextStickerTube::UpdateNextSticker(const Sprite& picture) {
    constexpr float Above = 150, FallSeconds = 0.25f;
    if (_flySticker) _flySticker->Destroy();
    _flySticker = nullptr;
    // An empty picture just leaves the tube empty.
    if (!picture) return;
    // The fruit starts 150 above the centre. Its lower edge is then at 150 - 104 / 2 = 98, beyond
    // the mask's edge at 75, so it comes into view only as it falls.
    Node& fruit = ui::AddPicture(*_tube, picture, {0, Above}, Vec2(PictureSize)).GetNode();
    _flySticker = fruit;
    AnchoredMoveTo(fruit, {0, 0}, FallSeconds).SetEase(EaseKind::OutBack).Play();
    FruitScale(fruit, 1, FallSeconds * 0.8f);
}

}  // namespace minigame
