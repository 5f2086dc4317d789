#include "core/tutorials/show_mask_handler.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "engine/canvas.h"
#include "engine/input.h"
#include "engine/view.h"
#include "engine/visuals.h"
#include "ui/theme.h"

namespace core {

using namespace engine;

namespace {

/// The dimmed part is the panel's rim. It is wide enough to cover the screen wherever the panel lies, also
/// when turned.
constexpr float Rim = 3000, Radius = 48;

class MaskPanel : public Panel {
  public:
    using Panel::Panel;
    bool Hit(Vec2 local) const override {
        const Box bounds = Bounds();
        return bounds.Contains(local) && !Box{bounds.min + Vec2(Rim), bounds.max - Vec2(Rim)}.Contains(local);
    }
};

PanelStyle Style(Vec2 size, bool transparent) {
    const float radius = std::min({Radius, size.x / 2, size.y / 2});
    return {.top = Clear.WithAlpha(0),
            .bottom = Clear.WithAlpha(0),
            .radius = Rim + radius,
            .rim = Rim,
            .rimColor = transparent ? Clear : ui::Theme::Shade};
}

}  // namespace

ShowMaskHandler& ShowMaskHandler::Create(Node& parent) {
    Node& canvas = Canvas::Create(parent, "Mask");
    auto& handler = canvas.Add<ShowMaskHandler>();
    handler._window = canvas.AddChild("Window", Place::Center({}, Vec2(2 * Rim)), false);
    handler._window->Add<MaskPanel>(Style({}, true));
    handler._window->Add<Touch>();
    return handler;
}

void ShowMaskHandler::ShowMask(Vec2 worldPosition, Vec2 size, bool transparent, float rotation) {
    _window->SetSize(size + Vec2(2 * Rim));
    _window->SetRotation(rotation);
    _window->SetWorldPosition(worldPosition);
    _window->Get<Panel>()->SetStyle(Style(size, transparent));
    _window->SetActive(true);
}

void ShowMaskHandler::ShowMask(Vec2 from, Vec2 to, float widthDelta, float height, bool transparent) {
    const Vec2 way = from - to;
    const float length = glm::length(way) / View::CanvasScale();
    ShowMask((from + to) * 0.5f, {length + widthDelta, height}, transparent,
             glm::degrees(std::atan2(way.y, way.x)));
}

}  // namespace core
