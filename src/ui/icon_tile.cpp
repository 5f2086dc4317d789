/*
 * Stacks a square button, a picture and a pill with an empty label onto a node, and returns
 * picture and label for the caller to fill.
 */
#include "ui/icon_tile.h"

namespace ui {

namespace Place = engine::Place;

IconTile AddIconTile(Node& node, const Theme::Candy& candy, engine::Sprite icon) {
    AddPanel(node, Place::At({0.5f, 1}, {0, 0}, {124, 128}), Theme::SquareButton(candy));
    auto& picture = AddPicture(node, std::move(icon), {0, 27}, Vec2(92));
    Node& pill = AddPanel(node, Place::At({0.5f, 0}, {0, 0}, {158, 54}), Theme::Pill()).GetNode();
    return {picture, AddText(pill, "", Place::Fill(14, 4, 14, 0), Theme::Text(Theme::Tiny))};
}

}  // namespace ui
