#include "minigame/skin.h"

namespace minigame {

ui::MultiTextStructure FruitMergeSkinBundle::MultiTextStructureTemplate() const {
    if (!TitleSprite) return {};
    return [sprite = TitleSprite](engine::Node& row, engine::Node& textPlace) {
        const float size = textPlace.Size().y * 0.9f;
        ui::AddPicture(row, sprite, {0, 0}, engine::Vec2(size)).GetNode().SetSiblingIndex(0);
        ui::AddPicture(row, sprite, {0, 0}, engine::Vec2(size));
    };
}

}  // namespace minigame
