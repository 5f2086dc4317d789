#include "economy/rewards/smart_currency_view.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace economy {

using namespace engine;

SmartCurrencyView& SmartCurrencyView::Build(Node& parent) {
    using enum IAPPayoutType;
    using Types = std::vector<IAPPayoutType>;
    Node& node = parent.AddChild("CurrencyBar", Place::TopStrip(184));
    auto& bar = node.Add<SmartCurrencyView>();
    bar.ChooseLayer();
    auto& views = bar._iapPayoutCurrencyViews;
    auto pill = CounterPill::Build(node, "Energy", "energy");
    views.push_back(
        pill.node->Add<EnergyPayoutCurrencyView>(energy, pill, EnergyType::Base, Types{energy_infinity}));
    pill = CounterPill::Build(node, "EnergyBlue", "energy_blue");
    views.push_back(pill.node->Add<EnergyPayoutCurrencyView>(energy_blue, pill, EnergyType::Blue,
                                                             Types{energy_blue_infinity}));
    pill = CounterPill::Build(node, "EnergySpecial", "energy_special");
    views.push_back(
        pill.node->Add<EnergyPayoutCurrencyView>(energy_special, pill, EnergyType::Special, Types{}));
    pill = CounterPill::Build(node, "Gems", "hard_curr");
    views.push_back(pill.node->Add<MultiCurrencyView>(hard_curr, pill, CurrencyType::Hard));
    pill = CounterPill::Build(node, "NoAds", "no_ads");
    views.push_back(pill.node->Add<NoAdsPayoutCurrencyView>(no_ads, pill, Types{no_ads_infinity}));
    return bar;
}

void SmartCurrencyView::ShowAll() {
    for (auto& view : _iapPayoutCurrencyViews) view->SetActiveGlobal(true);
}

void SmartCurrencyView::SetInteractToAll(bool value) {
    _isInteractAll = value;
    ApplyInteractState();
}

void SmartCurrencyView::UpdateFastAll() {
    for (auto& view : _iapPayoutCurrencyViews) view->UpdateViewFast();
}

void SmartCurrencyView::SetRaised(bool value) {
    _isRaised = value;
    ChooseLayer();
}

void SmartCurrencyView::ChooseLayer() {
    GetNode().SetLayer(IsInFront() ? Layer::Inherit : Layer::Interface);
}

void SmartCurrencyView::RegisterState(const void* owner, bool isSoftHidden) {
    _softHideStates.Add(owner, isSoftHidden);
    ApplyShowState();
}

void SmartCurrencyView::UndoPreviousShowStateAll(const void* owner) {
    if (_softHideStates.TakeBack(owner)) ApplyShowState();
}

float SmartCurrencyView::CoveredHeight() const {
    return IsInFront() && !IsSoftHidden() ? GetNode().Size().y : 0;
}

void SmartCurrencyView::ApplyShowState() {
    ChooseLayer();
    GetNode().SetBlocksInput(!IsSoftHidden());
    const bool isSeen = _isCounting || !IsSoftHidden();
    if (std::exchange(_isSeen, isSeen) == isSeen) return;
    KillTweens(&GetNode());
    FadeTo(GetNode(), isSeen ? 1 : 0, 0.15f).SetUnscaled().Play();
}

void SmartCurrencyView::RegisterSetInteractToAll(const void* owner, bool value) {
    _interactStates.Add(owner, value);
    ApplyInteractState();
}

void SmartCurrencyView::UndoPreviousInteractState(const void* owner) {
    if (_interactStates.TakeBack(owner)) ApplyInteractState();
}

void SmartCurrencyView::ApplyInteractState() {
    for (auto& view : _iapPayoutCurrencyViews)
        view->SetInteractGlobal(_interactStates.Newest(_isInteractAll));
}

IapPayoutCurrencyView* SmartCurrencyView::Find(IAPPayoutType type) const {
    for (const auto& view : _iapPayoutCurrencyViews)
        if (view->IsContains(type)) return view.Get();
    return nullptr;
}

Node* SmartCurrencyView::TryGetAttractor(IAPPayoutType type) const {
    auto* view = Find(type);
    return view ? view->GetAttractor() : nullptr;
}

void SmartCurrencyView::SetAccrualStarted(IAPPayoutType type) {
    if (auto* view = Find(type)) view->SetAccrualStarted();
}

void SmartCurrencyView::SetAccrualEnded(IAPPayoutType type) {
    if (auto* view = Find(type)) view->SetAccrualEnded();
}

bool SmartCurrencyView::TryAddDelta(int count, IAPPayoutType type) {
    auto* view = Find(type);
    if (view) view->AddDeltaDisplayCount(count);
    return view;
}

void SmartCurrencyView::OnLateFrame() {
    const bool isCounting =
        std::ranges::any_of(_iapPayoutCurrencyViews, [](const auto& view) { return view->IsCounting(); });
    if (std::exchange(_isCounting, isCounting) != isCounting) ApplyShowState();
    Arrange();
}

void SmartCurrencyView::Arrange() {
    int seen = 0;
    for (size_t i = 0; i < _iapPayoutCurrencyViews.size(); ++i)
        seen |= int(_iapPayoutCurrencyViews[i]->GetNode().IsActiveSelf()) << i;
    if (std::exchange(_arranged, seen) == seen) return;
    // Between the buttons in the corners. Three are narrower, and beside the button for double stickers.
    const int count = std::popcount(unsigned(seen));
    const bool isFull = count > 2;
    const float step = isFull ? 233 : 330;
    float x = (isFull ? 49.0f : 0) - step * float(count - 1) / 2;
    for (auto& view : _iapPayoutCurrencyViews)
        if (view->GetNode().IsActiveSelf()) {
            view->SetNarrow(isFull);
            view->GetNode().SetAnchoredPosition({x, 0});
            x += step;
        }
}

}  // namespace economy
