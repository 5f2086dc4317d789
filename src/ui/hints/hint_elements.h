#pragma once

#include <functional>
#include <string_view>

#include "ui/widgets.h"

namespace ui {

/// White with a dark outline: readable over everything.
engine::TextStyle HintText(float size);

/// A banner that slides in from above the screen, stays for a moment and leaves the same way.
class HintNotificationPanel : public engine::Component {
  public:
    static HintNotificationPanel& Build(Node& parent);
    void Show(std::string_view message, std::function<void()> callback);

  private:
    engine::Ref<engine::Label> _messageText;
    float _moveDuration = 0.5f, _delayBeforeHide = 1;
};

/// A picture with a few letters beside it that pops up, rises and fades.
class HintIconWithTextContainer : public engine::Component {
  public:
    static HintIconWithTextContainer& Build(Node& parent);
    void Animation(std::string_view text, engine::Sprite sprite, Vec2 startWorldPosition,
                   Vec2 endWorldPosition, std::function<void()> onComplete);

  private:
    engine::Ref<engine::Label> _text;
    engine::Ref<engine::Picture> _image;
    float _startScale = 0.3f, _endScale = 1, _scaleDuration = 0.25f;
    float _interval = 0.3f, _moveDuration = 0.8f, _fadeDuration = 0.8f;
};

}  // namespace ui
