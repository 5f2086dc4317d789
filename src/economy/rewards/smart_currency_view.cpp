#include "economy/rewards/smart_currency_view.h"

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
    for (auto& view : _iapPayoutCurrencyViews) view->SetInteractGlobal(value);
}

void SmartCurrencyView::UpdateFastAll() {
    for (auto& view : _iapPayoutCurrencyViews) view->UpdateViewFast();
}

void SmartCurrencyView::SetRaised(bool value) {
    _isRaised = value;
    ChooseLayer();
}

void SmartCurrencyView::ChooseLayer() {
    GetNode().SetLayer(_isRaised || !_hideStack.empty() ? Layer::Inherit : Layer::Interface);
}

void SmartCurrencyView::RegisterState(bool isSoftHidden) {
    // The bottom of the stack is always the shown bar.
    _hideStack.push_back(!_hideStack.empty() && _isSoftHidden);
    SetSoftHide(isSoftHidden);
    ChooseLayer();
}

void SmartCurrencyView::UndoPreviousShowStateAll() {
    if (_hideStack.empty()) return;
    bool isSoftHidden = _hideStack.back();
    _hideStack.pop_back();
    SetSoftHide(isSoftHidden);
    ChooseLayer();
}

void SmartCurrencyView::SetSoftHide(bool value) {
    if (std::exchange(_isSoftHidden, value) == value) return;
    GetNode().SetBlocksInput(!value);
    KillTweens(&GetNode());
    FadeTo(GetNode(), value ? 0 : 1, 0.15f).SetUnscaled().Play();
}

void SmartCurrencyView::RegisterSetInteractToAll(bool value) {
    _setInteractStack.push_back(_isInteractAll);
    SetInteractToAll(value);
}

void SmartCurrencyView::UndoPreviousInteractState() {
    if (_setInteractStack.empty()) return;
    bool value = _setInteractStack.back();
    _setInteractStack.pop_back();
    SetInteractToAll(value);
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
    int seen = 0;
    for (size_t i = 0; i < _iapPayoutCurrencyViews.size(); ++i)
        seen |= int(_iapPayoutCurrencyViews[i]->GetNode().IsActiveSelf()) << i;
    if (std::exchange(_arranged, seen) == seen) return;
    // Between the buttons in the corners; three stand closer together.
    int count = std::popcount(unsigned(seen));
    float step = count > 2 ? 262 : 330, x = -step * float(count - 1) / 2;
    for (auto& view : _iapPayoutCurrencyViews)
        if (view->GetNode().IsActiveSelf()) {
            view->GetNode().SetAnchoredPosition({x, 0});
            x += step;
        }
}

}  // namespace economy
