#pragma once

#include "ui/widgets.h"

namespace ui {

/// The icon at a board's edge for an event or an offer: a coloured tile with a picture, and a pill with the
/// time below it.
struct IconTile {
    static constexpr Vec2 Size{158, 160};
    engine::Picture& icon;
    engine::Label& time;
};
/// Adds the tile to a node, which must have IconTile::Size.
IconTile AddIconTile(Node& node, const Theme::Candy& candy, engine::Sprite icon = {});

}  // namespace ui
