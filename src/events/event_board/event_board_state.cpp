/*
 * Runs an event's board as a state of the game, from the visit that opens it to the sticker book
 * and back. Enter stores the visit, Begin tells the event about it, and InitRoutine loads the
 * book, finds the scene and connects its signals to missions, global actions and the pass. The
 * later steps read the event and book id from _visit, so it has to be set first. It is kept after
 * Exit as well, because the callbacks given to the sticker book still use it while that other
 * state is active.
 */
#include "events/event_board/event_board_state.h"

#include "board/sticker.h"
#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/remote_sprite_provider.h"
#include "core/board_feedback.h"
#include "core/leave_books.h"
#include "core/sticker_book_payload.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "engine/stage.h"
#include "events/event_board/event_board_scene.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/scene_opening.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/turns.h"

namespace events {

using namespace frame;
namespace Placements = config::AttributePlacementNames;
using economy::EnergyType;

namespace {

/// Fills energy and hints up to the default amount. A player who has more keeps it.
void ResetDataForEvent() {
    if (!config::GetConfig<config::GeneralParams>()->IsResetBlueEnergyAndHintsEnabledOnAndroid) return;
    Service<economy::IEnergyService>().FillToDefault(EnergyType::Blue);
    Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::StickerBookHint).FillToDefault();
}

}  // namespace

// The callback reads IsEnterFromCore when it runs, so it repeats the current visit with its flag
// unchanged. The kind is held by reference and must outlive the state.
EventBoardState::EventBoardState(const EventBoardKind& kind)
    : _kind(kind), _missions(services::Analytics()), _books([this] { ReEnter(_visit.IsEnterFromCore); }) {}

// Compares by identity, so a board of another kind, which has its own state object, does not count
// as this one.
bool EventBoardState::IsActive() const {
    return GameStateMachine::Instance().ActiveState() == this;
}

// --- Coming ---

void EventBoardState::Enter(EventBoardVisit visit) {
    core::ShowCurrencyBar();
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    _visit = std::move(visit);
    Begin();
    // The handle is kept so that Exit can stop a set-up that has not finished.
    _initRoutine = engine::RunGlobal(OpenScene(InitRoutine()));
}

// Runs before the scene is opened. The two flags are tested apart: if only IsFirstOfBook is set,
// the book's mission starts without another refill or pass start. Special boards never refill.
void EventBoardState::Begin() {
    const auto begun = _visit.Event->Begin(_visit.StickerBookId);
    if (begun.IsFirstOfEvent) {
        if (!_kind.IsSpecial()) ResetDataForEvent();
        SendPass(&services::AnalyticsService::SendBattlePassStart);
    }
    if (begun.IsFirstOfBook)
        _missions.StartMain(content::Books().GetLevelName(_visit.StickerBookId), _kind.Energy);
}

engine::Routine EventBoardState::InitRoutine() {
    // Name the routine before the wait: GCC 12 destroys one that is made inside `co_await` twice.
    engine::Routine loading = _books.Load({content::Books().GetInfo(_visit.StickerBookId)});
    co_await std::move(loading);
    _entryPoint = engine::Stage::Scene().GetInChildren<EventBoardScene>();
    if (!_entryPoint) throw std::logic_error("the scene has no board");
    // The signals are connected before Initialize, so whatever it raises already has its
    // listeners.
    Connect(*_entryPoint);
    Service<economy::IIAPService>().TriggerOffersOnArrival(_kind.EnterPlacement);
    // This may leave the board, and Exit then sets _entryPoint to null. Code after this line must
    // not use the scene unchecked.
    _entryPoint->Initialize(_visit);
    // An event that is over sends the player home at once.
    if (IsActive()) _visit.Event->BoardEntered();
}

// Stores the flag first, since _visit itself is the payload. Enter then runs again in full, with
// Begin and a new loading routine.
void EventBoardState::ReEnter(bool isEnterFromCore) {
    _visit.IsEnterFromCore = isEnterFromCore;
    GameStateMachine::Instance().Enter(_kind.State, _visit);
}

// --- What happens on the board ---

void EventBoardState::Connect(EventBoardScene& scene) {
    // Call Connect once for each scene. A second call on the same scene would run its handlers
    // twice.
    core::ConnectFeedback(scene, _kind.MergePlacement);
    auto& actions = Service<IGlobalActionsService>();
    scene.OnGoToStickerBook.SubscribeForever([this](const std::string&) { GoToStickerBook(); });
    scene.StoryButtonClicked.SubscribeForever([this] { _visit.Event->OpenPage(); });
    scene.BackButtonClicked.SubscribeForever([] { GameStateMachine::Instance().Enter(StateName::core); });
    // The capture of actions refers to the service itself, not to the local name, so it stays
    // valid after Connect returns. The global action counts every merge, the mission only those of
    // the visit's book.
    scene.OnMergeCallback.SubscribeForever([this, &actions](board::Sticker& merged) {
        (actions.*_kind.Merge)();
        // Balls of energy and gems belong to no book.
        if (merged.StickerBookId() != _visit.StickerBookId) return;
        content::Books().GetStickerBookAnalyticRepository(_visit.StickerBookId)->IncreaseMergeCount(1);
        _missions.StepMain(content::Books().GetLevelName(_visit.StickerBookId), _visit.StickerBookId,
                           _kind.Energy);
    });
    scene.OnFullMerge.SubscribeForever([this, &actions](board::Sticker&) {
        _visit.Event->StickerFinished();
        (actions.*_kind.Collect)();
    });
    scene.OnEmitterComplete.SubscribeForever([this](const std::string& book) {
        _missions.EndMain(content::Books().GetLevelName(book), book, _kind.Energy);
    });
    scene.OnNotEnoughGems.SubscribeForever([] { economy::OfferGems(); });
    scene.BattlePassRewardCollect.SubscribeForever(
        [this] { SendPass(&services::AnalyticsService::SendBattlePassStep); });
    scene.BattlePassComplete.SubscribeForever(
        [this] { SendPass(&services::AnalyticsService::SendBattlePassEnd); });
}

void EventBoardState::SendPass(void (services::AnalyticsService::*send)(const std::string&, int,
                                                                        bool)) const {
    // The model is built anew for each report, from the event's pass, which must exist.
    const live::BattlePassModel pass(*_visit.Event->Pass());
    (services::Analytics().*send)(_visit.Event->PassLevelName(), pass.CollectedRewardsCount(),
                                  pass.IsPurchased());
}

// The points of this pass are the pasted stickers. The update stands first in the condition
// because it must run for every sticker, and IsMaxLevel has to see the level it leaves behind.
void EventBoardState::RaisePassLevel() {
    live::BattlePassModel pass(*_visit.Event->Pass());
    if (pass.UpdateBattlePassLevelBacked(_visit.Event->CalculatePastedStickersCount()) && pass.IsMaxLevel())
        SendPass(&services::AnalyticsService::SendBattlePassEnd);
}

// --- Into the book ---

void EventBoardState::GoToStickerBook() {
    if (!content::Books().IsStickerBookDownloaded(_visit.StickerBookId)) return;
    Service<services::IAdService>().HideBanner();
    // The access controller decides when to call this. If the player has left the board by then,
    // the check keeps the book from opening over another scene.
    auto enter = [this] {
        if (IsActive()) EnterStickerBook();
    };
    Service<config::IGameplayAccessController>().GoOn(Placements::StickerBookEnterInter, enter);
}

// The callbacks hold copies of the id and the level name, because they run long after this method
// has returned.
void EventBoardState::EnterStickerBook() {
    const std::string id = _visit.StickerBookId, levelName = content::Books().GetLevelName(id);
    core::StickerBookStatePayload payload{.StickerBookId = id};
    payload.OnBackButtonClickedCallback = [this] { ReEnter(false); };
    payload.OnAllStickersPastedCallback = [this, id, levelName] {
        _missions.EndStickerBook(levelName, id);
        content::Books().GetRepository(id).SetStickerBookComplete();
        _visit.Event->StickerBookCompleted();
    };
    payload.OnStickerPasted = [this, id, levelName] {
        RaisePassLevel();
        (Service<IGlobalActionsService>().*_kind.Paste)();
        // When the count reads 1, the mission is started and then stepped, so the first sticker
        // counts as a step too. At 2 it is only stepped.
        if (content::Books().GetRepository(id).PastedStickersCount() == 1)
            _missions.StartStickerBook(levelName);
        _missions.StepStickerBook(levelName, id);
    };
    payload.ConfigurationFlags =
        core::StickerBookConfigurationFlags::EventConfiguration(_visit.Event->HasPage());
    GameStateMachine::Instance().Enter(StateName::stickerbook, std::move(payload));
}

// --- Going ---

void EventBoardState::Exit() {
    // A set-up that still runs would go on in the next scene.
    _initRoutine.Stop();
    _books.Stop();
    // There is no scene yet if the player leaves while the book is still loading. Otherwise the
    // board is saved before the reference is dropped.
    if (_entryPoint) _entryPoint->Save();
    _entryPoint = nullptr;
    _visit.Event->SetSeen();
    core::LeaveBooks({_visit.StickerBookId});
    if (const EventBoardLook look = _visit.Event->Look(); !look.BackgroundId.empty())
        Service<content::IRemoteSpriteProvider>().Clear(look.BackgroundId);
}

// Four states share two scene names, and both names are built by the same function. Each state
// keeps a reference to its kind.
void AddEventBoards() {
    for (const EventBoardKind* kind :
         {&StoryLineBoard, &StoryLineSpecialBoard, &BigStickerBookBoard, &BigStickerBookSpecialBoard})
        GameStateMachine::Instance().Add(kind->State, std::make_unique<EventBoardState>(*kind));
    for (const char* scene : {"StoryLineEvent", "BigStickerBookEvent"})
        engine::Stage::Define(scene, BuildEventBoardScene);
}

}  // namespace events
