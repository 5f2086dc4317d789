/*
 * Draws a text section of the story's page: written out, as rows of dots while it is closed, or
 * being written by a pencil. Changes of look go through SetText, which stops the typing and
 * forgets the letters' alphas. ShowOpenAnimation fills the alphas with 0 and starts Write, which
 * moves the pencil and raises the alpha of the letters it has passed. OnFrame fades in the letters
 * whose alpha is above 0, so _letterAlphas is the link between the two.
 */
#include "events/story/story_text.h"

#include <algorithm>
#include <cmath>

#include "engine/time.h"

namespace events {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

// A text takes CharDelay for each letter, 6 seconds for 200, not counting the pauses at new lines.
constexpr float CharDelay = 0.03f, CharFadeDuration = 0.03f, CharFadeStartAlpha = 0.01f;
constexpr float NewLineDuration = 0.3f, PencilFadeDuration = 0.5f;
constexpr float PencilRotate = 10, PencilRotateDuration = 0.15f;
constexpr EaseKind TypingEase = EaseKind::OutQuart, PencilEase = EaseKind::OutQuart;
constexpr Vec2 PencilOffset{5, 0};

constexpr float Side = 6;
constexpr Color Rule = Color::Hex(0xf3d9ae), Dots = Color::Hex(0xc9a89a);

TextStyle Writing() {
    TextStyle style = Theme::Text(45);
    style.heavy = false;
    style.align = Align::Left;
    style.vertical = VerticalAlign::Top;
    style.lineSpacing = 1.1f;
    style.smallest = 28;
    style.marks = false;
    return style;
}

/// Dots are narrower than letters, so larger ones keep the words' length.
TextStyle Dotted() {
    constexpr float Growth = 1.8f;
    TextStyle style = Writing();
    style.color = Dots;
    style.size *= Growth;
    // Keeps the lines as far apart as in the written text: 45 times 1.1 is 49.5, and so is 81
    // times about 0.61.
    style.lineSpacing /= Growth;
    return style;
}

/// Replaces every UTF-16 unit of the text by a dot, and keeps the lines.
std::string Masked(const Label& written) {
    std::string masked;
    int letter = 0;
    for (const char byte : written.Text()) {
        const auto unit = static_cast<unsigned char>(byte);
        // A byte of this form continues a character whose first byte has already given its dot.
        if ((unit & 0xc0) == 0x80) continue;
        const bool isLineEnd = written.LetterLine(letter + 1) > written.LetterLine(letter - 1);
        // A first byte from 0xf0 up begins a character of two UTF-16 units, hence two dots. A
        // space where the line wraps becomes a line break, because dots would wrap elsewhere.
        // "Once upon a", wrapped before its last word, gives four dots, a space, four dots, a
        // break and one dot.
        masked += byte != ' ' ? (unit >= 0xf0 ? ".." : ".") : letter > 0 && isLineEnd ? "\n" : " ";
        ++letter;
    }
    return masked;
}

}  // namespace

// Must use the style and the side margins that Create uses, or the section won't fit its text.
float TextSectionView::HeightOf(const std::string& text, float width) {
    return Label(text, Writing()).PreferredSize(width - 2 * Side).y;
}

TextSectionView& TextSectionView::Create(Node& parent, const Placement& placement, std::string text) {
    Node& node = parent.AddChild("Text", placement);
    auto& section = node.Add<TextSectionView>();
    section._text = std::move(text);
    section._label = ui::AddText(node, section._text, Place::Fill(Side, 0, Side, 0), Writing());
    // Draws a ruled line below every line of text.
    for (int i = 0, line = -1; i < section._label->LetterCount(); ++i)
        if (section._label->LetterLine(i) > line) {
            line = section._label->LetterLine(i);
            const float y = section._label->LetterBox(i).min.y - node.Rect().max.y - 4;
            ui::AddPanel(node, Place::TopStrip(4, -y), {.top = Rule, .bottom = Rule, .radius = 2})
                .SetCatchesInput(false);
        }
    // The ruled lines were added after the label and would cover it. The pencil is added later
    // still and lies over both.
    section._label->GetNode().MoveToTop();
    auto& pencil = ui::AddPicture(node, "writing_pencil", {0, 0}, Vec2(170));
    pencil.SetCatchesInput(false);
    section._pencil = pencil.GetNode();
    // The point near the picture's upper left corner is what is placed at the letters and what the
    // pencil turns about.
    section._pencil->SetPivot({0.1f, 0.9f});
    section._pencil->SetActive(false);
    return section;
}

void TextSectionView::SetText(const std::string& text, const TextStyle& style) {
    // Write indexes the alphas as long as it runs, so it has to stop before they are cleared.
    _typing.Stop();
    _letterAlphas.clear();
    _label->SetStyle(style);
    _label->SetText(text);
}

void TextSectionView::ShowClosed() {
    // The written text must be back in the label first, since Masked reads its line ends and
    // RestPencil the place of its first letter. The dots come last for the same reason.
    ShowCompleted();
    RestPencil();
    SetText(Masked(*_label), Dotted());
}

void TextSectionView::ShowCompleted() {
    SetText(_text, Writing());
    _pencil->SetActive(false);
}

void TextSectionView::ShowOpenAnimation() {
    ShowCompleted();
    // The pencil must be drawn over the sections beside this one.
    GetNode().MoveToTop();
    const int count = _label->LetterCount();
    _letterAlphas.assign(size_t(count), 0.0f);
    _fading = 0;
    for (int i = 0; i < count; ++i) _label->SetLetterAlpha(i, 0);
    _typing = Run(Write());
}

Routine TextSectionView::Write() {
    const int count = _label->LetterCount();
    RestPencil();
    Wobble();
    float time = 0;
    for (int written = 0, line = 0; written < count;) {
        time += Time::Delta() / (CharDelay * float(count));
        // At the end the full count is taken, so rounding can't leave out the last letter.
        const int next = time < 1 ? int(Ease(TypingEase)(time) * float(count)) : count;
        if (next > written) {
            // The pencil moves to the new line before any of its letters are marked as written,
            // and the typing waits for it.
            if (_label->LetterLine(next - 1) > line) {
                line = _label->LetterLine(next - 1);
                // The wobble loops without end, so it has to be ended before the pencil is turned
                // straight.
                KillTweens(_pencil.Get());
                RotateTo(_pencil, 0, PencilRotateDuration).SetEase(PencilEase).Play();
                MoveTo(_pencil, PencilPlace(next), NewLineDuration).SetEase(PencilEase).Play();
                co_await Seconds(NewLineDuration);
                Wobble();
            }
            // The starting alpha is above 0 because OnFrame stops at the first letter with 0.
            for (; written < next; ++written) _letterAlphas[size_t(written)] = CharFadeStartAlpha;
            _pencil->SetPosition(PencilPlace(next));
        }
        co_await NextFrame();
    }
    KillTweens(_pencil.Get());
    RotateTo(_pencil, 0, PencilRotateDuration).SetEase(PencilEase).Play();
    FadeTo(_pencil, 0, PencilFadeDuration)
        .SetEase(PencilEase)
        .OnComplete([pencil = _pencil] { pencil->SetActive(false); })
        .Play();
}

void TextSectionView::RestPencil() {
    // Also ends a fade from an earlier writing, which would hide the pencil when it completes.
    KillTweens(_pencil.Get());
    _pencil->SetActive(true);
    _pencil->SetAlpha(1);
    _pencil->SetRotation(0);
    _pencil->SetPosition(PencilPlace(0));
}

void TextSectionView::Wobble() {
    RotateTo(_pencil, PencilRotate, PencilRotateDuration)
        .SetEase(EaseKind::InOutSine)
        .SetLoops(-1, LoopKind::Yoyo)
        .Play();
}

// Takes the number of letters written: 0 gives the left edge of the first letter, 5 the right edge
// of the fifth. The box is in the label's coordinates and the pencil in the section's, hence the
// conversion.
Vec2 TextSectionView::PencilPlace(int letter) const {
    const Box box = _label->LetterBox(std::max(letter - 1, 0));
    const Vec2 place{letter == 0 ? box.min.x : box.max.x, box.Center().y};
    return GetNode().ToLocal(_label->GetNode().ToWorld(place)) + PencilOffset;
}

void TextSectionView::OnFrame() {
    // Several letters may be fading at once. The loop runs from the first unfinished letter to the
    // first one not yet written. A frame of 0.015 seconds adds 0.5, so a letter goes from 0.01 to
    // 0.51 and then to 1.
    for (size_t i = size_t(_fading); i < _letterAlphas.size() && _letterAlphas[i] > 0; ++i) {
        _letterAlphas[i] = std::min(1.0f, _letterAlphas[i] + Time::Delta() / CharFadeDuration);
        _label->SetLetterAlpha(int(i), _letterAlphas[i]);
        // The minimum above gives exactly 1, so the comparison holds, and finished letters are not
        // visited again.
        if (_letterAlphas[i] == 1 && int(i) == _fading) ++_fading;
    }
}

void TextSectionView::OnDisabled() {
    // A text hidden while it is being written is complete when it is seen again. Closed sections
    // have no alphas and keep their dots.
    if (!_letterAlphas.empty()) ShowCompleted();
}

}  // namespace events
