#pragma once

#include <string_view>

#include "ui/widgets.h"

namespace menu {

class ZoomInput;

/// A book's picture over the whole screen, to be looked at closely.
class PreviewPicture : public engine::Component {
  public:
    static PreviewPicture& Create(engine::Node& parent);
    /// Does nothing without a picture, which may not have arrived yet. With an action there is a button for
    /// it, which also closes the picture.
    void Show(const engine::Sprite& sprite, std::string_view levelName, std::function<void()> play = {});

  protected:
    void OnResized() override { Fit(); }

  private:
    void Build();
    void Fit();
    engine::Ref<engine::Picture> _image;
    engine::Ref<engine::Label> _levelName;
    engine::Ref<engine::Node> _rect, _playButton;
    std::function<void()> _play;
    engine::Ref<ZoomInput> _zoomInput;
};

}  // namespace menu
