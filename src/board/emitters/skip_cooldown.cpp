#include "board/emitters/skip_cooldown.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "board/board.h"
#include "board/emitters/emitter.h"
#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "engine/glance.h"
#include "engine/tween.h"
#include "ui/price.h"
#include "ui/widgets.h"

namespace board {

using namespace engine;

int ResetCooldownRepository::CalculatePrice(float reloadTime) const {
    const float byTime = std::min(reloadTime / 60 * float(_config.PricePerMinute), float(usable::MostAmount));
    return std::max({int(byTime) + (_config.FloorToBig ? 1 : 0), _config.MinPrice, 1});
}

SkipCooldownHandler& SkipCooldownHandler::Create(Node& parent, BoardEvents& events, Signal<>& stickerPicked) {
    auto& handler =
        parent.AddChild("SkipCooldown", Place::Fill()).Add<SkipCooldownHandler>(events, stickerPicked);
    auto& button = ui::AddButton(handler.GetNode(), Place::Center({}, {210, 88}), ui::Theme::Blue, "",
                                 [&handler] { handler.OnSkipButtonClicked(); });
    Node& view = ui::Priced(button).GetNode();
    handler._skipCooldownView = view;

    handler._priceView = view.AddChild("Price", Place::Fill());
    ui::AddPicture(*handler._priceView, "hard_curr", {-36, 3}, Vec2(56));
    auto style = ui::Theme::OnCandy(44);
    style.align = Align::Left;
    handler._price = ui::AddText(*handler._priceView, "", Place::Center({50, 3}, {90, 70}), style);
    handler._freeView =
        ui::AddText(view, "Free", Place::Center({0, 3}, {180, 70}), ui::Theme::OnCandy(44)).GetNode();
    handler.HideReloadView();
    return handler;
}

SkipCooldownHandler::SkipCooldownHandler(BoardEvents& events, Signal<>& stickerPicked)
    : _resetCooldownRepository(config::GetConfig<config::GeneralParams>()->ResetCooldownConfig) {
    Keep(stickerPicked.Subscribe([this] { HideReloadView(); }));
    Keep(events.ExactEmitterReload.Subscribe([this](Emitter& emitter) { ShowReloadView(emitter); }));
    Keep(events.EmitterReloadedAndReady.Subscribe([this](Emitter& emitter) {
        if (_lastReloadEmitter.Get() == &emitter) HideReloadView();
    }));
}

void SkipCooldownHandler::ShowReloadView(Emitter& emitter) {
    if (!_resetCooldownRepository.IsOn()) return;
    _lastReloadEmitter = emitter;
    const bool isFree = _resetCooldownRepository.IsFree();
    _freeView->SetActive(isFree);
    _priceView->SetActive(!isFree);
    ShowPrice();
    PlaceView();
    _skipCooldownView->SetActive(true);
    _skipCooldownView->SetScale(0.4f);
    ScaleTo(_skipCooldownView, 1, 0.25f).SetEase(EaseKind::OutBack).Play();
}

void SkipCooldownHandler::HideReloadView() {
    _skipCooldownView->SetActive(false);
    _lastReloadEmitter = nullptr;
}

int SkipCooldownHandler::Price() const {
    return _resetCooldownRepository.CalculatePrice(_lastReloadEmitter->Model().Cycle().ReloadTime());
}

void SkipCooldownHandler::ShowPrice() {
    if (const int price = Price(); std::exchange(_shownPrice, price) != price)
        _price->SetText(std::to_string(price));
}

void SkipCooldownHandler::PlaceView() {
    const Node& card = _lastReloadEmitter->GetNode();
    _skipCooldownView->SetWorldPosition(card.ToWorld({0, card.Rect().max.y}));
    // A finger that stops the row, or taps on at the next card, has not seen the offer come under it.
    constexpr float Elsewhere = 40;
    const Vec2 place = _skipCooldownView->Position();
    if (glm::distance(place, _seenAt) < Elsewhere) return;
    _seenAt = place;
    _skipCooldownView->Get<AnswersWhenSeen>()->Begin();
}

void SkipCooldownHandler::OnLateFrame() {
    if (!_lastReloadEmitter) {
        if (IsShown()) HideReloadView();
        return;
    }
    ShowPrice();
    PlaceView();
}

void SkipCooldownHandler::OnSkipButtonClicked() {
    if (!_lastReloadEmitter) return;
    if (!_resetCooldownRepository.IsFree() &&
        !economy::TakeGems(Price(), economy::CurrencyPlacements::ResetCooldown))
        return OnNotEnoughHard.Raise();
    _resetCooldownRepository.IncrementResetCooldownCount();
    _lastReloadEmitter->Model().ResetCooldown();
    HideReloadView();
}

}  // namespace board
