/*
 * Builds and drives the controls laid over the book's picture. OnCreated hangs the counter and the
 * zoom buttons on one zero-sized node, so FollowPicture shifts them together by moving that node
 * alone. Clicks leave through the public signals, and the numbers come in through UpdateView. The
 * next button is built hidden, and ShowNextButton brings it in.
 */
#include "book/sticker_book_pop_up.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/tween.h"
#include "frame/constants.h"

namespace book {

using namespace engine;
namespace Theme = ui::Theme;

StickerBookPopUp& StickerBookPopUp::Create(Node& parent) {
    return parent.AddChild("StickerBookPopUp", Place::Fill()).Add<StickerBookPopUp>();
}

void StickerBookPopUp::OnCreated() {
    Node& hud = GetNode();
    _line = hud.AddChild("Line", Place::At({0.5f, 0}, {0, 0}, {0, 0}));
    Node& pill = ui::AddPanel(*_line, Place::Center({0, 0}, {236, 84}), Theme::Badge(Theme::Coral)).GetNode();
    _stickersCountText = ui::AddText(pill, "", Place::Fill(10, 6, 10, 0), Theme::OnCandy(46));

    _zoomButtons = _line->AddChild("Zoom", Place::Center({0, 0}, {0, 0}));
    auto round = [&](const char* name, float x, const char* icon, Signal<>& clicked) {
        auto& button = ui::AddIconButton(*_zoomButtons, Place::Center({x, 0}, {80, 80}), Theme::Lilac, icon,
                                         [&clicked] { clicked.Raise(); });
        button.GetNode().SetName(name);
        button.GetNode().Get<Panel>()->SetStyle(Theme::Badge(Theme::Lilac));
    };
    round("Minus", -180, "minus", OnMinusButtonClicked);
    round("Plus", 180, "plus", OnPlusButtonClicked);
    if (frame::Constants::IsDebugEverActivated) round("Paste", -460, "check", OnAutoPasteButtonClicked);

    const Placement below{{0.5f, 0}, {0.5f, 0}, Vec2(0.5f), {0, 226}, {640, 164}};
    _nextButton =
        ui::AddButton(hud, below, Theme::Green, "", [this] { OnNextButtonClicked.Raise(); }).GetNode();
    ui::AddText(*_nextButton, "Next", Place::Fill(40, 10, 40, 0), Theme::OnCandy(Theme::Huge));
    constexpr float Halo = 26;
    ui::AddPanel(*_nextButton, Place::Fill(-Halo, -Halo, -Halo, -Halo),
                 {.top = Clear,
                  .bottom = Clear,
                  .radius = Theme::Button(Theme::Green).radius + Halo,
                  .rim = Halo,
                  .rimColor = White.WithAlpha(0.35f)})
        .SetCatchesInput(false);
    _nextButton->SetActive(false);
}

void StickerBookPopUp::FollowPicture(float lowerEdge, float paletteHeight) {
    // The next button reaches from 144 to 308 and its halo adds 26, hence 334. With a lower edge
    // of 200 and a palette of 300 the line sits at 334 + 64 = 398.
    constexpr float NextButtonTop = 334, Gap = 64;
    _line->SetAnchoredPosition({0, std::max(lowerEdge, std::max(paletteHeight, NextButtonTop) + Gap)});
}

void StickerBookPopUp::UpdateView(size_t unpasted, size_t all) {
    // `unpasted` must not exceed `all`, or the unsigned difference wraps. 3 unpasted of 40 give
    // "37/40".
    _stickersCountText->SetText(fmt::format("{}/{}", all - unpasted, all));
}

void StickerBookPopUp::ShowNextButton() {
    // The pivot does the sliding: 1.4 heights of 164 put the button about 230 units lower, while
    // its anchored position stays the same.
    constexpr Vec2 StartPivot{0.5f, 1.9f}, EndPivot{0.5f, 0.5f};
    constexpr float Duration = 0.5f, Pulse = 1.1f;
    constexpr int Pulses = 100;
    // Otherwise a second call would leave two sequences driving the same button.
    _nextSequence.Kill();
    _nextButton->SetActive(true);
    _nextButton->SetPivot(StartPivot);
    _nextButton->SetAlpha(0);
    _nextButton->SetScale(2 - Pulse);
    // One round swells to 1.1 and shrinks to 0.9 in 1 s, so 100 rounds beckon for about 100 s.
    Sequence pulse;
    pulse.Append(ScaleTo(*_nextButton, Pulse, Duration).SetEase(EaseKind::Linear))
        .Append(ScaleTo(*_nextButton, 2 - Pulse, Duration).SetEase(EaseKind::Linear))
        .SetLoops(Pulses);
    _nextSequence = Sequence()
                        .Append(PivotTo(*_nextButton, EndPivot, Duration).SetEase(EaseKind::OutBack))
                        .Join(FadeTo(*_nextButton, 1, Duration))
                        .Append(std::move(pulse))
                        .Play();
}

}  // namespace book
