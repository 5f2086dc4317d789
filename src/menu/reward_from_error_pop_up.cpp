#include "menu/reward_from_error_pop_up.h"

#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "economy/shop/payout_view.h"

namespace menu {

using frame::Service;

void RewardFromErrorPopUp::Build() {
    Window("A gift for you", ui::Theme::Yellow);
    Picture("gift", {0, 230}, 300, ui::Bob());
    Text("Something went wrong on our side. Sorry! Please take this.", {0, 10});
    _rewardsParent = Sheet().AddChild("Rewards", engine::Place::Center({0, -160}, {760, 170}));
    Row(-350, {{ui::Theme::Green, "Take", [this] { Claim(); }}});
}

bool RewardFromErrorPopUp::TryShow() {
    economy::Payouts payouts;
    std::vector<economy::RewardFromErrorRepository> repositories;
    for (const auto& info : config::GetConfig<economy::RewardsFromErrorData>()->RewardFromErrorInfos) {
        const economy::RewardFromErrorRepository repository(info.UniqueId);
        if (repository.IsReceived() || !info.AttributeCondition.IsTrue()) continue;
        payouts.insert(payouts.end(), info.Payouts.begin(), info.Payouts.end());
        repositories.push_back(repository);
    }
    if (payouts.empty()) return false;
    Service<frame::IPopUpService>().GetPopUp<RewardFromErrorPopUp>().ShowPopUp(std::move(payouts),
                                                                               std::move(repositories));
    return true;
}

void RewardFromErrorPopUp::ShowPopUp(economy::Payouts iapPayouts,
                                     std::vector<economy::RewardFromErrorRepository> repositories) {
    _iapPayouts = std::move(iapPayouts);
    _repositories = std::move(repositories);
    _rewardsParent->DestroyChildren();
    economy::AddPayouts(*_rewardsParent, {0, 0}, _rewardsParent->Size(), _iapPayouts,
                        economy::PayoutViewType::Rectangle);
    ShowPopUp();
}

void RewardFromErrorPopUp::Claim() {
    HidePopUp();
    // Take the rewards out first, so that a second tap finds none.
    const economy::Payouts payouts = std::exchange(_iapPayouts, {});
    for (auto& repository : std::exchange(_repositories, {})) repository.SetReceived();
    if (payouts.empty()) return;
    economy::Rewards().HandlePayouts(payouts, economy::CurrencyPlacements::RewardFromError);
    economy::RewardsPopUp().Show(false, payouts);
}

}  // namespace menu
