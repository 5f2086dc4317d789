#include "minigame/fall_stickers_event_views.h"

#include <fmt/format.h>

#include <optional>

#include "content/catalogue/sticker_books_informer.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_presenter.h"
#include "live/event_views.h"
#include "minigame/fall_stickers_event.h"
#include "minigame/score.h"

namespace minigame {

using namespace live;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

content::IStickerBooksInformer& Books() {
    return Service<content::IStickerBooksInformer>();
}

class FallInfoPopUp : public FadeOutInfoPopUp {
  public:
    void Build() override {
        Pages("How to play", Theme::Coral,
              {{"hand", "Aim with your finger and let the fruit fall"},
               {"magnet", "Two of a kind merge into the next fruit"},
               {"trophy", "Every merge earns stars. Keep the box from filling up!"}},
              "Play");
    }
};

/// Once for every player, over all events of the fruit game.
void ShowHowToPlay(std::function<void()> callback) {
    static const frame::SavedBoolWrapper isTutorPlayed("fall_stickers_merge_tutor");
    if (isTutorPlayed) return callback();
    Service<frame::IPopUpService>().GetPopUp<FallInfoPopUp>().ShowPopUp([callback = std::move(callback)] {
        isTutorPlayed = true;
        callback();
    });
}

/// The theme's own, or the book's icon.
void ShowPicture(const FallStickersEventWrapper& event, engine::Node& place) {
    auto show = [place = engine::Ref<engine::Node>(place)](const engine::Sprite& picture) {
        if (place && picture) ui::AddPicture(*place, picture, {0, 0}, place->Size());
    };
    if (event.Skin() && event.Skin()->BackgroundSprite) return show(event.Skin()->BackgroundSprite);
    Books().GetIcon(event.Info()->StickerBookId, show);
}

/// What all three do alike: the book's picture, and the event's pop-ups.
template <class Base>
class FallStickersPlace : public Base {
  public:
    void UpdateView() override {
        Base::UpdateView();
        if (_presenter && Fruit().Skin()) _presenter->TryShowAnyPopUp();
    }

  protected:
    FallStickersEventWrapper& Fruit() const { return this->template Event<FallStickersEventWrapper>(); }
    std::string Title() const { return Books().GetLevelName(Fruit().Info()->StickerBookId); }

    void Begin() {
        const std::string book = Fruit().Info()->StickerBookId;
        Books().GetIcon(book, [view = engine::Ref<FallStickersPlace>(this)](const engine::Sprite& icon) {
            if (view && icon) view->SetIcon(icon);
        });
        this->Keep(Fruit().SkinDownloaded.Subscribe([this] { UpdateView(); }));
        Fruit().FetchEventSkin();
    }
    /// The tap that starts the game may explain it first.
    void BeginPopUps(bool isExplained) {
        auto event = std::dynamic_pointer_cast<FallStickersEventWrapper>(this->EventPointer());
        auto start = [event] { event->TryStartEvent(); };
        _presenter.emplace(
            *this, event, BattlePassModel(event->Info()->BattlePassConfig),
            std::make_shared<EventPopUps>(
                EventSkin{.Title = Title(),
                          .Candy = Theme::Coral,
                          .Picture = [event](engine::Node& place) { ShowPicture(*event, place); }}),
            UniqueEventPopUpPresenter::Options{
                .StartedKey = "fruit_merge_event_last_time_show_start_popup",
                .ComingSoonKey = "fruit_merge_event_last_time_show_coming_soon_popup",
                .ComingSoonGap = int(frame::Constants::EventComingSoonPopUpGap),
                .StartedGap = int(frame::Constants::EventStartPopUpGap),
                .OnStartEvent =
                    isExplained ? std::function<void()>([start] { ShowHowToPlay(start); }) : start,
                .IsNeedShowRewards = [event] { return event->IsNeedShowRewardsPopUp(); }});
    }
    void TryInteract() override {
        if (_presenter && Fruit().Skin()) _presenter->TryInteract();
    }
    void UpdateTimeText() override {
        Base::UpdateTimeText();
        if (_presenter) _presenter->UpdateTimeText(Fruit().CalculateSecondsUntilChangeState());
    }

  private:
    std::optional<UniqueEventPopUpPresenter> _presenter;
};

class FallStickersEventView : public FallStickersPlace<BaseUniqueEventView> {
    void Build() override {
        Tile(Theme::Coral);
        Begin();
        BeginPopUps(false);
    }
};

class FallStickersMiniEventSection : public FallStickersPlace<BaseMiniEventSection> {
    void Build() override {
        Strip("", false);
        SetProgress(0, fmt::format("<sprite=trophy> {}", ScoreWrapper().MaxValue()));
        Begin();
        BeginPopUps(true);
    }
};

class FallStickersEventSection : public FallStickersPlace<EventSection> {
    void Build() override {
        Card(Title(), Theme::Coral, "", false);
        SetProgress(0, fmt::format("<sprite=trophy> {}", ScoreWrapper().MaxValue()));
        Begin();
    }
    void TryInteract() override { Fruit().TryStartEvent(); }
};

}  // namespace

EventKind FallStickersEventKind() {
    return {Rules<FallStickersEventWrapper>, View<FallStickersEventView>, View<FallStickersEventSection>,
            View<FallStickersMiniEventSection>, FallStickersEventWrapper::AllPacks};
}

}  // namespace minigame
