/*
 * Builds a switch out of a coloured background, a track inset by the rim and a knob, and moves the
 * knob by changing its pivot alone. A tap calls Set and then raises Switched, while Set called
 * from code only updates the look.
 */
#include "ui/toggle.h"

#include "engine/tween.h"

namespace ui {

using engine::EaseKind;
using engine::Place::Fill;

Toggle& AddToggle(Node& parent, const Placement& placement, bool isOn) {
    constexpr float Rim = 6;
    auto& background = AddPanel(parent, placement, {.radius = 999});
    Node& node = background.GetNode();
    auto& toggle = node.Add<Toggle>();
    toggle._background = background;
    // The knob fills one half. Its pivot, which stands in the middle, decides which.
    Node& track = node.AddChild("Track", Fill(Rim, Rim, Rim, Rim));
    Node& slider = track.AddChild("Slider", {.anchorMin = {0.5f, 0}, .anchorMax = {0.5f, 1}});
    // At a width of 110 the track is 98 wide and the knob 49, exactly half. This needs a placement
    // with a width of its own, not one stretched by anchors.
    slider.SetSize({placement.size.x / 2 - Rim, 0});
    slider.Add<engine::Panel>(Theme::Pill()).SetCatchesInput(false);
    toggle._slider = slider;
    node.Add<ScaleButton>([&toggle] {
        toggle.Set(!toggle.IsOn());
        toggle.Switched.Raise(toggle.IsOn());
    });
    toggle._isOn = isOn;
    // Places the knob at once, without a slide or a signal.
    toggle.Show(0);
    return toggle;
}

void Toggle::Set(bool value) {
    if (std::exchange(_isOn, value) != value) Show(0.2f);
}

void Toggle::Show(float duration) {
    const engine::Color color = (_isOn ? Theme::Green : Theme::Grey).deep;
    // Pivot 0 puts the knob to the right of the middle, pivot 1 to the left.
    const Vec2 pivot{_isOn ? 0 : 1, 0.5f};
    // A second tap during the slide starts from where the knob is. Both tweens below carry `this`
    // as their target so that this call finds them.
    engine::KillTweens(this);
    if (duration <= 0) {
        _background->SetColor(color);
        return _slider->SetPivot(pivot);
    }
    engine::ColorTo(_background->GetNode(), color, duration).SetUnscaled().SetTarget(this).Play();
    engine::PivotTo(_slider, pivot, duration).SetEase(EaseKind::OutQuad).SetUnscaled().SetTarget(this).Play();
}

}  // namespace ui
