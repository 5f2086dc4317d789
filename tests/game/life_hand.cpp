#include "game/life_hand.h"

#include <algorithm>
#include <thread>

#include "board/board_space.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "economy/currency/energy_service.h"
#include "engine/layout.h"
#include "events/race/race_event.h"
#include "frame/constants.h"
#include "frame/type_name.h"
#include "game/life_witness.h"
#include "game/paster.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "profile/player_info_provider.h"

namespace test {

using namespace engine;

namespace {

bool IsOnScreen(Vec2 place) {
    return place.x > 0 && place.x < 1080 && place.y > 0 && place.y < 1920;
}

std::string WithoutDigits(std::string text) {
    std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
    return text;
}

/// The words on a button without their numbers, or its name.
std::string TextOf(const Node& button) {
    std::vector<Label*> labels;
    button.CollectInChildren(labels);
    for (auto* label : labels) {
        const std::string text = label->IsRunning() ? WithoutDigits(label->Text()) : "";
        if (text.size() > 1) return text;
    }
    return "";
}

/// The pages of the menu are pop-ups too.
bool IsAboveScene(const Node& popUp) {
    for (const Node* node = &popUp; node; node = node->Parent())
        if (node->GetLayer() != Layer::Inherit) return node->GetLayer() >= Layer::PopUps;
    return false;
}

/// A window that closes, or that waits for something, takes no taps.
bool IsInteractable(const Node& button) {
    for (const Node* node = &button; node; node = node->Parent())
        if (!node->IsInteractable()) return false;
    return true;
}

/// By a window that has nothing to tap at the moment.
bool IsSceneCovered() {
    Node* hit = InterfaceAt({540, 1200});
    auto* popUp = hit ? hit->GetInParents<frame::PopUp>() : nullptr;
    return popUp && IsAboveScene(popUp->GetNode());
}

bool HasBadge(const Node& button) {
    std::vector<Label*> labels;
    button.CollectInChildren(labels);
    return std::ranges::any_of(labels,
                               [](auto* label) { return label->IsRunning() && label->Text() == "!"; });
}

/// Whoever races, drops fruits or has come to an event's board plays on.
bool IsBusy() {
    const auto races = live::Events().GetEvents<events::RaceEventWrapper>();
    return Stage::Current() == "FallStickerMerge" || Stage::Current().ends_with("Event") ||
           std::ranges::any_of(races, [](const auto& race) {
               return race->IsStarted() && race->GetRace().State() == events::RaceTourStateType::ActiveTour;
           });
}

std::string IconOf(const Node& button) {
    std::vector<Picture*> pictures;
    button.CollectInChildren(pictures);
    for (auto* picture : pictures)
        if (picture->IsRunning() && picture->GetSprite()) return WithoutDigits(picture->GetSprite()->name);
    return "";
}

}  // namespace

bool Hand::IsPlayable() {
    using frame::StateName;
    const auto state = frame::Constants::CurrentGameState;
    return frame::AllServices::Container().Single<profile::IPlayerInfoProvider>() &&
           state != StateName::bootstrap && state != StateName::gameload && !Player::IsLoading();
}

bool Hand::Button::IsClosing() const {
    for (const char* end :
         {"/cross", "/Got it!", "/No, thanks", "/OK", "/Later", "/Shade", "/Beside", "/Take"})
        if (name.ends_with(end)) return true;
    return false;
}

std::vector<Hand::Button> Hand::ButtonsInReach() const {
    std::vector<Touch*> touches;
    Stage::Root().CollectInChildren(touches);
    std::vector<Button> buttons;
    for (Touch* touch : touches) {
        Node& node = touch->GetNode();
        if (!touch->IsRunning() || !node.HasRect() || !IsInteractable(node)) continue;
        const Vec2 place = View::WorldToScreen(node.WorldRect().Center());
        if (!IsOnScreen(place)) continue;
        Node* hit = InterfaceAt(place);
        if (!hit || hit->GetInParents<Touch>() != touch) continue;
        auto* popUp = node.GetInParents<frame::PopUp>();
        const std::string screen = popUp ? frame::ShortTypeName(typeid(*popUp)) : Stage::Current();
        auto* event = node.GetInParents<live::EventView>();
        const std::string text = event ? frame::ShortTypeName(typeid(*event)) : TextOf(node),
                          icon = IconOf(node);
        // Whoever starts over loses everything, as asked.
        if (text == "Start over") continue;
        // Who buys every day never runs out of anything, and who buys early never meets an ad.
        if (text == "Buy for free" && (_diary.Day() < 30 || _diary.Day() % 5 != 0)) continue;
        const bool isWindow =
            popUp && IsAboveScene(popUp->GetNode()) && screen != "CurrencyPopUp" && screen != "WarmupButton";
        buttons.push_back({&node,
                           screen + "/" +
                               (!text.empty()   ? text
                                : !icon.empty() ? icon
                                                : node.Name()),
                           icon, isWindow ? &popUp->GetNode() : nullptr});
    }
    return buttons;
}

void Hand::Act() {
    _game.Seconds(0.2f);
    // Pictures are read in time that no frame can hurry.
    if (!IsPlayable()) return std::this_thread::sleep_for(std::chrono::milliseconds(50));
    _witness.Watch();
    if (Stage::Persistent().Find("TestAd")) return WatchAd();
    const auto buttons = ButtonsInReach();
    if (std::ranges::any_of(buttons, &Button::window)) return Answer(buttons);
    _answers = 0;
    if (IsSceneCovered()) return _random.Range(0, 3) == 0 ? TapSomething(buttons) : _game.Seconds(0.2f);
    if (_random.Range(0, 100) == 0 && TryTap("Core/DailyTaskMiniEventSection")) return;
    const bool isCurious = _random.Range(0, _isEager || IsBusy() ? 100 : 10) == 0;
    if (!isCurious && (PlayEvents(buttons) || PlayBoard() || PlayBook() || PlayFruits())) {
        _idleTaps = 0;
        return;
    }
    if (_random.Range(0, 6) == 0 && ScrollSomething()) return;
    // Nobody stays in the menu for long.
    const auto play = std::ranges::find(buttons, "Menu/Play", &Button::name);
    play != buttons.end() && _random.Range(0, 7) == 0 ? Tap(*play) : TapSomething(buttons);
}

/// To its end, mostly.
void Hand::WatchAd() {
    const int patience = _random.Range(0, 8);
    if (patience > 1) _game.Seconds(5.1f);
    std::vector<Button> buttons = ButtonsInReach();
    if (buttons.empty()) return;
    _witness.Tapped("an ad", true);
    _game.Tap(*buttons[size_t(_random.Range(0, int(buttons.size())))].node);
}

void Hand::Answer(const std::vector<Button>& buttons) {
    std::vector<Button> answers;
    for (const auto& button : buttons)
        if (button.window) answers.push_back(button);
    // The last one is on top.
    Node* window = answers.back().window;
    std::erase_if(answers, [window](const auto& it) { return it.window != window; });
    // What was earned is taken, and gems are there for whoever runs out of energy.
    const bool isOut = frame::Service<economy::IEnergyService>().GetEnergy(economy::EnergyType::Base) <= 0;
    for (const auto& button : answers)
        if ((button.name.ends_with("/Collect") ||
             (isOut && button.name == "NotEnoughEnergyPopUp/<sprite=hard_curr> ")) &&
            _random.Range(0, 3) != 0)
            return Tap(button);
    // A few things, also where one window leads to another, then out of them all.
    if (++_answers > 3 + _random.Range(0, 4)) {
        for (const auto& button : answers)
            if (button.IsClosing()) return Tap(button);
        // Some have no cross: a tap beside them is enough.
        if (_random.Range(0, 2) == 0) {
            _witness.Tapped("beside a window", true);
            return _game.TapAt({1050, 1890});
        }
    }
    // What only leads on to another window, and back, is soon left too.
    if (answers.size() == 1 && !answers.front().IsClosing() &&
        _diary.buttons[answers.front().name].taps > 2 && _random.Range(0, 2) == 0) {
        _witness.Tapped("beside a window", true);
        return _game.TapAt({1050, 1890});
    }
    if (_random.Range(0, 8) == 0 && ScrollSomething()) return;
    TapSomething(answers);
}

void Hand::Tap(const Button& button) {
    _witness.Tapped(button.name, button.IsClosing());
    // A task that is not done yet takes no notice, nor does a reward that is not yet earned.
    if (button.node->Get<ui::ScaleButton>() && !button.name.starts_with("DailyTasksPopUp/") &&
        !button.name.ends_with("/FreeCell"))
        _witness.ExpectAnswer();
    _game.Tap(*button.node);
}

bool Hand::TryTap(std::string_view name) {
    const auto buttons = ButtonsInReach();
    const auto found = std::ranges::find(buttons, name, &Button::name);
    if (found != buttons.end()) Tap(*found);
    return found != buttons.end();
}

/// The less known a button is, the more it attracts.
void Hand::TapSomething(const std::vector<Button>& buttons) {
    if (buttons.empty()) {
        _witness.Tapped("the middle", true);
        return _game.TapAt({540, 960});
    }
    // Thirty avatars to choose from are no more tempting than one way out.
    std::map<std::string, int> alike;
    for (const auto& button : buttons) ++alike[button.name];
    auto attraction = [&](const Button& button) {
        const auto taps = float(1 + _diary.buttons[button.name].taps);
        return 1 / (taps * taps * float(alike[button.name]));
    };
    float sum = 0;
    for (const auto& button : buttons) sum += attraction(button);
    float rest = _random.Range(0.0f, sum);
    const Button* chosen = &buttons.back();
    for (const auto& button : buttons) {
        chosen = &button;
        if ((rest -= attraction(button)) <= 0) break;
    }
    ++_idleTaps;
    Tap(*chosen);
}

bool Hand::ScrollSomething() {
    std::vector<Scroll*> scrolls;
    Stage::Root().CollectInChildren(scrolls);
    std::erase_if(scrolls, [](const Scroll* scroll) {
        if (!scroll->IsRunning() || !scroll->GetNode().HasRect()) return true;
        const Vec2 middle = View::WorldToScreen(scroll->GetNode().WorldRect().Center());
        Node* hit = IsOnScreen(middle) ? InterfaceAt(middle) : nullptr;
        return !hit || hit->GetInParents<Scroll>() != scroll;
    });
    if (scrolls.empty()) return false;
    const Vec2 middle = View::WorldToScreen(_random.Pick(scrolls)->GetNode().WorldRect().Center());
    _witness.Tapped("a list", true);
    const float way = _random.Range(0, 3) == 0 ? -400.0f : 400.0f;
    _game.Drag(middle + Vec2(way, way) / 2.0f, middle - Vec2(way, way) / 2.0f, 8);
    return true;
}

// --- Playing ---

/// Their boards are worth a visit now and then, and their books call when they have stickers to paste.
bool Hand::PlayEvents(const std::vector<Button>& buttons) {
    for (const auto& button : buttons) {
        const bool isBook = button.name.ends_with("Event/Stick it!") && HasBadge(*button.node);
        const bool isEvent = button.name.starts_with("Core/BoardEvent");
        if ((!isBook && !isEvent) || _random.Range(0, isBook ? 4 : 30) != 0) continue;
        Tap(button);
        return true;
    }
    return false;
}

bool Hand::PlayBoard() {
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    if (!scene || !scene->GetNode().Find("Board")) return false;
    if (_random.Range(0, 6) == 0 && PlaySpecials(*scene)) return true;
    auto [first, second] = scene->Board().Stickers().TryFindMerge();
    if (first) {
        _witness.Played("a merge");
        _game.Drag(Player::Where(*first), Player::Where(*second), 5);
        return true;
    }
    const auto emitters = scene->Emitters().GetOpenedEmitters();
    const auto full =
        std::ranges::find(emitters, board::Emitter::ViewState::Completed, &board::Emitter::State);
    if (full != emitters.end()) {
        _witness.Tapped("a finished book");
        _game.Tap((*full)->GetNode());
        return true;
    }
    std::vector<board::Emitter*> ready;
    std::ranges::copy_if(emitters, std::back_inserter(ready), [](const auto* emitter) {
        using enum board::Emitter::ViewState;
        return (emitter->State() == Ready || emitter->State() == Default) &&
               IsOnScreen(View::WorldToScreen(emitter->GetNode().WorldRect().Center()));
    });
    // Once in a while it learns what happens without energy.
    const auto& energy = frame::Service<economy::IEnergyService>();
    const auto type = scene->GetOptions().energyType;
    const bool isTired = energy.GetEnergy(type) <= 0 && !energy.IsInfinity(type);
    if (isTired) {
        if (ready.empty() || _random.Range(0, 5) != 0) return false;
    } else if (!board::CoreCanEmitInformer(scene->Board()).CanEmit()) {
        return ThrowSomethingAway(*scene);
    } else if (ready.empty()) {
        // They fill up again within seconds.
        if (_random.Range(0, 3) == 0) return false;
        _game.Seconds(1);
        return true;
    }
    _witness.Tapped("a book above the board");
    // One book after the other, mostly.
    _game.Tap((_random.Range(0, 3) == 0 ? _random.Pick(ready) : ready.front())->GetNode());
    return true;
}

bool Hand::ThrowSomethingAway(core::BoardScene& scene) {
    auto* bin = scene.GetNode().GetInChildren<board::TrashZone>();
    auto stickers = scene.Board().Stickers().GetActiveStickers();
    std::erase_if(stickers, [](const auto* it) { return it->Kind().IsCustom || !it->IsCanDragAndDrop(); });
    if (!bin || stickers.empty()) return false;
    const auto* worst = *std::ranges::min_element(stickers, {}, &board::Sticker::CurrentStageIndex);
    _witness.Played("a sticker thrown away");
    _game.Drag(Player::Where(*worst), View::WorldToScreen(bin->GetNode().WorldPosition()), 8);
    return true;
}

/// What lies on the board without belonging to a book: merged where it fits, tapped otherwise.
bool Hand::PlaySpecials(core::BoardScene& scene) {
    std::vector<board::Sticker*> specials = scene.Board().Stickers().GetActiveStickers(), all = specials;
    std::erase_if(specials, [](const auto* sticker) { return !sticker->Kind().IsCustom; });
    if (specials.empty()) return false;
    board::Sticker& special = *_random.Pick(specials);
    const std::string name = std::string("on the board: ") + special.Kind().Name;
    for (auto* other : all)
        if (other != &special && other->IsCanDragAndDrop() && special.IsCanMerge(*other)) {
            _witness.Played("a merge with " + name);
            _game.Drag(Player::Where(*other), Player::Where(special), 5);
            return true;
        }
    // Balls are worth something, what others say is soon known.
    const bool isKnown = _diary.buttons[name].taps > 4 && name.find("Ball") == std::string::npos;
    if (isKnown && _random.Range(0, 20) != 0) return false;
    _witness.Tapped(name);
    _game.TapAt(Player::Where(special));
    return true;
}

bool Hand::PlayBook() {
    auto* book = Paster::Book();
    if (!book || !book->GetNode().GetInChildren<book::StickerBookPopUp>()) return false;
    if (book->Hud().IsNextButtonShown()) {
        _witness.Tapped("Next");
        return _game.Tap("Next");
    }
    if (!book->GetStickersPair()) {
        // The feast is watched to its end; a book that lacks stickers has none.
        if (++_feasted > 60) return false;
        _game.Seconds(0.4f);
        return true;
    }
    _feasted = 0;
    if (_random.Range(0, 8) == 0 && TryTap("StickerBook/sticker_book_hint")) return true;
    _witness.Played("a sticker pasted");
    return Paster::Paste(_game);
}

/// Onto its equal, if it can be seen; on some days without a look.
bool Hand::PlayFruits() {
    if (Stage::Current() != "FallStickerMerge") return false;
    if (_random.Range(0, 40) == 0 &&
        TryTap(_random.Range(0, 2) == 0 ? "FallStickerMerge/bomb" : "FallStickerMerge/fruit_drop_shuffle"))
        return true;
    std::vector<board::Sticker*> fruits;
    Stage::Scene().CollectInChildren(fruits);
    std::erase_if(fruits, [](const auto* fruit) { return !fruit->IsRunning(); });
    Vec2 place{_random.Range(200.0f, 880.0f), 1100};
    if (!fruits.empty()) {
        auto height = [](const auto* fruit) { return fruit->GetNode().WorldPosition().y; };
        const auto* held = *std::ranges::max_element(fruits, {}, height);
        std::erase_if(fruits, [held](const auto* it) {
            return it == held || it->CurrentStageIndex() != held->CurrentStageIndex();
        });
        // On the fruit itself, as a bomb wants it.
        if (!fruits.empty() && _random.Range(0, 4) != 0 && (!_isCareless || _random.Range(0, 8) == 0))
            place = Player::Where(**std::ranges::max_element(fruits, {}, height));
    }
    _witness.Played("a fruit dropped");
    _game.TapAt(place);
    return true;
}

}  // namespace test
