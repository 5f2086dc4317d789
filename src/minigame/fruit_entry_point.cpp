/*
 * Runs the fruit event's scene and turns the game's signals into stars, saves and pop-ups.
 * Initialize prepares the saved state, builds the engine, pop-ups and interface, connects them,
 * and restores the box one frame later. Merges pass through MergeStep into the repository and the
 * score, and from there to the bars. A lost run goes from EndRun to the revive offer or the score;
 * Revive and Restart both return through GoOnWithout and Clear, which stores the box at its end.
 * _isBoosterActive is shared by boosters and clearing, and hides the controls meanwhile.
 */
#include "minigame/fruit_entry_point.h"

#include <algorithm>

#include "board/sticker.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/canvas.h"
#include "engine/enum_values.h"
#include "engine/view.h"
#include "frame/app_events.h"
#include "frame/constants.h"
#include "frame/rotate_phone_monitor.h"
#include "live/battle_pass_view.h"
#include "live/event_presenter.h"
#include "minigame/destroy_boosters.h"
#include "minigame/fruit_game.h"
#include "minigame/fruit_merge_tutor.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "minigame/next_fruit_tube.h"
#include "minigame/pass_bar.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"
#include "minigame/pop_ups/revive_pop_up.h"
#include "minigame/pop_ups/your_score_pop_up.h"
#include "minigame/scores_and_boosters.h"
#include "ui/ads.h"
#include "ui/countdown.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/idle.h"

namespace minigame {

using namespace engine;
using frame::Service;

namespace {

constexpr float BottomRowHeight = 196;

/// A pop-up that belongs to the scene and is destroyed with it.
template <class T>
T& AddPopUp(Node& canvas) {
    Node& node = canvas.AddChild("PopUp", Place::Fill(), false);
    frame::IPopUpService::BuildPopUp<T>(node);
    // BuildPopUp has to leave a T on this node, since the reference is taken without a check.
    return *node.Get<T>();
}

}  // namespace

// Constructor and destructor stand here because the header only declares many of the member types,
// which are complete in this file.
FallStickerMergeEntryPoint::FallStickerMergeEntryPoint() = default;
FallStickerMergeEntryPoint::~FallStickerMergeEntryPoint() = default;

// --- Putting it together ---

void FallStickerMergeEntryPoint::Initialize(const FallStickersEventStatePayload& payload) {
    _event = payload.Event;
    // The progress is keyed by book and event together.
    _repository.emplace(_event->Info()->StickerBookId, _event->Id());
    // The key holds the event's id, so each event has its own chance, which is there until
    // OfferRevive uses it up.
    _isReviveAvailable.emplace(_event->Id() + "_is_revive_available", true);
    _savedBox.emplace(*_event, StickerEnginFallStickersEvent::SaveKey);
    // The box stores itself, and the score is its own.
    _savedBox->TakeKey();
    live::SavedOfRun<int>(*_event, ScoreWrapper::CurrentKey).TakeKey();
    // The last run may have been lost when the game was closed: the new run has to beat the present record.
    if (_score.CurrentValue() == 0) _score.UpdatePreviousMaxValue();

    _event->Skin()->DressGround(ui::AddBackground(Canvas::Create(GetNode(), "Ground", Layer::Background)));
    // The engine has to exist before BuildInterface, which fits the box to the screen at once, and
    // before ConnectEngine, which subscribes to its hand and board.
    _engine = StickerEnginFallStickersEvent::Create(GetNode(), content::Books(),
                                                    {.stickerBookId = _event->Info()->StickerBookId,
                                                     .eventId = _event->Id(),
                                                     .settings = Settings(),
                                                     .look = _event->Skin()->SkinConfig.Box,
                                                     .holder = _event->Skin()->HolderSprite});
    _destroyBoosterHandler = _engine->Box().Arena().AddChild("Marks").Add<DestroyBoosterHandler>();
    _destroyAnimation = _engine->Box().Arena().AddChild("Bursts").Add<DestroyFallStickersAnimation>();
    // The pop-ups come before the interface, because the display is given a reference to the
    // booster pop-up.
    BuildPopUps();
    ui::BeginVisit(*this);
    BuildInterface(payload);
    ConnectEngine();
    FruitMergeTutor::TryStartTutor(GetNode(), _engine->Box(), _engine->Hand(), _event->UniqueId());
    // The first values can be shown only now, as BuildPass has made the pass and its bar.
    UpdatePass();
    UpdateScores();

    Keep(frame::AppEvents::OnPause().Subscribe([this] { HandlePause(); }));
    Keep(frame::AppEvents::OnUnPause().Subscribe([this] { HandleUnPause(); }));
    Run(RunLogicAfterOneFrame());
}

void FallStickerMergeEntryPoint::ShowWaiting(const FallStickersEventStatePayload& payload) {
    // The event is kept here too: when the countdown ends, EndEvent needs its title.
    _event = payload.Event;
    ui::AddBackground(Canvas::Create(GetNode(), "Ground", Layer::Background));
    Node& canvas = Canvas::Create(GetNode(), "Interface");
    BuildTopBar(canvas);
    ui::AddPicture(canvas, "no_internet", {0, 130}, Vec2(300)).GetNode().Add<ui::IdleMotion>(ui::Bob());
    ui::AddText(canvas, "Everything is on its way.\nThe game begins as soon as the internet is back.",
                Place::Center({0, -130}, {860, 220}), ui::Theme::Text(ui::Theme::Body));
    // Without an end time there is neither a clock nor a countdown.
    if (!payload.End) return;
    Node& pill = ui::AddPanel(canvas, Place::Center({0, -300}, {270, 74}), ui::Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-90, 2}, Vec2(50));
    CountDown(payload.End,
              ui::AddText(pill, "", Place::Fill(74, 4, 18, 0), ui::Theme::Text(ui::Theme::Body)));
}

Routine FallStickerMergeEntryPoint::RunLogicAfterOneFrame() {
    // The box is filled only after Initialize is through, when everything that listens to the
    // engine is connected. Restore is told true if this run has no stored box.
    co_await NextFrame();
    _engine->Restore(!_savedBox->IsHasSaves());
}

void FallStickerMergeEntryPoint::BuildPopUps() {
    Node& canvas = Canvas::Create(GetNode(), "PopUps", Layer::PopUps);
    _buyBoosterPopUp = AddPopUp<BuyBoosterPopUp>(canvas);
    _revivePopUp = AddPopUp<RevivePopUp>(canvas);
    _revivePopUp->Initialize([this] { ShowScore(); });
    _losePopUp = AddPopUp<LosePopUp>(canvas);
    _yourScorePopUp = AddPopUp<YourScorePopUp>(canvas);
    _leaderboardView = AddPopUp<LeaderboardView>(canvas);
    _leaderboardView->Initialize(_score);
    // The score pop-up has two ways on: the leaderboard, or TryAgain, which leads to a new run.
    _yourScorePopUp->Initialize([this] { _leaderboardView->ShowPopUp(); }, [this] { TryAgain(); });
}

void FallStickerMergeEntryPoint::BuildInterface(const FallStickersEventStatePayload& payload) {
    Node& canvas = Canvas::Create(GetNode(), "Interface");
    BuildTopBar(canvas);

    _nextStickerTube = NextStickerTube::Create(canvas, Place::At({1, 1}, {-36, -162}, NextStickerTube::Size));

    Node& row = canvas.AddChild("Buttons", Place::BottomStrip(BottomRowHeight));
    // The icons are the stages of the book's sticker 0. If the book doesn't have it, the display
    // gets an empty list.
    const auto fruit = content::Books().GetStickerInitializeData(_repository->Id(), 0);
    _display = FallEventGamePopUp::Create(canvas, row, *_buyBoosterPopUp,
                                          {.Stars = Settings().StarsRewardsSettings,
                                           .Icons = fruit ? fruit->Stages : std::vector<Sprite>(),
                                           .Repository = *_repository,
                                           .IsCanActivateBooster = [this] { return IsCanActivateBooster(); },
                                           .ShowLeaderboard = [this] { _leaderboardView->ShowPopUp(); }});
    // The two activating methods don't check anything themselves. They rely on
    // IsCanActivateBooster, which the display was given above.
    Keep(_display->OnDestroyBooster.Subscribe([this] { ActivateDestroyBooster(); }));
    Keep(_display->OnShuffleBooster.Subscribe([this] { ActivateShuffleBooster(); }));
    BuildPass(row, payload);
    _isBoosterActiveViews.push_back(row);

    // The banner setter sits on the button row, so it is switched off together with the row while
    // a booster is at work.
    auto& banner = row.Add<ui::BannerSetter>(config::AttributePlacementNames::Fruit_Merge_Banner_Show, row);
    _bannerShelf = ui::AddPanel(canvas, Place::BottomStrip(0), ui::Theme::Tray()).GetNode();
    // First among its siblings, the tray is drawn behind the rest of the interface.
    _bannerShelf->SetSiblingIndex(0);
    // The signal below tells only of later changes, so the present height is applied by hand.
    StandOnBanner(banner.Height());
    Keep(banner.HeightChanged.Subscribe([this](float height) { StandOnBanner(height); }));
    // Turning the phone changes the visible world even if the banner keeps its height, so the box
    // is fitted again.
    Keep(Service<frame::IRotatePhoneMonitor>().OrientationChanged().Subscribe(
        [this, &banner] { StandOnBanner(banner.Height()); }));
}

void FallStickerMergeEntryPoint::BuildTopBar(Node& canvas) {
    auto& topBar = core::CorePopUp::Create(canvas);
    topBar.BackButtonClicked.SubscribeForever([this] {
        // Saving comes before the signal, whose listeners may leave the scene.
        Save();
        BackButtonClicked.Raise();
    });
    topBar.SettingsButtonClicked.SubscribeForever([this] { SettingsButtonClicked.Raise(); });
    _isBoosterActiveViews.push_back(topBar.GetNode());
}

void FallStickerMergeEntryPoint::BuildPass(Node& row, const FallStickersEventStatePayload& payload) {
    _battlePass = live::BattlePassView::Create(GetNode());
    _battlePass->Initialize(_event);
    Keep(_battlePass->RewardCollected.Subscribe([this] { BattlePassRewardCollect.Raise(); }));
    Keep(_battlePass->LevelChanged.Subscribe([this] {
        // A level below the last changes nothing here; only reaching the top level completes the
        // pass.
        if (_battlePass->Level() == _battlePass->MaxLevel()) BattlePassComplete.Raise();
    }));
    // Rewards may have been collected in the pop-up, so the bar's count of waiting rewards is read
    // anew when it closes.
    Keep(_battlePass->OnPopUpClose.Subscribe([this](frame::PopUp&) { UpdatePass(); }));

    _passBar = PassBar::Create(row, Place::At({0.5f, 0}, {0, 52}, {560, 124}),
                               _event->Skin()->SkinConfig.NumberColor, [this] { _battlePass->ShowPopUp(); });
    CountDown(payload.End, _passBar->TimeText());
    RenewPassLesson();
    _battlePassTutor->Initialize();
    _passAfterCore.emplace(
        *this, "fruit_merge_show_battle_pass", int(frame::Constants::ShowBattlePassIfEnterFromCoreGap),
        // A player who has no stars yet hasn't played: the pass has nothing to show.
        [this] { return _repository->StarsCount() > 0; }, [this] { _battlePass->ShowByItself(); });
    // Opening the pass by hand counts as well, so it doesn't come up by itself soon after the
    // player has seen it.
    Keep(_battlePass->OnPopUpOpen.Subscribe([this](frame::PopUp&) { _passAfterCore->SetShown(); }));
    if (payload.IsInterFromCore) _passAfterCore->TryShow();
}

void FallStickerMergeEntryPoint::RenewPassLesson() {
    // The old lesson goes first, so there are never two. Initialize is left to the caller:
    // BuildPass calls it at once, while after EndRun it waits for the next merge.
    if (_battlePassTutor) _battlePassTutor->GetNode().Destroy();
    _battlePassTutor = core::BattlePassTutor::Create(GetNode(), *_battlePass, _passBar->GetNode());
}

// Without an end time the label stays as it is and no countdown ends the scene.
void FallStickerMergeEntryPoint::CountDown(const frame::TimeSave& end, Label& label) {
    // The countdown is not on the label, since boosters hide that, and the event must end all the same.
    if (end) GetNode().Add<ui::Countdown>(label).Start(end, [this] { EndEvent(); });
}

void FallStickerMergeEntryPoint::StandOnBanner(float height) {
    // The banner lies in a tray of its own, whose lower corners are out of sight.
    constexpr float Rim = 14, Hidden = 120;
    _bannerShelf->SetActive(height > 0);
    // With a banner of 100 the tray is 234 high and lies 120 below the edge, so 114 can be seen:
    // the banner and a rim of 14 above it.
    _bannerShelf->SetSize({_bannerShelf->Size().x, height + Rim + Hidden});
    _bannerShelf->SetAnchoredPosition({0, -Hidden});
    // Heights are in canvas units and the box is in world units. At a scale of 0.01 and a banner
    // of 100, the floor rises by (196 + 100) * 0.01 = 2.96.
    const float unit = View::CanvasScale();
    engine::Box room = View::World();
    room.min.y += (BottomRowHeight + height) * unit;
    room.max.y -= FallEventGamePopUp::Height * unit;
    _engine->Box().Fit(room);
}

void FallStickerMergeEntryPoint::ConnectEngine() {
    const std::string book = _event->Info()->StickerBookId;
    Keep(_engine->EmitCalculator().OnChangeNextData.Subscribe([this, book](int stage) {
        const auto fruit = content::Books().GetStickerInitializeData(book, 0);
        // A stage past the end of the list, or a missing sticker, leaves the tube without a
        // picture.
        const bool isShown = fruit && stage < int(fruit->Stages.size());
        _nextStickerTube->UpdateNextSticker(isShown ? fruit->Stages[size_t(stage)] : nullptr);
    }));
    // The tube is passed as a function, so its place and size are read when they are needed and
    // not fixed at this moment.
    _engine->SetTube(
        [tube = _nextStickerTube] { return std::pair(tube->TargetPosition(), tube->TargetSize()); });
    Keep(_engine->Lost.Subscribe([this] { EndRun(); }));
    Keep(_engine->Hand().DragStarted.Subscribe([] { ui::EndArrival(); }));
    // Fruits from the emitter count as opened once they are dropped, not only those that come from
    // a merge.
    Keep(_engine->Hand().OnDrop.Subscribe(
        [this](CollisionMergeSticker& fruit) { CheckIsStickerOpened(fruit.Sticker().CurrentStageIndex()); }));
    Keep(_engine->Hand().OnDestroyBoosterUsed.Subscribe(
        [this](CollisionMergeSticker& fruit) { DestroyBoosterUsed(&fruit); }));

    // When nothing is left to hit, aiming ends without a fruit and the player keeps the booster.
    Keep(_destroyBoosterHandler->NothingLeft.Subscribe([this] { DestroyBoosterUsed(nullptr); }));
    Keep(_engine->Board().Saving.Subscribe([this] {
        TryBeginRun();
        if (!std::exchange(_isShuffleTaken, true))
            TryTakeBooster(economy::CurrencyType::Shuffle, OnShuffleBoosterUsed);
    }));

    board::BoardEvents& events = _engine->Board().Events;
    Keep(events.OnStickerSpawnFromEmitter.Subscribe([this] { OnStickerSpawnedFromEmitter.Raise(); }));
    Keep(events.OnMerge.Subscribe([this](board::Sticker& merged) { MergeStep(merged); }));
    Keep(events.OnCollect.Subscribe([this](board::Sticker& fruit) { OnFullMerge.Raise(fruit); }));
}

// --- Stars and score ---

void FallStickerMergeEntryPoint::MergeStep(board::Sticker& merged) {
    // Stage and place are read before the signals, so the stars match this merge whatever a
    // listener does with the fruit.
    const int stage = merged.CurrentStageIndex();
    const Vec2 place = merged.GetNode().WorldPosition();
    OnMerge.Raise();
    OnMergeCallback.Raise(merged);
    OnProgressBarUpdated.Raise();
    CheckIsStickerOpened(stage);
    AddStars(stage, place);
    // This follows AddStars, since the pass and the score display read the totals it has just
    // changed.
    UpdatePass();
    UpdateScores();
    // The lesson points at a button that is hidden while a booster is at work.
    if (!_isBoosterActive) _battlePassTutor->Initialize();
    // Raised last, so listeners get a score that already holds this merge's stars.
    ScoreChanged.Raise(_score.CurrentValue());
}

void FallStickerMergeEntryPoint::CheckIsStickerOpened(int stage) {
    // A stage opens once; later fruits of it write nothing and leave the progress line alone.
    if (_repository->IsStickerOpened(stage)) return;
    _repository->SetStickerOpened(stage);
    _display->UpdateProgressLine();
}

void FallStickerMergeEntryPoint::AddStars(int stage, Vec2 place) {
    const int stars = Settings().StarsRewardsSettings.StarsOf(stage);
    // A stage that pays nothing causes neither a write nor an empty flight of stars.
    if (stars == 0) return;
    // The stars go into two totals: the repository's for the pass, and the score for this run
    // alone. A stage worth 3 takes a score of 10 to 13.
    _repository->AddStars(stars);
    _score.UpdateCurrentValue(_score.CurrentValue() + stars);
    // The stars count already; the flight only shows them.
    economy::RewardsPopUp().Show({economy::IAPPayoutType::star, stars}, place,
                                 _display->StarsTarget().WorldPosition(), {}, {});
}

void FallStickerMergeEntryPoint::GrantStars(int stars) {
    // Before Initialize there is no repository and the call does nothing. Later the stars move the
    // pass but leave the run's score as it is.
    if (!_repository) return;
    _repository->AddStars(stars);
    UpdatePass();
}

void FallStickerMergeEntryPoint::UpdatePass() {
    const int stars = _repository->StarsCount();
    // The pass gets the count before the bar reads level, progress and waiting rewards from its
    // model, so both show the same stars.
    _battlePass->ShowCount(stars);
    const live::BattlePassModel& pass = *_battlePass->Model();
    _passBar->UpdateView(pass.Level(), pass.CalculateProgress(stars),
                         int(pass.CalculateUncollectedRewards().size()));
}

void FallStickerMergeEntryPoint::UpdateScores() {
    // Until this run has stored a box, the score may still be that of an earlier run, so 0 is
    // shown.
    _display->UpdateScores(_savedBox->IsHasSaves() ? _score.CurrentValue() : 0, _score.MaxValue());
}

void FallStickerMergeEntryPoint::TryBeginRun() {
    if (_savedBox->IsHasSaves()) return;
    *_savedBox = "";  // The board writes the box right after this.
    _score.ResetCurrentValue();
    UpdateScores();
}

// --- The end of a run ---

void FallStickerMergeEntryPoint::ForceLose() {
    // There is no run before the event's data has arrived.
    if (_engine) _engine->Lose();
}

void FallStickerMergeEntryPoint::EndRun() {
    // The lesson may have locked the screen, and the player must be able to answer the offer.
    RenewPassLesson();
    // A run can be lost while the player aims. Aiming ends here without a fruit, so the hidden
    // controls come back and no booster is taken.
    if (_engine->Hand().IsDestroyActivated()) DestroyBoosterUsed(nullptr);
    // Rewards may still be on their way.
    ui::ShowInTurn(*this, [this] { OfferRevive(); });
}

void FallStickerMergeEntryPoint::OfferRevive() {
    // A chance already used, or too little time left in the event, leads straight to the score.
    if (!_isReviveAvailable->Value() || !IsWorthReviving()) return ShowScore();
    // The offer itself uses the chance up: a player who closes the game now doesn't get another.
    *_isReviveAvailable = false;
    _revivePopUp->ShowPopUp([scene = Ref(this), store = _engine->SecondChance()] {
        // An ad's reward may come so late that a new run has begun.
        if (scene && !scene->_engine->IsLose()) return;
        // This runs even if the scene is gone, so a reward that comes after the player has left
        // still counts. Only a scene whose run is no longer lost turns it down.
        store();
        if (scene) scene->Revive();
    });
    // The offer is watched from now on, as the event may come too near its end while it is open.
    Run(WithdrawReviveInTime());
}

bool FallStickerMergeEntryPoint::IsWorthReviving() const {
    constexpr double LeastSeconds = 60;
    // Exactly 60 seconds still count as enough.
    return _event->CalculateSecondsUntilChangeState() >= LeastSeconds;
}

Routine FallStickerMergeEntryPoint::WithdrawReviveInTime() {
    while (_revivePopUp->IsOpen() && IsWorthReviving()) co_await Seconds(1);
    // The loop also ends when the player closes the offer, hence the second look. One that takes
    // no input at the moment is left open.
    if (_revivePopUp->IsOpen() && _revivePopUp->GetNode().IsInteractable()) _revivePopUp->Close();
}

void FallStickerMergeEntryPoint::Revive() {
    // The player may have given up before the ad's reward came.
    if (_yourScorePopUp->IsOpen()) _yourScorePopUp->HidePopUp();
    if (_losePopUp->IsOpen()) _losePopUp->HidePopUp();
    // Only the fruits returned here and the one in the hand are cleared; the others stay, and so
    // does the score.
    GoOnWithout(_engine->GetStickerUpperPos(BoxWrapper::UpperPosition));
    // The fruit in the hand is among those being cleared, so the hand needs a new one.
    _engine->Emit();
}

void FallStickerMergeEntryPoint::GoOnWithout(std::vector<board::Sticker*> fruits) {
    if (const auto* held = _engine->Hand().PickedObject()) fruits.push_back(&held->Sticker());
    // Resume comes first, so that the Store at the end of Clear meets a run that goes on again.
    _engine->Resume();
    Clear(std::move(fruits));
}

void FallStickerMergeEntryPoint::ShowScore() {
    // The flag is taken back only in Restart, so a run that is revived and lost again doesn't
    // raise the signal twice.
    if (!std::exchange(_isMissionFailedSent, true)) MissionFailed.Raise();
    _yourScorePopUp->ShowPopUp();
}

void FallStickerMergeEntryPoint::TryAgain() {
    // The picture reaches at least to the top line and higher if a fruit sticks out. A fruit of
    // size 2 at height 5 has its upper edge at 6, so a line at 5.5 gives way to 6.
    float top = BoxWrapper::MaxTopLine;
    for (const board::Sticker* fruit : _engine->Fruits())
        top = std::max(top, fruit->GetNode().Position().y + fruit->TargetWorldSize() / 2);
    // The held fruit is hidden just for the picture and shown again right after it.
    _engine->Hand().SetActivePickedObject(false);
    // The trajectory stays hidden after the picture. It returns when Clear has finished and calls
    // SetBoosterActive with false.
    _engine->Box().SetActiveTrajectory(false);
    const Sprite picture = _engine->Box().TakePicture(top);
    _engine->Hand().SetActivePickedObject(true);
    _losePopUp->ShowPopUp(picture, [this] { Restart(); });
}

void FallStickerMergeEntryPoint::Restart() {
    // The attempt is counted first, since the signal below carries the new number.
    _repository->IncrementMissionAttempt();
    _isMissionFailedSent = false;
    MissionRestarted.Raise(_repository->MissionAttempt());

    GoOnWithout(_engine->Fruits());
    // The calculator is reset before Emit, so the first fruit already belongs to the new run.
    _engine->EmitCalculator().Reset();
    _engine->Emit();
    *_isReviveAvailable = true;
    // TryBeginRun resets the score only while no box is stored for this run, so a restart has to
    // do it here.
    _score.ResetCurrentValue();
    UpdateScores();
}

// --- Boosters ---

bool FallStickerMergeEntryPoint::IsCanActivateBooster() const {
    // A booster that was just bought may start after the run is over.
    if (_engine->IsLose() || _isBoosterActive) return false;
    // An empty box gives a booster nothing to work on; the player gets a hint instead, if the
    // hints are there.
    if (!_engine->Fruits().empty()) return true;
    if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Not enough stickers");
    return false;
}

bool FallStickerMergeEntryPoint::TryTakeBooster(economy::CurrencyType type, Signal<>& used) {
    const std::string place = economy::CurrencyPlacements::GetBooster + engine::ToText(type);
    const bool isTaken = Service<economy::IMultiCurrencyStorage>().Get(type).TryTakeCurrency(1, place);
    // The signal is raised only if the storage really gave one up. DestroyBoosterUsed relies on
    // the result before it clears a fruit.
    if (isTaken) used.Raise();
    return isTaken;
}

void FallStickerMergeEntryPoint::SetBoosterActive(bool isActive) {
    // Repeated calls end here. OnDisabled counts on it: if no booster is active, the tray and the
    // engine below aren't touched, even in a scene that never built them.
    if (std::exchange(_isBoosterActive, isActive) == isActive) return;
    for (auto& view : _isBoosterActiveViews) view->SetActive(!isActive);
    // The banner is hidden, so hide its empty tray, too.
    _bannerShelf->SetAlpha(isActive ? 0 : 1);
    // The policy holds for as long as the optional is filled, and emptying it brings the bars
    // back.
    if (isActive)
        _barsWhileAiming.emplace(frame::PopUpAutoHideBannerAndCurrency);
    else
        _barsWhileAiming.reset();
    _engine->Box().SetActiveTrajectory(!isActive);
}

void FallStickerMergeEntryPoint::ActivateDestroyBooster() {
    SetBoosterActive(true);
    _destroyBoosterHandler->Activate(_engine->Fruits());
    _engine->Hand().SetDestroyActivated(true);
}

void FallStickerMergeEntryPoint::DestroyBoosterUsed(CollisionMergeSticker* fruit) {
    SetBoosterActive(false);
    _destroyBoosterHandler->Deactivate();
    // The fruit is tested first, so a miss takes nothing. After a hit, Clear hides the controls
    // again until the burst is over.
    if (fruit && TryTakeBooster(economy::CurrencyType::Destroy, OnDestroyBoosterUsed))
        Clear({&fruit->Sticker()});
    _engine->Hand().SetDestroyActivated(false);
}

void FallStickerMergeEntryPoint::ActivateShuffleBooster() {
    SetBoosterActive(true);
    _engine->Hand().SetShuffleMode(true);
    // The first callback only marks the booster as owed. The board's next save takes it, so the
    // shuffled box and its price are stored together. The second callback gives the controls back.
    _engine->Shuffle([this] { _isShuffleTaken = false; },
                     [this] {
                         SetBoosterActive(false);
                         _engine->Hand().SetShuffleMode(false);
                     });
}

void FallStickerMergeEntryPoint::Clear(std::vector<board::Sticker*> fruits) {
    SetBoosterActive(true);
    // The hand rests until the last burst, so no fruit is dropped among those that are
    // disappearing.
    _engine->Hand().SetEnabled(false);
    _destroyAnimation->DestroyStickers(std::move(fruits), [this] {
        SetBoosterActive(false);
        _engine->Hand().SetEnabled(true);
        // Stored only when the fruits are gone, so the saved box doesn't bring them back.
        _engine->Store();
    });
}

// --- Coming and going ---

void FallStickerMergeEntryPoint::Save() {
    // The waiting screen has a back button but no engine, so there is nothing to store there.
    if (_engine) _engine->Save();
}

void FallStickerMergeEntryPoint::HandlePause() {
    // The board stores itself. A lost run ends here if the player never comes back.
    if (!_engine->IsLose()) return;
    // The score is kept in memory only. If the app closes now, the next Initialize finds a current
    // score of 0 and renews the record to beat.
    _lastCurrentScore = _score.CurrentValue();
    _score.ForgetCurrentValue();
}

void FallStickerMergeEntryPoint::HandleUnPause() {
    // Only a lost run has put its score aside. For a running one, _lastCurrentScore may be old and
    // would overwrite the true score.
    if (_engine->IsLose()) _score.UpdateCurrentValue(_lastCurrentScore);
}

void FallStickerMergeEntryPoint::EndEvent() {
    // The countdown also runs on the waiting screen, where Save finds no engine and the player is
    // just sent back.
    Save();
    BackButtonClicked.Raise();
    live::TellAtHome(_event->Title() + "\nis over");
}

}  // namespace minigame
