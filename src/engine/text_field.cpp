/*
 * Edits one line of text as a row of code points with a caret index between 0 and their number.
 * Typed text and keys arrive through input signals and change the letters in Insert, Erase or
 * Press. Each of these goes on to MoveCaret, which bounds the index, restarts the blinking and
 * redraws through Show. Listeners hear of a change last, when text and caret already agree. All
 * fields share one reference to the field that was focused last, so that taking the focus ends
 * writing in the other.
 */
#include "engine/text_field.h"

#include <algorithm>
#include <cmath>

#include "engine/system.h"
#include "engine/time.h"
#include "engine/utf8.h"
#include "engine/view.h"

namespace engine {

namespace {
constexpr float Margin = 28;
// Stays set after Unfocus. That does no harm, since a second Unfocus of the same field returns at
// once.
Ref<TextField> focused;
}  // namespace

void TextField::OnAttached() {
    TextStyle style = _options.style;
    style.marks = style.wrap = false;
    auto add = [&](const char* name, std::string_view text) {
        // Reads the style by reference, so dimming it below changes the placeholder but not the
        // text made before.
        auto& label = GetNode().AddChild(name, Place::Fill(Margin, 0, Margin, 0)).Add<Label>(text, style);
        // Taps have to reach the field's own node, which carries the Touch.
        label.SetCatchesInput(false);
        return &label;
    };
    _label = add("Text", "");
    style.color.a *= 0.45f;
    _placeholder = add("Placeholder", _options.placeholder);
    _line = GetNode().AddChild("Caret", Place::Center({}, {5, style.size * 1.1f}), false);
    _line->Add<Panel>(PanelStyle{.top = _options.style.color, .bottom = _options.style.color, .radius = 2})
        .SetCatchesInput(false);
}

void TextField::OnCreated() {
    auto* touch = GetNode().Get<Touch>();
    if (!touch) touch = &GetNode().Add<Touch>();
    Keep(touch->Down.Subscribe([this](const Pointer& pointer) {
        Focus();
        // Must follow Focus, which puts the caret at the end when writing begins.
        PutCaretAt(pointer);
    }));
    // Every field hears all typing, and its own flag decides whether it responds.
    Keep(Input::TextEntered().Subscribe([this](const std::string& text) {
        if (_isFocused) Insert(text);
    }));
    Keep(Input::KeyPressed().Subscribe([this](Key key) {
        if (_isFocused) Press(key);
    }));
}

std::string TextField::Text() const {
    return Utf8::Text(_letters);
}

void TextField::SetTextWithoutNotify(std::string_view text) {
    _letters.clear();
    _caret = 0;
    for (const uint32_t letter : Utf8::Letters(text)) _letters.push_back(letter);
    MoveCaret(_letters.size());
}

void TextField::SetText(std::string_view text) {
    // An equal text leaves the caret where it is. A new one moves it to the end. Neither the
    // length limit nor isAllowed applies here.
    if (text == Text()) return;
    SetTextWithoutNotify(text);
    Changed.Raise(Text());
}

void TextField::Focus() {
    // The other field goes first, because its Unfocus turns typing off and would otherwise undo
    // the call below.
    if (focused && focused.Get() != this) focused->Unfocus();
    focused = this;
    Input::SetTyping(true);
    if (!std::exchange(_isFocused, true)) MoveCaret(_letters.size());
}

void TextField::Unfocus() {
    // Disabling a field that isn't being written in ends here, so Submitted isn't raised for it.
    if (!std::exchange(_isFocused, false)) return;
    Input::SetTyping(false);
    Show();
    Submitted.Raise(Text());
}

void TextField::Insert(std::string_view text) {
    int units = 0;
    for (const uint32_t letter : _letters) units += Utf8::Units(letter);
    const size_t before = _letters.size();
    for (const uint32_t letter : Utf8::Letters(text)) {
        if (letter < ' ' || (_options.isAllowed && !_options.isAllowed(letter))) continue;
        units += Utf8::Units(letter);
        // Letters put in before the limit stay. With a limit of 10 and 8 units present, pasting
        // "abc" adds "ab".
        if (_options.mostUnits > 0 && units > _options.mostUnits) break;
        _letters.insert(_letters.begin() + ptrdiff_t(_caret++), letter);
    }
    MoveCaret(_caret);
    if (_letters.size() != before) Changed.Raise(Text());
}

void TextField::Erase(size_t from) {
    if (from >= _letters.size()) return;
    _letters.erase(from, 1);
    MoveCaret(from);
    Changed.Raise(Text());
}

void TextField::Press(Key key) {
    switch (key) {
        case Key::Erase:
            if (_caret > 0) Erase(_caret - 1);
            break;
        case Key::EraseNext:
            Erase(_caret);
            break;
        case Key::Left:
            // The index is unsigned. Subtracting 1 from 0 would wrap to a huge number, which
            // MoveCaret would turn into the end of the text.
            MoveCaret(_caret - (_caret > 0));
            break;
        case Key::Right:
            MoveCaret(_caret + 1);
            break;
        case Key::Home:
            MoveCaret(0);
            break;
        case Key::End:
            MoveCaret(_letters.size());
            break;
        case Key::Copy:
            System::SetClipboard(Text());
            break;
        case Key::Paste:
            Insert(System::Clipboard());
            break;
        case Key::Enter:
        case Key::Back:
            Unfocus();
            break;
        default:
            break;
    }
}

void TextField::MoveCaret(size_t place) {
    _caret = std::min(place, _letters.size());
    _blinksSince = Time::RealNow();
    Show();
}

void TextField::PutCaretAt(const Pointer& pointer) {
    const float x = _label->GetNode().ToLocal(pointer.World()).x;
    // Counts the letters whose middle lies left of the pointer. With middles at 10, 30 and 50, a
    // tap at 35 gives place 2.
    size_t place = 0;
    while (place < _letters.size() && _label->LetterBox(int(place)).Center().x < x) ++place;
    MoveCaret(place);
}

void TextField::Show() {
    _label->SetText(Text());
    _placeholder->GetNode().SetActive(_letters.empty());
    _line->SetActive(_isFocused);
    if (!_isFocused) return;
    // The caret stands after the letter before it. In an empty field it stands where the first letter will
    // be.
    const Align align = _options.style.align;
    // Positions count from the middle: in a label 400 wide, left-aligned text begins at -200 and
    // right-aligned text at 200.
    const float side = align == Align::Left ? -0.5f : align == Align::Right ? 0.5f : 0;
    float x = _label->GetNode().Rect().Size().x * side;
    if (!_letters.empty())
        x = _caret > 0 ? _label->LetterBox(int(_caret) - 1).max.x : _label->LetterBox(0).min.x;
    _line->SetAnchoredPosition({x, 0});
}

void TextField::OnFrame() {
    if (!_isFocused) return;
    // The caret shows for the first 0.55 of each second since it last moved, so it is visible
    // right after every key.
    const double shown = std::fmod(Time::RealNow() - _blinksSince, 1.0);
    _line->SetAlpha(shown < 0.55 ? 1 : 0);
    for (const Pointer& pointer : Input::Pointers())
        if (pointer.phase == PointerPhase::Began && !GetNode().WorldRect().Contains(pointer.World()))
            return Unfocus();
}

}  // namespace engine
