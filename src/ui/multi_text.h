#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "ui/widgets.h"

namespace ui {

/// One text in several labels, for a title that is drawn in layers. Each label fits the text into its own
/// rectangle.
class MultiText : public engine::Component {
  public:
    explicit MultiText(std::vector<engine::Ref<engine::Label>> texts) : _texts(std::move(texts)) {}
    virtual void SetText(std::string_view text);
    /// The first label's text.
    std::string_view Text() const;

  protected:
    std::vector<engine::Ref<engine::Label>> _texts;
};

/// Shrinks a row that has grown wider than this node, or than the given width. Each trigger makes it check
/// once, before the frame is drawn. While hidden, it checks when it is next shown.
class UIAutosizer : public engine::Component {
  public:
    explicit UIAutosizer(engine::Layout& content, float maxWidth = 0)
        : _content(content), _maxWidth(maxWidth) {}
    void TriggerAutosize() { _isPending = true; }
    void StopAutosizeRoutine() { _isPending = false; }

  protected:
    void OnLateFrame() override;

  private:
    engine::Ref<engine::Layout> _content;
    float _maxWidth;
    bool _isPending = true;
};

/// Adds pictures beside a title's text to its row, and places the text among them.
using MultiTextStructure = std::function<void(Node& row, Node& textPlace)>;

/// A title with things beside its text, in one row that shrinks as a whole to fit.
class MultiTextWithStructure : public MultiText {
  public:
    using MultiText::MultiText;
    /// Replaces the present structure.
    void Initialize(const MultiTextStructure& structure);
    void SetText(std::string_view text) override;
};
/// The styles are those of the text's layers, from back to front.
MultiTextWithStructure& AddMultiText(Node& parent, const Placement& placement,
                                     const std::vector<engine::TextStyle>& styles, float maxWidth = 0);

}  // namespace ui
