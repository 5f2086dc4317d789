#pragma once

#include "engine/input.h"
#include "engine/visuals.h"

namespace engine {

/// A line of text that the player can change: a tap begins, a tap elsewhere or Enter ends it. Its node has a
/// rectangle and catches the taps. The text is shown as it stands, without marks.
class TextField : public Component {
  public:
    struct Options {
        TextStyle style;
        std::string placeholder;
        /// In 16-bit units; 0: any length.
        int mostUnits = 0;
        /// Letters for which it answers false are not taken.
        std::function<bool(uint32_t letter)> isAllowed;
    };
    explicit TextField(Options options) : _options(std::move(options)) {}

    /// Whenever the text is another one; also by SetText.
    Signal<const std::string&> Changed;
    /// The player has stopped writing; carries the text as it is then.
    Signal<const std::string&> Submitted;

    std::string Text() const;
    void SetText(std::string_view text);
    void SetTextWithoutNotify(std::string_view text);
    /// Writing begins, at the end of the text.
    void Focus();
    void Unfocus();
    bool IsFocused() const { return _isFocused; }

  protected:
    void OnAttached() override;
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { Unfocus(); }

  private:
    void Insert(std::string_view text);
    void Press(Key key);
    void Erase(size_t from);
    void MoveCaret(size_t place);
    void PutCaretAt(const Pointer& pointer);
    void Show();

    Options _options;
    std::u32string _letters;
    size_t _caret = 0;
    Ref<Label> _label, _placeholder;
    Ref<Node> _line;
    bool _isFocused = false;
    double _blinksSince = 0;
};

}  // namespace engine
