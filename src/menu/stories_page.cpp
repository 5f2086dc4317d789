#include "menu/stories_page.h"

#include <algorithm>

#include <fmt/format.h>

#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/memory_free_up.h"
#include "frame/math_utils.h"
#include "frame/remote_time.h"
#include "live/event_views.h"
#include "ui/countdown.h"
#include "ui/idle.h"
#include "ui/widgets.h"

namespace menu {

using namespace engine;
using namespace ui;
using frame::Service;
using live::UniqueEventState;

std::function<std::vector<StoryLine>()> Stories::All = [] { return std::vector<StoryLine>(); };

void Stories::KeepArt(content::BundleDecisions& decisions) {
    for (const StoryLine& story : All()) decisions.Keep(story.SkinBundle.BundleName);
}

StoryLook StoryLook::Calculate(bool isComplete, bool isBegun, std::optional<UniqueEventState> event) {
    using enum UniqueEventState;
    const bool isStarted = isBegun || event == Available;
    const bool isOver = event == NotAvailable || event == Ending;
    return {.IsOpened = isStarted && !isComplete,
            .IsClosed = !isComplete && (!isStarted || isOver),
            .IsCompleted = isComplete && isStarted,
            .IsComingSoon = event == Announcement && !isStarted};
}

namespace {

constexpr Vec2 CardSize{936, 470};

/// One story. Its state follows its event. Without an event the section doesn't change while the page is
/// open.
class StorySection : public Component {
  public:
    void Initialize(StoryLine story);

  protected:
    void OnDestroyed() override;

  private:
    void Build();
    void UpdateView();
    void RequestArt();
    void ShowArt(const Sprite& art);
    int CountCompletedStickerBooks() const;
    bool IsComplete() const {
        return !_story.StoryIds.empty() && CountCompletedStickerBooks() == int(_story.StoryIds.size());
    }

    StoryLine _story;
    Ref<Picture> _art;
    Ref<Node> _loadingView, _closed, _check, _timer;
    Ref<Label> _hint;
    Ref<ProgressBar> _progressBar;
    Ref<Countdown> _countdown;
};

void StorySection::Build() {
    constexpr float Frame = 18, Foot = 108;
    Node& card = GetNode();
    card.Add<Panel>(Theme::Card());
    if (_story.Event && _story.Open) card.Add<ScaleButton>(_story.Open);
    Node& frame = card.AddChild("Frame", Place::Fill(Frame, Foot, Frame, Frame));
    frame.Add<Mask>(24.0f);
    _art = AddPicture(frame, Sprite(), {}, frame.Rect().Size());
    _loadingView = AddPicture(frame, "hourglass", {}, Vec2(110)).GetNode();
    _loadingView->Add<IdleMotion>(Swing(14, 0.6f));

    const Color frost = Color::Hex(0xc9e4de, 0.72f);
    _closed = frame.AddChild("Closed", Place::Fill());
    _closed->Add<Panel>(PanelStyle{.top = frost, .bottom = frost, .radius = 0});
    AddPicture(*_closed, "lock", {0, 40}, Vec2(120));
    _hint = AddText(*_closed, "", Place::Center({0, -80}, {700, 70}));

    TextStyle title = Theme::Text(Theme::Large);
    title.align = Align::Left;
    title.wrap = false;
    AddText(card, _story.Title, Place::At({0, 0}, {36, 20}, {540, 76}), title);
    _progressBar = AddProgressBar(card, Place::At({1, 0}, {-36, 28}, {280, 58}), Theme::Green, Theme::Small);

    _check = AddPanel(card, Place::At({1, 1}, {14, 14}, Vec2(92)), Theme::Badge(Theme::Green)).GetNode();
    AddPicture(*_check, "check", {0, 2}, Vec2(58));
    _timer = AddPanel(card, Place::At({0, 1}, {30, 16}, {270, 70}), Theme::Pill()).GetNode();
    AddPicture(*_timer, "clock", {-94, 2}, Vec2(48));
    auto& time = AddText(*_timer, "", Place::Center({24, 2}, {180, 56}), Theme::Text(Theme::Small));
    // On the card, since the end of a time that isn't shown counts, too.
    _countdown = card.Add<Countdown>(time);
}

void StorySection::Initialize(StoryLine story) {
    _story = std::move(story);
    Build();
    RequestArt();
    UpdateView();
}

void StorySection::RequestArt() {
    const Ref<StorySection> self = this;
    if (!_story.SkinBundle.BundleName.empty())
        Service<content::ISmartBundleLoader>().Request<content::StoryLinePreviewBundle>(
            _story.SkinBundle, [self](const auto& skin) {
                if (self) self->ShowArt(self->IsComplete() ? skin->MenuCompleteUI : skin->MenuNotCompleteUI);
            });
    else if (!_story.StoryIds.empty())
        // A story without art of its own shows the picture of its first book.
        content::Books().GetColorPreview(_story.StoryIds.front(), [self](const Sprite& art) {
            if (self) self->ShowArt(art);
        });
}

int StorySection::CountCompletedStickerBooks() const {
    auto& catalogue = content::Catalogue();
    return int(std::ranges::count_if(_story.StoryIds, [&](const std::string& id) {
        return catalogue.IsContains(id) && catalogue.GetRepository(id).IsStickerBookComplete();
    }));
}

void StorySection::UpdateView() {
    auto& catalogue = content::Catalogue();
    const int completed = CountCompletedStickerBooks(), total = int(_story.StoryIds.size());
    _progressBar->SetProgress(float(completed) / float(std::max(1, total)), 0);
    _progressBar->SetText(fmt::format("{}/{}", completed, total));

    const auto state = _story.Event ? std::optional(_story.Event->State()) : std::nullopt;
    const bool isTimed = state == UniqueEventState::Announcement || state == UniqueEventState::Available;
    const auto* preview = isTimed ? live::AsPreview(*_story.Event) : nullptr;
    // Its first book may have come later, or been withdrawn.
    const bool isBegun = std::ranges::any_of(_story.StoryIds, [&](const std::string& id) {
        return catalogue.GetRepository(id).IsStickerBookOpened();
    });
    const StoryLook look = StoryLook::Calculate(IsComplete(), isBegun, preview ? std::nullopt : state);
    _closed->SetActive(look.IsClosed);
    _hint->SetText(preview             ? preview->PreviewHintText()
                   : look.IsComingSoon ? "Coming soon!"
                                       : "You can complete it later");
    _check->SetActive(look.IsCompleted);
    // A story that was never begun has no page to open. One that was can be read again, also while closed.
    GetNode().SetInteractable(look.IsOpened || look.IsCompleted);

    _timer->SetActive(isTimed && !preview);
    if (!state) return;
    const frame::TimeSave end = _story.Event->GetEventStateEndTime(*state);
    if (end > frame::TimeUtils::NowTime()) _countdown->Start(end, [this] { UpdateView(); });
}

void StorySection::ShowArt(const Sprite& art) {
    if (!art) return;
    _loadingView->SetActive(false);
    _art->SetSprite(art);
    _art->GetNode().SetSize(frame::MathUtils::CalculateRectForCoverAnotherRect(
        _art->GetNode().Parent()->Rect().Size(), art->pixels));
}

void StorySection::OnDestroyed() {
    if (_story.Event && _story.Event->State() == UniqueEventState::NotAvailable)
        Service<content::ISmartBundleLoader>().TryUnloadBundle(_story.SkinBundle.BundleName);
}

}  // namespace

void StoriesMenuPage::OnCreated() {
    Node& cards = AddCards();
    if (frame::IsTimeTrusted())
        for (StoryLine& story : Stories::All())
            cards.AddChild("Story", Place::Center({}, CardSize))
                .Add<StorySection>()
                .Initialize(std::move(story));
    if (cards.ChildCount() == 0)
        AddNothingOnView(GetNode(), "map", "A new story is being written. Come back soon!");
}

}  // namespace menu
