#pragma once

#include "engine/input.h"
#include "engine/visuals.h"

namespace engine {

/// A line of text that the player can change. Writing begins with a tap and ends with a tap elsewhere or
/// Enter. Its node needs a rectangle, which catches the taps. Marks in the text are shown as letters.
class TextField : public Component {
  public:
    struct Options {
        TextStyle style;
        std::string placeholder;
        /// The greatest length in 16-bit units; 0: any length.
        int mostUnits = 0;
        /// Letters for which this returns false are ignored.
        std::function<bool(uint32_t letter)> isAllowed;
    };
    explicit TextField(Options options) : _options(std::move(options)) {}

    /// Raised whenever the text has changed, also by SetText.
    Signal<const std::string&> Changed;
    /// Raised with the final text when the player has stopped writing.
    Signal<const std::string&> Submitted;

    std::string Text() const;
    void SetText(std::string_view text);
    void SetTextWithoutNotify(std::string_view text);
    /// Begins writing at the end of the text, and ends it in any other field. A phone may have closed its
    /// keyboard meanwhile; this opens it again.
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
