/*
 * Draws a two-sided delivery card and turns taps and the trip's clock into signals. UpdateConfig
 * stores the data and UpdateView derives the visible parts from its state. The card never changes
 * that state itself, so a new one comes only with the next UpdateConfig. Two routines run beside
 * this: one counts the trip down and raises OnTimeEnd, the other shows the back for a while and
 * makes UpdateConfig's redraw wait for its end. Build must come first, since the other methods use
 * the nodes it makes.
 */
#include "core/deliveries/delivery_view.h"

#include <fmt/format.h>

#include "board/animations.h"
#include "board/sticker.h"
#include "core/deliveries/delivery_skins.h"
#include "engine/particles.h"
#include "engine/time.h"
#include "frame/time_utils.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/price.h"

namespace core {

using namespace engine;
using board::DeliveryState;
namespace Theme = ui::Theme;

namespace {

// All in seconds. The countdown shows whole seconds, so looking twice a second keeps it at most
// about half a second behind.
constexpr float SecondsOfBook = 2, TurnDuration = 0.26f, VanTurnDuration = 0.4f, LookInterval = 0.5f;
// The buttons can share one place because ShowBottom shows at most one of them at a time.
constexpr Placement Bottom = {.position = {0, -80}, .size = {196, 72}};

// Takes everything but the two gradient colours from the common card, so a change to the theme's
// card reaches the tinted ones too.
PanelStyle Tinted(Color top, Color bottom) {
    PanelStyle style = Theme::Card();
    style.top = top;
    style.bottom = bottom;
    return style;
}

// Only the two states in which a tap on the card sends the van or takes the reward get a colour of
// their own.
PanelStyle CardFor(DeliveryState state) {
    switch (state) {
        case DeliveryState::Locked:
        case DeliveryState::DeliveriesEnd:
            return Theme::ClosedCard();
        case DeliveryState::ReadyToSend:
            return Tinted(Color::Hex(0xf2fbff), Color::Hex(0xb4e2fb));
        case DeliveryState::ReadyToTakeReward:
            return Tinted(Color::Hex(0xfff6cf), Color::Hex(0xffd77a));
        default:
            return Theme::Card();
    }
}

// The default is an empty Idle, which SetPictures tests for and then adds no motion at all.
ui::Idle VanMotionFor(DeliveryState state) {
    switch (state) {
        case DeliveryState::ReadyToSend:
            return ui::Breathe(1.07f, 0.6f);
        case DeliveryState::InProgress:
            return ui::Bob(5, 0.11f);
        default:
            return {};
    }
}

}  // namespace

DeliveryView& DeliveryView::Create(Node& parent, const Placement& placement) {
    auto& view = parent.AddChild("DeliveryView", placement).Add<DeliveryView>();
    view.Build();
    return view;
}

// The button is on the card's own node, so a tap beside the inner buttons goes to HandleSoftClick.
// The back starts inactive and the front active, which Turn later swaps.
void DeliveryView::Build() {
    GetNode().Add<ui::ScaleButton>([this] { HandleSoftClick(); });
    _card = GetNode().AddChild("Card", Place::Fill());
    _back = _card->AddChild("Back", Place::Fill(), false);
    _front = _card->AddChild("Front", Place::Fill());
    _panel = _front->Add<Panel>(Theme::Card());

    _sparkles = ui::AddPicture(*_front, "sparkles", {-70, 84}, Vec2(62)).GetNode();
    _sparkles->Add<ui::IdleMotion>(ui::Breathe(1.25f, 0.7f));
    // Smoke, van and item hang under the road, so TurnVan can mirror them together by scaling this
    // one node.
    _road = _front->AddChild("Road", Place::Fill());
    _smoke = _road->AddChild("Smoke", Place::Center({62, -22}, Vec2(10)));
    _smoke
        ->Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("particle")},
                                       .colors = {Color::Hex(0xb8aec4, 0.5f), Color::Hex(0xd8cfe0, 0.5f)},
                                       .lifetimeMin = 0.5f,
                                       .lifetimeMax = 0.9f,
                                       .speedMin = 40,
                                       .speedMax = 90,
                                       .angleMin = -10,
                                       .angleMax = 40,
                                       .sizeMin = 16,
                                       .sizeMax = 30,
                                       .endSize = 1.8f})
        .SetCatchesInput(false);
    _van = ui::AddPicture(*_road, "delivery_sticker", {0, 22}, Vec2(154));
    // A child of the van: it shares the van's idle motion and disappears with it when the presents
    // are shown.
    _item = ui::AddPicture(_van->GetNode(), "white", {30, 24}, Vec2(58));
    _presents = ui::AddPicture(*_front, "gift_sticker", {0, 36}, Vec2(134));
    _presents->GetNode().Add<ui::IdleMotion>(ui::Swing(9, 0.35f));

    // Makes a bottom button with its label as a separate child. The price and minutes buttons pass
    // an empty text and get labels of their own, which change during the trip.
    auto button = [this](const Theme::Candy& candy, std::string_view text, std::function<void()> clicked) {
        Node& node = ui::AddButton(*_front, Bottom, candy, "", std::move(clicked)).GetNode();
        ui::AddText(node, text, Place::Center({0, 1}, {170, 60}), Theme::OnCandy(Theme::Small));
        return Ref<Node>(node);
    };
    _send = button(Theme::Blue, "Send", [this] { OnSendButtonClicked.Raise(); });
    // Grey but still tappable: it raises no signal and only explains what is missing, if there is
    // a hint service.
    _notReady = button(Theme::Grey, "Send", [] {
        if (auto* hints = ui::UniversalHints())
            hints->ShowBigHint("You need to collect a delivery element\nbefore you can send.");
    });
    _take = button(Theme::Yellow, "Take!", [this] { OnTakeRewardsClicked.Raise(); });
    _forHard = button(Theme::Green, "", [this] { OnSpeedUpForHardButtonClicked.Raise(); });
    ui::AddPicture(*_forHard, "hard_curr", {-34, 3}, Vec2(46));
    _price = ui::AddText(*_forHard, "", Place::Center({30, 3}, {80, 60}), Theme::OnCandy(38));
    _forReward = button(Theme::Blue, "", [this] { OnSpeedUpForRewardButtonClicked.Raise(); });
    ui::AddPicture(*_forReward, "video", {-66, 3}, Vec2(42));
    _minutes = ui::AddText(*_forReward, "", Place::Center({22, 3}, {130, 60}), Theme::OnCandy(Theme::Tiny));
    _forFree = button(Theme::Green, "Free", [this] { OnSpeedUpForFreeButtonClicked.Raise(); });

    for (const auto& speedUp : {_forHard, _forReward, _forFree}) ui::Priced(*speedUp->Get<ui::ScaleButton>());

    _timeLeft = ui::AddText(*_front, "", Place::Center({0, 104}, {190, 44}), Theme::Text(Theme::Small));
    _text = ui::AddText(*_front, "", Place::Center({0, -80}, {212, 84}), Theme::Text(27));

    // Belongs to the card and not to the front, so the count stays visible while the book is
    // shown.
    _badge = ui::AddPanel(*_card, Place::Center({100, 116}, Vec2(56)), Theme::Badge(Theme::Coral)).GetNode();
    _count = ui::AddText(*_badge, "", Place::Fill(4, 2, 4, 0), Theme::OnCandy(Theme::Tiny));
    _badge->SetActive(false);
}

// --- What it shows ---

void DeliveryView::UpdateConfig(const DeliveryViewData& data) {
    // The skin must be set, since it is dereferenced below without a check.
    _data = data;
    const int count = _data.Output.ReadyToSendCount;
    _badge->SetActive(count > 0);
    _count->SetText(std::to_string(count));
    _item->SetSprite(_data.Skin->ReadyIcon());
    _van->SetSprite(Sprites::Get(_data.Skin->ButtonView));
    _presents->SetSprite(Sprites::Get(_data.Skin->TakeRewardsView));
    // While the card is turned, the update waits until it turns back.
    if (!_turnRoutine.IsRunning()) UpdateView();
}

void DeliveryView::UpdateView() {
    using enum DeliveryState;
    const DeliveryState state = State();
    // The old countdown has to end before a new one starts, or each update during a trip would add
    // another that raises OnTimeEnd.
    _tripRoutine.Stop();
    // The free button lasts for one trip: the first update in another state drops it, and the next
    // trip shows a paid one again.
    _isFreeSpeedUp = _isFreeSpeedUp && state == InProgress;
    _panel->SetStyle(CardFor(state));
    TurnVan(state == InProgress);
    const bool isClosed = state == Locked || state == DeliveriesEnd;
    SetPictures(isClosed);
    _timeLeft->GetNode().SetActive(state == InProgress);
    // Set in every state, but ShowBottom shows it only in the two closed ones, so the second text
    // never appears in the others.
    _text->SetText(state == Locked ? fmt::format("Open in Level {}", _data.LevelCountWhenOpen)
                                   : "New Levels Coming Soon");
    // Turns back only if the back is showing, since Turn restarts its animation on every call.
    if (state != ReadyToPlay && _back->IsActiveSelf()) Turn(false);
    switch (state) {
        case Locked:
        case DeliveriesEnd:
            return ShowBottom(&_text->GetNode());
        case NotReadyToSend:
            return ShowBottom(_notReady.Get());
        case ReadyToSend:
            return ShowBottom(_send.Get());
        case InProgress:
            ShowSpeedUp();
            _tripRoutine = Run(WatchTrip());
            return;
        case ReadyToTakeReward:
            return ShowBottom(_take.Get());
        case ReadyToPlay:
            ShowBottom(nullptr);
            // ReadyToPlay is the state that keeps the back in view. Repeated updates must not flip
            // it again.
            if (!_back->IsActiveSelf()) Turn(true);
    }
}

// Compares with the last direction, so repeated updates in one state neither restart the turn nor
// cut it short.
void DeliveryView::TurnVan(bool isAway) {
    if (std::exchange(_isAway, isAway) == isAway) return;
    // A negative x scale mirrors the road: -1 while the van is away, 1 when it is back. Animating
    // between them passes through 0, which looks like a turn.
    const Vec2 side{isAway ? -1 : 1, 1};
    _vanTurn.Kill();
    if (IsRunning())
        _vanTurn = ScaleTo(_road, side, VanTurnDuration).SetEase(EaseKind::InOutSine).Play();
    else
        _road->SetScale(side);
}

// Sets each picture from the state alone, both on and off, so nothing is left over from the state
// before.
void DeliveryView::SetPictures(bool isClosed) {
    const DeliveryState state = State();
    const bool isBack = state == DeliveryState::ReadyToTakeReward;
    _van->GetNode().SetActive(!isBack);
    _presents->GetNode().SetActive(isBack);
    _sparkles->SetActive(isBack || state == DeliveryState::ReadyToSend);
    _van->SetEffect(isClosed ? Effect{Effect::Kind::Grey, White, 0.85f} : Effect{});
    _van->SetColor(isClosed ? White.WithAlpha(0.55f) : White);
    // The item is grey and half transparent until the delivery is ready to send, and in full
    // colour from then until the trip ends.
    const bool isLoaded = state == DeliveryState::ReadyToSend || state == DeliveryState::InProgress;
    _item->GetNode().SetActive(!isClosed);
    _item->SetEffect(isLoaded ? Effect{} : Effect{Effect::Kind::Grey});
    _item->SetColor(isLoaded ? White : White.WithAlpha(0.6f));
    auto& smoke = *_smoke->Get<Particles>();
    state == DeliveryState::InProgress ? smoke.Emit(9) : smoke.Stop();

    // The old motion is removed first, or every update would add one more to the van.
    if (_vanMotion) _van->GetNode().Remove(*_vanMotion);
    _vanMotion = nullptr;
    if (auto motion = VanMotionFor(state))
        _vanMotion = _van->GetNode().Add<ui::IdleMotion>(std::move(motion));
}

// Switches off all the others in the same pass. With nullptr none matches, so the whole bottom is
// empty.
void DeliveryView::ShowBottom(Node* shown) {
    for (Node* one : {_send.Get(), _notReady.Get(), _take.Get(), _forHard.Get(), _forReward.Get(),
                      _forFree.Get(), &_text->GetNode()})
        one->SetActive(one == shown);
}

void DeliveryView::ShowSpeedUp() {
    const bool isReward = _data.Output.SpeedUpSettings.IsReward.IsTrue();
    // The free button goes before the others, then the settings choose between the video and gems.
    ShowBottom((_isFreeSpeedUp ? _forFree : isReward ? _forReward : _forHard).Get());
    // For example, 300 seconds per reward give "-5 min".
    _minutes->SetText(fmt::format("-{} min", _data.Output.SpeedUpSettings.SecondsPerReward / 60));
}

// The flag may be set shortly before the trip: it survives if the next UpdateView already finds
// InProgress, and is cleared otherwise.
void DeliveryView::ShowSpeedUpFreeButton() {
    _isFreeSpeedUp = true;
    if (State() == DeliveryState::InProgress) ShowSpeedUp();
}

Routine DeliveryView::WatchTrip() {
    for (;;) {
        // Asked anew each time instead of counted down here, so a speed-up or a pause of the game
        // shows at the next look. The price is worked out from the same value and follows it.
        const double seconds = _data.SecondsUntilEnd();
        if (seconds <= 0) break;
        _price->SetText(std::to_string(_data.Output.SpeedUpSettings.CalculatePrice(seconds)));
        // The cast drops the fraction: 61.7 is shown as 61 seconds.
        _timeLeft->SetText(frame::TimeUtils::DisplayTimeWithSymbols(double(int(seconds))));
        co_await Seconds(LookInterval);
    }
    OnTimeEnd.Raise();
}

// --- What the player does ---

void DeliveryView::HandleSoftClick() {
    // Taps are ignored while the book is shown for a while, so they cannot lengthen its time.
    if (_turnRoutine.IsRunning()) return;
    switch (State()) {
        case DeliveryState::Locked:
        case DeliveryState::DeliveriesEnd:
            return;
        // A tap anywhere on the card does the same as the button at its bottom.
        case DeliveryState::ReadyToSend:
            return OnSendButtonClicked.Raise();
        case DeliveryState::ReadyToTakeReward:
            return OnTakeRewardsClicked.Raise();
        default:
            // Not ready to send, on the way, or ready to play: there is nothing to do here but
            // look at the book.
            if (_isCanRotateView) ShowProgressBar();
    }
}

// Adds to the time left instead of starting a second routine: a call with 0.5 seconds left makes
// it 2.5.
void DeliveryView::ShowProgressBar() {
    _delayBeforeTurnBack += SecondsOfBook;
    if (!_turnRoutine.IsRunning()) _turnRoutine = Run(ShowBookForAWhile());
}

Routine DeliveryView::ShowBookForAWhile() {
    _card->SetInteractable(false);
    // In ReadyToPlay the back is already up and needs no turn.
    if (!_back->IsActiveSelf()) Turn(true);
    while (_delayBeforeTurnBack > 0) {
        co_await NextFrame();
        _delayBeforeTurnBack -= Time::Delta();
    }
    // The last frame usually overshoots. A rest of -0.02 would make the next showing last 1.98
    // seconds instead of 2.
    _delayBeforeTurnBack = 0;
    _card->SetInteractable(true);
    // Catches up with any UpdateConfig that came meanwhile, and turns the card to its front unless
    // the state is ReadyToPlay.
    UpdateView();
}

// Swaps the sides at once, while the width is zero. The old tween is killed first, as two would
// fight over the scale. OutBack goes slightly past full width before it settles.
void DeliveryView::Turn(bool isBack) {
    _turn.Kill();
    _back->SetActive(isBack);
    _front->SetActive(!isBack);
    // The card turns round from its narrow edge.
    _card->SetScale({0, 1});
    _turn = ScaleTo(_card, 1, TurnDuration).SetEase(EaseKind::OutBack).Play();
}

void DeliveryView::AnimateSticker(board::CoreLevelAnimations& animations, const board::Sticker& sticker,
                                  std::function<void()> landed) {
    const Vec2 from = sticker.GetNode().WorldPosition(), to = GetNode().WorldPosition();
    // Bends the path sideways, towards the left for a sticker on the right half and the other way
    // round. From (2, 0) to (0, 4) the middle point is (1.1, 1.8), moved to (-0.5, 1.8).
    const Vec2 aside{from.x > 0 ? -1.6f : 1.6f, 0};
    _flight = animations.FlyDeliverySticker(sticker, _data.Skin->ReadyIcon(),
                                            {Lerp(from, to, 0.45f) + aside, to}, std::move(landed));
}

// --- Coming and going ---

void DeliveryView::OnEnabled() {
    // An empty function means that UpdateConfig has not been called yet, so there is no state to
    // show.
    if (_data.SecondsUntilEnd) UpdateView();
}

void DeliveryView::OnDisabled() {
    // Undoes what ShowBookForAWhile set up, so the card does not come back locked or with time
    // left over. Completing the turn keeps it from staying half open.
    _delayBeforeTurnBack = 0;
    _card->SetInteractable(true);
    _turn.Complete();
}

}  // namespace core
