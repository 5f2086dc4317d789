/*
 * Sets up and runs the board on which an event is played. Initialize turns the visit into options
 * for the shared board scene, restores the saved board, and then adds the pass, the event bar and
 * the countdown. Every change of progress goes through ShowPassProgress, which redraws pass, bar
 * and badge from the stored stickers. The scene is left through Leave, by the player's choice or
 * because the event has ended, and the board is saved first.
 */
#include "events/event_board/event_board_scene.h"

#include "board/emitters/emit_calculator.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/remote_sprite_provider.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "events/event_board/event_board_info.h"
#include "events/event_board/event_board_tutor.h"
#include "frame/popups/pop_up_service.h"
#include "ui/countdown.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/preview_fetcher.h"

namespace events {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

/// An event isn't shown on its own board. The two events that drop special energy aren't shown on boards that
/// use it either, or the energy would pay for itself.
std::vector<live::UniqueEventType> NotBeside(live::UniqueEventType type) {
    using enum live::UniqueEventType;
    if (type == StoryLineSpecial || type == BigSpecialStickerBook)
        return {StoryLineSpecial, BigSpecialStickerBook};
    return {type};
}

/// Nothing is sold beside a board that helps only on others.
std::vector<economy::OfferType> NotSoldBeside(const EventBoardKind& kind) {
    using enum economy::OfferType;
    // The big book's offer of the opposite kind is the one excluded: a special board leaves out
    // BigStickerBook, an ordinary one BigStickerBookSpecial.
    return {Boost, MultiEnergy, kind.IsSpecial() ? BigStickerBook : BigStickerBookSpecial};
}

}  // namespace

void BuildEventBoardScene(Node& root) {
    root.AddChild("EventBoardScene").Add<EventBoardScene>();
}

// The order matters. Assemble creates the nodes that BuildLook searches for, and the pass must
// exist before the event bar, whose button, level label and lesson refer to it.
void EventBoardScene::Initialize(const EventBoardVisit& visit) {
    _event = visit.Event;
    _stickerBookId = visit.StickerBookId;
    const EventBoardLook look = _event->Look();
    Options options;
    options.stickerBookIds = {_stickerBookId};
    options.energyType = _event->Kind().Energy;
    options.calculator = &board::EmitCalculator::EventKind();
    // The same key is used by the event to empty or delete this board when it is closed or begun
    // anew.
    options.board.saveKey = _event->MapSaveKey(_stickerBookId);
    options.emitters = {.isSingle = true, .emitterColor = look.EmitterColor};
    options.emitterClosed = [](const std::string&) {
        if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Download Failed");
    };
    // Only special boards replace the handling of missing energy, because special energy can't be
    // bought.
    if (_event->Kind().IsSpecial()) options.notEnoughEnergy = [this] { RunOutOfEnergy(); };
    options.mainButtonClicked = [this] {
        // Stores the latest moves before the sticker book takes over.
        Save();
        OnGoToStickerBook.Raise(_stickerBookId);
    };
    options.slots = {.blackList = {NotBeside(_event->UniqueEventType()), NotSoldBeside(_event->Kind())},
                     .eventId = _event->Id(),
                     .useDefaultEventViews = true};
    Assemble(std::move(options));
    BuildLook(look);
    RestoreBoard();
    // Saving is allowed only after the restore, so that a board not yet filled can't replace the
    // stored one.
    Board().SetCanSave(true);
    OnInitialized.Raise();

    BuildPass();
    BuildEventBar();
    OnProgressBarUpdated.SubscribeForever([this] { ShowPassProgress(); });
    // The first drawing is done by hand; the subscription above only reacts to later changes.
    ShowPassProgress();
    // The time may have run out before the board opened. The scene is complete by now, so it can
    // be left in the usual way, without a lesson or the pass.
    if (_event->State() != live::UniqueEventState::Available) return EndEvent();
    // The pass waits until the lesson is over.
    if (!EventBoardTutor::TryCreate(*this, *_event, *MainButton()) && visit.IsEnterFromCore)
        ShowPassOnEntry();
}

void EventBoardScene::BuildLook(const EventBoardLook& look) {
    Node& ground = *GetNode().Find("Ground/Background");
    // Changes a copy of the style, so that everything but the two gradient colours stays.
    PanelStyle style = ground.Get<Panel>()->Style();
    style.top = Lerp(look.Color, White, 0.35f);
    style.bottom = look.Color;
    ground.Get<Panel>()->SetStyle(style);
    if (look.BackgroundId.empty()) return;
    auto& pattern = ground.AddChild("Pattern", Place::Fill()).Add<Picture>(Sprite());
    pattern.SetCatchesInput(false);
    // Puts the pattern first among the background's children, behind the others.
    pattern.GetNode().SetSiblingIndex(0);
    Service<content::IRemoteSpriteProvider>().Request({look.BackgroundId, look.BackgroundVersion},
                                                      [picture = Ref(pattern)](const Sprite& sprite) {
                                                          // The sprite may come after the scene has closed, or
                                                          // not at all; the plain gradient then remains.
                                                          if (!picture || !sprite) return;
                                                          picture->SetSprite(sprite);
                                                          picture->SetTiled(sprite->pixels);
                                                      });
}

void EventBoardScene::BuildPass() {
    _pass = live::BattlePassView::Create(GetNode());
    // These two handlers are in place before Initialize, so that they miss nothing it may raise.
    _pass->RewardCollected.SubscribeForever([this] { BattlePassRewardCollect.Raise(); });
    _pass->LevelChanged.SubscribeForever([this] {
        if (_pass->Level() == _pass->MaxLevel()) BattlePassComplete.Raise();
    });
    _pass->Initialize(_event);
    // Each opening counts, also one by the player's own tap, and restarts the gap that
    // ShowPassOnEntry tests.
    _pass->OnPopUpOpen.SubscribeForever([this](frame::PopUp&) { _showPassGap.UpdateGapSave(); });
}

void EventBoardScene::BuildEventBar() {
    // The line on which card and buttons are centred, below the top edge. Half of each height is
    // added back: the card, 210 high, starts at -320 + 105 = -215, and a button, 150 high, at -320
    // + 75 = -245.
    constexpr float FromTop = 320;
    constexpr Vec2 ButtonSize{150, 150};
    Node& canvas = *GetNode().Find("Interface");
    Node& card =
        ui::AddPanel(canvas, Place::At({0, 1}, {36, -FromTop + 105}, {366, 210}), Theme::Card()).GetNode();
    TextStyle title = Theme::Text(Theme::Small);
    title.wrap = false;
    ui::AddText(card, _event->Title(), Place::Center({0, 64}, {330, 54}), title);
    ui::AddBookPicture(card, Place::Center({-112, -24}, Vec2(104)), ui::IconFetcher::Kind::StickerBookIcon)
        .FetchIcon(_stickerBookId);
    _passBar = ui::AddProgressBar(card, Place::Center({52, 4}, {214, 50}), Theme::Purple, Theme::Small);
    Node& next = ui::AddPicture(card, "scallop", {150, 4}, Vec2(72)).GetNode();
    ui::AddText(next, "", Place::Fill(12, 6, 12, 2), Theme::OnCandy(Theme::Small))
        .GetNode()
        .Add<live::BattlePassLevelView>(*_pass, live::BattlePassLevelView::Shown::Next);
    ui::AddPicture(card, "clock", {-26, -58}, Vec2(44));
    auto& time = ui::AddText(card, "", Place::Center({80, -58}, {160, 50}), Theme::Text(Theme::Small));
    _time = time.GetNode().Add<ui::Countdown>(time);
    WatchTime();

    Node& pass = live::OpenBattlePassButton::Create(
                     canvas, Place::At({1, 1}, {-36, -FromTop + 75}, ButtonSize), *_pass)
                     .GetNode();
    core::BattlePassTutor::Create(GetNode(), *_pass, pass).Initialize();
    // The pass button ends 36 + 150 = 186 from the right edge, so this one at 210 leaves a gap of
    // 24.
    if (_event->HasPage())
        ui::AddIconButton(canvas, Place::At({1, 1}, {-210, -FromTop + 75}, ButtonSize), Theme::Yellow,
                          "scroll", [this] { StoryButtonClicked.Raise(); });

    // The picture that waits for its stickers.
    Node& photo =
        ui::AddPanel(*MainButton(), Place::At({0, 1}, {-80, 10}, {92, 108}),
                     {.top = White, .bottom = White, .radius = 14, .edge = 4, .edgeColor = Theme::EdgeShade})
            .GetNode();
    photo.SetRotation(8);
    ui::AddBookPicture(photo, Place::Fill(6, 6, 6, 6), ui::IconFetcher::Kind::StickerBookWhitePreview, 9)
        .FetchIcon(_stickerBookId);
    // ShowPassProgress switches the badge on and off, so this must be built before its first call.
    _bookBadge =
        ui::AddPanel(*MainButton(), Place::At({1, 1}, {14, 14}, {50, 50}), Theme::Badge(Theme::Coral))
            .GetNode();
    ui::AddText(*_bookBadge, "!", Place::Fill(0, 2), Theme::OnCandy(Theme::Tiny));
}

// Waits for the end of the present state and then looks at the state again. If the event is still
// available, it starts over with the new end time; otherwise the scene closes.
void EventBoardScene::WatchTime() {
    _time->Start(_event->GetEventStateEndTime(_event->State()), [this] {
        // Whoever has bought more time meanwhile stays.
        _event->State() == live::UniqueEventState::Available ? WatchTime() : EndEvent();
    });
}

// The number of pasted stickers is the pass's points, and it covers what the run has brought in
// its books. The badge looks only at the book of this scene.
void EventBoardScene::ShowPassProgress() {
    const int pasted = _event->CalculatePastedStickersCount();
    _pass->ShowCount(pasted);
    const live::PassProgress progress = _pass->Model()->CalculateProgress(pasted);
    _passBar->SetProgress(progress.Fraction);
    _passBar->SetText(progress.Text());
    _bookBadge->SetActive(content::StickerBookRepository(_stickerBookId).HasUnpastedStickers());
}

// The event sets how much time must pass between two showings. ShowFirst receives the opening as a
// callback and doesn't get the pass directly.
void EventBoardScene::ShowPassOnEntry() {
    if (!_showPassGap.IsGapTestPassed(_event->ShowBattlePassGap())) return;
    ui::ShowFirst(*this, [this] { _pass->ShowByItself(); });
}

void EventBoardScene::RunOutOfEnergy() {
    auto& info = Service<frame::IPopUpService>().GetPopUp<EventBoardSpecialInfoPopUp>();
    // The pop-up comes from a service and can outlast this scene. OnLeave is therefore set anew
    // each time, and its Ref is tested before use.
    info.OnLeave = [self = Ref(*this)] {
        if (self) self->Leave();
    };
    // Here the title is the book's name, and the mode offers the choice because merging can go on
    // without energy.
    info.ShowPopUp(content::Books().GetLevelName(_stickerBookId),
                   EventBoardSpecialInfoPopUp::Mode::PlayOrLeave);
    NotEnoughEnergy.Raise();
}

// Saves first, since the listeners of BackButtonClicked may close the scene.
void EventBoardScene::Leave() {
    Save();
    BackButtonClicked.Raise();
}

// Dismisses the energy pop-ups before leaving, or they would stay open over the next scene and
// offer a choice that no longer exists. The message is left for the main board.
void EventBoardScene::EndEvent() {
    auto& popUps = Service<frame::IPopUpService>();
    popUps.GetPopUp<economy::NotEnoughEnergyPopUp>().Dismiss();
    if (_event->Kind().IsSpecial()) popUps.GetPopUp<EventBoardSpecialInfoPopUp>().Dismiss();
    Leave();
    live::TellAtHome(_event->Title() + "\nis over");
}

}  // namespace events
