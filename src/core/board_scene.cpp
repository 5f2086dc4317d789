/*
 * Builds the scene that merge boards share and ties its parts together. OnCreated lays out the
 * ground and the tray; Assemble then creates the board, the emitters that feed it, the top bar and
 * the buttons, and RestoreBoard brings back the saved stickers. Events of the board are handled
 * here or passed on as the scene's own signals, to which the modes and the common feedback
 * subscribe. The tray's rectangle decides where stickers may lie, so changes of the layout go
 * through it.
 */
#include "core/board_scene.h"

#include <fmt/format.h>

#include "board/animations.h"
#include "board/drops/custom_emitter.h"
#include "board/emitters/double_game_mode_button.h"
#include "board/emitters/emit_calculator.h"
#include "board/emitters/skip_cooldown.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "core/pop_ups/interactable_system.h"
#include "core/tutorials/buy_energy_tutor.h"
#include "core/tutorials/double_game_mode_tutor.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/paying.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "economy/shop/shop_button.h"
#include "engine/canvas.h"
#include "engine/view.h"
#include "frame/popups/pop_up_service.h"
#include "frame/rotate_phone_monitor.h"
#include "profile/player_profile_views.h"
#include "ui/ads.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/turns.h"
#include "ui/widgets.h"

namespace core {

using namespace engine;

namespace {

// Margins of the tray from the canvas edges, and the width of its rim, which stickers keep clear
// of.
constexpr float Side = 27, Below = 213, Above = 502, Rim = 12;

void ShowBigHint(std::string_view text) {
    if (auto* hints = ui::UniversalHints()) hints->ShowBigHint(text);
}

}  // namespace

BoardScene::BoardScene() = default;
BoardScene::~BoardScene() = default;

// The options aren't known yet, so the tray gets its plain size here and Assemble places it again.
void BoardScene::OnCreated() {
    Node& ground = ui::AddBackground(Canvas::Create(GetNode(), "Ground", Layer::Background));
    auto& tray = ui::AddPanel(ground, Place::Fill(Side, Below, Side, Above), ui::Theme::Tray());
    tray.SetCatchesInput(false);
    _tray = tray.GetNode();
}

// Call it once, after OnCreated and before RestoreBoard or anything else that uses the board. The
// order matters: the tray gets its final top first, then the board is built, because the emitters,
// the cooldown handler and the trash all take references to it.
void BoardScene::Assemble(Options options) {
    _options = std::move(options);
    auto& informer = content::Books();
    const bool hasStrip = live::IconSlotService::IsStripNeeded(_options.slots);
    // Kept in a member, because StandOnBanner places the tray anew whenever the banner changes and
    // must not lose the room for the strip.
    _above = Above + (hasStrip ? live::IconSlotService::StripHeight : 0);
    _tray->SetPlacement(Place::Fill(Side, Below, Side, _above));
    BuildBoard(informer);

    Node& canvas = Canvas::Create(GetNode(), "Interface");
    _interface = canvas;
    _emitters =
        board::EmittersHandler::Create(canvas, EmittersFromTop,
                                       {informer, frame::Service<economy::IEnergyService>(), *_calculator,
                                        _board->CanEmitInformer(), *_board, _options.energyType},
                                       _board->Events, _options.emitters);
    _emitters->Initialize(_options.stickerBookIds);
    // Save asks only the board; the emitters join in through this signal, so that both are stored
    // together.
    Keep(_board->Saving.Subscribe([this] { _emitters->Save(); }));

    auto& skipCooldown = board::SkipCooldownHandler::Create(canvas, _board->Events, _board->Input().OnPick);
    skipCooldown.OnNotEnoughHard.SubscribeForever([] { economy::OfferGems(); });
    BuildTopBar(canvas);
    BuildButtons(canvas);
    ConnectBoard(informer);
    live::IconSlotService::Create(canvas, Above, Below, _options.slots);
    InteractableSystem::Initialize(*_board, [this] { ShowNotEnoughGems(); });
    auto& energyPopUp = frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    // The pop-up comes from a service and isn't part of this scene, so the subscription is kept by
    // the scene instead of being made forever.
    Keep(energyPopUp.OnNotEnough.Subscribe([this] { ShowNotEnoughGems(); }));
    BuyEnergyTutor::Create(GetNode(), energyPopUp);

    auto& rotation = frame::Service<frame::IRotatePhoneMonitor>();
    // Stickers are put away while the old layout still holds and come back once the new one is
    // there.
    Keep(rotation.BeforeOrientationChanged().Subscribe([this] { _board->DeactivateAllActiveStickers(); }));
    Keep(rotation.OrientationChanged().Subscribe([this] { _board->RespawnActiveStickers(); }));
    Run(TellWhenSeen());
}

// One saved place out of bounds is enough to lay out all active stickers again, by the same two
// steps as a rotation of the phone.
void BoardScene::RestoreBoard() {
    bool isAnyOutOfBounds = false;
    _board->Spawn(_board->GetSavedData(&isAnyOutOfBounds));
    if (!isAnyOutOfBounds) return;
    _board->DeactivateAllActiveStickers();
    _board->RespawnActiveStickers();
}

void BoardScene::BuildBoard(content::IStickerBooksInformer& informer) {
    // A function and not a fixed box, so that the board reads the tray as it stands at that
    // moment, after a banner has moved it too. The rim is scaled to world units: at a world scale
    // of 0.5 its 12 units take 6 off each side.
    _options.board.area = [tray = _tray] {
        const Box rect = tray->WorldRect();
        const Vec2 rim = tray->WorldScale() * Rim;
        return Box{rect.min + rim, rect.max - rim};
    };
    // The board's options need a pointer to this emitter, and the emitter needs the board. So it
    // is created first, handed over, and initialized once the board exists.
    _customEmitter = GetNode().Add<board::CustomEmitter>(board::CustomEmitter::Options{
        _options.deliveries, [] { return TutorConstants::IsCollectableMergeHardTutorComplete.Value(); }});
    _options.board.customEmitter = _customEmitter.Get();
    _board = board::Board::Create(GetNode(), informer, _options.board);
    _customEmitter->Initialize(*_board);
    _calculator = std::make_unique<board::EmitCalculator>(*_options.calculator, informer, _board->Stickers());
}

void BoardScene::BuildTopBar(Node& canvas) {
    _topBar = CorePopUp::Create(canvas);
    _topBar->BackButtonClicked.SubscribeForever([this] {
        // Saves before raising, since a listener may leave the scene. The book button at the
        // bottom raises the top bar's signal as well and so takes this same path.
        Save();
        BackButtonClicked.Raise();
    });
    _topBar->SettingsButtonClicked.SubscribeForever([this] { SettingsButtonClicked.Raise(); });
    // The switch stands beside the energy, since its mode costs more of it.
    auto& doubleMode = board::EmitDoubleSwitchGameModeButton::Create(
        canvas, Place::At({0, 1}, {146, -46}, {92, 92}), canvas);
    DoubleGameModeTutor::TryStart(GetNode(), doubleMode.GetNode());
}

// Buttons are 120 wide and start every 150 units from 46 on. Without a shop the later ones move
// one place to the left: the bin from 346 to 196, the profile from 498 to 348.
void BoardScene::BuildButtons(Node& canvas) {
    constexpr Vec2 Size{120, 120};
    constexpr float Bottom = 60;
    Node& row = canvas.AddChild("Buttons", Place::BottomStrip(Size.y + Bottom));
    auto place = [&](float x) { return Place::At({0, 0}, {x, Bottom}, Size); };
    ui::AddIconButton(row, place(46), ui::Theme::Yellow, "book",
                      [this] { _topBar->BackButtonClicked.Raise(); });
    // The shop button may be inactive right after its creation; then its place is given to the
    // bin.
    const bool hasShop = economy::OpenShopPopUpButton::Create(row, place(196)).GetNode().IsActiveSelf();

    // The button has no action of its own, because the TrashZone added below reports clicks and
    // deletions.
    Node& bin = ui::AddIconButton(row, place(hasShop ? 346 : 196), ui::Theme::Lilac, "bin", {}).GetNode();
    // A frame reaching 14 units beyond the bin on each side. Its fill is transparent, so that just
    // the coral rim shows.
    Node& active = ui::AddPanel(bin, Place::Fill(-14, -14, -14, -14),
                                {.top = Clear.WithAlpha(0),
                                 .bottom = Clear.WithAlpha(0),
                                 .radius = 40,
                                 .rim = 12,
                                 .rimColor = ui::Theme::Coral.light})
                       .GetNode();
    _trash = bin.Add<board::TrashZone>(_board->Input(), active);
    _trash->OnClick.SubscribeForever([] { ShowBigHint("Drag sticker to remove"); });
    _trash->OnDelete.SubscribeForever(
        [this](board::Sticker& sticker) { _board->DeleteStickerFromMap(sticker); });

    profile::PlayerProfileView::Create(row, {0, 0}, {hasShop ? 498.0f : 348.0f, Bottom + 8}, 112);

    // Without a text there is no main button, and _mainButton stays empty. Its action is chosen at
    // the click: the mode's own one if given, else the first finished book opens.
    if (!_options.mainButtonText.empty())
        _mainButton =
            ui::AddButton(
                row, Place::At({1, 0}, {-46, Bottom}, {330, 120}), ui::Theme::Green, _options.mainButtonText,
                [this] { _options.mainButtonClicked ? _options.mainButtonClicked() : OpenFinishedBook(); })
                .GetNode();

    auto& banner = row.Add<ui::BannerSetter>(config::AttributePlacementNames::Merge_banner_show, row);
    // The signal tells of later changes, so the height that the banner has now is applied by hand.
    StandOnBanner(banner.Height());
    Keep(banner.HeightChanged.Subscribe([this](float height) { StandOnBanner(height); }));
}

// The tray is placed from scratch, but the board's floor moves by the difference. When the banner
// grows from 0 to 100 at a canvas scale of 0.01, the tray's bottom goes from 213 to 313 and the
// floor rises by 1; back at 0 it sinks by 1. The same height twice moves nothing.
void BoardScene::StandOnBanner(float height) {
    const float lift = (height - std::exchange(_bannerHeight, height)) * View::CanvasScale();
    _tray->SetPlacement(Place::Fill(Side, Below + height, Side, _above));
    _board->RaiseFloor(lift);
}

void BoardScene::ConnectBoard(content::IStickerBooksInformer& informer) {
    board::BoardEvents& events = _board->Events;
    Keep(events.OnStickerSpawnFromEmitter.Subscribe([this] { OnStickerSpawnedFromEmitter.Raise(); }));
    // Two signals for one merge: the first for listeners that need no details, the second with the
    // merged sticker.
    Keep(events.OnMerge.Subscribe([this](board::Sticker& merged) {
        OnMerge.Raise();
        OnMergeCallback.Raise(merged);
    }));
    Keep(events.OnCollect.Subscribe([this](board::Sticker& sticker) { Collect(sticker); }));
    Keep(events.OnMoveToTrash.Subscribe([this](board::Sticker&) { OnMoveToTrash.Raise(); }));
    Keep(events.OnCollectableStickerSpawn.Subscribe([this](Vec2 place, board::Sticker& sticker) {
        _board->Animations().FlyToTop(sticker, place,
                                      _board->CalculatePositionForSticker(sticker.TargetWorldSize()));
    }));
    Keep(_board->Input().OnPick.Subscribe([this] {
        ui::EndArrival();
        OnPick.Raise();
    }));

    Keep(events.OpenStickerBook.Subscribe([this](const std::string& book) { OpenStickerBook(book); }));
    // The main button is brought up to date before listeners hear of it.
    Keep(events.OnEmitterComplete.Subscribe([this](const std::string& book) {
        ShowWhetherBookIsFinished();
        OnEmitterComplete.Raise(book);
    }));
    Keep(events.NotEnoughEnergy.Subscribe([this] {
        // A mode's own handler replaces the whole reaction: neither the pop-up nor the scene's
        // NotEnoughEnergy follows, so feedback connected to that signal stays away too.
        if (_options.notEnoughEnergy) return _options.notEnoughEnergy();
        frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>().ShowPopUp(
            _options.energyType, true);
        NotEnoughEnergy.Raise();
    }));
    // A book that counts as opened but whose emitter is closed is taken to be loading. Otherwise
    // the hint names the books still missing: 1 gives "1 more stickerbook", 3 gives "3 more
    // stickerbooks".
    Keep(events.EmitterClosed.Subscribe([this, &informer](const std::string& book) {
        if (_options.emitterClosed) return _options.emitterClosed(book);
        if (informer.GetRepository(book).IsStickerBookOpened()) return ShowBigHint("Still loading...");
        const int missing = informer.CalculateNeedLevelsCompleteToOpenLevel(book);
        ShowBigHint(fmt::format("Complete {} more stickerbook{} to open", missing, missing >= 2 ? "s" : ""));
    }));
    Keep(events.EmitterEmpty.Subscribe([] { ShowBigHint("Empty"); }));
    Keep(events.EmitterReload.Subscribe([] { ShowBigHint("Reloading..."); }));
}

// Completion is checked at once, while the progress bar waits until the sticker has landed. When
// the book has no emitter or preview on screen, there is no flight and OnProgressBarUpdated isn't
// raised. OnFullMerge doesn't wait for the flight.
void BoardScene::Collect(board::Sticker& sticker) {
    // A copy, because the callback runs after the flight and must not depend on the sticker.
    const std::string book = sticker.StickerBookId();
    _emitters->CheckIsComplete(book);
    Node* emitter = _emitters->GetTransform(book);
    Node* preview = _emitters->GetPreviewTransform(book);
    if (emitter && preview)
        _board->Animations().FlySticker(sticker, *emitter, *preview, [this, book] {
            _emitters->UpdateProgressBar(book);
            OnProgressBarUpdated.Raise();
        });
    OnFullMerge.Raise(sticker);
}

void BoardScene::OpenStickerBook(const std::string& stickerBookId) {
    Save();
    OnGoToStickerBook.Raise(stickerBookId);
}

// The first complete one in the order of the opened emitters, or null. The emitters' handler keeps
// ownership.
board::Emitter* BoardScene::FinishedBook() const {
    for (board::Emitter* emitter : _emitters->GetOpenedEmitters())
        if (emitter->Model().IsComplete()) return emitter;
    return nullptr;
}

void BoardScene::OpenFinishedBook() {
    if (board::Emitter* emitter = FinishedBook()) return OpenStickerBook(emitter->EmitterId());
    ShowBigHint("Collect all stickers of a book first");
}

// Pale means that a tap would only bring the hint. A button with the mode's own action is left
// alone, since finished books say nothing about it.
void BoardScene::ShowWhetherBookIsFinished() {
    if (_mainButton && !_options.mainButtonClicked)
        _mainButton->Get<ui::ScaleButton>()->SetPale(!FinishedBook());
}

// Both the board's interactable items and the energy pop-up end here when gems run short.
void BoardScene::ShowNotEnoughGems() {
    economy::TellTooFewGems();
    OnNotEnoughGems.Raise();
}

void BoardScene::Save() {
    // There is no board before Assemble, and then nothing to save.
    if (_board) _board->Save();
}

// Listeners that subscribe to OnInitializeFast right after Assemble are still in time, as it is
// raised two frame ends later. The common feedback lifts the loading cover on this signal, so the
// main button gets its look one frame earlier, unseen.
Routine BoardScene::TellWhenSeen() {
    co_await EndOfFrame();
    // The delivery's book has joined the others by now.
    ShowWhetherBookIsFinished();
    co_await EndOfFrame();
    OnInitializeFast.Raise();
}

}  // namespace core
