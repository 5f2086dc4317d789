#include "game/life_hand.h"

#include <algorithm>
#include <glm/common.hpp>
#include <thread>

#include "board/board_space.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "content/catalogue/sticker_book_repository.h"
#include "core/deliveries/delivery_view.h"
#include "core/tutorials/maskable_tutor.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "engine/glance.h"
#include "engine/layout.h"
#include "events/daily_tasks/daily_tasks_week_views.h"
#include "events/race/race_event.h"
#include "frame/constants.h"
#include "frame/type_name.h"
#include "game/fruit_player.h"
#include "game/life_reach.h"
#include "game/life_witness.h"
#include "game/paster.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "platform/local_store.h"
#include "profile/player_info_provider.h"
#include "services/ads/ad_service.h"
#include "ui/tab_switch.h"

namespace test {

using namespace engine;

namespace {

/// From then on the player buys something now and then.
constexpr int PayingDay = 30;

/// Of the whole screen: {0, 0} is the lower left corner.
Vec2 PartOfScreen(float x, float y) {
    return View::WorldToScreen(View::World().max) * Vec2(x, y);
}

bool IsOnScreen(Vec2 place) {
    return View::World().Contains(View::ScreenToWorld(place));
}

std::string WithoutDigits(std::string text) {
    std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
    return text;
}

/// The pages of the menu are pop-ups too.
bool IsAboveScene(const Node& popUp) {
    for (const Node* node = &popUp; node; node = node->Parent())
        if (node->GetLayer() != Layer::Inherit) return node->GetLayer() >= Layer::PopUps;
    return false;
}

/// Whether a window covers the scene that has nothing to tap at the moment.
bool IsSceneCovered() {
    Node* hit = InterfaceAt(PartOfScreen(0.5f, 0.62f));
    auto* popUp = hit ? hit->GetInParents<frame::PopUp>() : nullptr;
    return popUp && IsAboveScene(popUp->GetNode());
}

std::vector<std::string> TextsOf(const Node& button) {
    std::vector<Label*> labels;
    button.CollectInChildren(labels);
    std::erase_if(labels, [](auto* label) { return !label->IsRunning(); });
    std::vector<std::string> texts;
    for (auto* label : labels) texts.push_back(label->Text());
    return texts;
}

/// The words on a button without their numbers, or nothing.
std::string TextOf(const Node& button) {
    for (const auto& text : TextsOf(button))
        if (const auto words = WithoutDigits(text); words.size() > 1) return words;
    return "";
}

/// Something waits there.
bool HasBadge(const Node& button) {
    return std::ranges::count(TextsOf(button), "!") > 0;
}

bool IsAbout(const Node& window, std::string_view product) {
    return std::ranges::any_of(TextsOf(window), [&](auto& text) { return text.starts_with(product); });
}

/// Of the product that the test store asks about: "gems_1, $0.99".
double PriceIn(const Node& window) {
    double price = 0;
    for (const auto& text : TextsOf(window))
        price = std::max(price, platform::LocalStore::PriceOf(text.substr(0, text.find(','))));
    return price;
}

/// Whether rewards wait on this day of the daily tasks.
bool HasRewards(const Node& button) {
    return button.GetInParents<events::DailyTasksDayTabsView>() &&
           std::ranges::any_of(TextsOf(button), [](auto& text) { return WithoutDigits(text).empty(); });
}

bool IsOutOfEnergy() {
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    const auto type = scene ? scene->GetOptions().energyType : economy::EnergyType::Base;
    const auto& energy = frame::Service<economy::IEnergyService>();
    return energy.GetEnergy(type) <= 0 && !energy.IsInfinity(type);
}

/// Hardly anything can be paid with what is left.
bool IsPoor() {
    constexpr int PriceOfLittle = 20;
    using economy::CurrencyType;
    return !frame::Service<economy::IMultiCurrencyStorage>().Get(CurrencyType::Hard).IsEnough(PriceOfLittle);
}

bool IsRacing() {
    const auto races = live::Events().GetEvents<events::RaceEventWrapper>();
    return std::ranges::any_of(races, [](const auto& race) {
        // All runs share the same stored state, so only the present one gives the right answer.
        return race->IsCanCreateView() && race->IsStarted() &&
               race->State() != live::UniqueEventState::NotAvailable &&
               race->GetRace().State() == events::RaceTourStateType::ActiveTour;
    });
}

/// A player who races, drops fruits or has come to an event's board plays on.
bool IsBusy() {
    return Stage::Current() == "FallStickerMerge" || Stage::Current().ends_with("Event") || IsRacing();
}

/// A high heap reaches behind the interface: what lies there can be merged, but not picked up.
bool IsInReach(const board::Sticker& sticker) {
    const Vec2 place = Player::Where(sticker);
    return sticker.IsCanDragAndDrop() && IsOnScreen(place) && !InterfaceAt(place);
}

std::string NameOf(const board::Sticker& special) {
    return std::string("on the board: ") + special.Kind().Name;
}

std::pair<const board::Sticker*, const board::Sticker*> FindMerge(const board::Board& board) {
    const auto& stickers = board.Stickers().GetActiveStickers();
    for (const auto* picked : stickers)
        for (const auto* other : stickers)
            if (picked != other && other->IsCanMerge(*picked) && IsInReach(*picked)) return {picked, other};
    return {};
}

/// Buttons that rightly change nothing: the open tab, an unfinished task, a reward not yet earned, a full
/// energy, a delivery that says why there is none, and buttons that only move the picture.
bool IsRightlySilent(const Node& button, std::string_view name) {
    if (const auto* tab = button.Get<ui::Tab>(); tab && button.GetInParents<ui::TabSwitch>()->IsActive(*tab))
        return true;
    return name.starts_with("DailyTasksPopUp/") || name.ends_with("/FreeCell") ||
           name.starts_with("Core/Open in Level") || name == "Core/New Levels Coming Soon" ||
           name == "StickerBook/minus" || name == "StickerBook/plus" || name == "CurrencyPopUp/MAX";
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
    return frame::AllServices::Container().Single<profile::IPlayerInfoProvider>() &&
           frame::Constants::CurrentGameState() != frame::StateName::bootstrap && !Player::IsLoading();
}

bool Hand::Arrive(GameDriver& game, float mostSeconds) {
    auto isPlayable = [] {
        // Pictures are decoded in real time, which faster frames can't shorten.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        return IsPlayable();
    };
    return game.WaitFor(isPlayable, mostSeconds);
}

bool Hand::Button::IsClosing() const {
    for (const char* end :
         {"/cross", "/Got it!", "/No, thanks", "/OK", "/Later", "/Shade", "/Beside", "/Take", "/Yes"})
        if (name.ends_with(end)) return true;
    return false;
}

std::vector<Hand::Button> Hand::ButtonsInReach() const {
    std::vector<Touch*> touches;
    Stage::Root().CollectInChildren(touches);
    std::vector<Button> buttons;
    for (Touch* touch : touches) {
        if (!IsInReach(*touch)) continue;
        Node& node = touch->GetNode();
        auto* popUp = node.GetInParents<frame::PopUp>();
        const std::string screen = popUp ? frame::ShortTypeName(typeid(*popUp)) : Stage::Current();
        auto* event = node.GetInParents<live::EventView>();
        const std::string text = event ? frame::ShortTypeName(typeid(*event)) : TextOf(node),
                          icon = IconOf(node);
        const bool isWindow =
            popUp && IsAboveScene(popUp->GetNode()) && screen != "CurrencyPopUp" && screen != "WarmupButton";
        const Button button{&node,
                            screen + "/" +
                                (!text.empty()   ? text
                                 : !icon.empty() ? icon
                                                 : node.Name()),
                            icon, isWindow ? &popUp->GetNode() : nullptr, event ? &event->Event() : nullptr};
        if (!IsDeclined(button)) buttons.push_back(button);
    }
    return buttons;
}

/// Buttons that this player never taps, or not today.
bool Hand::IsDeclined(const Button& button) const {
    const std::string& name = button.name;
    // Starting over deletes everything, as it should.
    if (name.ends_with("/Start over")) return true;
    if (button.IsClosing()) return false;
    // Only a player without energy wants some, and one without gems, too, may watch an ad for it on any day.
    const bool isAboutEnergy = name.starts_with("NotEnoughEnergyPopUp/");
    if (isAboutEnergy && !IsOutOfEnergy()) return true;
    if (button.icon == "video") {
        const bool isInNeed = isAboutEnergy && IsPoor() && !_isCareless;
        const bool isReady = frame::Service<services::IAdService>().IsRewardedReady();
        if (!isReady || (!_mood.isWatchingAds && !isInNeed)) return true;
    }
    // No ads for a week first, then for ever.
    if (name.ends_with("/No Ads, Ever") || name.starts_with("NoAdsInfinityOfferPopUp/"))
        return !_diary.seen.contains("given: no_ads");
    if (name != "TestPurchasePopUp/Buy for free") return false;
    if (_mood.dollars) return PriceIn(*button.window) + Preferences::GetFloat("total_gross") > *_mood.dollars;
    // A player who buys all the time never runs out of anything, and one who buys early never meets an ad.
    return _diary.buttons[name].taps > _diary.Day() - PayingDay ||
           (WantsNoAds() && !IsAbout(*button.window, "offer_300"));
}

bool Hand::WantsNoAds() const {
    return _diary.Day() >= PayingDay && !_diary.seen.contains("given: no_ads");
}

void Hand::Act() {
    // Some answers to a tap, such as a hint above the board, are gone before a slow player taps again.
    constexpr float Glance = 0.2f;
    _game.Seconds(Glance);
    if (_mood.pace > Glance && IsPlayable()) {
        _witness.Watch();
        _game.Seconds(_mood.pace - Glance);
    }
    // Pictures are read in time that no frame can hurry.
    if (!IsPlayable()) return std::this_thread::sleep_for(std::chrono::milliseconds(50));
    _witness.Watch();
    if (Stage::Persistent().Find("TestAd")) return WatchAd();
    const auto buttons = ButtonsInReach();
    if (std::ranges::any_of(buttons, &Button::window)) return Answer(buttons);
    if (IsSceneCovered()) return _random.Range(0, 3) == 0 ? TapSomething(buttons) : _game.Seconds(0.2f);
    _answers = 0;
    // The player soon does what a lesson shows. That may be a merge instead of a button.
    if (core::MaskableTutor::IsLocking() && !buttons.empty() && _random.Range(0, 3) == 0)
        return TapSomething(buttons);
    if (_random.Range(0, 100) == 0 && TryTap("Core/DailyTaskMiniEventSection")) return;
    if (_random.Range(0, 8) == 0 && IsOutOfEnergy() && TryTap("Core/miniicon_energy")) return;
    // An event's board is a short pastime on a day that is not for events.
    const bool isPastime = _mood.events.empty() && Stage::Current().ends_with("Event");
    if (isPastime && _random.Range(0, 80) == 0 && TryTap(Stage::Current() + "/chevron_left")) return;
    const bool isCurious = _random.Range(0, IsBusy() ? 100 : _mood.curiosity) == 0;
    if (!isCurious && (PlayEvents(buttons) || PlayBoard() || PlayBook() || PlayFruits())) {
        _idleTaps = 0;
        return;
    }
    ++_idleTaps;
    if (_random.Range(0, 6) == 0 && ScrollSomething()) return;
    // The player doesn't stay in the menu for long.
    const auto play = std::ranges::find(buttons, "Menu/Play", &Button::name);
    play != buttons.end() && _random.Range(0, 7) == 0 ? Tap(*play) : TapSomething(buttons);
}

/// Mostly watches the ad to its end.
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
    // The last window is on top.
    Node* window = answers.back().window;
    std::erase_if(answers, [window](const auto& it) { return it.window != window; });
    // A race is watched to its end.
    const bool isRaceOver = answers.front().name.starts_with("RaceView/") && !IsRacing();
    if (isRaceOver && _random.Range(0, 10) != 0) {
        for (const auto& button : answers)
            if (button.name == "RaceView/Continue") return Tap(button);
        return _game.Seconds(1);
    }
    const auto week = std::ranges::find(answers, "ShopView/A Week Without Ads", &Button::name);
    if (week != answers.end() && WantsNoAds()) return Tap(*week);
    const bool isShopping = answers.front().name.starts_with("ShopView/") && WantsNoAds();
    if (isShopping && _random.Range(0, 2) == 0 && ScrollSomething(true)) return;
    // The player takes what was earned, on whatever page it is, and gets energy for ads or gems after running
    // out.
    using Choice = bool (*)(const Button&);
    static constexpr Choice choices[] = {
        [](const Button& it) { return std::ranges::count(TextsOf(*it.node), "Collect") > 0; },
        [](const Button& it) { return HasRewards(*it.node); },
        [](const Button& it) { return it.name == "NotEnoughEnergyPopUp/Free"; },
        [](const Button& it) { return it.name == "NotEnoughEnergyPopUp/<sprite=hard_curr> "; }};
    for (Choice isWorthIt : choices)
        if (const auto found = std::ranges::find_if(answers, isWorthIt);
            found != answers.end() && _random.Range(0, 4) != 0)
            return Tap(*found);
    // The player taps a few things, also in further windows, and then closes all.
    if (++_answers > 3 + _random.Range(0, 4)) {
        std::vector<Button> ways;
        std::ranges::copy_if(answers, std::back_inserter(ways), &Button::IsClosing);
        if (!ways.empty()) return Tap(_random.Pick(ways));
        // Some have no cross: a tap beside them is enough.
        if (_random.Range(0, 2) == 0) {
            _witness.Tapped("beside a window", true);
            return _game.TapAt(PartOfScreen(0.97f, 0.98f));
        }
    }
    // The player soon leaves a window that only leads to another one.
    if (answers.size() == 1 && !answers.front().IsClosing() &&
        _diary.buttons[answers.front().name].taps > 2 && _random.Range(0, 2) == 0) {
        _witness.Tapped("beside a window", true);
        return _game.TapAt(PartOfScreen(0.97f, 0.98f));
    }
    if (_random.Range(0, 8) == 0 && ScrollSomething()) return;
    TapSomething(answers);
}

void Hand::Tap(const Button& button) {
    // Who has never got an answer from a button looks at it before the next tap. By then a list has come to
    // rest, and a hint that said the same has gone.
    constexpr float Look = 1.5f;
    if (const auto& use = _diary.buttons[button.name]; use.silences > 0 && use.answers == 0) {
        const Ref<Touch> touch = button.node->Get<Touch>();
        _game.Seconds(Look);
        if (!touch || !IsInReach(*touch)) return;
    }
    _witness.Tapped(button.name, button.IsClosing());
    if (button.node->Get<ui::ScaleButton>() && !IsRightlySilent(*button.node, button.name))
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
        _witness.FoundNothingToTap();
        return _game.TapAt(PartOfScreen(0.5f, 0.5f));
    }
    // Count many similar buttons, such as thirty avatars, as one.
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
    Tap(*chosen);
}

bool Hand::ScrollSomething(bool isSearching) {
    std::vector<Scroll*> scrolls;
    Stage::Root().CollectInChildren(scrolls);
    std::erase_if(scrolls, [](const Scroll* scroll) {
        if (!scroll->IsRunning() || !scroll->GetNode().HasRect()) return true;
        const Vec2 middle = View::WorldToScreen(scroll->GetNode().WorldRect().Center());
        Node* hit = IsOnScreen(middle) ? InterfaceAt(middle) : nullptr;
        return !hit || hit->GetInParents<Scroll>() != scroll;
    });
    if (scrolls.empty()) return false;
    const engine::Box list = _random.Pick(scrolls)->GetNode().WorldRect();
    const Vec2 middle = View::WorldToScreen(list.Center());
    const Vec2 size = glm::abs(View::WorldToScreen(list.max) - View::WorldToScreen(list.min));
    _witness.Tapped("a list", true);
    // Scroll in either direction, within the list.
    const Vec2 way =
        glm::min(size * 0.8f, Vec2(400)) * (!isSearching && _random.Range(0, 3) == 0 ? -0.5f : 0.5f);
    _game.Drag(middle + way, middle - way, 8);
    return true;
}

// --- Playing ---

/// The player goes to an event's book when it has stickers to paste. Apart from that the player visits events
/// now and then, and more often on their day.
bool Hand::PlayEvents(const std::vector<Button>& buttons) {
    for (const auto& button : buttons) {
        const bool isBook = button.name.ends_with("Event/Stick it!") && HasBadge(*button.node);
        const bool isDelivery = button.name == "Core/Send" || button.name == "Core/Take!";
        const int delay = _mood.isQuickWithDeliveries ? 1 : 15;
        if ((isBook && _random.Range(0, 4) == 0) || (isDelivery && _random.Range(0, delay) == 0))
            return Tap(button), true;
        if (!button.event || Stage::Current() != "Core") continue;
        const auto type = button.event->UniqueEventType();
        const bool areTasksDone = type == live::UniqueEventType::DailyTasks && HasBadge(*button.node);
        if (areTasksDone && _random.Range(0, 20) == 0) return Tap(button), true;
        if (IsRacing()) continue;
        const bool isWanted = std::ranges::count(_mood.events, type) > 0;
        if (!isWanted && !button.name.starts_with("Core/BoardEvent")) continue;
        int& visits = _visitedEvents[type];
        const int reluctance = isWanted ? 1 + 8 * visits : 3 * _mood.curiosity * (1 + visits);
        if (_random.Range(0, reluctance) != 0) continue;
        ++visits;
        return Tap(button), true;
    }
    // Not all of them are in sight at first.
    constexpr int LongestSearch = 40;
    const bool isLooking =
        Stage::Current() == "Core" && !_mood.events.empty() && _searches < LongestSearch &&
        std::ranges::none_of(_mood.events, [this](auto type) { return _visitedEvents[type]; });
    return isLooking && _random.Range(0, 2) == 0 && ++_searches && ScrollSomething(true);
}

bool Hand::PlayBoard() {
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    if (!scene || !scene->GetNode().Find("Board")) return false;
    if (_random.Range(0, 6) == 0 && TapSpecial(*scene)) return true;
    if (const auto [picked, other] = FindMerge(scene->Board()); picked) {
        _witness.Played(other->Kind().IsCustom ? "a merge with " + NameOf(*other) : "a merge");
        _game.Drag(Player::Where(*picked), Player::Where(*other), 5);
        return true;
    }
    return TapEmitter(*scene);
}

bool Hand::TapEmitter(core::BoardScene& scene) {
    using enum board::Emitter::ViewState;
    std::vector<board::Emitter*> ready, resting;
    for (auto* emitter : scene.Emitters().GetOpenedEmitters()) {
        const auto* touch = emitter->GetNode().Get<Touch>();
        if (!touch || !IsInReach(*touch)) continue;
        const bool isPasted = content::StickerBookRepository(emitter->EmitterId()).IsStickerBookComplete();
        if (emitter->State() == Completed && !isPasted) {
            _witness.Tapped("a finished book");
            _game.Tap(emitter->GetNode());
            return true;
        }
        const bool isForDeliveries = emitter->GetNode().GetInParents<core::DeliveryView>();
        if (emitter->State() == Closed || isPasted || isForDeliveries || emitter->Model().IsEmpty()) continue;
        (emitter->State() == Cooldown ? resting : ready).push_back(emitter);
    }
    // Once in a while it learns what happens without energy.
    if (IsOutOfEnergy()) {
        if (ready.empty()) return false;
        if (_random.Range(0, 5) != 0) return WaitAWhile();
    } else if (!board::CoreCanEmitInformer(scene.Board()).CanEmit()) {
        return MakeRoom(scene);
    } else if (ready.empty()) {
        return WaitForEmitter(resting);
    }
    _witness.Tapped("a book above the board");
    const int before = scene.Board().Stickers().Count();
    _game.Tap(ChooseCard(ready).GetNode());
    if (scene.Board().Stickers().Count() <= before) return true;
    _fullLooks = 0;
    auto& notes = _diary.days[_diary.Day()].boards[Stage::Current()];
    ++notes.dropped;
    notes.heaps += before;
    return true;
}

board::Emitter& Hand::ChooseCard(const std::vector<board::Emitter*>& ready) {
    const auto last = std::ranges::find(ready, _lastCard, &board::Emitter::EmitterId);
    if (_mood.cards == CardHabit::InTurn && last != ready.end()) return **last;
    const bool isFirst = _mood.cards == CardHabit::First && _random.Range(0, 3) != 0;
    board::Emitter& card = isFirst ? *ready.front() : *_random.Pick(ready);
    _lastCard = card.EmitterId();
    return card;
}

/// The heap may still sink.
bool Hand::MakeRoom(core::BoardScene& scene) {
    constexpr int Patience = 10;
    if (++_fullLooks < Patience) return _game.Seconds(0.2f), true;
    auto& notes = _diary.days[_diary.Day()].boards[Stage::Current()];
    if (_fullLooks == Patience && scene.Board().CanEmitInformer().IsNoMerge()) ++notes.full;
    const int before = scene.Board().Stickers().Count();
    const bool isDone = ThrowSomethingAway(scene);
    notes.thrown += scene.Board().Stickers().Count() < before;
    return isDone;
}

/// A player who has the whole evening waits for energy instead of leaving.
bool Hand::WaitAWhile() {
    if (!_mood.isSpending || float(_waits) >= 8 * _mood.patience) return false;
    ++_waits;
    _game.Seconds(20);
    return true;
}

/// Some fill up again within seconds. For the others, gems or patience are needed.
bool Hand::WaitForEmitter(const std::vector<board::Emitter*>& resting) {
    constexpr float ShortWait = 12;
    if (resting.empty()) return false;
    const auto next = *std::ranges::min_element(
        resting, {}, [](auto* emitter) { return emitter->Model().Cycle().ReloadTime(); });
    if (next->Model().Cycle().ReloadTime() <= ShortWait) return _game.Seconds(1), true;
    if (!_mood.isSpending) return false;
    // A player without gems mostly waits, and learns now and then where to get some.
    if (IsPoor() && _random.Range(0, 20) != 0) return WaitAWhile();
    if (TryTap(Stage::Current() + "/hard_curr") || TryTap(Stage::Current() + "/Free")) return true;
    _witness.Tapped("a book that rests");
    _game.Tap(next->GetNode());
    return true;
}

bool Hand::ThrowSomethingAway(core::BoardScene& scene) {
    auto* bin = scene.GetNode().GetInChildren<board::TrashZone>();
    auto stickers = scene.Board().Stickers().GetActiveStickers();
    std::erase_if(stickers, [](const auto* it) { return it->Kind().IsCustom || !IsInReach(*it); });
    if (!bin || stickers.empty()) return false;
    const auto* worst = *std::ranges::min_element(stickers, {}, &board::Sticker::CurrentStageIndex);
    _witness.Played("a sticker thrown away");
    _game.Drag(Player::Where(*worst), View::WorldToScreen(bin->GetNode().WorldRect().Center()), 8);
    return true;
}

/// What lies on the board without belonging to a book.
bool Hand::TapSpecial(core::BoardScene& scene) {
    auto specials = scene.Board().Stickers().GetActiveStickers();
    std::erase_if(specials, [](const auto* sticker) { return !sticker->Kind().IsCustom; });
    if (specials.empty()) return false;
    const board::Sticker& special = *_random.Pick(specials);
    const std::string name = NameOf(special);
    // Balls always have a reward. The texts of other stickers are soon known.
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
        // The player watches the finale to its end. A book that lacks stickers has none.
        if (++_feasted > 60) return false;
        _game.Seconds(0.4f);
        return true;
    }
    _feasted = 0;
    if (_random.Range(0, _mood.hints) == 0 && TryTap("StickerBook/sticker_book_hint")) return true;
    _witness.Played("a sticker pasted");
    const bool isPasted = Paster::Paste(_game);
    constexpr int Patience = 30;
    _misses = isPasted ? 0 : _misses + 1;
    if (_misses == Patience) _diary.Fail("a sticker that no finger can paste");
    return isPasted;
}

bool Hand::PlayFruits() {
    constexpr int Enough = 200;
    if (!FruitPlayer::Scene()) return false;
    if (_fruits > Enough && TryTap("FallStickerMerge/chevron_left")) return true;
    // A careless player needs boosters more often, also when the box is nearly lost.
    if (_random.Range(0, _isCareless ? 12 : 40) == 0 &&
        TryTap(_random.Range(0, 2) == 0 ? "FallStickerMerge/bomb" : "FallStickerMerge/fruit_drop_shuffle"))
        return true;
    ++_fruits;
    _witness.Played("a fruit dropped");
    FruitPlayer player(_game, _random, _isCareless);
    player.Tap();
    if (player.IsStuck()) _diary.Fail("nothing can be done in the fruit drop");
    return true;
}

}  // namespace test
