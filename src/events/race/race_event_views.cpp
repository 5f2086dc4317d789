/*
 * Puts the race on screen as an icon, a widget and a card, which all draw from the one Race held
 * by the event. While enabled, each view ticks the event once a second. When the tour changes
 * state, OnChangeState makes the views update, and each redraws itself from the shared race. Icon
 * and widget also open windows, and they share a saved flag so that the greeting isn't repeated.
 * The card opens nothing itself: it sets IsNeedShowRaceView and moves to the board, where the icon
 * or the widget answers the request and clears it.
 */
#include <fmt/format.h>

#include "economy/shop/payout_view.h"
#include "events/race/place_medal.h"
#include "events/race/race_event.h"
#include "events/race/race_pop_ups.h"
#include "frame/game_states.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "live/event_presenter.h"
#include "live/event_views.h"
#include "platform/reachability.h"
#include "ui/hints/universal_hint_service.h"

namespace events {

using namespace engine;
using frame::TimeUtils::DisplayTimeWithSymbols;
using live::MiniEventUIState;
using live::UniqueEventState;
using enum RaceTourStateType;

namespace {

constexpr int PopUpGap = 600;

/// The common part of all views of the race. The race advances while one of them exists.
template <class Base>
class RaceViewBase : public Base {
  protected:
    // The base class is named in full, and this-> is used below, because a template doesn't look
    // up plain names in a base that depends on its parameter.
    RaceEventWrapper& Event() const { return live::EventView::Event<RaceEventWrapper>(); }
    RaceEventWrapper::Race& Race() const { return Event().GetRace(); }
    RaceTourStateType TourState() const { return Race().State(); }

    /// Called by each view's Build.
    void Follow() {
        this->Keep(Event().OnChangeState.Subscribe([this] {
            // The view is hidden during a break and comes back afterwards.
            if (TourState() != EndEvent) this->GetNode().SetActive(TourState() != Break);
            this->UpdateView();
        }));
    }
    // The loop starts anew whenever the view is enabled. It doesn't run on through a break, when
    // the view is hidden, so the event waits for the end of a break by itself.
    void OnEnabled() override {
        Base::OnEnabled();
        this->Run(Watch());
    }
    void UpdateView() override {
        Base::UpdateView();
        // An update can also come from elsewhere than OnChangeState, and it must not leave the
        // view visible during a break. Showing it again is left to the handler in Follow.
        if (TourState() == Break) this->GetNode().SetActive(false);
    }
    // The order of the checks decides. An ended race shows nothing even if the event is still
    // available, and an unclaimed reward comes before the tour's state: a tour in EndTour gives
    // EndHasRewards while a reward waits and EndNoRewards after that.
    MiniEventUIState CalculateCurrentUIState() const override {
        const UniqueEventState state = Event().State();
        if (state == UniqueEventState::NotAvailable || TourState() == EndEvent) return MiniEventUIState::None;
        if (state == UniqueEventState::Announcement) return MiniEventUIState::Announcement;
        if (Event().IsHasReward()) return MiniEventUIState::EndHasRewards;
        return TourState() == EndTour ? MiniEventUIState::EndNoRewards : MiniEventUIState::Available;
    }

    // Player() may be null, so callers check this before they use it. In the other tour states
    // ShowScore counts from 0.
    bool HasScore() const { return Race().Player() && (TourState() == ActiveTour || TourState() == EndTour); }
    void ShowScore() {
        // With 30 points of 120 the bar gets 0.25 and the text is "30/120". A target of 0 leaves
        // the bar empty instead of dividing by zero.
        const int target = Race().Data.CurrentTour().TargetScore;
        const int score = HasScore() ? Race().Player()->Score() : 0;
        this->SetProgress(target > 0 ? float(score) / float(target) : 0, fmt::format("{}/{}", score, target));
    }
    /// Once a second, after the race has moved on.
    virtual void Refresh() {}

  private:
    // The wait comes first, so a view that has just been enabled ticks after a second. Views don't
    // share this loop: with two enabled, the event gets two ticks a second.
    Routine Watch() {
        for (;;) {
            co_await Seconds(1);
            Event().Tick();
            Refresh();
        }
    }
};

/// The common part of icon and widget: they show the points of each merge, and let the race open its windows.
template <class Base>
class RaceBoardView : public RaceViewBase<Base> {
  protected:
    // Must be called at the end of Build. From here on signals can reach UpdateView and Refresh,
    // which use the parts that Build has made.
    void Play() {
        this->Follow();
        this->Keep(
            this->Event().Gained.Subscribe([this](int points, Vec2 from) { ShowPoints(points, from); }));
        this->Keep(this->TimeEnd.Subscribe([this] { _popUps.HidePopUps(); }));
        _comingSoon.emplace(
            *this, "race_event_last_time_show_coming_soon_popup", PopUpGap,
            [this] { return this->Event().State() == UniqueEventState::Announcement; },
            [this] {
                // The time is written right after the window opens, so that it doesn't have to
                // wait for the next UpdateTimeText.
                _popUps.ShowComingSoonPopUp();
                UpdateTimeText();
            });
        _started.emplace(
            *this, "race_event_last_time_show_start_popup", PopUpGap,
            [this] {
                return this->Event().State() == UniqueEventState::Available && !_isEventStartPopUpShowed;
            },
            [this] {
                // Set before the race opens, so that an update during the opening finds the
                // greeting already done.
                _isEventStartPopUpShowed = true;
                this->Race().StateMachine->OpenViewNoInternetCheck();
            });
    }
    void UpdateView() override {
        RaceViewBase<Base>::UpdateView();
        // Play fills both optionals, so nothing may pass this check before Build has called it.
        if (!this->IsRunning()) return;
        // At most one of the two can open, since one needs the state Announcement and the other
        // Available.
        _comingSoon->TryShow();
        _started->TryShow();
        // UpdateView may run many times while the request waits for its turn, so a running handle
        // keeps it from being queued twice.
        if (IsAsked() && !_asked.IsRunning())
            _asked = ui::ShowFirst(*this, [this] {
                // Asked again because time may have passed: the other board view may have answered
                // the request, or a tap may have opened the race.
                if (!IsAsked()) return;
                this->Event().IsNeedShowRaceView = false;
                _isEventStartPopUpShowed = true;
                // The end of a tour opens without a tap, so it must not complain about a missing connection.
                auto& machine = *this->Race().StateMachine;
                this->TourState() == EndTour ? machine.OpenViewNoInternetCheck() : machine.OpenView();
            });
    }
    // Before the race begins this counts down to its start. Afterwards the state machine supplies
    // the text, and secondsLeft is ignored.
    std::string GetTimerText(double secondsLeft) const override {
        return this->Event().State() == UniqueEventState::Announcement
                   ? DisplayTimeWithSymbols(secondsLeft)
                   : this->Race().StateMachine->GetTimeText();
    }
    void TryInteract() override {
        // Returns before the flags are touched, so the greeting is still due once the race starts.
        if (this->Event().State() == UniqueEventState::Announcement) return _comingSoon->Show();
        // A player who has opened the race needs no greeting on the next board, and no notice on this one.
        _isEventStartPopUpShowed = true;
        this->Event().IsNeedShowRaceView = false;
        this->Race().StateMachine->OpenView();
    }
    void UpdateTimeText() override {
        Base::UpdateTimeText();
        // This is the time until the event changes its state, which differs from the tour's time
        // on the icon. The hub window comes from the pop-up service and not from _popUps, so it is
        // updated separately.
        const std::string left = DisplayTimeWithSymbols(this->Event().CalculateSecondsUntilChangeState());
        _popUps.UpdateTimeTextInPopUps(left);
        auto& hub = frame::Service<frame::IPopUpService>().GetPopUp<RaceHubPopUp>();
        if (hub.IsOpen()) hub.UpdateTimerText(left);
    }

    /// The player's place; 0 while there is none to show.
    int PlayerPlace() const {
        // HasScore comes first because it guards against a null player. Without points a place
        // would say nothing, and without a connection it isn't shown either.
        const bool isShown =
            this->HasScore() && this->Race().Player()->Score() > 0 && platform::IsNetworkEnabled();
        return isShown ? this->Race().Player()->Position : 0;
    }
    void ShowPlace(PlaceMedal& medal) const {
        const int place = PlayerPlace();
        medal.GetNode().SetActive(place > 0);
        if (place > 0) medal.SetPlace(place);
    }

  private:
    bool IsAsked() const {
        // During the announcement the request is held back, not dropped: the flag stays set and is
        // answered once the state has changed.
        return this->Event().IsNeedShowRaceView && this->Event().State() != UniqueEventState::Announcement;
    }
    void ShowPoints(int points, Vec2 from) {
        if (auto* hints = ui::UniversalHints())
            hints->ShowHintIconWithTextContainer(fmt::format("+{}", points),
                                                 Sprites::Get(this->Race().Skin.HintIcon), from,
                                                 from + Vec2(0, 0.52f));
        // Brings place and score up to date with the merge at once, instead of up to a second
        // later.
        this->Refresh();
    }

    live::EventPopUps _popUps{[this] {
        // Refers to the race's own skin and not to a local copy, so the background function can
        // still use it after this lambda has returned.
        const auto& skin = this->Race().Skin;
        return live::EventSkin{
            .Title = "Race", .Candy = skin.Candy, .Sprite = skin.Icon, .Background = [&skin](Node& place) {
                live::StrewGround(place, skin.Candy, skin.Icon);
            }};
    }};
    std::optional<live::RecurringPopUp> _comingSoon, _started;
    frame::SavedBoolWrapper _isEventStartPopUpShowed{"race_event_is_event_start_popup_showed"};
    RoutineHandle _asked;
};

/// The icon of the race.
class RaceEventView : public RaceBoardView<live::BaseUniqueEventView> {
    void Build() override {
        Tile(Race().Skin.Candy, Race().Skin.Icon);
        _place = AddPlaceMedal(GetNode(), Place::Center({-54, 66}, Vec2(52)));
        Play();
    }
    void UpdateView() override {
        RaceBoardView::UpdateView();
        Refresh();
    }
    void Refresh() override { ShowPlace(*_place); }
    Ref<PlaceMedal> _place;
};

/// The widget of the race.
class RaceMiniEventSection : public RaceBoardView<live::BaseMiniEventSection> {
    void Build() override {
        Strip(Race().Skin.Icon);
        _disc = ui::AddPanel(GetNode(), Place::Center({-98, 3}, Vec2(96)), ui::Theme::Badge(ui::Theme::Green))
                    .GetNode();
        // Moves the disc behind its siblings, because the icon is drawn on top of it.
        _disc->SetSiblingIndex(0);
        _place = AddPlaceMedal(GetNode(), Place::Center({-60, -28}, Vec2(48)));
        Node& start =
            ui::AddPanel(GetNode(), Place::Center({48, 23}, {216, 52}), ui::Theme::Badge(ui::Theme::Green))
                .GetNode();
        _startText = ui::AddText(start, "", Place::Fill(10, 4, 24, 0), ui::Theme::OnCandy(ui::Theme::Tiny));
        // The panels added above would otherwise cover the notification.
        BringNotificationToTop();
        Play();
    }
    void UpdateView() override {
        RaceBoardView::UpdateView();
        const auto& race = Race();
        const bool hasPlayer = HasScore();
        _disc->SetActive(hasPlayer);
        // The racer's picture is made smaller so that the disc shows around it. The race's own
        // icon has no disc and keeps its full size.
        Icon().GetNode().SetScale(hasPlayer ? 0.8f : 1);
        SetIcon(Sprites::Get(hasPlayer ? race.Skin.PlayerIcon(race.Player()->IconId()) : race.Skin.Icon));
        Refresh();
    }
    void Refresh() override {
        ShowPlace(*_place);
        // The text lies inside the green panel, so its parent is switched to hide both.
        _startText->GetNode().Parent()->SetActive(IsStartOffered());
        _startText->SetText(Race().Data.LeagueIndex() == 0 ? "Start race" : "Start new stage");
        ShowScore();
    }
    // The tour's state alone isn't enough: the shown state also rules out the announcement and a
    // waiting reward.
    bool IsStartOffered() const {
        return TourState() == AvailableNotStarted && ShownState() == MiniEventUIState::Available;
    }
    /// Before the start the text shows the reward for starting.
    std::string GetTimerText(double secondsLeft) const override {
        const auto& rewards = Race().Data.CurrentTour().RewardsForStartTour;
        if (!IsStartOffered() || rewards.empty()) return RaceBoardView::GetTimerText(secondsLeft);
        return economy::GetGiftText(rewards.front());
    }
    Ref<Node> _disc;
    Ref<PlaceMedal> _place;
    Ref<Label> _startText;
};

/// The card of the race. Beside the event's time it shows that of the tour.
class RaceEventSection : public RaceViewBase<live::EventSection> {
    void Build() override {
        Card("Race", Race().Skin.Candy, Race().Skin.Icon);
        _place = AddPlaceMedal(GetNode(), Place::Center({-214, 86}, Vec2(84)));
        _tourTime = AddTime({294, -94}, 280);
        // Follow and not Play: the card shows no merge points and opens no windows.
        Follow();
    }
    void UpdateView() override {
        RaceViewBase::UpdateView();
        SetTitle(Race().Data.CurrentTour().TourName);
        Refresh();
    }
    void Refresh() override {
        ShowScore();
        _tourTime->GetNode().Parent()->SetActive(TourState() == ActiveTour);
        _tourTime->SetText("<sprite=finish_flag> " + Race().StateMachine->GetTimeText());
        const auto& player = Race().Player();
        // A prize place alone earns no medal, the target score must be reached too. The player is
        // tested first because it may be null.
        const bool hasWon = player && (TourState() == EndTour || TourState() == Reward) &&
                            player->IsTargetScore() && player->IsPrizePosition;
        _place->GetNode().SetActive(hasWon);
        if (hasWon) _place->SetPlace(player->Position);
    }
    /// The race is run at the board.
    void TryInteract() override {
        // Set before the change of state, so that the board's views find the request when they
        // update.
        Event().IsNeedShowRaceView = true;
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    }
    Ref<PlaceMedal> _place;
    Ref<Label> _tourTime;
};

}  // namespace

live::EventKind RaceKind() {
    return {live::Rules<RaceEventWrapper>, live::View<RaceEventView>, live::View<RaceEventSection>,
            live::View<RaceMiniEventSection>};
}

}  // namespace events
