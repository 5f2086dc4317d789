#pragma once

#include <string>
#include <vector>

#include "engine/tween.h"
#include "events/story/story_section.h"
#include "ui/widgets.h"

namespace events {

/// A passage of a story on ruled paper. While it is locked, it consists of dots, and a pencil rests on
/// it. When it is unlocked, the pencil writes it once, letter by letter.
class TextSectionView : public StoryLineSectionView {
  public:
    static TextSectionView& Create(engine::Node& parent, const engine::Placement& placement,
                                   std::string text);
    /// The height of the text on paper of this width.
    static float HeightOf(const std::string& text, float width);

    void ShowClosed() override;
    void ShowCompleted() override;
    void ShowCurrent() override { ShowCompleted(); }
    void ShowOpenAnimation() override;
    bool IsTyping() const { return _typing.IsRunning(); }

  protected:
    void OnFrame() override;
    /// A player who leaves while the text is being written finds it complete.
    void OnDisabled() override;

  private:
    void SetText(const std::string& text, const engine::TextStyle& style);
    engine::Routine Write();
    /// Lays the pencil where the text begins.
    void RestPencil();
    void Wobble();
    /// The pencil's place after this letter.
    engine::Vec2 PencilPlace(int letter) const;

    std::string _text;
    engine::Ref<engine::Label> _label;
    engine::Ref<engine::Node> _pencil;
    engine::RoutineHandle _typing;
    std::vector<float> _letterAlphas;  ///< Only used while the text is written.
    int _fading = 0;                   ///< The first letter that is not fully visible yet.
};

}  // namespace events
