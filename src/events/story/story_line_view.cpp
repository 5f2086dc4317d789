#include "events/story/story_line_view.h"

#include <algorithm>

#include "engine/tween.h"
#include "events/story/story_line_event.h"
#include "events/story/story_text.h"
#include "menu/book_card.h"
#include "menu/preview_picture.h"
#include "ui/countdown.h"

namespace events {

using namespace engine;
using live::UniqueEventState;
using menu::BookCard;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 PageSize{1016, 1500};
constexpr float Margin = 32;

}  // namespace

void StoryLineView::Build() {
    Node& page = Window("Story", Theme::Coral, PageSize);
    // A page as high as the screen hides the scene's buttons only by half.
    Node& ground = GetNode().AddChild("Ground", Place::Fill());
    ground.Add<Panel>(PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    ground.SetSiblingIndex(page.SiblingIndex());

    _scroll = page.AddChild("Sections", Place::Fill(Margin, 12, Margin, 100)).Add<Scroll>(Axis::Vertical);

    _timerView = ui::AddPanel(page, Place::At({0.5f, 1}, {0, -58}, {290, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(*_timerView, "clock", {-98, 2}, Vec2(48));
    auto& time = ui::AddText(*_timerView, "", Place::Center({24, 2}, {190, 60}), Theme::Text(Theme::Small));
    _timer = time.GetNode().Add<ui::Countdown>(time);

    Node& play = ui::AddPanel(page, Place::At({0.5f, 0}, {0, -172}, {640, 146}), Theme::Button(Theme::Green))
                     .GetNode();
    ui::AddText(play, "Play", Place::Fill(0, 6, 0, 0), Theme::OnCandy(Theme::Huge));
    play.Add<ui::ScaleButton>([this] { Play(); });
    _playButton = play;
    _previewPicture = menu::PreviewPicture::Create(GetNode());
}

void StoryLineView::ShowPopUp(std::shared_ptr<StoryLineEventWrapper> event, bool isCanHide, bool isCanPlay) {
    _event = std::move(event);
    _isCanPlay = isCanPlay;
    SetTitle(_event->Title());
    CloseButton()->GetNode().SetActive(isCanHide);
    _playButton->SetActive(isCanPlay);
    const UniqueEventState state = _event->State();
    const bool isTimed = state == UniqueEventState::Announcement || state == UniqueEventState::Available;
    _timerView->SetActive(isTimed);
    if (isTimed) _timer->Start(_event->GetEventStateEndTime(state));

    RespawnSections();
    UpdateVisuals();
    ShowPopUp();
    if (!_event->Grid().IsShowedOpenAnimation()) PlayOpenAnimation();
    ScrollToCurrent();
}

void StoryLineView::RespawnSections() {
    Node& content = _scroll->Content();
    content.DestroyChildren();
    _sections.clear();
    const StoryGrid& grid = _event->Grid().Grid();
    content.SetSize({0, grid.Height() + Margin});
    for (const StoryGridSection& section : grid.Sections) {
        const Placement place{{0.5f, 1},
                              {0.5f, 1},
                              {0.5f, 0.5f},
                              {section.Position.x + (section.Size.x - StoryGrid::Width) / 2,
                               section.Position.y - section.Size.y / 2},
                              section.Size};
        Section added;
        if (section.Type == StoryGridSectionType::text) {
            added.text = &TextSectionView::Create(content, place, section.AdditionalData);
        } else {
            added.book = &BookCard::Create(content, place);
            added.book->Initialize(section.AdditionalData);
            added.book->Clicked.SubscribeForever([this](BookCard& card) { ShowPicture(card); });
        }
        _sections.push_back(added);
    }
}

void StoryLineView::UpdateVisuals() {
    const int current = _event->Grid().CurrentIndexSection();
    for (int i = 0; i < int(_sections.size()); ++i) {
        const auto& [book, text] = _sections[size_t(i)];
        if (text) i < current ? text->ShowCompleted() : text->ShowClosed();
        if (book)
            book->SetState(i < current    ? BookCard::State::Complete
                           : i == current ? BookCard::State::Opened
                                          : BookCard::State::Closed);
    }
}

void StoryLineView::PlayOpenAnimation() {
    const auto [first, last] = _event->Grid().GetUnlocked();
    // One passage after another, so that one can read along, and then the book.
    float delay = 0.4f;
    for (int i = first; i <= last; ++i) {
        const auto& [book, text] = _sections[size_t(i)];
        if (text) delay += text->ShowOpenAnimation(delay);
        if (!book) continue;
        book->GetNode().SetScale(0);
        ScaleTo(book->GetNode(), 1, 0.45f).SetEase(EaseKind::OutBack).SetDelay(std::min(delay, 2.0f)).Play();
    }
    _event->Grid().SetShowedOpenAnimation();
}

void StoryLineView::ScrollToCurrent() {
    const auto& sections = _event->Grid().Grid().Sections;
    if (sections.empty()) return;
    // What was just unlocked begins at the top.
    const int first = std::clamp(_event->Grid().GetUnlocked().first, 0, int(sections.size()) - 1);
    const float range = _scroll->Content().Rect().Size().y - _scroll->GetNode().Rect().Size().y;
    if (range > 0)
        _scroll->SetNormalizedPosition(
            std::clamp(-(sections[size_t(first)].Position.y + 30) / range, 0.0f, 1.0f));
}

void StoryLineView::ShowPicture(const BookCard& card) {
    const bool isPlayable = _isCanPlay && card.GetState() == BookCard::State::Opened;
    _previewPicture->Show(card.GetCurrentPreview(), card.GetCurrentName(),
                          isPlayable ? std::function<void()>([this] { Play(); }) : nullptr);
}

void StoryLineView::Play() {
    HidePopUp();
    if (_event->IsCanStartEvent()) _event->StartBoard();
}

}  // namespace events
