#include "events/endless_offer/endless_offer_pop_up.h"

#include <fmt/format.h>

#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/payout_view.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_pop_ups.h"
#include "live/events_system.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/notice_pop_ups.h"
#include "ui/price.h"

namespace events {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {
constexpr float AnimationDuration = 0.3f;
constexpr double SecondTap = 0.8;  // A tap within this time was meant for the last pack.
}  // namespace

const ui::Theme::Candy& PackCandy(int realIndex) {
    return realIndex % 2 ? Theme::Yellow : Theme::Purple;
}

EndlessOfferPackExample& EndlessOfferPackExample::Create(Node& parent, const EndlessOfferPackInfo& pack,
                                                         int realIndex, std::function<void()> tapped) {
    Node& node = parent.AddChild("Pack", Place::Center({0, 0}, Size));
    auto& card = node.Add<EndlessOfferPackExample>();
    PanelStyle ground = Theme::Ribbon(PackCandy(realIndex));
    node.Add<Panel>(ground);
    Node& paper = ui::AddPanel(node, Place::Fill(18, 150, 18, 20),
                               {.top = Theme::Cream, .bottom = Theme::Paper, .radius = 34, .inner = 14})
                      .GetNode();
    economy::AddPayouts(paper, {0, 0}, {236, 360}, pack.Payouts, economy::PayoutViewType::Rectangle, true);

    Node& button = ui::AddPanel(node, Place::Center({0, -206}, {250, 110}),
                                Theme::Button(pack.IsRewardAd ? Theme::Blue : Theme::Green))
                       .GetNode();
    ui::FillButton(button, pack.IsRewardAd ? "0/0" : "Free", pack.IsRewardAd ? "video" : "");
    card._price = button.GetInChildren<Label>();
    if (!pack.IsRewardAd && !pack.IsFree())
        card._price->SetText(Service<economy::IIAPService>().GetPriceText(pack.ProductId));

    // The next packs can be seen through the veil.
    constexpr Color Veil = Theme::Shade.WithAlpha(0.16f);
    card._lock = ui::AddPanel(node, Place::Fill(), {.top = Veil, .bottom = Veil, .radius = 46}).GetNode();
    Node& lock = ui::AddPanel(*card._lock, Place::At({1, 1}, {14, 14}, {96, 96}), Theme::Badge(Theme::Purple))
                     .GetNode();
    ui::AddPicture(lock, "lock", {0, 3}, Vec2(62));
    auto& whole = node.Add<ui::ScaleButton>(std::move(tapped));
    if (!pack.IsFree()) ui::Priced(whole);
    return card;
}

void EndlessOfferPackExample::SetLocked(bool isLocked) {
    _lock->SetActive(isLocked);
}

void EndlessOfferPackExample::ShowAds(int watched, int needed) {
    _price->SetText(fmt::format("{}/{}", watched, needed));
}

void EndlessOfferPackExample::FinalAnimation() {
    GetNode().SetInteractable(false);
    KillTweens(&GetNode());
    ScaleTo(GetNode(), 0, AnimationDuration)
        .SetEase(EaseKind::InBack)
        .OnComplete([node = Ref<Node>(GetNode())] {
            if (node) node->Destroy();
        })
        .Play();
}

void EndlessOfferEventPopUp::Build() {
    Window("Endless Offer", Theme::Purple, {1020, 1000});
    _sale = GetNode().Add<economy::Sale>(*this);
    Text("Take one and the next one is yours", {0, 344}, Theme::Body, {860, 70});
    Node& pill = ui::AddPanel(Sheet(), Place::Center({0, -420}, {330, 78}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-116, 3}, Vec2(50));
    auto& time = ui::AddText(pill, "", Place::Fill(80, 5, 20, 0), Theme::Text(Theme::Small));
    _timer = pill.Add<ui::Countdown>(time, [this](double seconds) {
        const bool isEnding = _event && _event->State() == live::UniqueEventState::Ending;
        return isEnding ? "LAST CHANCE" : frame::TimeUtils::DisplayTimeWithSymbols(seconds);
    });
    _row = Sheet().AddChild("Packs", Place::Center({0, -30}, {980, 600}));
    for (size_t i = 0; i + 1 < Places; ++i) {
        const Vec2 between = (PlaceOf(i) + PlaceOf(i + 1)) / 2.0f;
        Node& arrow =
            ui::AddPanel(Sheet(), Place::Center(between - Vec2(0, 30), {72, 72}), Theme::Pill()).GetNode();
        ui::AddPicture(arrow, "chevron_right", {3, 2}, Vec2(48)).SetColor(Theme::Purple.deep);
        _arrows.emplace_back(arrow);
    }
}

Vec2 EndlessOfferEventPopUp::PlaceOf(size_t index) const {
    return {(float(index) - 1) * 316, 0};
}

void EndlessOfferEventPopUp::Show(std::shared_ptr<EndlessOfferEventWrapper> event) {
    _event = std::move(event);
    _row->DestroyChildren();
    _cards.clear();
    WindowPopUp::ShowPopUp();
    ShowTime();
    _sale->Begin([event = _event] {
        return event->State() != live::UniqueEventState::NotAvailable && event->GetPackInto(0);
    });
    Fill();
    // The cards come up from below, one after another.
    for (size_t i = 0; i < _cards.size(); ++i) {
        Node& card = _cards[i]->GetNode();
        KillTweens(&card);
        card.SetAnchoredPosition(PlaceOf(i) - Vec2(0, 1100));
        AnchoredMoveTo(card, PlaceOf(i), 2 * AnimationDuration)
            .SetDelay(float(i) * AnimationDuration / 2)
            .SetEase(EaseKind::OutBack)
            .Play();
    }
    UpdateArrows(2 * AnimationDuration);
}

void EndlessOfferEventPopUp::ShowTime() {
    const auto state = _event->State();
    if (state != live::UniqueEventState::NotAvailable)
        _timer->Start(_event->GetEventStateEndTime(state), [this] { ShowTime(); });
}

void EndlessOfferEventPopUp::ShowPopUp() {
    auto event = live::PresentRun(live::Events().GetEvents<EndlessOfferEventWrapper>());
    if (event && event->State() != live::UniqueEventState::NotAvailable && event->HasContents())
        Show(std::move(event));
}

void EndlessOfferEventPopUp::Fill() {
    for (size_t i = 0; i < Places; ++i) {
        if (i == _cards.size()) {
            const auto* pack = _event->GetPackInto(int(i));
            if (!pack) return;
            auto& card = EndlessOfferPackExample::Create(*_row, *pack, _event->GetRealIndex(int(i)), {});
            card.GetNode().Get<ui::ScaleButton>()->Clicked.SubscribeForever([this, &card] { Take(card); });
            card.GetNode().SetAnchoredPosition(PlaceOf(Places + 1));
            if (pack->IsRewardAd) card.ShowAds(i == 0 ? _event->AdsWatched() : 0, pack->RewardAdCount);
            _cards.emplace_back(card);
        }
        _cards[i]->SetLocked(i != 0);
        Node& card = _cards[i]->GetNode();
        KillTweens(&card);
        AnchoredMoveTo(card, PlaceOf(i), AnimationDuration)
            .SetDelay(float(i) * AnimationDuration / 2)
            .SetEase(EaseKind::OutQuad)
            .Play();
    }
}

void EndlessOfferEventPopUp::UpdateArrows(float delay) {
    for (size_t i = 0; i < _arrows.size(); ++i) {
        KillTweens(_arrows[i].Get());
        _arrows[i]->SetScale(0);
        if (i + 1 < _cards.size())
            ScaleTo(_arrows[i], 1, AnimationDuration)
                .SetDelay(delay + float(i + 1) * AnimationDuration / 2)
                .SetEase(EaseKind::OutBack)
                .Play();
    }
}

void EndlessOfferEventPopUp::Take(EndlessOfferPackExample& card) {
    if (card.IsLocked()) {
        if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Unlock previous reward");
        return;
    }
    if (Time::RealNow() < _takenAt + SecondTap || !_sale->IsOn()) return;
    const auto* pack = _event->GetPackInto(0);
    if (!pack) return;
    const auto rewards = pack->Payouts;
    if (pack->IsFree()) {
        _event->TakePack();
        return Taken(rewards);
    }
    if (pack->IsRewardAd) {
        const int needed = pack->RewardAdCount;
        const bool isLast = _event->AdsWatched() + 1 >= needed;
        economy::WatchAd(config::AdRewardPlacement::endless_offer, isLast ? rewards : economy::Payouts{},
                         [this, event = _event, rewards, needed, shown = Ref(card)] {
                             const int watched = event->AdsWatched() + 1;
                             const bool isTaken = event->AdWatched();
                             if (shown) shown->ShowAds(watched, needed);
                             if (isTaken) Taken(rewards);
                         });
        return;
    }
    // Move the chain on together with the grant, so that closing the game now doesn't sell the pack twice.
    _sale->Buy(
        pack->ProductId, [event = _event] { event->TakePack(); }, [this, rewards] { Taken(rewards); },
        rewards);
}

void EndlessOfferEventPopUp::Taken(const economy::Payouts& rewards) {
    _takenAt = Time::RealNow();
    economy::RewardsPopUp().Show(true, rewards);
    if (!_cards.empty()) {
        if (_cards.front()) _cards.front()->FinalAnimation();
        _cards.erase(_cards.begin());
    }
    Fill();
    UpdateArrows(0);
    OnPackPurchased.Raise();
    _sale->IsOn();
}

void EndlessOfferEventPopUp::Close() {
    if (_event->State() != live::UniqueEventState::Ending) return HidePopUp();
    Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>().ShowWarning(live::NoMoreRewardsQuestion,
                                                                                [this](bool isSure) {
                                                                                    if (!isSure) return;
                                                                                    HidePopUp();
                                                                                    _event->SetEnded();
                                                                                });
}

}  // namespace events
