#include "minigame/fruit_event_views.h"

#include <fmt/format.h>

#include "content/catalogue/sticker_books_informer.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "live/pass_event_view.h"
#include "minigame/fruit_event.h"
#include "minigame/how_to_play.h"
#include "minigame/score.h"

namespace minigame {

using namespace live;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

/// The pop-ups of a running event leave the banner and the currencies as they are.
constexpr EventPopUpPolicies FruitMergePolicies{.Started = {}, .YourRewards = {}};

/// The book's icon, on the theme's own picture where there is one.
void ShowPicture(const FallStickersEventWrapper& event, engine::Node& place) {
    const engine::Sprite ground = event.Skin() ? event.Skin()->BackgroundSprite : nullptr;
    if (ground) ui::AddPicture(place, ground, {0, 0}, place.Size());
    const float size = ground ? 0.62f : 1;
    content::Books().GetIcon(event.Info()->StickerBookId,
                             [place = engine::Ref<engine::Node>(place), size](const engine::Sprite& icon) {
                                 if (place && icon)
                                     ui::AddPicture(*place, icon, {0, 0}, place->Size() * size);
                             });
}

/// What icon, card and widget do alike: the theme's look and the book's picture.
template <class Base>
class FallStickersPlace : public Base {
  protected:
    FallStickersEventWrapper& Fruit() const { return this->template Event<FallStickersEventWrapper>(); }
    std::string Title() const { return Fruit().Title(); }

    virtual void ShowSkin(const FruitMergeSkinBundle& skin) = 0;
    /// The theme's picture for this place, if there is one.
    virtual engine::Sprite OwnIcon() const { return {}; }

    void Begin() {
        this->SetIcon(engine::Sprites::Get("hourglass"));  // until the theme has arrived
        const std::string book = Fruit().Info()->StickerBookId;
        content::Books().GetIcon(book,
                                 [view = engine::Ref<FallStickersPlace>(this)](const engine::Sprite& icon) {
                                     if (view && icon && !view->OwnIcon()) view->SetIcon(icon);
                                 });
        this->Keep(Fruit().SkinDownloaded.Subscribe([this] {
            ShowSkin(*Fruit().Skin());
            this->UpdateView();
        }));
        if (Fruit().Skin()) ShowSkin(*Fruit().Skin());
        Fruit().FetchEventSkin();
    }
};

/// The icon and the widget, which stand on a board. The event speaks up there once its theme has arrived.
template <class Base>
class FallStickersNeighbour : public FallStickersPlace<PassEventView<Base>> {
  protected:
    void BeginPopUps() {
        auto event = std::dynamic_pointer_cast<FallStickersEventWrapper>(this->EventPointer());
        this->AddPopUps(
            EventPopUps(EventSkin{.Title = event->Title(),
                                  .Candy = Theme::Coral,
                                  .Picture = [event](engine::Node& place) { ShowPicture(*event, place); },
                                  .Policies = FruitMergePolicies}),
            {.StartedKey = "fruit_merge_event_last_time_show_start_popup",
             .ComingSoonKey = "fruit_merge_event_last_time_show_coming_soon_popup",
             .ComingSoonGap = int(frame::Constants::EventComingSoonPopUpGap),
             .StartedGap = int(frame::Constants::EventStartPopUpGap),
             .OnStartEvent = [event] { ShowHowToPlay(*event, [event] { event->TryStartEvent(); }); }});
    }
    bool IsReadyForPopUps() const override { return this->Fruit().Skin() != nullptr; }
};

/// The icon of the fruit drop.
class FallStickersEventView : public FallStickersNeighbour<BaseUniqueEventView> {
    void Build() override {
        Tile(Theme::Coral);
        BeginPopUps();
        Begin();
    }
    void ShowSkin(const FruitMergeSkinBundle&) override {}
    /// The icon starts the game at once, without the rules: its players know the game.
    void TryInteract() override {
        if (!Fruit().TryStartEvent()) FallStickersNeighbour::TryInteract();
    }
};

/// The widget of the fruit drop.
class FallStickersMiniEventSection : public FallStickersNeighbour<BaseMiniEventSection> {
  public:
    void UpdateView() override {
        const bool isOver = CalculateCurrentUIState() == MiniEventUIState::EndHasRewards;
        SetProgress(0, isOver ? "Collect!" : fmt::format("<sprite=trophy> {}", ScoreWrapper().MaxValue()));
        FallStickersNeighbour::UpdateView();
    }

  private:
    void Build() override {
        Strip("", false);
        _title = AddTitle(Title(), Theme::Coral, {}, 110);
        BeginPopUps();
        Begin();
    }
    void ShowSkin(const FruitMergeSkinBundle& skin) override {
        SetGround(skin.MiniSectionBgSprite);
        _title->Initialize(skin.MultiTextStructureTemplate());
    }

    engine::Ref<ui::MultiTextWithStructure> _title;
};

/// The card of the fruit drop.
class FallStickersEventSection : public FallStickersPlace<EventSection> {
    void Build() override {
        Card("", Theme::Coral, "", false);
        SetProgress(0, fmt::format("<sprite=trophy> {}", ScoreWrapper().MaxValue()));
        _title = ui::AddMultiText(GetNode(), engine::Place::Center({144, 92}, {580, 90}),
                                  {Theme::OnCandy(Theme::Title)});
        _title->SetText(Title());
        Begin();
    }
    void ShowSkin(const FruitMergeSkinBundle& skin) override {
        SetGround(skin.SectionBgSprite);
        if (OwnIcon()) SetIcon(OwnIcon());
        _title->Initialize(skin.MultiTextStructureTemplate());
    }
    engine::Sprite OwnIcon() const override { return Fruit().Skin() ? Fruit().Skin()->SectionIcon : nullptr; }
    void TryInteract() override {
        Fruit().State() == UniqueEventState::Ending ? GoToMainBoard() : void(Fruit().TryStartEvent());
    }

    engine::Ref<ui::MultiTextWithStructure> _title;
};

}  // namespace

EventKind FallStickersEventKind() {
    DefineFallInfoPopUps();
    return {Rules<FallStickersEventWrapper>, View<FallStickersEventView>, View<FallStickersEventSection>,
            View<FallStickersMiniEventSection>, FallStickersEventWrapper::AllPacks};
}

}  // namespace minigame
