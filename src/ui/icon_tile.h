#pragma once

#include "ui/widgets.h"

namespace ui {

/// What stands at a board's edge for something that runs for some time: a coloured tile with a picture, and a
/// pill with the time below it.
struct IconTile {
    static constexpr Vec2 Size{158, 160};
    engine::Picture& icon;
    engine::Label& time;
};
/// Made in the node, which has that size.
IconTile AddIconTile(Node& node, const Theme::Candy& candy, engine::Sprite icon = {});

}  // namespace ui
