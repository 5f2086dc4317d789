/*
 * Shows the flowers event in three places: an icon, a widget and a card. Icon and widget share
 * FlowersPlace, which subscribes to dropped flowers, opens the pass window and explains the event
 * once, while the card only shows progress and leads to the main board. Each view reads its
 * numbers from the event wrapper whenever it updates and keeps no count of its own. Begin has to
 * run in Build, since it makes the subscriptions.
 */
#include "core/tutorials/battle_pass_tutor.h"
#include "engine/stage.h"
#include "events/event_board/event_board_tutor.h"
#include "events/flowers/flowers_event.h"
#include "frame/popups/pop_up_service.h"
#include "live/battle_pass_view.h"
#include "live/pass_event_view.h"
#include "ui/countdown.h"

namespace events {

using namespace live;
using engine::Ref;
namespace Place = engine::Place;
namespace Theme = ui::Theme;

namespace {

/// The common part of icon and widget: flowers fly in from collected stickers, and a tap opens the pass.
template <class Base>
class FlowersPlace : public PassEventView<Base> {
  protected:
    FlowersEventWrapper& Flowers() const { return this->template Event<FlowersEventWrapper>(); }

    /// Beyond the pass's first level the icon no longer says that the event has started.
    void Begin(int lastGreetedLevel) {
        // The pop-up's callback holds a Ref and tests it, so a start pop-up that outlives this
        // view does nothing.
        const Ref<FlowersPlace> self = this;
        this->AddPopUps(EventPopUps(Flowers().Skin().ForPopUps(Flowers().PassModel().Config().Name)),
                        {.StartedKey = "flowers_event_last_time_show_start_popup",
                         .ComingSoonKey = "flowers_event_last_time_show_coming_soon_popup",
                         .ComingSoonGap = Flowers().Config().EventComingSoonPopUpGap,
                         .StartedGap = Flowers().Config().EventStartPopUpGap,
                         .LastGreetedLevel = lastGreetedLevel,
                         .OnStartEvent =
                             [self] {
                                 if (self) self->ShowInfoOrPass();
                             },
                         .IsNeedShowRewards = [] { return false; }});
        this->Keep(Flowers().Gained.Subscribe(
            [this](int flowers, engine::Vec2 from) { ShowFlowers(flowers, from); }));
        // For an event whose id is already stored, the flag keeps its value. A new id clears it,
        // so the next event explains itself again.
        if (_tutorEventId.Value() == Flowers().Id()) return;
        _tutorEventId = Flowers().Id();
        _isTutorEnd = false;
    }
    // Only an available event opens the pass. In other states the base class decides what a tap
    // does.
    void TryInteract() override {
        Flowers().State() == UniqueEventState::Available ? ShowPass() : PassEventView<Base>::TryInteract();
    }

    virtual void FlowersDropped() {}

    /// The window is made at the first call.
    BattlePassView& PassWindow() {
        if (_passWindow) return *_passWindow;
        BattlePassView& window = BattlePassView::Create(engine::Stage::Scene());
        window.Initialize(this->EventPointer());
        // Rewards may have been collected in the window, so the view is refreshed when it closes.
        this->Keep(window.OnPopUpClose.Subscribe([this](frame::PopUp&) { this->UpdateView(); }));
        _passWindow = window;
        AddHeader(window.GetNode());
        return window;
    }

  private:
    // The event has already counted these flowers. The view is updated by the callback of the
    // flight, so the bar moves with the flying flowers and not ahead of them.
    void ShowFlowers(int flowers, engine::Vec2 from) {
        this->FlyHere(
            {economy::IAPPayoutType::flower, flowers, ""}, from, this->Icon().GetNode(),
            [this] { this->UpdateView(); },
            engine::Sprites::Get(Flowers().Skin().MainIcon + std::string("_sticker")),
            Flowers().Skin().TrailColor);
        this->OnNeedAutoScrollToMe.Raise();
        FlowersDropped();
    }
    /// Adds the event's picture, the progress to the next level, the remaining time and the info button.
    void AddHeader(engine::Node& window) {
        // Sets _passBar and _passTime, which ShowPass uses without a check. PassWindow therefore
        // calls this as part of making the window.
        const FlowersSkinData& skin = Flowers().Skin();
        engine::Node& header = window.AddChild("Header", Place::At({0.5f, 1}, {0, 0}, {1080, 330}));
        ui::AddPicture(header, skin.EventViewIcon + std::string("_sticker"), {-436, -78}, {150, 150});
        _passBar = ui::AddProgressBar(header, Place::Center({50, -156}, {340, 42}), Theme::Green);
        ui::AddPicture(header, skin.MainIcon + std::string("_sticker"), {-118, -153}, {64, 64});
        engine::Node& pill =
            ui::AddPanel(header, Place::Center({438, -76}, {176, 62}), Theme::Pill()).GetNode();
        auto& time = ui::AddText(pill, "", Place::Fill(16, 5, 16, 0), Theme::Text(Theme::Small));
        _passTime = time.GetNode().Add<ui::Countdown>(time);
        engine::Node& info =
            ui::AddPanel(header, Place::At({0, 1}, {36, -40}, {100, 100}), Theme::SquareButton(Theme::Purple))
                .GetNode();
        ui::AddText(info, "?", Place::Fill(0, 6), Theme::OnCandy(72));
        info.Add<ui::ScaleButton>([this] { ShowInfo(); });
    }
    void ShowPass() {
        // PassWindow must come first, since its first call also makes the bar and the countdown
        // used below. The values are set again at each opening because flowers and time have moved
        // on since the last one.
        PassWindow().ShowCount(Flowers().CurrentCount());
        const PassProgress progress = Flowers().CalculateProgress();
        _passBar->SetProgress(progress.Fraction);
        _passBar->SetText(progress.Text());
        _passTime->Start(Flowers().GetEventStateEndTime(UniqueEventState::Available));
        PassWindow().ShowPopUp();
    }
    void ShowInfo() {
        frame::PopUp* popUp = nullptr;
        // The event counts as explained only if the pop-up was really shown. Otherwise the next
        // call of ShowInfoOrPass tries the explanation again.
        if (frame::Service<frame::IPopUpService>().TryShowPopUp(Flowers().Skin().InfoPopUp, popUp))
            _isTutorEnd = true;
    }
    /// Each event explains itself once.
    void ShowInfoOrPass() { _isTutorEnd ? ShowPass() : ShowInfo(); }

    Ref<BattlePassView> _passWindow;
    Ref<ui::ProgressBar> _passBar;
    Ref<ui::Countdown> _passTime;
    // Icon and widget use the same two keys, so an explanation seen through one of them counts for
    // the other.
    frame::SavedBoolWrapper _isTutorEnd{"flowers_event_is_tutor_end"};
    frame::SavedStringWrapper _tutorEventId{"flowers_event_tutor_event_id"};
};

/// The icon of the flowers.
class FlowersEventView : public FlowersPlace<BaseUniqueEventView> {
    void Build() override {
        Tile(Flowers().Skin().Candy, Flowers().Skin().EventViewIcon);
        AddBar();
        AddLevel({-62, 66});
        // The zero is the last level at which the icon still greets the player with the start of
        // the event.
        Begin(0);
        // The lesson needs the window, so the icon makes it here and does not wait for the first
        // tap.
        _tutor = core::BattlePassTutor::Create(engine::Stage::Scene(), PassWindow(), GetNode());
    }
    /// The lesson of the board is made after its icons.
    void OnStart() override { Teach(); }
    // Shows the level already reached: at level 2 the icon says 2, where widget and card say 3.
    void UpdateView() override {
        const PassProgress progress = Flowers().CalculateProgress();
        SetProgress(progress.Fraction, progress.Text());
        SetLevel(progress.IsMax ? "max" : std::to_string(progress.Level));
        FlowersPlace::UpdateView();
    }
    // Each drop tries again, because the attempt in OnStart is skipped while the board's own
    // lesson is in its first step.
    void FlowersDropped() override { Teach(); }
    /// Begins the lesson, but not while the board itself is being explained.
    void Teach() {
        // No tutor in the scene means that the board is not being explained, so the lesson may
        // begin.
        const auto* board = engine::Stage::Scene().GetInChildren<EventBoardTutor>();
        if (!board || !board->IsFirstStep()) _tutor->Initialize();
    }
    Ref<core::BattlePassTutor> _tutor;
};

/// The widget of the flowers.
class FlowersMiniEventSection : public FlowersPlace<BaseMiniEventSection> {
    void Build() override {
        const FlowersSkinData& skin = Flowers().Skin();
        Strip(skin.EventViewIcon);
        auto addFlower = [&skin](engine::Node& row, engine::Node&) {
            // Index 0 puts the flower in front of the other children of the title's row.
            ui::AddPicture(row, skin.MainIcon, {0, 0}, {34, 34}).GetNode().SetSiblingIndex(0);
        };
        AddTitle(Flowers().PassModel().Config().Name, skin.Candy, addFlower, 50);
        // Half the width is taken off to measure from the left edge: a widget 200 wide gets 29 -
        // 100 = -71.
        AddLevel({29 - GetNode().Size().x / 2, 38});
        ShowIn(
            MiniEventUIState::EndHasRewards,
            ui::AddText(GetNode(), "Collect!", Place::Center({50, -32}, {164, 40}), Theme::Text(Theme::Tiny))
                .GetNode());
        // With the top level as the limit, the widget goes on greeting at levels where the icon
        // has stopped.
        Begin(Flowers().PassModel().MaxLevel());
    }
    /// The level that the player is working on.
    void UpdateView() override {
        const PassProgress progress = Flowers().CalculateProgress();
        SetProgress(progress.Fraction, progress.Text());
        // At level 2 this shows 3. At the top there is no next level, so the reached one stays.
        SetLevel(std::to_string(progress.IsMax ? progress.Level : progress.Level + 1));
        FlowersPlace::UpdateView();
    }
};

/// The card of the flowers. A tap leads to the board, where stickers drop flowers.
class FlowersEventSection : public EventSection {
    void Build() override {
        const auto& flowers = Event<FlowersEventWrapper>();
        Card(flowers.PassModel().Config().Name, flowers.Skin().Candy, flowers.Skin().EventViewIcon);
        AddLevel({-126, -4}, 84);
    }
    void UpdateView() override {
        const PassProgress progress = Event<FlowersEventWrapper>().CalculateProgress();
        // Counts like the widget: the level in progress, or the top level once it is reached.
        SetLevel(std::to_string(progress.IsMax ? progress.Level : progress.Level + 1));
        SetProgress(progress.Fraction, progress.Text());
        EventSection::UpdateView();
    }
    void TryInteract() override { GoToMainBoard(); }
};

}  // namespace

EventKind FlowersKind() {
    // The info pop-ups are defined before any view exists, because ShowInfo looks them up by the
    // name in the skin.
    DefineFlowersInfoPopUps();
    return {Rules<FlowersEventWrapper>, View<FlowersEventView>, View<FlowersEventSection>,
            View<FlowersMiniEventSection>};
}

}  // namespace events
