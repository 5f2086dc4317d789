/*
 * Builds the race's windows: the start, the search for rivals, the end, the rewards and the rules.
 * They don't decide how the race goes on: the caller passes callbacks to ShowPopUp, and a button
 * or the end of the search calls them. A window is built once and shown many times, so ShowPopUp
 * has to renew what an earlier showing has used up or hidden. Callbacks that must not run twice
 * are taken out of their field before the call.
 */
#include "events/race/race_pop_ups.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "economy/paying.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "economy/shop/payout_view.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "services/ads/ad_service.h"

namespace events {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

// --- The start ---

void RaceHubPopUp::Build() {
    Window(" ", Theme::Coral, {900, 1080});
    _picture = Picture("race", {0, 165}, 400, ui::Bob(10, 0.5f));
    for (int i = 0; i < 2; ++i) {
        const Vec2 place = Vec2(float(i) * 560 - 280, 190);
        Node& disc =
            ui::AddPanel(Sheet(), Place::Center(place, Vec2(150)), Theme::Badge(Theme::Lilac)).GetNode();
        _rivals.push_back(ui::AddPicture(disc, Sprite(), {0, 2}, Vec2(108)));
        // Different speeds, 0.7 and 0.85, keep the two rivals from bobbing in step.
        disc.Add<ui::IdleMotion>(ui::Bob(9, 0.7f + 0.15f * float(i)));
    }
    Node& pill = ui::AddPanel(Sheet(), Place::Center({0, 400}, {320, 78}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "stopwatch", {-106, 3}, Vec2(54));
    _timerText = ui::AddText(pill, "", Place::Fill(84, 4, 20, 0), Theme::Text(Theme::Body));
    Text("Race against four rivals.\nThe fastest win a chest!", {0, -168}, Theme::Body);
    _parentReward = Sheet().AddChild("Reward", Place::Center({-210, -365}, {240, 190}));
    _startRaceButton = Button({Theme::Green, "Start race", [this] { Start(); }}, {0, -380}, {440, 142});
}

void RaceHubPopUp::SetSkin(const RaceSkinSkinData& skin) {
    SetTitle("", skin.Candy);
    _picture->SetSprite(economy::AsSticker(Sprites::Get(skin.Icon)));
    // The rivals take the pictures from number 2 on. The search window counts in the same way, so
    // the two faces shown here are the first two found there.
    for (size_t i = 0; i < _rivals.size(); ++i)
        _rivals[i]->SetSprite(Sprites::Get(skin.PlayerIcon(int(i) + 2)));
}

void RaceHubPopUp::ShowPopUp(std::function<void()> onStartRace, const std::string& titleText,
                             const economy::IAPPayout* rewardForStart) {
    _onStartRace = std::move(onStartRace);
    SetTitle(titleText);
    // Removes the gift of the last showing, which would otherwise lie under the new one.
    _parentReward->DestroyChildren();
    if (rewardForStart)
        if (auto* gift = economy::AddPayoutView(*_parentReward, *rewardForStart,
                                                {economy::PayoutViewType::CircleCenter}))
            gift->WriteAsGift();
    // With a gift the button moves right to make room for it, without one it stands in the middle.
    _startRaceButton->GetNode().SetAnchoredPosition({rewardForStart ? 120.f : 0.f, -380});
    // Start hides the button, so it has to come back for the next showing.
    _startRaceButton->GetNode().SetActive(true);
    ShowPopUp();
}

// The button goes first and the callback leaves its field before it runs, so one showing starts at
// most one race. The callback may also show this window again without losing the new callback.
// Closing the window is left to the callback.
void RaceHubPopUp::Start() {
    _startRaceButton->GetNode().SetActive(false);
    if (auto start = std::exchange(_onStartRace, nullptr)) start();
}

// --- The search ---

namespace {

constexpr int PlayersCount = 5;
constexpr float DurationSearch = 2.6f, RotationSpeed = 1.5f, CircleRadius = 70;
constexpr Vec2 CircleCentre{0, 180};

}  // namespace

void RaceSearchPlayerView::Build() {
    ui::AddShade(GetNode());
    Node& sheet = ui::AddPanel(GetNode(), Place::Center({0, 0}, {900, 760}), Theme::Window()).GetNode();
    AnimateWindow(sheet);
    for (int i = 0; i < PlayersCount; ++i) {
        // Centres the row: five seats stand 158 apart, from -316 to 316.
        const float x = (float(i) - float(PlayersCount - 1) / 2) * 158;
        Node& seat = ui::AddPanel(sheet, Place::Center({x, -230}, Vec2(136)), Theme::BarTrack()).GetNode();
        // The question mark lies under the racer's badge and can be seen until Search switches the
        // badge on.
        ui::AddText(seat, "?", Place::Fill(), Theme::Text(Theme::Title, Color::Hex(0xb9a88f)));
        Node& rival =
            ui::AddPanel(seat, Place::Fill(), Theme::Badge(i == 0 ? Theme::Green : Theme::Lilac)).GetNode();
        // The first seat is the player's, which leaves four faces for the rivals.
        if (i == 0)
            ui::AddText(rival, "You", Place::Fill(0, 4), Theme::OnCandy(Theme::Body));
        else
            _faces.push_back(ui::AddPicture(rival, Sprite(), {0, 2}, Vec2(98)));
        _rivals.push_back(rival);
    }
    _lupa = ui::AddPicture(sheet, "magnifier", CircleCentre, Vec2(200)).GetNode();
    _text = ui::AddText(sheet, "", Place::Center({0, -80}, {700, 150}), Theme::Text(Theme::Large));
}

void RaceSearchPlayerView::SetSkin(const RaceSkinSkinData& skin) {
    for (size_t i = 0; i < _faces.size(); ++i)
        _faces[i]->SetSprite(Sprites::Get(skin.PlayerIcon(int(i) + 2)));
}

void RaceSearchPlayerView::ShowPopUp(std::function<void()> callback) {
    ShowPopUp();
    // A search that is still running would move the same parts and call its own callback as well.
    _search.Stop();
    _search = Run(Search(std::move(callback)));
}

Routine RaceSearchPlayerView::Search(std::function<void()> callback) {
    _text->SetText(fmt::format("0/{}", PlayersCount));
    for (const auto& rival : _rivals) rival->SetActive(false);
    int found = 0;
    for (float time = 0; time < DurationSearch; time += Time::Delta()) {
        // One turn takes 1.5 seconds, so the magnifier makes about one and three quarter turns
        // during the search.
        const float angle = time / RotationSpeed * 2 * std::numbers::pi_v<float>;
        _lupa->SetAnchoredPosition(CircleCentre + Vec2(std::cos(angle), std::sin(angle)) * CircleRadius);
        // The number of found players grows evenly from 1 to all.
        const int count = 1 + int(time / DurationSearch * float(PlayersCount));
        // Halfway, at 1.3 seconds, count is 1 + int(2.5) = 3. A loop is used because a slow frame
        // may raise the count by more than one, and no seat may be left out. As time stays below
        // the duration, count doesn't pass 5 and the index stays in range.
        for (; found < count; ++found) {
            _rivals[size_t(found)]->SetActive(true);
            _rivals[size_t(found)]->SetScale(0.3f);
            ScaleTo(_rivals[size_t(found)], 1, 0.3f).SetEase(EaseKind::OutBack).Play();
            _text->SetText(fmt::format("Players:\n{}/{}", found + 1, PlayersCount));
        }
        co_await NextFrame();
    }
    co_await RealSeconds(0.5f);
    // Called before the window closes, so that whatever the callback opens is already there.
    if (callback) callback();
    HidePopUp();
}

// --- The end ---

void RaceEndPopUp::Build() {
    Window(" ", Theme::Coral, {900, 860});
    _picture = Picture("race", {0, 110}, 400, ui::Bob(10, 0.5f));
    Text("The race is over!", {0, -150}, Theme::Title);
    // The button neither closes the window nor clears the action, so closing is up to nextAction.
    Row(-300, {{Theme::Green, "Results", [this] {
                    if (_nextAction) _nextAction();
                }}});
}

void RaceEndPopUp::SetSkin(const RaceSkinSkinData& skin) {
    SetTitle("", skin.Candy);
    _picture->SetSprite(economy::AsSticker(Sprites::Get(skin.Icon)));
}

void RaceEndPopUp::ShowPopUp(const std::string& text, std::function<void()> nextAction) {
    _nextAction = std::move(nextAction);
    SetTitle(text);
    ShowPopUp();
}

void RaceRewardsPopUp::Build() {
    EventWindow({900, 1080}, {0, 230}, 400);
    // Only the buttons end it: a player who closed the window would not see what was won.
    RemoveCloseButton();
    _doubleRewardButton =
        Button(ui::AdButton([this] { Double(); }, "Double it!"), {0, -280}, {470, 142}).GetNode();
    _rewardButton = Button({Theme::Green, "Take", [this] { Take(); }}, {0, -434}, {400, 122}).GetNode();
}

void RaceRewardsPopUp::ShowPopUp(const economy::Payouts& payouts, std::function<void()> take,
                                 std::function<void()> closed) {
    _payouts = payouts;
    _take = std::move(take);
    _closed = std::move(closed);
    Dress({.Title = "You won!", .Candy = Theme::Yellow, .Sprite = "trophy"});
    ShowRewards();
    // Asked at each showing, because the window outlives a change in whether the ad is on.
    const bool isOffered =
        Service<services::IAdService>().IsRewardOn(config::AdRewardPlacement::race_double_rewards);
    _doubleRewardButton->SetActive(isOffered);
    ShowPopUp();
    // Without an offer there is nothing to wait for, and the button to take the reward is there at
    // once.
    if (isOffered) Run(ShowLater());
}

void RaceRewardsPopUp::ShowRewards() {
    ShowPayouts({0, -80}, {780, 220}, _payouts);
}

Routine RaceRewardsPopUp::ShowLater() {
    _rewardButton->SetAlpha(0);
    // A button with alpha 0 could still be tapped, so it is switched off too. It is switched on
    // again before it fades in, so a tap during the fade counts.
    _rewardButton->SetInteractable(false);
    co_await RealSeconds(config::GetConfig<config::GeneralParams>()->DelayUntilShowNoThanksButton);
    _rewardButton->SetInteractable(true);
    FadeTo(_rewardButton, 1, 0.3f).Play();
}

void RaceRewardsPopUp::Double() {
    // Callback and payouts are copied into the lambda, because Take may empty _take, or a new
    // showing may replace both, before the ad is over.
    economy::WatchAdFor(config::AdRewardPlacement::race_double_rewards, _payouts,
                        [this, take = _take, second = _payouts] {
                            // Grant the first half together with the second: a player who closes the game now
                            // has both.
                            take();
                            // The ad's reward may come when the player has taken the first half already.
                            if (!IsOpen()) return economy::RewardsPopUp().Show(false, second);
                            // The first half has just been granted, so Take must not grant it
                            // again. It then closes the window and shows the doubled payouts set
                            // below.
                            _take = nullptr;
                            _doubleRewardButton->SetActive(false);
                            _payouts = economy::Rewards().DoublePayouts(_payouts);
                            ShowRewards();
                        });
}

// The grant comes first, so that the reward isn't lost if the game is closed during what follows.
// Exchanging the callbacks makes a second tap harmless, and after a doubling _take is already
// empty. The caller's closed comes last, when this window is hidden and the rewards have been
// shown, so it may open the next one.
void RaceRewardsPopUp::Take() {
    if (auto take = std::exchange(_take, nullptr)) take();
    HidePopUp();
    economy::RewardsPopUp().Show(false, _payouts);
    if (auto closed = std::exchange(_closed, nullptr)) closed();
}

void RaceInfoPopUp::Build() {
    // Keeps the picture of the second page, the one with the racer, which SetSkin replaces with
    // the icon of the current skin. The star and the chest are the same for all skins.
    _runner = Pages("Race", Theme::Coral,
                    {{"star", "Every merge takes you a step further"},
                     {"race", "Reach the finish before your rivals"},
                     {"chest", "The fastest racers win a chest"}})[1];
}

void RaceInfoPopUp::SetSkin(const RaceSkinSkinData& skin) {
    SetTitle("Race", skin.Candy);
    _runner->SetSprite(economy::AsSticker(Sprites::Get(skin.Icon)));
}

}  // namespace events
