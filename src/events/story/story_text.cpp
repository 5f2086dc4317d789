#include "events/story/story_text.h"

#include <algorithm>
#include <cmath>

#include "engine/time.h"
#include "ui/idle.h"

namespace events {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr float CharDelay = 0.03f, CharFadeDuration = 0.03f, NewLineDuration = 0.3f,
                PencilFadeDuration = 0.5f;
constexpr float FollowSpeed = 16;
constexpr Color Rule = Color::Hex(0xf3d9ae), Dots = Color::Hex(0xc9a89a);

TextStyle Writing() {
    TextStyle style = Theme::Text(42);
    style.align = Align::Left;
    style.vertical = VerticalAlign::Top;
    style.lineSpacing = 1.25f;
    style.smallest = 28;
    style.marks = false;
    return style;
}

/// The words' shapes without their letters.
std::string Masked(const std::string& text) {
    std::string masked;
    for (const char letter : text) {
        // One dot for a letter, however many bytes it has.
        if ((letter & 0xc0) == 0x80) continue;
        masked += letter == ' ' ? " " : "•";
    }
    return masked;
}

}  // namespace

TextSectionView& TextSectionView::Create(Node& parent, const Placement& placement, std::string text) {
    Node& node = parent.AddChild("Text", placement);
    auto& section = node.Add<TextSectionView>();
    section._text = std::move(text);
    section._label = ui::AddText(node, section._text, Place::Fill(6, 0, 6, 0), Writing());
    // A rule below every line.
    for (int i = 0, line = -1; i < section._label->LetterCount(); ++i)
        if (section._label->LetterLine(i) > line) {
            line = section._label->LetterLine(i);
            const float y = section._label->LetterBox(i).min.y - node.Rect().max.y - 4;
            ui::AddPanel(node, Place::TopStrip(4, -y), {.top = Rule, .bottom = Rule, .radius = 2})
                .SetCatchesInput(false);
        }
    section._label->GetNode().MoveToTop();
    auto& pencil = ui::AddPicture(node, "pencil", {0, 0}, Vec2(130));
    pencil.SetCatchesInput(false);
    section._pencil = pencil.GetNode();
    section._pencil->SetPivot({0.12f, 0.12f});
    section._pencil->Add<ui::IdleMotion>(ui::Swing(10, 0.15f));
    section._pencil->SetActive(false);
    return section;
}

void TextSectionView::SetText(const std::string& text, Color color) {
    _typing.Stop();
    _letterAlphas.clear();
    _pencil->SetActive(false);
    TextStyle style = Writing();
    style.color = color;
    _label->SetStyle(style);
    _label->SetText(text);
}

void TextSectionView::ShowClosed() {
    SetText(Masked(_text), Dots);
}

void TextSectionView::ShowCompleted() {
    SetText(_text, Theme::Ink);
}

float TextSectionView::ShowOpenAnimation(float delay) {
    ShowCompleted();
    const int count = _label->LetterCount();
    _letterAlphas.assign(size_t(count), 0.0f);
    _fading = 0;
    for (int i = 0; i < count; ++i) _label->SetLetterAlpha(i, 0);
    _typing = Run(Write(delay));
    const int lines = count > 0 ? _label->LetterLine(count - 1) : 0;
    return float(count) * CharDelay + float(lines) * NewLineDuration;
}

Routine TextSectionView::Write(float delay) {
    co_await Seconds(delay);
    const int count = _label->LetterCount();
    MovePencilTo(0);
    _pencil->SetActive(true);
    _pencil->SetAlpha(1);
    _pencil->SetPosition(_pencilGoal);
    float written = 0;
    for (int next = 0, line = 0; next < count;) {
        written += Time::Delta() / CharDelay;
        for (; next < count && float(next) < written; ++next) {
            if (_label->LetterLine(next) > line) {
                line = _label->LetterLine(next);
                MovePencilTo(next);
                co_await Seconds(NewLineDuration);
            }
            _letterAlphas[size_t(next)] = 0.01f;
            MovePencilTo(next + 1);
        }
        co_await NextFrame();
    }
    FadeTo(_pencil, 0, PencilFadeDuration)
        .OnComplete([pencil = _pencil] { pencil->SetActive(false); })
        .Play();
}

void TextSectionView::MovePencilTo(int letter) {
    if (_label->LetterCount() == 0) return;
    const Box box = _label->LetterBox(std::clamp(letter - 1, 0, _label->LetterCount() - 1));
    const Vec2 place{letter == 0 ? box.min.x : box.max.x, box.min.y + 8};
    _pencilGoal = GetNode().ToLocal(_label->GetNode().ToWorld(place)) + Vec2(5, 0);
}

void TextSectionView::OnFrame() {
    if (_letterAlphas.empty()) return;
    _pencil->SetPosition(Lerp(_pencil->Position(), _pencilGoal, std::min(1.0f, Time::Delta() * FollowSpeed)));
    for (size_t i = size_t(_fading); i < _letterAlphas.size() && _letterAlphas[i] > 0; ++i) {
        _letterAlphas[i] = std::min(1.0f, _letterAlphas[i] + Time::Delta() / CharFadeDuration);
        _label->SetLetterAlpha(int(i), _letterAlphas[i]);
        if (_letterAlphas[i] == 1 && int(i) == _fading) ++_fading;
    }
}

void TextSectionView::OnDisabled() {
    if (!_letterAlphas.empty()) ShowCompleted();
}

}  // namespace events
