#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace events {

/// A button that slides into its place whenever it is shown, so that players notice it.
class MovableButton : public engine::Component {
  public:
    /// `start` counts from the button's place.
    MovableButton(ui::ScaleButton& okButton, engine::Vec2 start, float duration = 1);
    engine::Signal<> OnOk;

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    engine::Vec2 _startPoint, _endPoint;
    float _duration;
    engine::TweenHandle _move;
};

/// Keeps a node as wide as its parent, but no wider than this.
class MaxWidth : public engine::Component {
  public:
    explicit MaxWidth(float max = 800) : _max(max) {}

  protected:
    void OnEnabled() override;

  private:
    void Apply();
    float _max;
    engine::Connection _turned;
};

}  // namespace events
