/*
 * Shows one sticker book as a card that hands out stickers when tapped and displays its wait, its
 * progress and its completion. Create builds the widgets once and leaves the card inactive;
 * Initialize binds it to a book through a new model and must come before the first tap or frame,
 * since both go to the model. After that OnFrame moves the wait along, and the model's answer to a
 * tap becomes an animation or an event. SwitchViewState redraws the card for each new state.
 */
#include "board/emitters/emitter.h"

#include <cmath>

#include "board/board.h"
#include "board/emitters/double_game_mode.h"
#include "config/network_monitor.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/preview_loader.h"
#include "engine/particles.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "frame/app_events.h"
#include "frame/audio_service.h"
#include "frame/time_utils.h"
#include "ui/preview_fetcher.h"
#include "ui/turns.h"
#include "ui/widgets.h"

namespace board {

using namespace engine;
namespace Theme = ui::Theme;
using frame::AllServices;
using frame::KindOfSound;

namespace {

// Shared by the progress bar and the pause before the completed look, so that the bar is full when
// the look changes.
constexpr float ProgressDuration = 0.4f;

PanelStyle CompletedCard() {
    PanelStyle style = Theme::Card();
    style.top = Color::Hex(0xd9f5b4);
    style.bottom = Color::Hex(0xa9e07c);
    return style;
}

}  // namespace

// The node starts inactive because the card has no model yet; Initialize activates it.
Emitter& Emitter::Create(Node& parent, const EmitterContext& context, BoardEvents& events) {
    Node& node = parent.AddChild("Emitter", Place::Center({}, Size), false);
    auto& emitter = node.Add<Emitter>(context, events);
    emitter.Build();
    return emitter;
}

void Emitter::Build() {
    Node& node = GetNode();
    _background = node.Add<Panel>(Theme::Card());
    auto& button = node.Add<ui::ScaleButton>([this] { HandleClickForEmit(); });
    // HandleClickForEmit plays its own sound, which depends on whether the book is closed.
    button.SetActiveClickSound(false);

    _emitterIcon =
        ui::AddBookPicture(node, Place::Center({0, 46}, Vec2(136)), ui::IconFetcher::Kind::StickerBookIcon);
    // Effects and colours go on this inner picture, while the bounce after a tap scales the node
    // of the whole icon.
    _picture = _emitterIcon->GetNode().GetInChildren<Picture>();
    TextStyle name = Theme::Text(27);
    name.wrap = false;
    _levelName = ui::AddText(node, "", Place::Center({0, -42}, {212, 34}), name);
    _slider = ui::AddProgressBar(node, Place::Center({0, -84}, {178, 40}));
    auto& lock = ui::AddPicture(node, "lock", {0, -83}, Vec2(32));
    lock.SetEffect({Effect::Kind::Grey});
    _closedView = lock.GetNode();

    Node& timer =
        ui::AddPanel(node, Place::Center({0, -3}, {128, 42}), Theme::Badge(Theme::Purple)).GetNode();
    _timerText = ui::AddText(timer, "", Place::Fill(8, 2, 8, 0), Theme::OnCandy(Theme::Tiny));
    _timerView = timer;

    // Takes the place of the progress bar, which SwitchViewState hides when the book is completed.
    // It opens the book directly, without asking the model.
    auto& stickIt = ui::AddButton(node, Place::Center({0, -80}, {192, 68}), Theme::Green, "Stick it!",
                                  [this] { _events.OpenStickerBook.Raise(EmitterId()); });
    _stickItButton = stickIt.GetNode();

    Node& twice =
        ui::AddPanel(node, Place::Center({88, 108}, {66, 48}), Theme::Badge(Theme::Coral)).GetNode();
    ui::AddText(twice, "x2", Place::Fill(), Theme::OnCandy(Theme::Tiny));
    _doubleEnergyModeView = twice;

    _emitterViewActive =
        node.AddChild("Sparkles", Place::Center({0, 20}, Vec2(100)))
            .Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("sparkle")},
                                          .colors = {White, Theme::Yellow.light, Theme::Yellow.deep},
                                          .lifetimeMin = 0.4f,
                                          .lifetimeMax = 0.8f,
                                          .speedMin = 120,
                                          .speedMax = 320,
                                          .sizeMin = 34,
                                          .sizeMax = 76,
                                          .drag = 2,
                                          .radius = 40});
    // The sparkles lie over the card and must not take its taps.
    _emitterViewActive->SetCatchesInput(false);
}

void Emitter::OnCreated() {
    using namespace frame::AppEvents;
    Keep(OnPause().Subscribe([this] { _model->Pause(); }));
    Keep(OnUnPause().Subscribe([this] { _model->UnPause(); }));
    // Entering the same state again is enough to show or hide the "x2" badge.
    Keep(DoubleGameModeConstants::OnGameModeChange().Subscribe([this] { SwitchViewState(_state); }));
    if (auto* network = AllServices::Container().Single<config::INetworkMonitor>())
        Keep(network->OnNetworkEnabled.Subscribe([this] {
            // A picture that is already there isn't fetched again when the network returns.
            if (!_picture->GetSprite()) FetchIcon();
        }));
}

// May be called again for the same book: the model and the view state are made anew, but the icon
// stays and isn't fetched again.
void Emitter::Initialize(const std::string& stickerBookId) {
    const bool isOtherBook = !_model || EmitterId() != stickerBookId;
    // Has to come before emplace, while EmitterId still names the old book; afterwards the new
    // book's preview would be unloaded.
    if (_model && isOtherBook) OnDispose();
    _model.emplace(_context, stickerBookId);
    _levelName->SetText(_context.Informer.GetLevelName(stickerBookId));
    GetNode().SetActive(true);
    if (isOtherBook) {
        // Clears the old book's icon, so that it doesn't stand under the new name until the fetch
        // is done.
        _emitterIcon->SetIcon(nullptr);
        FetchIcon();
    }
    // The order matters: a complete book with some wait left is shown as completed, not with a
    // timer.
    if (_model->IsClosed())
        SwitchViewState(ViewState::Closed);
    else if (_model->IsComplete())
        SwitchViewState(ViewState::Completed);
    else
        SwitchViewState(_model->IsReload() ? ViewState::Cooldown : ViewState::Default);
    // Comes after the state is set, because UpdateProgressBar looks at it: a book already shown as
    // completed needs no delayed switch. For a closed book SwitchViewState has emptied the bar.
    if (!_model->IsClosed()) UpdateProgressBar();
}

Node& Emitter::PreviewTransform() const {
    return _emitterIcon->GetNode();
}

void Emitter::FetchIcon() {
    _emitterIcon->FetchIcon(EmitterId());
}

void Emitter::OnDispose() {
    auto* previews = AllServices::Container().Single<content::IPreviewLoaderService>();
    if (previews && _model) previews->TryUnload(EmitterId());
}

void Emitter::HandleClickForEmit() {
    // In this mode a tap leaves the model alone: nothing is handed out and no sound is played
    // here.
    if (_clickOnEmitterForGoToStickerBook) return _events.OpenStickerBook.Raise(EmitterId());
    PlaySound(_model->IsClosed() ? KindOfSound::TapOnClosedStickerBook : KindOfSound::StickerBookTap);
    switch (_model->HandleClickForEmit()) {
        case EmitterAnswer::Nothing:
            break;
        case EmitterAnswer::Emitted:
            ui::EndArrival();
            // Quick taps can interrupt a bounce halfway, so the scale goes back to 1 before the
            // next one starts.
            KillTweens(&PreviewTransform());
            PreviewTransform().SetScale(1);
            PunchScale(PreviewTransform(), {0.22f, -0.22f}, 0.35f, 6, 0.6f).Play();
            // This sticker may have been the last of its sub-cycle, in which case the wait has
            // just begun.
            if (_model->IsReload()) SwitchViewState(ViewState::Cooldown);
            break;
        case EmitterAnswer::OpenStickerBook:
            _events.OpenStickerBook.Raise(EmitterId());
            break;
        case EmitterAnswer::NotEnoughEnergy:
            _events.NotEnoughEnergy.Raise();
            break;
        case EmitterAnswer::EmitterReload:
            _events.EmitterReload.Raise();
            // The same news for two kinds of listeners: the first event carries nothing, the
            // second says which card it was.
            _events.ExactEmitterReload.Raise(*this);
            break;
        case EmitterAnswer::EmitterClosed:
            _events.EmitterClosed.Raise(EmitterId());
            break;
        case EmitterAnswer::EmitterEmpty:
            _events.EmitterEmpty.Raise();
            break;
    }
}

void Emitter::OnFrame() {
    // Ticks in every view state and in unscaled time, so a changed game speed doesn't stretch or
    // shorten the wait.
    _model->Tick(Time::UnscaledDelta());
    if (_state != ViewState::Cooldown) return;
    // A complete book stays in this state, even with its wait over, until the sequence in
    // UpdateProgressBar switches it to completed. Without the second condition it would be
    // announced as ready.
    if (_model->IsReload() || _model->IsComplete()) return UpdateTimerView();
    // The wait may also have ended while the game was in the background.
    SwitchViewState(ViewState::Ready);
    _emitterViewActive->Burst(12);
    _model->Save();
    _events.EmitterReloadedAndReady.Raise(*this);
}

// Only tells the listeners; the completed look comes from Initialize or UpdateProgressBar.
void Emitter::CheckIsComplete() {
    if (_model->IsComplete()) _events.OnEmitterComplete.Raise(EmitterId());
}

void Emitter::UpdateProgressBar() {
    const int opened = _model->OpenedStickersCount(), count = _model->ElementsCount();
    _slider->SetText(fmt::format("{}/{}", opened, count));
    // With 3 of 12 opened the bar goes to 0.25. A book without stickers shows 0 instead of
    // dividing by zero.
    _slider->SetProgress(count > 0 ? float(opened) / float(count) : 0, ProgressDuration);
    if (!_model->IsComplete() || _state == ViewState::Completed) return;
    // Lets the bar fill up first, since the completed look hides it. The callback uses this card,
    // so the sequence is linked to its node.
    Sequence()
        .AppendInterval(ProgressDuration)
        .AppendCallback([this] { SwitchViewState(ViewState::Completed); })
        .Link(GetNode())
        .Play();
}

// Sets each part for the given state whatever was shown before, so it may be called again with the
// same state to redraw the card.
void Emitter::SwitchViewState(ViewState state) {
    _state = state;
    const bool isClosed = state == ViewState::Closed, isCompleted = state == ViewState::Completed;
    PanelStyle style = isClosed ? Theme::ClosedCard() : isCompleted ? CompletedCard() : Theme::Card();
    // Mixes the card's own colour half and half into the lower end of the gradient. Closed and
    // completed cards keep theirs, so that they can be told apart.
    if (_color && !isClosed && !isCompleted) style.bottom = Lerp(style.bottom, *_color, 0.5f);
    _background->SetStyle(style);
    _levelName->GetNode().SetActive(!isCompleted);
    _slider->GetNode().SetActive(!isCompleted);
    if (isClosed) {
        _slider->SetText("");
        _slider->SetProgress(0, 0);
    }
    _closedView->SetActive(isClosed);
    _timerView->SetActive(state == ViewState::Cooldown);
    _stickItButton->SetActive(isCompleted);
    _doubleEnergyModeView->SetActive(!isClosed && !isCompleted &&
                                     DoubleGameModeConstants::IsDoubleGameModeActive());
    // Also removes the partial colouring that UpdateTimerView leaves behind; during a cooldown the
    // next frame puts it back.
    _picture->SetEffect(isClosed ? Effect{Effect::Kind::Grey, White, 0.85f} : Effect{});
    _picture->SetColor(isClosed ? White.WithAlpha(0.55f) : White);
    _levelName->GetNode().SetAlpha(isClosed ? 0.75f : 1);
    _slider->GetNode().SetAlpha(isClosed ? 0.5f : 1);
    // No remaining time rounds up to -1, so the next UpdateTimerView is sure to write the text.
    _shownSeconds = -1;
}

void Emitter::UpdateTimerView() {
    // Rounded up, so that 0.2 seconds left still read as 1 and not as 0.
    const int seconds = int(std::ceil(_model->Cycle().ReloadTime()));
    // The exchange stores the new number and returns the old one, so the text is set only when the
    // number changes.
    if (std::exchange(_shownSeconds, seconds) != seconds)
        _timerText->SetText(frame::TimeUtils::DisplayTimeWithSymbols(seconds));
    // In steps, so that the picture is not made anew every frame.
    constexpr float Steps = 64;
    // With 0.3 of the wait left, 0.7 * 64 = 44.8 is cut to 44, and the picture is coloured to 44 /
    // 64 = 0.6875.
    _picture->SetEffect(
        {Effect::Kind::ColorIn, White, std::floor((1 - _model->Cycle().ReloadPercent()) * Steps) / Steps});
}

}  // namespace board
