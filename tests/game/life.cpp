#include "game/life.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "book/sticker_book_pop_up.h"
#include "content/catalogue/level_configs_container.h"
#include "core/board_scene.h"
#include "engine/log.h"
#include "frame/constants.h"
#include "game/paster.h"
#include "platform/reachability.h"
#include "profile/player_info_provider.h"

namespace test {

using namespace engine;

namespace {

constexpr int64_t SecondsPerDay = 86400;
constexpr Vec2 Middle{540, 960};

int Megabytes() {
    std::ifstream statm("/proc/self/statm");
    int64_t all = 0, resident = 0;
    statm >> all >> resident;
    return int(resident * 4096 / 1000000);
}

/// The pop-up that the node belongs to, or the scene.
std::string ScreenOf(const Node& node) {
    if (auto* popUp = node.GetInParents<frame::PopUp>()) return popUp->GetNode().Name();
    return Stage::Current();
}

/// The words on a button without their numbers, or its name.
std::string NameOf(const Node& button) {
    std::string name;
    std::vector<Label*> labels;
    button.CollectInChildren(labels);
    for (auto* label : labels)
        if (label->IsRunning() && name.empty()) name = label->Text();
    std::erase_if(name, [](char letter) { return letter >= '0' && letter <= '9'; });
    return ScreenOf(button) + "/" + (name.size() > 2 ? name : button.Name());
}

bool IsCovered() {
    Node* top = InterfaceAt(Middle);
    Node* popUps = Stage::Persistent().Find("PopUps");
    return top && popUps && top->IsUnder(*popUps);
}

/// Not while it starts, or starts anew.
bool IsPlayable() {
    using frame::StateName;
    const auto state = frame::Constants::CurrentGameState;
    return frame::AllServices::Container().Single<profile::IPlayerInfoProvider>() &&
           state != StateName::bootstrap && state != StateName::gameload && !Player::IsLoading();
}

/// Services say so whenever they miss the network.
bool IsExpectedOffline(std::string_view error) {
    for (const char* part : {"Network disabled", "No internet connection", "Remote Time providers failed",
                             "Remote Cloud Initialize Failed"})
        if (error.find(part) != std::string_view::npos) return true;
    return false;
}

}  // namespace

Life::Earned Life::Earned::Now() {
    auto& profile = frame::Service<profile::IPlayerInfoProvider>();
    Earned now{profile.Stars(), profile.Level(), frame::Constants::ActualNumberOfLevelsComplete(),
               frame::Constants::PastedStickersCount()};
    auto& books = frame::Service<content::ILevelConfigsContainer>();
    for (const auto& id : books.GetIds(content::IdsKey::CoreAll))
        now.collected += books.GetRepository(id).OpenedStickersCount();
    return now;
}

int Life::Day() const {
    return int((_clock - _begin) / SecondsPerDay) + 1;
}

void Life::Fail(std::string error) {
    _errors.push_back(fmt::format("day {}, visit {}: {}", Day(), _visits, error));
}

void Life::Live() {
    while (Day() <= _options.days) {
        Visit();
        _megabytes = Megabytes();
        if (Day() == 1) _firstDayMegabytes = _megabytes;
        const bool isLongAbsence = _random.Range(0, 15) == 0;
        _clock += isLongAbsence ? _random.Range(2, 6) * SecondsPerDay : _random.Range(4, 22) * 3600;
    }
}

void Life::Visit() {
    ++_visits;
    _lastTap = "the start";
    _scene.clear();
    const bool isKilled = _random.Range(0, 6) == 0;
    _isOnline = _visits == 1 || _random.Range(0, 10) != 0;
    platform::SetNetworkReachability(_isOnline ? platform::Reachability::ReachableViaLocalNetwork
                                               : platform::Reachability::NotReachable);
    frame::Constants::CurrentGameState = frame::StateName::bootstrap;
    int heard = 0;
    const int errorsBefore = log::ErrorCount();
    auto listen = [this, &heard](log::Level level, std::string_view line) {
        if (level != log::Level::Error) return;
        ++heard;
        if (_isOnline || !IsExpectedOffline(line)) Fail(std::string(line));
    };
    log::SetListener(listen);
    {
        GameDriver game(_folders[_phone].Path(), _options.seed * 1000 + uint64_t(_visits));
        if (_begin == 0) _begin = _clock = Time::DeviceClock();
        Time::ShiftDeviceClock(_clock - Time::DeviceClock());
        const bool isThere = game.WaitFor(IsPlayable, 60);
        if (!isThere) Fail("the board never came");
        Watch("after the pause");
        const double began = Time::RealNow(), playedBefore = _played;
        while (isThere && Time::RealNow() - began < _options.secondsPerVisit && !game.Loop().IsClosing()) {
            Act(game);
            _played = playedBefore + Time::RealNow() - began;
            Watch("while playing");
        }
        _clock = Time::DeviceClock();
        game.Picture(fmt::format("life_{}", _visits));
        if (isKilled) {
            const auto& next = _folders[1 - _phone].Path();
            for (const auto& file : std::filesystem::directory_iterator(next))
                std::filesystem::remove_all(file);
            std::filesystem::copy(_folders[_phone].Path(), next, std::filesystem::copy_options::recursive);
        }
    }
    if (isKilled) _phone = 1 - _phone;
    log::SetListener({});
    if (const int missed = log::ErrorCount() - errorsBefore - heard; missed > 0)
        Fail(fmt::format("{} errors that nobody read", missed));
}

/// Notes what is there for the first time, and that nothing earned is gone.
void Life::Watch(std::string_view moment) {
    if (!IsPlayable()) return;
    auto see = [this](const std::string& sign) {
        _seen.try_emplace(sign, Sight{Day(), int(_played / 60), _lastTap});
    };
    see(Stage::Current());
    if (Stage::Current() != _scene) {
        _isGreeted = Stage::Current() == "Core" && _scene != "Menu";
        _greetings = {_scene == "StickerBook" ? "a book" : "the start"};
        _scene = Stage::Current();
    }
    if (Node* popUps = Stage::Persistent().Find("PopUps"))
        for (size_t i = 0; i < popUps->ChildCount(); ++i)
            if (popUps->Child(i).IsActive()) {
                see(popUps->Child(i).Name());
                Greet(popUps->Child(i).Name());
            }

    const Earned now = Earned::Now();
    auto compare = [&](const char* what, int Earned::*member) {
        if (now.*member < _earned.*member)
            Fail(fmt::format("{} of {} {} are left {}", now.*member, _earned.*member, what, moment));
    };
    compare("stars", &Earned::stars);
    compare("levels", &Earned::level);
    compare("finished books", &Earned::finishedBooks);
    compare("pasted stickers", &Earned::pasted);
    compare("collected stickers", &Earned::collected);
    _earned = now;
}

void Life::Greet(const std::string& popUp) {
    static const std::set<std::string> always{"CurrencyPopUp", "WarmupButton", "UniversalHintSystemPopUp"};
    if (_isGreeted && !always.contains(popUp) && !std::ranges::count(_greetings, popUp))
        _greetings.push_back(popUp);
}

void Life::Act(GameDriver& game) {
    game.Seconds(0.3f);
    if (!IsPlayable()) return;
    if (!IsCovered() && _isGreeted) {
        // What is still to come has its time.
        game.Seconds(2);
        Watch("while waiting");
        if (IsCovered()) return;
        _isGreeted = false;
        if (_greetings.size() > 2)
            _rows.push_back(
                fmt::format("day {}, minute {}: {}", Day(), int(_played / 60), fmt::join(_greetings, ", ")));
    }
    // Nobody stays in the menu for long.
    if (Stage::Current() == "Menu" && _random.Range(0, 6) == 0 && game.Tap("Play")) return;
    const bool isCurious = _random.Range(0, 8) == 0;
    if (!isCurious && !IsCovered() && (PlayBoard(game) || PlayBook(game) || PlayFruits(game))) return;
    TapSomething(game);
}

bool Life::PlayBoard(GameDriver& game) {
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    if (!scene || !scene->GetNode().Find("Board")) return false;
    auto [first, second] = scene->Board().Stickers().TryFindMerge();
    if (first) {
        _lastTap = "a merge";
        game.Drag(Player::Where(*first), Player::Where(*second), 8);
        return true;
    }
    const auto emitters = scene->Emitters().GetOpenedEmitters();
    if (emitters.empty()) return false;
    const auto full =
        std::ranges::find(emitters, board::Emitter::ViewState::Completed, &board::Emitter::State);
    auto* emitter = full != emitters.end() ? *full : emitters[size_t(_random.Range(0, int(emitters.size())))];
    const Vec2 place = View::WorldToScreen(emitter->GetNode().WorldRect().Center());
    if (place.x < 0 || place.x > 1080) return false;
    _lastTap = "a book above the board";
    game.TapAt(place);
    return true;
}

bool Life::PlayBook(GameDriver& game) {
    auto* book = Paster::Book();
    if (!book || book->StickersCount() == 0) return false;
    if (!book->GetStickersPair()) return book->Hud().IsNextButtonShown() && game.Tap("Next");
    _lastTap = "a sticker pasted";
    return Paster::Paste(game);
}

bool Life::PlayFruits(GameDriver& game) {
    if (Stage::Current() != "FallStickerMerge") return false;
    _lastTap = "a fruit dropped";
    game.TapAt({_random.Range(200.0f, 880.0f), 1100});
    return true;
}

std::vector<Life::Button> Life::ButtonsInReach() const {
    std::vector<Touch*> touches;
    Stage::Root().CollectInChildren(touches);
    std::vector<Button> buttons;
    for (Touch* touch : touches) {
        Node& node = touch->GetNode();
        if (!touch->IsRunning() || !node.HasRect()) continue;
        const Vec2 place = View::WorldToScreen(node.WorldRect().Center());
        if (place.x < 0 || place.x > 1080 || place.y < 0 || place.y > 1920) continue;
        Node* hit = InterfaceAt(place);
        if (!hit || hit->GetInParents<Touch>() != touch) continue;
        // Whoever starts over loses everything, as asked.
        if (std::string name = NameOf(node); !name.ends_with("/Start over"))
            buttons.push_back({&node, std::move(name)});
    }
    return buttons;
}

/// The less known a button is, the more it attracts.
void Life::TapSomething(GameDriver& game) {
    const auto buttons = ButtonsInReach();
    float sum = 0;
    // Thirty avatars to choose from are no more tempting than one way out.
    std::map<std::string, int> alike;
    for (const auto& button : buttons) ++alike[button.name];
    auto attraction = [&](const Button& button) {
        return 1 / float((1 + _taps[button.name]) * alike[button.name]);
    };
    for (const auto& button : buttons) sum += attraction(button);
    float rest = _random.Range(0.0f, sum);
    for (const auto& button : buttons) {
        if ((rest -= attraction(button)) > 0) continue;
        ++_taps[button.name];
        _lastTap = button.name;
        game.Tap(*button.node);
        return;
    }
    game.TapAt(Middle);
}

const std::vector<Life::Feature>& Life::Features() {
    static const std::vector<Feature> features{
        {"the board", "Core"},
        {"a sticker book", "StickerBook"},
        {"the menu", "Menu"},
        {"the shop", "ShopView"},
        {"a purchase", "TestPurchasePopUp"},
        {"settings", "SettingsPopUp"},
        {"the player's profile", "PlayerProfilePopUp"},
        {"a reward", "CurrencyPopUp"},
        {"a new level", "LevelUpPopUp"},
        {"no energy left", "NotEnoughEnergyPopUp"},
        {"no network", "NoInternetPopUp"},
        {"a lesson", "UniversalHintSystemPopUp"},
        {"a question about the game", "RateUsPopUp"},
        {"permission to notify", "PushNotificationsPermissionPopUp"},
        {"an ad break", "AdBreakPopUp"},
        {"boosters to buy", "BuyBoosterPopUp"},
        {"a hint on offer", "HintOfferPopUp"},
        {"a delivery", "DeliveryInfoPopUp"},
        {"a delivery's rewards", "DeliveryRewardsPopUp"},
        {"an event that is coming", "EventComingSoonPopUp"},
        {"an event that begins", "EventStartedPopUp"},
        {"an event's last chance", "EventLastChancePopUp"},
        {"an event's rewards", "EventYourRewardsPopUp"},
        {"the battle pass", "BattlePassView"},
        {"the battle pass on offer", "BattlePassOfferPopUp"},
        {"the piggy bank", "ActivePiggyBankPopUp"},
        {"the piggy bank's last chance", "LastChancePiggyBankPopUp"},
        {"the endless offer", "EndlessOfferEventPopUp"},
        {"daily tasks", "DailyTasksPopUp"},
        {"the progress road", "ProgressRoadView"},
        {"flowers", "FlowersInfoPopUp"},
        {"a story", "StoryLineView"},
        {"an event's board", "EventBoardInfoPopUp"},
        {"a board with special energy", "EventBoardSpecialInfoPopUp"},
        {"the race", "RaceHubPopUp"},
        {"a race that runs", "RaceView"},
        {"a race that is over", "RaceEndPopUp"},
        {"the fruit game", "FallStickerMerge"},
        {"the end of a fruit game", "LosePopUp"},
        {"the leaderboard", "LeaderboardView"},
    };
    return features;
}

int Life::ReachedFeatures() const {
    return int(std::ranges::count_if(Features(), [this](auto& it) { return _seen.contains(it.sign); }));
}

std::string Life::Report() const {
    std::vector<std::pair<std::string, Sight>> seen(_seen.begin(), _seen.end());
    std::ranges::stable_sort(seen, {}, [](auto& it) { return std::pair(it.second.day, it.second.minute); });
    std::string report = "day  minute  first seen                          after\n";
    for (const auto& [sign, sight] : seen)
        report += fmt::format("{:3}  {:6}  {:34}  {}\n", sight.day, sight.minute, sign, sight.after);
    for (const auto& feature : Features())
        if (!_seen.contains(feature.sign)) report += fmt::format("missed: {}\n", feature.name);
    for (const auto& row : _rows) report += fmt::format("in a row: {}\n", row);
    for (const auto& error : _errors) report += fmt::format("error: {}\n", error);
    return report + fmt::format(
                        "life: {} days, {} errors, {} of {} features reached, {} MB on day 1, {} MB on "
                        "day {}\n",
                        _options.days, _errors.size(), ReachedFeatures(), Features().size(),
                        _firstDayMegabytes, _megabytes, _options.days);
}

}  // namespace test
