#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/input.h"
#include "engine/layout.h"
#include "engine/visuals.h"
#include "ui/theme.h"

/// The parts of which every screen is made. Each function adds one finished element to its parent and returns
/// what the caller may want to change later. Positions and sizes are canvas units.
namespace ui {

using engine::Node;
using engine::Placement;
using engine::Vec2;

/// A button that shrinks under the finger and clicks audibly, once for every click.
class ScaleButton : public engine::Component {
  public:
    explicit ScaleButton(std::function<void()> clicked = {});
    engine::Signal<> Clicked;
    void SetActiveScaleAnimation(bool active) { _isScaleAnimationActive = active; }
    /// For a button with a sound of its own.
    void SetActiveClickSound(bool active) { _isClickSoundActive = active; }
    /// A pale button has nothing to offer yet. A tap may still say why.
    void SetPale(bool isPale);
    /// A button that is not interactable looks pale and ignores fingers.
    void SetInteractable(bool interactable);
    bool IsInteractable() const { return GetNode().IsInteractable(); }
    /// Acts like a tap, with sound and event.
    virtual void Click();

    /// Plays the click sound; the audio service fills this in.
    static std::function<void()> PlayClickSound;

  protected:
    void OnCreated() override;
    void OnDisabled() override;

  private:
    void ScaleTo(float scale);
    float _scaleDuration = 0.2f, _scaleValue = 0.9f;
    bool _isScaleAnimationActive = true, _isClickSoundActive = true, _isPressed = false;
};

engine::Panel& AddPanel(Node& parent, const Placement& placement, const engine::PanelStyle& style);
engine::Picture& AddPicture(Node& parent, std::string_view sprite, Vec2 position, Vec2 size);
engine::Picture& AddPicture(Node& parent, engine::Sprite sprite, Vec2 position, Vec2 size);
engine::Label& AddText(Node& parent, std::string_view text, const Placement& placement,
                       const engine::TextStyle& style = Theme::Text());

/// A candy button with a text, a picture, or both side by side.
ScaleButton& AddButton(Node& parent, const Placement& placement, const Theme::Candy& candy,
                       std::string_view text, std::function<void()> clicked, std::string_view icon = "");
/// The content of a button without the button: text and picture in the middle together.
void FillButton(Node& node, std::string_view text, std::string_view icon = "",
                const Theme::Candy& ground = Theme::Green);
/// The small square button with a picture only.
ScaleButton& AddIconButton(Node& parent, const Placement& placement, const Theme::Candy& candy,
                           std::string_view icon, std::function<void()> clicked);

/// "1,240".
std::string Grouped(int number);

/// A bar that fills, with an optional text on it. SetProgress glides there.
class ProgressBar : public engine::Component {
  public:
    void SetProgress(float progress, float duration = 0.3f);
    float Progress() const { return _progress; }
    void SetText(std::string_view text);

  private:
    friend ProgressBar& AddProgressBar(Node&, const Placement&, const Theme::Candy&, float);
    engine::Ref<engine::Panel> _fill;
    engine::Ref<engine::Label> _label;
    float _progress = 0;
};
ProgressBar& AddProgressBar(Node& parent, const Placement& placement,
                            const Theme::Candy& candy = Theme::Green, float textSize = Theme::Tiny);

/// A column that scrolls: put the rows under its Content(), one below the other.
engine::Scroll& AddList(Node& parent, const Placement& placement, float spacing = 24);

/// The whole screen in mint with soft light, the ground of every scene.
Node& AddBackground(Node& parent);
/// An invisible area that answers fingers. A Touch alone would never be hit.
engine::Touch& AddTouchArea(Node& parent, const Placement& placement);
/// Dims what lies behind and catches every finger.
Node& AddShade(Node& parent);

}  // namespace ui
