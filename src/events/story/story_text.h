#pragma once

#include <string>
#include <vector>

#include "engine/tween.h"
#include "ui/widgets.h"

namespace events {

/// A passage of a story on ruled paper: dots while it is closed, and written by a pencil once, letter by
/// letter, when it is unlocked.
class TextSectionView : public engine::Component {
  public:
    static TextSectionView& Create(engine::Node& parent, const engine::Placement& placement,
                                   std::string text);

    void ShowClosed();
    void ShowCompleted();
    /// Writes after so many seconds; answers how long the writing itself takes.
    float ShowOpenAnimation(float delay = 0);
    bool IsTyping() const { return _typing.IsRunning(); }

  protected:
    void OnFrame() override;
    /// Whoever comes back reads on.
    void OnDisabled() override;

  private:
    void SetText(const std::string& text, engine::Color color);
    engine::Routine Write(float delay);
    /// Behind the letter, in the label's space.
    void MovePencilTo(int letter);

    std::string _text;
    engine::Ref<engine::Label> _label;
    engine::Ref<engine::Node> _pencil;
    engine::RoutineHandle _typing;
    engine::Vec2 _pencilGoal{0};
    std::vector<float> _letterAlphas;  ///< Only while it is written.
    int _fading = 0;                   ///< The first letter that is not yet wholly there.
};

}  // namespace events
