#include "events/piggy_bank/piggy_bank_pop_ups.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/tween.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "live/event_pop_ups.h"
#include "ui/notice_pop_ups.h"
#include "ui/price.h"

namespace events {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 PigSize{520, 485};
/// The place of the coin slot, from the pig's middle.
constexpr Vec2 SlotPlace{0, 180};
/// The number of gems that the player has seen in the bank.
const frame::SavedIntWrapper LastAmount("last_piggy_collected_amount");

}  // namespace

void PiggyBankPopUp::BuildPig(float y) {
    auto& glow = ui::AddPicture(Sheet(), "glow", {0, y}, Vec2(820));
    glow.SetColor(Theme::Yellow.light.WithAlpha(0.55f));
    // The glow reaches over the close button and must not catch its taps.
    glow.SetCatchesInput(false);
    _pig = ui::AddPicture(Sheet(), "piggy", {0, y}, PigSize).GetNode();
    // A mask shows coins only above the slot: below it they are inside the pig.
    _slot = _pig->AddChild("Slot", Place::Center(SlotPlace + Vec2(0, 200), {240, 400}));
    _slot->Add<Mask>();
    _amountPanel = ui::AddPanel(Sheet(), Place::Center({0, y - 250}, {280, 112}), Theme::Pill()).GetNode();
    ui::AddPicture(*_amountPanel, "hard_curr", {-74, 4}, Vec2(74));
    _amount = ui::AddText(*_amountPanel, "", Place::Fill(104, 8, 24, 0), Theme::Text(Theme::Title));
}

void PiggyBankPopUp::BuildHammer(float y) {
    _hammer = Button({Theme::Green, "",
                      [this] {
                          if (OnBreak) OnBreak();
                      }},
                     {0, y}, {650, 156});
    _price = ui::Priced(*_hammer).GetNode().AddChild("Price", Place::Fill());
    _price->SetScale(1.35f);
    _discount =
        ui::AddPanel(_hammer->GetNode(), Place::Center({230, 86}, {196, 66}), Theme::Badge(Theme::Yellow))
            .GetNode();
    _discountText = ui::AddText(*_discount, "", Place::Fill(12, 5, 12, 0), Theme::Text(Theme::Small));
}

void PiggyBankPopUp::Show(const PiggyBankEventWrapper& piggy) {
    const PiggyBankInfo& bank = piggy.Bank();
    const int collected = piggy.CollectedReward();
    CloseButton()->SetInteractable(true);
    _price->DestroyChildren();
    ui::FillButton(*_price, Service<economy::IIAPService>().GetPriceText(bank.ProductId), "hammer_sticker");
    _hammer->GetNode().SetAlpha(piggy.IsBreakAvailable() ? 1 : 0.55f);
    _discount->SetActive(bank.Discount > 0.01f);
    // Halves go to the even number, as everywhere in the shop.
    _discountText->SetText(fmt::format("{}% OFF", std::lrint(double(bank.Discount) * 100)));
    _description->SetText(
        piggy.IsFull() ? "It’s full! Break it now and collect saving"
        : piggy.IsBreakAvailable()
            ? "Collect stickers and get gems"
            : fmt::format("Collect stickers and get gems. Earn at least {} gems", bank.MinSize));
    ShowAmount(piggy.IsFull() ? "Full!" : std::to_string(collected), 0);
    _slot->DestroyChildren();
    _pig->SetScale(1);
    ShowPopUp();
}

void PiggyBankPopUp::ShowAmount(const std::string& text, float scale) {
    _amount->SetText(text);
    _amountPanel->SetScale(scale);
}

void PiggyBankPopUp::ShowNewCoins(int collected) {
    const int coins = std::clamp(collected - LastAmount, 0, 10);
    LastAmount = collected;
    Run(DropCoins(coins));
}

Routine PiggyBankPopUp::DropCoins(int count) {
    for (int i = 0; i < count; ++i) {
        DropCoin();
        co_await Seconds(0.25f);
    }
    if (LastAmount > 0) ScaleTo(_amountPanel, 1, 0.25f).SetEase(EaseKind::OutBack).Play();
}

void PiggyBankPopUp::DropCoin() {
    constexpr float Start = -20;
    Ref<Node> coin = ui::AddPicture(*_slot, "hard_curr", {0, Start}, Vec2(120)).GetNode();
    coin->SetScale(0);
    const Vec2 start = coin->Position();
    Sequence sequence;
    sequence.Append(ScaleTo(coin, 1, 0.1f)).Join(MoveTo(coin, start - Vec2(0, 60), 0.1f));
    sequence.Append(MoveTo(coin, start - Vec2(0, 240), 0.15f)).Join(ScaleTo(coin, 0.75f, 0.15f));
    sequence.AppendCallback([coin, pig = _pig] {
        if (coin) coin->Destroy();
        if (!pig) return;
        Sequence squash;
        squash.Append(ScaleTo(pig, Vec2(1.1f, 0.9f), 0.1f)).Append(ScaleTo(pig, 1, 0.1f));
        squash.Play();
    });
    sequence.Link(*_slot, true).Play();
}

void PiggyBankPopUp::ShowRewardAnimation(int amount, std::function<void()> callback) {
    CloseButton()->SetInteractable(false);
    Run(PlayReward(amount, std::move(callback)));
}

Routine PiggyBankPopUp::PlayReward(int amount, std::function<void()> callback) {
    PunchScale(_pig, Vec2(0.25f), 0.5f).Play();
    economy::RewardsPopUp().Show(false, {{economy::IAPPayoutType::hard_curr, amount, ""}});
    co_await Seconds(2);
    HidePopUp();
    if (callback) callback();
}

Node& AddBankMarker(Node& bar, bool isReached) {
    Node& marker = ui::AddPanel(bar, Place::At({0, 0.5f}, {0, 0}, {116, 76}),
                                isReached ? Theme::Badge(Theme::Green) : Theme::Pill())
                       .GetNode();
    ui::AddText(marker, "", Place::Fill(8, 5, 8, 0),
                isReached ? Theme::OnCandy(Theme::Small) : Theme::Text(Theme::Small));
    return marker;
}

void PlaceBankMarker(Node& marker, int amount, int maximum) {
    marker.GetInChildren<Label>()->SetText(std::to_string(amount));
    marker.SetPivot({0.5f, 0.5f});
    const float width = marker.Parent()->Rect().Size().x, half = marker.Size().x / 2;
    const float place = maximum > 0 ? width * float(amount) / float(maximum) : 0;
    marker.SetAnchoredPosition({std::clamp(place, half, std::max(half, width + 14 - half)), 0});
}

void ActivePiggyBankPopUp::Build() {
    Window("Piggy Bank", Theme::Coral, {900, 1280});
    Node& pill = ui::AddPanel(Sheet(), Place::Center({0, 540}, {256, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-78, 3}, Vec2(48));
    auto& time = ui::AddText(pill, "", Place::Fill(74, 5, 20, 0), Theme::Text(Theme::Small));
    _timer = pill.Add<ui::Countdown>(time, [](double seconds) {
        return seconds > 0 ? frame::TimeUtils::DisplayTimeWithSymbols(seconds) : "completed";
    });
    BuildPig(170);
    _description = Text("", {0, -212}, Theme::Body, {780, 110});
    ui::AddPanel(Sheet(), Place::Center({0, -318}, {754, 74}), Theme::Pill());
    _bar = Bar({0, -318}, {740, 60});
    _minimum = AddBankMarker(_bar->GetNode(), true);
    _maximum = AddBankMarker(_bar->GetNode());
    BuildHammer(-500);
}

void ActivePiggyBankPopUp::Show(const PiggyBankEventWrapper& piggy) {
    PiggyBankPopUp::Show(piggy);
    ShowNewCoins(piggy.CollectedReward());
    _timer->Start(piggy.GetEventStateEndTime(live::UniqueEventState::Available));
    PlaceBankMarker(*_minimum, piggy.Bank().MinSize, piggy.Bank().Size);
    PlaceBankMarker(*_maximum, piggy.Bank().Size, piggy.Bank().Size);
    _bar->SetProgress(0, 0);
    _bar->SetProgress(piggy.FillPercent(), 1);
}

void LastChancePiggyBankPopUp::Build() {
    Window("Last chance!", Theme::Coral, {900, 1180});
    BuildPig(200);
    _description = Text("", {0, -230}, Theme::Body, {780, 200});
    BuildHammer(-440);
}

void LastChancePiggyBankPopUp::Show(const PiggyBankEventWrapper& piggy) {
    PiggyBankPopUp::Show(piggy);
    ShowAmount(std::to_string(piggy.CollectedReward()), 1);
    _description->SetText(
        "Break it now and collect saving gems. If you close the event, it will no longer be available");
}

void LastChancePiggyBankPopUp::Close() {
    Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>().ShowWarning(live::NoMoreRewardsQuestion,
                                                                                [this](bool isSure) {
                                                                                    if (isSure) HidePopUp();
                                                                                });
}

void LastChancePiggyBankPopUp::HidePopUp() {
    PiggyBankPopUp::HidePopUp();
    if (auto closed = std::exchange(OnLastChanceClose, nullptr)) closed();
}

}  // namespace events
