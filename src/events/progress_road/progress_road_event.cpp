/*
 * Joins the life of a live event to the saved road of ProgressRoadModel. UpdateRoad drives it: it
 * starts the event, loads the model, stores a win while the stage's time still runs and ends the
 * event after the last stage. Rewards leave through ClaimReward, which only changes the saved
 * state; Interact and TryPayWonStage then pay in their own ways and raise OnRewardClaim. The
 * screens and pop-ups ask Road and StageEndTime, which give nothing while no stage can be played.
 */
#include "events/progress_road/progress_road_event.h"

#include "config/remote_settings.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "events/progress_road/progress_road_view.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"

namespace events {

using frame::Service;
using frame::TimeUtils::DisplayTimeWithSymbols;
using frame::TimeUtils::NowTime;
using live::UniqueEventState;
namespace Theme = ui::Theme;

namespace {

// Shared by both ways of paying, so a reward is booked under the same placement whether it was
// tapped or granted later.
constexpr char RewardPlacement[] = "progress_road_event";

live::EventSkin Skin() {
    return {.Title = "Book Road",
            .Candy = Theme::Blue,
            .Sprite = "motorway",
            .StartedTexts = {"Finish the books along the road before time runs out!",
                             "A road full of books, and a prize at its end"},
            .GetYourRewardsTexts = {"You did it! Your prize waits at the end of the road"}};
}

}  // namespace

ProgressRoadEventWrapper::ProgressRoadEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)), _popUps(Skin()) {}

// --- The road ---

UniqueEventState ProgressRoadEventWrapper::State() const {
    // Whether there are stages is known only once the road is loaded; until then the base class's
    // state holds.
    return _road && !_road->HasStages() ? UniqueEventState::NotAvailable : UniqueEventWrapper::State();
}

bool ProgressRoadEventWrapper::IsStagePlayable() const {
    const UniqueEventState state = State();
    // In the ending phase a player who has begun may go on, but nobody can begin any more.
    return state == UniqueEventState::Available || (state == UniqueEventState::Ending && IsStarted());
}

// The model's constructor reads the save and also writes it: if no stage was running, this starts
// the first one's clock at the present time.
void ProgressRoadEventWrapper::LoadRoad() {
    _road = std::make_unique<ProgressRoadModel>(Id(), config::GetConfig<ProgressRoadEventConfig>(),
                                                content::Catalogue(), NowTime());
}

void ProgressRoadEventWrapper::UpdateRoad() {
    if (!IsStagePlayable()) return;
    if (!_road) {
        // A road is loaded only for a started event. If the start is refused, the next call tries
        // again.
        if (!IsStarted() && !TrySetStarted()) return;
        LoadRoad();
        // The player may close the game in the book and come back only when the time is over.
        _bookCompleted = Service<frame::IGlobalActionsService>().ClassicStickerBookCompleted.Subscribe(
            [this] { UpdateRoad(); });
    }
    if (!_road->HasStages()) return;
    // The win must be stored here, before the time runs out: HasReward later accepts a finished
    // stage only through this mark.
    _road->NoticeWin(NowTime());
    if (_road->IsEventComplete()) SetEnded();
}

ProgressRoadModel* ProgressRoadEventWrapper::Road() const {
    const bool isGoingOn = _road && _road->HasStages() && !_road->IsEventComplete();
    return isGoingOn && IsStagePlayable() ? _road.get() : nullptr;
}

std::optional<TimeSave> ProgressRoadEventWrapper::StageEndTime() const {
    // A road without stages makes State unavailable, so the model's end time, which needs a stage,
    // isn't asked for.
    if (!_road || !IsStagePlayable()) return {};
    // If a stage has two days left but the event closes in five hours, the player sees five hours.
    return std::min(_road->StageEndTime(), GetEventStateEndTime(UniqueEventState::Ending));
}

bool ProgressRoadEventWrapper::IsStageExpired() const {
    // Measured against the stage's own end, not the earlier of the two that StageEndTime returns.
    return _road && _road->HasStages() && NowTime() >= _road->StageEndTime();
}

bool ProgressRoadEventWrapper::IsStageInProgress() const {
    return _road && _road->HasStages() && !_road->IsComplete() && !IsStageExpired();
}

bool ProgressRoadEventWrapper::IsHasReward() const {
    // StageEndTime has a value only if there is a road, so the pointer can be used after it.
    return StageEndTime() && _road->HasReward(NowTime());
}

// Needs a loaded road. The model has already moved on to the next stage when it returns a reward;
// outside the available phase that stage is not played, and the event ends instead.
std::optional<economy::IAPPayout> ProgressRoadEventWrapper::ClaimReward() {
    const bool isOver = State() != UniqueEventState::Available;
    const auto reward = _road->TryClaimReward(NowTime());
    if (reward && (isOver || _road->IsEventComplete())) SetEnded();
    return reward;
}

bool ProgressRoadEventWrapper::Interact(engine::Vec2 position) {
    // The claim is saved before anything is paid, so a repeated tap can't take the same reward
    // again.
    const auto reward = StageEndTime() ? ClaimReward() : std::nullopt;
    if (!reward) return false;
    // A reward with an amount of 0 pays and shows nothing, yet the stage counts as claimed and
    // listeners are told.
    if (reward->Amount > 0) {
        economy::Rewards().HandlePayouts({*reward}, RewardPlacement);
        auto& show = economy::RewardsPopUp();
        // Only rewards other than chests use the position.
        reward->Type == economy::IAPPayoutType::chest ? show.ShowPlacement({*reward}, RewardPlacement)
                                                      : show.Show(*reward, position);
    }
    OnRewardClaim.Raise();
    return true;
}

// Looks at the stored win alone and at no time limit, so it also works after the event's end.
// False means that there was nothing to pay, and the widget then reports the stage as failed.
bool ProgressRoadEventWrapper::TryPayWonStage() {
    const auto reward = _road && _road->IsStageWon() ? ClaimReward() : std::nullopt;
    if (!reward) return false;
    if (reward->Amount > 0) Service<economy::IIAPService>().GrantOnBoard({*reward}, RewardPlacement);
    OnRewardClaim.Raise();
    return true;
}

/// For a player who stayed away until the event was over.
void ProgressRoadEventWrapper::GiveUnfinished() {
    // An event that is still going on settles its stage itself, and one that has ended has nothing
    // left to give. Otherwise the road is loaded just for the payment and dropped again.
    if (IsUnderWay() || IsEnded()) return;
    LoadRoad();
    TryPayWonStage();
    _road.reset();
    SetOver();
}

void ProgressRoadEventWrapper::SetDuration(int seconds) {
    UniqueEventWrapper::SetDuration(seconds);
    // The saves go before the road is rebuilt; otherwise UpdateRoad would load the old stage with
    // its old start time.
    ProgressRoadModel::ClearSaves();
    _road.reset();
    UpdateRoad();
}

// --- Its screens ---

bool ProgressRoadEventWrapper::ShowProgressRoad(bool withPlayButton) {
    // The first opening may be what starts the event, so the road is brought up to date before it
    // is asked for.
    UpdateRoad();
    ProgressRoadModel* road = Road();
    auto& view = Service<frame::IPopUpService>().GetPopUp<ProgressRoadView>();
    if (!road || view.IsOpen()) return false;
    road->RecordShow(NowTime());
    // The event must be owned by a shared pointer; shared_from_this throws otherwise. Without a
    // play button the view gets an empty function.
    view.Show(shared_from_this(), withPlayButton ? EnterCoreState : std::function<void()>());
    return true;
}

void ProgressRoadEventWrapper::EnterCoreState() {
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
}

bool ProgressRoadEventWrapper::IsPopUpDue() const {
    const ProgressRoadModel* road = Road();
    switch (State()) {
        case UniqueEventState::Announcement:
            return _lastComingSoonPopUp.SecondsAgo() > frame::Constants::EventComingSoonPopUpGap &&
                   !IsSeenWithin(frame::Constants::EventComingSoonPopUpGap);
        case UniqueEventState::Available:
            // A stage whose books are finished calls for the pop-up only while its reward can be
            // taken. Both the last pop-up and the last time the event was seen must be long enough
            // ago.
            return road && (!road->IsComplete() || IsHasReward()) &&
                   _lastStartedPopUp.SecondsAgo() > frame::Constants::EventStartPopUpGap &&
                   !IsSeenWithin(frame::Constants::EventStartPopUpGap);
        default:
            return false;
    }
}

void ProgressRoadEventWrapper::ShowDuePopUp() {
    // Asked again because the pop-up may have waited for its turn, and the state may have changed
    // meanwhile.
    if (!IsPopUpDue()) return;
    if (State() == UniqueEventState::Announcement) return ShowComingSoonPopUp();
    _lastStartedPopUp.SetNow();
    _popUps.ShowStartedPopUp([road = shared_from_this()] { road->ShowProgressRoad(false); }, IsHasReward());
    // A due pop-up in this state implies a playable road, so the end time has a value.
    UpdateTimeText(DisplayTimeWithSymbols(-StageEndTime()->SecondsToNow()));
}

void ProgressRoadEventWrapper::ShowComingSoonPopUp() {
    _lastComingSoonPopUp.SetNow();
    _popUps.ShowComingSoonPopUp();
    UpdateTimeText(DisplayTimeWithSymbols(CalculateSecondsUntilChangeState()));
}

void ProgressRoadEventWrapper::HidePopUps() {
    if (auto& view = Service<frame::IPopUpService>().GetPopUp<ProgressRoadView>(); view.IsOpen())
        view.HidePopUp();
    _popUps.HidePopUps();
}

void ProgressRoadEventWrapper::ShowStageFailPopUp() {
    // The road's windows are closed before the event is set over, so none stays open for an event
    // that is gone.
    HidePopUps();
    SetOver();
    Service<frame::IPopUpService>().ShowPopUp<ProgressRoadFailPopUp>();
}

void ProgressRoadFailPopUp::Build() {
    Window("Time is up!", Theme::Coral, {900, 900});
    Picture("hourglass", {0, 130}, 320, ui::Swing());
    Text("The road ends here this time.\nMore books and prizes will come!", {0, -130}, Theme::Body,
         {760, 170});
    // The button has nothing to settle: ShowStageFailPopUp sets the event over before this window
    // opens.
    Row(-310, {{Theme::Green, "OK", [this] { HidePopUp(); }}});
}

void ProgressRoadInfoPopUp::Build() {
    Pages("Book Road", Theme::Blue,
          {{"book", "Finish the books that stand along the road"},
           {"clock", "Get there before time runs out"},
           {"chest", "Take the prize and go on to the next stage"}});
}

}  // namespace events
