/*
 * Builds the screen on which a chest opens, and drives it from the first tap to the fade-out.
 * ShowChest stores what to show and starts Opening, which waits for the opener, then fills the
 * rewards, chooses the buttons and plays the reveal. _state decides which buttons SetState offers,
 * and the doubling handlers check it before they change anything. Doubling replaces _payouts and
 * runs the reveal again, so GetRewards hands over whatever _payouts holds at that moment. Its
 * callback then decides whether the view closes.
 */
#include "economy/rewards/currency_reward_chest_view.h"

#include <algorithm>
#include <utility>

#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/rewards/payout_currency_views.h"
#include "economy/rewards/pinata_chest_opener.h"
#include "economy/rewards_service.h"
#include "economy/shop/payout_view.h"
#include "frame/audio_service.h"
#include "frame/vibration_service.h"
#include "platform/analytics.h"
#include "services/ads/ad_service.h"
#include "ui/idle.h"
#include "ui/safe_frame.h"

namespace economy {

using namespace engine;
using config::GetConfig;
using frame::KindOfSound;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

/// Rewards stand in rows of three.
constexpr int RowLength = 3;
constexpr Vec2 Cell{300, 310};
constexpr float RewardSize = 1.45f;
// Where each reward starts its leap, measured from the middle of the payouts container; y grows
// upwards.
constexpr Vec2 ChestMouth{0, -120};

/// The title over the rewards, by the placement at which they were won.
const char* TitleOf(const std::string& placement) {
    // Placements that are not listed here fall through to the general title below.
    constexpr std::pair<std::string_view, const char*> titles[] = {
        {CurrencyPlacements::PlayerProfileLevelRewards, "Level up!"},
        {CurrencyPlacements::LevelEnd, "Book complete!"},
        {CurrencyPlacements::GroupComplete, "Shelf complete!"},
        {CurrencyPlacements::RaceTakeRewards, "Race won!"}};
    for (auto [name, title] : titles)
        if (name == placement) return title;
    return "Hooray!";
}

// Centres each row on its own, so a short last row stays in the middle. With 5 rewards, index 4 is
// in row 1 of 2, which holds 2: x is 300 * (1 - 0.5) = 150 and y is 310 * (0.5 - 1) = -155. The
// index must be below the count.
Vec2 PlaceOf(int index, int count) {
    int row = index / RowLength, rows = (count + RowLength - 1) / RowLength;
    int inRow = std::min(RowLength, count - row * RowLength);
    return Cell * Vec2(float(index % RowLength) - float(inRow - 1) / 2, float(rows - 1) / 2 - float(row));
}

void PlayWithPulse(KindOfSound kind) {
    Service<frame::IAudioService>().PlaySound(kind);
    frame::Vibrate();
}

}  // namespace

CurrencyRewardChestView& CurrencyRewardChestView::Build(Node& parent) {
    Node& node = parent.AddChild("RewardView", Place::Fill(), false);
    auto& view = node.Add<CurrencyRewardChestView>();
    ui::AddShade(node);
    auto addLight = [&node](std::string_view sprite, float size, Color color, const ui::Idle& idle) {
        auto& picture = ui::AddPicture(node, sprite, {0, 0}, Vec2(size));
        picture.SetColor(color);
        // The lights are decoration and must not take touches meant for the chest or the buttons.
        picture.SetCatchesInput(false);
        picture.GetNode().Add<ui::IdleMotion>(idle);
    };
    addLight("bgunionrays3", 1750, Color::Hex(0xffe9a6, 0.75f), ui::Spin());
    addLight("glow", 1250, Color::Hex(0xffe7a0, 0.9f), ui::Breathe());

    view._defaultChestOpener = AutoChestOpener::Build(node);
    // Openers for particular skins. ShowChest falls back to the default opener for a skin that
    // none of these reports.
    view._skinChestOpeners = {PinataChestOpener::Build(node)};

    auto& frame = ui::SafeFrame::Create(node);
    Node& rewards = frame.GetNode().AddChild("Rewards", Place::Fill(), false);
    // The range encloses the content: the ribbon ends at 470 + 74 = 544 and the lowest button at
    // -770 - 50 = -820. Moving either of them means checking these numbers.
    frame.Hold(rewards, -830, 550);
    view._rewardsState = rewards;
    auto& ribbon = ui::AddPanel(rewards, Place::Center({0, 470}, {640, 148}), Theme::Ribbon(Theme::Coral));
    view._title = ui::AddText(ribbon.GetNode(), "", Place::Fill(36, 10, 36, 0), Theme::OnCandy(72));
    view._payoutsContainer = rewards.AddChild("Payouts", Place::Center({0, 60}, {0, 0}));
    // Three buttons share this place, which works because SetState shows at most one of them at a
    // time.
    Placement main = Place::Center({0, -600}, {500, 150});
    view._doubleRewardButton = ui::AddButton(
        rewards, main, Theme::Blue, "Double it!", [&view] { view.DoubleItButtonClicked(); }, "video");
    view._doubleRewardButtonForHard = ui::AddButton(
        rewards, main, Theme::Green, "60", [&view] { view.DoubleItButtonClickedForHard(); }, "hard_curr");
    // Looked up before the loop below adds the "x2" text to the same button, so the search cannot
    // find that label instead of the price.
    view._hardPrice = view._doubleRewardButtonForHard->GetNode().GetInChildren<Label>();
    for (auto* button : {&view._doubleRewardButton, &view._doubleRewardButtonForHard}) {
        auto& badge = ui::AddPanel((*button)->GetNode(), Place::Center({232, 62}, {104, 68}),
                                   Theme::Badge(Theme::Coral));
        badge.GetNode().SetRotation(-8);
        ui::AddText(badge.GetNode(), "x2", Place::Fill(), Theme::OnCandy(Theme::Body));
    }
    view._rewardButton = ui::AddButton(rewards, main, Theme::Green, "Take", [&view] { view.GetRewards(); });
    Node& without = rewards.AddChild("WithoutDouble", Place::Center({0, -770}, {420, 100}));
    // The button is only a text; the invisible panel makes it easier to hit.
    without.Add<Panel>(PanelStyle{.top = Clear, .bottom = Clear});
    ui::AddText(without, "No, thanks", Place::Fill(), Theme::OnCandy(Theme::Body));
    view._getWithoutDoubleButton = without.Add<ui::ScaleButton>([&view] { view.GetRewards(); });
    return view;
}

// May be called while an earlier chest is still on screen, so it first stops that chest's routine
// and reveal and resets its opener. Only then are the fields replaced that those still use.
void CurrencyRewardChestView::ShowChest(Payouts payouts, Sprite chestSprite, ChestSkin skin,
                                        TakeRewards onTakeRewards, const std::string& placement) {
    _openRoutine.Stop();
    _rewardsRevealSequence.Kill();
    if (_activeChestOpener) {
        _activeChestOpener->ResetOpening();
        _activeChestOpener->PrepareShow();
    }
    // A fade-out begun by GetRewards would otherwise go on and switch the node off under the new
    // chest.
    KillTweens(&GetNode());
    // Must come before SetActive, because IsOpen reads the active flag. A view that is already
    // open keeps its alpha, so the next chest does not blink.
    if (!IsOpen()) GetNode().SetAlpha(0);
    GetNode().SetActive(true);
    FadeTo(GetNode(), 1, 0.2f).Play();

    _placement = placement;
    _title->SetText(TitleOf(placement));
    _payouts = std::move(payouts);
    _chestSprite = std::move(chestSprite);
    _onTakeRewards = std::move(onTakeRewards);
    _hardPrice->SetText(std::to_string(GetConfig<ChestsConfig>()->HardCountForDouble));

    auto opener = std::ranges::find(_skinChestOpeners, skin, [](const auto& one) { return one->Skin(); });
    _activeChestOpener = opener == _skinChestOpeners.end() ? _defaultChestOpener : *opener;
    _payoutsContainer->DestroyChildren();
    // Needs the new opener in place, since HideStages also turns off the input of
    // _activeChestOpener.
    HideStages();
    _activeChestOpener->PrepareShow();
    _openRoutine = Run(Opening());
}

Routine CurrencyRewardChestView::Opening() {
    Ref<ChestOpener> opener = _activeChestOpener;
    PlayWithPulse(KindOfSound::ChestShow);
    // Name the routine before the wait: GCC 12 destroys one that is made inside `co_await` twice.
    Routine show = opener->Show(_chestSprite);
    co_await std::move(show);
    opener->Begin(&Service<frame::IVibrationService>());
    // The chest takes input only from here on, after its entrance has ended and Begin was called.
    SetState(State::Chest);
    auto isComplete = [opener] { return opener->IsComplete(); };
    co_await Until(isComplete);
    // Turns the chest's input off again, so further taps do nothing while it opens.
    HideStages();
    co_await opener->Open();

    PlayWithPulse(KindOfSound::ChestOpen);
    // The order of these three calls matters: the reveal animates the reward nodes made by the
    // first and the buttons switched on by the second. It is not awaited, so the chest hides while
    // the rewards fly.
    ShowRewards();
    RestoreRewardChoice();
    PlayRewardsReveal();
    co_await opener->Hide();
    opener->ResetOpening();
}

// Leaves _state as it is; it only clears the screen between stages.
void CurrencyRewardChestView::HideStages() {
    _rewardsState->SetActive(false);
    _activeChestOpener->SetInputActive(false);
    for (auto* button :
         {&_doubleRewardButton, &_doubleRewardButtonForHard, &_rewardButton, &_getWithoutDoubleButton})
        (*button)->GetNode().SetActive(false);
}

void CurrencyRewardChestView::SetState(State state) {
    HideStages();
    _state = state;
    if (state == State::Chest) return _activeChestOpener->SetInputActive(true);
    _rewardsState->SetActive(true);
    _rewardsState->SetAlpha(1);
    // While the video runs, the rewards stay visible but take no input, and no button is shown.
    _rewardsState->SetInteractable(state != State::RewardedVideo);
    bool isForHard = GetConfig<ChestsConfig>()->IsDoubleItForHard, isChoice = state == State::RewardChoice;
    _doubleRewardButton->GetNode().SetActive(isChoice && !isForHard);
    _doubleRewardButtonForHard->GetNode().SetActive(isChoice && isForHard);
    _getWithoutDoubleButton->GetNode().SetActive(isChoice);
    _rewardButton->GetNode().SetActive(state == State::RewardReady);
}

void CurrencyRewardChestView::ShowRewards() {
    _payoutsContainer->DestroyChildren();
    for (const auto& payout : _payouts) {
        Node& place = _payoutsContainer->AddChild("Reward", Place::Center({0, 0}, {0, 0}));
        AddPayoutView(place, payout, {PayoutViewType::CircleCenter});
    }
}

void CurrencyRewardChestView::RestoreRewardChoice() {
    bool isSingle =
        std::ranges::count(GetConfig<config::GeneralParams>()->PlacementsWithoutDoubleRewards, _placement);
    // This switch governs the offer for gems too: when it is off, the state is RewardReady and
    // neither double button appears.
    bool isDoubleOn =
        Service<services::IAdService>().IsRewardOn(config::AdRewardPlacement::player_profile_double_rewards);
    SetState(isSingle || !isDoubleOn ? State::RewardReady : State::RewardChoice);
}

// Reward i starts at 0.12 + 0.045 * i seconds. The third starts at 0.21, grows to 1.45 * 1.08 =
// 1.566 in about 0.2 seconds, shrinks to 1.45 by about 0.53 and reaches its place at about 0.55.
void CurrencyRewardChestView::PlayRewardsReveal() {
    _rewardsRevealSequence.Kill();
    _rewardsState->SetAlpha(0);
    _rewardsState->SetInteractable(false);
    Sequence reveal;
    reveal.Insert(_rewardsRevealDelay, FadeTo(_rewardsState, 1, _rewardsRevealFadeDuration));

    int count = int(_payoutsContainer->ChildCount());
    for (int i = 0; i < count; ++i) {
        // Each reward leaps out of the chest to its place.
        Ref<Node> reward = _payoutsContainer->Child(size_t(i));
        reward->SetScale(0);
        reward->SetAnchoredPosition(ChestMouth);
        float at = _rewardsRevealDelay + _rewardStaggerDelay * float(i), duration = _rewardScaleDuration;
        reveal.Insert(at,
                      AnchoredMoveTo(reward, PlaceOf(i, count), 1.2f * duration).SetEase(EaseKind::OutBack));
        reveal.Insert(
            at,
            ScaleTo(reward, RewardSize * _rewardOvershootScale, 0.72f * duration).SetEase(EaseKind::OutBack));
        reveal.Insert(at + 0.72f * duration, ScaleTo(reward, RewardSize, 0.42f * duration));
    }
    float at = _rewardsRevealDelay + _buttonRevealDelay;
    for (auto* button :
         {&_doubleRewardButton, &_doubleRewardButtonForHard, &_rewardButton, &_getWithoutDoubleButton}) {
        Node& node = (*button)->GetNode();
        // Hidden buttons are skipped, so the state must be set before the reveal is played.
        if (!node.IsActiveSelf()) continue;
        node.SetScale(0.9f);
        float delay = button == &_getWithoutDoubleButton ? 0.04f : 0;
        reveal.Insert(at + delay, ScaleTo(node, 1, 0.22f).SetEase(EaseKind::OutBack));
    }
    // Input returns only when the whole sequence is over, even though the buttons may appear
    // before the last reward has landed.
    _rewardsRevealSequence =
        reveal.OnComplete([this] { _rewardsState->SetInteractable(true); }).Link(GetNode(), true).Play();
}

void CurrencyRewardChestView::DoubleItButtonClicked() {
    // Set before the ad is requested, because both callbacks act only in this state. Each of them
    // leaves it, so a second call has no effect.
    SetState(State::RewardedVideo);
    // Another chest may have taken the place of this one.
    auto ifWaiting = [self = Ref(*this)](auto then) {
        return [self, then] {
            if (self && self->_state == State::RewardedVideo) (self.Get()->*then)();
        };
    };
    WatchAdFor(DoublePlacement(), _payouts, ifWaiting(&CurrencyRewardChestView::ShowDoubled),
               ifWaiting(&CurrencyRewardChestView::RestoreRewardChoice));
}

void CurrencyRewardChestView::DoubleItButtonClickedForHard() {
    // Once the doubling is paid for, the state is RewardReady, so another tap cannot pay again. If
    // the purchase returns false, the state and the offer stay.
    if (_state != State::RewardChoice) return;
    if (BuyForGems(GetConfig<ChestsConfig>()->HardCountForDouble, DoublePlacement(), _payouts,
                   TooFewGems::Shop))
        ShowDoubled();
}

void CurrencyRewardChestView::ShowDoubled() {
    // Stored back so that GetRewards passes on the doubled amounts.
    _payouts = Rewards().DoublePayouts(_payouts);
    ShowRewards();
    SetState(State::RewardReady);
    PlayRewardsReveal();
}

void CurrencyRewardChestView::GetRewards() {
    // Killed first, so that its completion cannot make the rewards interactable again after the
    // next line.
    _rewardsRevealSequence.Kill();
    _rewardsState->SetInteractable(false);
    _getWithoutDoubleButton->GetNode().SetActive(false);
    // True means that the view stays open for the next chest, so it must not fade out here.
    // Without a callback the view closes.
    if (_onTakeRewards && _onTakeRewards(_payouts)) return;
    HideStages();
    Ref<Node> node = GetNode();
    FadeTo(node, 0, 0.15f).OnComplete([node] { node->SetActive(false); }).Play();
}

}  // namespace economy
