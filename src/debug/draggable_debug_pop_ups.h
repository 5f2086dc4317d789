#pragma once

#include <memory>
#include <vector>

#include "frame/popups/pop_up.h"
#include "ui/widgets.h"

namespace engine {
class TextField;
}
namespace events {
class BigStickerBookEventWrapper;
}

namespace debug {

/// Moves a window to the screen's edge when it is dropped nearby. Returns the place of its middle, counted
/// from the lower left corner.
engine::Vec2 SnapToEdges(engine::Vec2 place, engine::Vec2 size, engine::Vec2 screen, float threshold);

/// A small window of testers over the running game: dragged with a finger, it sticks to the screen's edges.
class DraggableDebugPopUp : public frame::PopUp {
  public:
    void Build() override;

  protected:
    static constexpr float SnapThreshold = 50;
    engine::Node& Window() const { return *_window; }
    /// A line of controls, the first one at the top.
    engine::Placement Line(int number, float from = 0, float to = 1) const;
    engine::TextField& AddField(const engine::Placement& place, const char* placeholder);
    engine::Label& DebugText() const { return *_debugText; }

  private:
    void Resize();
    void Snap();
    engine::Ref<engine::Node> _window;
    engine::Ref<engine::Label> _debugText;
    engine::Ref<engine::TextField> _width, _height;
};

/// The race: its times, its rivals, and points for anyone.
class RaceDraggableDebugPopUp : public DraggableDebugPopUp {
  public:
    void Build() override;
    void ShowPopUp() override;

  protected:
    void OnFrame() override;

  private:
    void ConfigureText();
    void AddScore(size_t racer);
    void SetVibration();
    engine::Ref<engine::TextField> _score, _interval;
    engine::Ref<engine::Panel> _intervalLight;
    bool _isUpdated = true;
};

/// The big sticker book: its events, and the progress of the chosen one.
class BidStickerBookDraggableDebugPopUp : public DraggableDebugPopUp {
  public:
    void Build() override;
    void ShowPopUp() override;

  protected:
    void OnFrame() override;

  private:
    void RefreshButtons();
    void SelectWrapper(std::shared_ptr<events::BigStickerBookEventWrapper> wrapper);
    void SetAllOffersDefault();
    engine::Ref<engine::Node> _buttonsParent;
    std::shared_ptr<events::BigStickerBookEventWrapper> _selectedWrapper;
    std::vector<std::pair<engine::Ref<engine::Panel>, std::shared_ptr<events::BigStickerBookEventWrapper>>>
        _buttons;
};

}  // namespace debug
