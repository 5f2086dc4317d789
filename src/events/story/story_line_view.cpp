/*
 * Shows a story's page: a scrolling column of sections with a play button, a countdown and, for
 * the special event, the energy left. Build lays out the fixed parts, and ShowPopUp fits them to
 * an event and makes the sections anew from its grid. The grid's current index decides which
 * sections look done, current or closed, and newly unlocked ones are animated once. Pictures of
 * books arrive later, so _pictureRequest tells whether one is still wanted, and _isCanPlay whether
 * it may offer to play.
 */
#include "events/story/story_line_view.h"

#include <algorithm>

#include "content/catalogue/sticker_books_informer.h"
#include "economy/currency/energy_service.h"
#include "events/story/story_book.h"
#include "events/story/story_line_event.h"
#include "events/story/story_text.h"
#include "menu/preview_picture.h"
#include "ui/countdown.h"

namespace events {

using namespace engine;
using frame::Service;
using live::UniqueEventState;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 PageSize{1016, 1530};
constexpr float Margin = 22;

}  // namespace

void StoryLineView::Build() {
    Node& page = Window("Story", Theme::Coral, PageSize);
    page.SetAnchoredPosition({0, 62});
    PanelStyle paper = Theme::Window();
    paper.edgeColor = Theme::EdgeShade;
    page.Get<Panel>()->SetStyle(paper);
    // The page alone would cover the scene's buttons only by half.
    Node& ground = GetNode().AddChild("Ground", Place::Fill());
    ground.Add<Panel>(PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    // Added after the window, the ground would be drawn over it. Taking the window's index puts it
    // behind.
    ground.SetSiblingIndex(page.SiblingIndex());

    _scroll = page.AddChild("Sections", Place::Fill(Margin, 12, Margin, 56)).Add<Scroll>(Axis::Vertical);
    // Scrolling text fades into the paper at the upper and the lower edge.
    auto fade = [&](const Placement& place, Color top, Color bottom) {
        auto& panel = ui::AddPanel(page, place, {.top = top, .bottom = bottom, .radius = 56});
        // The strips lie over the scrolling text, so they must let touches through to it.
        panel.SetCatchesInput(false);
        panel.GetNode().SetSiblingIndex(0);
    };
    fade(Place::Fill(12, 12, 12, PageSize.y - 130), Theme::Paper.WithAlpha(0), Theme::Paper);
    fade(Place::Fill(12, PageSize.y - 122, 12, 12), Theme::Cream, Theme::Cream.WithAlpha(0));
    // Put first after both strips, so the sections are drawn behind them, and the strips in turn
    // behind the title and what is added later.
    _scroll->GetNode().SetSiblingIndex(0);

    _timerView = ui::AddPanel(page, Place::At({0.5f, 1}, {0, -58}, {290, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(*_timerView, "clock", {-98, 2}, Vec2(48));
    auto& time = ui::AddText(*_timerView, "", Place::Center({24, 2}, {190, 60}), Theme::Text(Theme::Small));
    _timer = time.GetNode().Add<ui::Countdown>(time);

    // What the special event is played with is won elsewhere, so its page tells how much there is.
    _specialView = ui::AddPanel(page, Place::At({0.5f, 1}, {152, -58}, {190, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(*_specialView, "energy_special", {-54, 2}, Vec2(58));
    _specialEnergy =
        ui::AddText(*_specialView, "", Place::Center({28, 2}, {100, 60}), Theme::Text(Theme::Small));
    // The kind that grew doesn't matter, since ShowEnergy reads the special amount afresh.
    Keep(Service<economy::IEnergyService>().EnergyIncreased.Subscribe(
        [this](economy::EnergyType) { ShowEnergy(); }));

    Node& play = ui::AddPanel(page, Place::At({0.5f, 0}, {0, -172}, {640, 146}), Theme::Button(Theme::Green))
                     .GetNode();
    ui::AddText(play, "Play", Place::Fill(0, 6, 0, 0), Theme::OnCandy(Theme::Huge));
    play.Add<ui::ScaleButton>([this] { Play(); });
    _playButton = play;
    _previewPicture = menu::PreviewPicture::Create(GetNode());
}

void StoryLineView::ShowPopUp(std::shared_ptr<StoryLineEventWrapper> event, bool isCanHide, bool isCanPlay) {
    _event = std::move(event);
    // Pictures still on their way from an earlier showing now have an old number and are dropped.
    ++_pictureRequest;
    _isCanPlay = isCanPlay;
    SetTitle(_event->Title());
    CloseButton()->GetNode().SetActive(isCanHide);
    _playButton->SetActive(isCanPlay);
    ShowTime();
    const bool isSpecial = _event->Kind().IsSpecial();
    _specialView->SetActive(isSpecial);
    // Together they stand in the middle.
    _timerView->SetAnchoredPosition({isSpecial ? -103.f : 0.f, _timerView->AnchoredPosition().y});
    // The subscription tells of gains only, so energy spent since the last showing is read here.
    ShowEnergy();
    RespawnSections();
    // Needs the sections just made, and must come before the opening animation, because setting a
    // text's look stops its typing.
    UpdateVisuals();
    ShowPopUp();
    if (!_event->Grid().IsShowedOpenAnimation()) PlayOpenAnimation();
    ScrollToCurrent();
}

void StoryLineView::ShowEnergy() {
    _specialEnergy->SetText(
        std::to_string(Service<economy::IEnergyService>().GetEnergy(economy::EnergyType::Special)));
}

// Calls itself when a countdown runs out, and so goes on to the next state's end time. In a state
// without a countdown the timer is hidden and the chain ends.
void StoryLineView::ShowTime() {
    const UniqueEventState state = _event->State();
    const bool isTimed = state == UniqueEventState::Announcement || state == UniqueEventState::Available;
    _timerView->SetActive(isTimed);
    if (!isTimed) return;
    _timer->Start(_event->GetEventStateEndTime(state), [this, state] {
        // The story became playable while its announcement was being read, so the page is opened
        // again, now with a play button if there is something to play.
        if (state == UniqueEventState::Announcement && _event->IsCanStartEvent())
            return _event->OpenStoryLineViewIsCan(true);
        // A player who is still reading when the event ends may leave the page, but not play.
        CloseButton()->GetNode().SetActive(true);
        // This can only take the button away. A page opened without one doesn't gain it here.
        _isCanPlay = _isCanPlay && _event->IsCanStartEvent();
        _playButton->SetActive(_isCanPlay);
        ShowTime();
    });
}

void StoryLineView::RespawnSections() {
    _page = _event->Grid().Grid();
    // The text sections measure their own height, so the places fit the text as it will be drawn.
    _page.Arrange(TextSectionView::HeightOf);
    Node& content = _scroll->Content();
    content.DestroyChildren();
    // The old sections are gone with the content's children, so pointers to them must not stay.
    _sections.clear();
    content.SetSize({0, _page.Height() + 60});
    // Views are added in the order of the grid's sections, so an index from the event's grid finds
    // its view.
    for (const auto& [position, size, type, data] : _page.Sections) {
        // Turns a section's upper left corner into the offset of its centre from the middle of the
        // page's top edge. A section of full width at x 0 gets 0 across, and one 400 high at y
        // -100 gets -300 down.
        const Placement place{{0.5f, 1},
                              {0.5f, 1},
                              {0.5f, 0.5f},
                              {position.x + (size.x - StoryGrid::Width) / 2, position.y - size.y / 2},
                              size};
        if (type == StoryGridSectionType::text)
            _sections.push_back(&TextSectionView::Create(content, place, data));
        else
            _sections.push_back(&StickerBookPreviewSectionView::Create(
                content, place, data, _event->ProgressOf(data), [this, book = data] { ShowPicture(book); }));
    }
}

// With 2 as the current index, sections 0 and 1 are done, 2 is current and the rest are closed. A
// finished story has the section count here, so every section is done.
void StoryLineView::UpdateVisuals() {
    const int current = _event->Grid().CurrentIndexSection();
    for (int i = 0; i < int(_sections.size()); ++i) {
        StoryLineSectionView& section = *_sections[size_t(i)];
        i < current ? section.ShowCompleted() : i == current ? section.ShowCurrent() : section.ShowClosed();
    }
}

void StoryLineView::PlayOpenAnimation() {
    // A finished story of four sections without a last text gives {4, 3}. The loop then does
    // nothing, but the animation still counts as shown.
    const auto [first, last] = _event->Grid().GetUnlocked();
    for (int i = first; i <= last; ++i) _sections[size_t(i)]->ShowOpenAnimation();
    _event->Grid().SetShowedOpenAnimation();
}

void StoryLineView::ScrollToCurrent() {
    if (_page.Sections.empty()) return;
    // Scroll so that the newly unlocked part begins at the top.
    const int first = std::clamp(_event->Grid().GetUnlocked().first, 0, int(_page.Sections.size()) - 1);
    // How far the content can travel. It isn't above 0 when everything fits, and then there is
    // neither anything to scroll nor anything to divide by.
    const float range = _scroll->Content().Rect().Size().y - _scroll->GetNode().Rect().Size().y;
    if (range > 0)
        _scroll->SetNormalizedPosition(
            std::clamp(-(_page.Sections[size_t(first)].Position.y + StoryGrid::Top) / range, 0.0f, 1.0f));
}

void StoryLineView::ShowPicture(const std::string& stickerBookId) {
    auto& books = content::Books();
    // The raised counter is this tap's number. Another tap or a new showing raises it again, and
    // this picture is then ignored.
    auto show = [self = Ref(*this), stickerBookId, request = ++_pictureRequest,
                 name = books.GetLevelName(stickerBookId)](const Sprite& picture) {
        // A picture that comes late is no longer what the player waits for.
        if (!self || !self->IsOpen() || request != self->_pictureRequest) return;
        // StartBoard goes to the target book whichever was tapped, so no other picture offers to
        // play. This is decided when the picture arrives, after any change the timer made.
        const bool isPlayable = self->_isCanPlay && stickerBookId == self->_event->TargetStickerBookId();
        self->_previewPicture->Show(picture, name,
                                    isPlayable ? std::function<void()>([self] { self->Play(); }) : nullptr);
    };
    // Books of a story that will begin anew in this run are still finished, but their pictures must not be
    // shown.
    if (books.GetRepository(stickerBookId).IsStickerBookComplete() &&
        (_event->HasBegun() || _event->ProgressOf(stickerBookId).Fraction > 0))
        books.GetColorPreview(stickerBookId, show);
    else
        books.GetWhitePreview(stickerBookId, show);
}

void StoryLineView::Play() {
    HidePopUp();
    // The event may have ended since the button was shown, and then the page just closes.
    if (_event->IsCanStartEvent()) _event->StartBoard();
}

}  // namespace events
