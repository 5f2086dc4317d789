#include "menu/menu_state.h"

#include "content/catalogue/level_configs_container.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "engine/stage.h"
#include "frame/constants.h"
#include "menu/menu_entry_point.h"
#include "menu/reward_from_error_pop_up.h"
#include "menu/settings_pop_up.h"
#include "ui/loading_pop_ups.h"
#include "ui/turns.h"

namespace menu {

using namespace frame;

const SceneEnum* MenuState::Scene() const {
    static constexpr SceneEnum scene = SceneEnum::Menu;
    return &scene;
}

void MenuState::Enter() {
    content::Catalogue().TryIncreaseLevelConfiguration(0);
    auto& popUps = Service<IPopUpService>();
    economy::RewardsPopUp().SmartCurrencyView().SetInteractToAll(true);

    auto* scene = engine::Stage::Scene().GetInChildren<MenuEntryPoint>();
    if (!scene) throw std::logic_error("the scene has no menu");
    scene->OnPlayButtonClicked.SubscribeForever([] { GameStateMachine::Instance().Enter(StateName::core); });
    scene->SettingsButtonClicked.SubscribeForever(
        [] { Service<IPopUpService>().ShowPopUp<SettingsPopUp>(); });
    economy::NotEnoughEnergyPopUp::OfferGemsIn(*scene);
    scene->Initialize();
    popUps.GetPopUp<ui::SoftLoadingPopUp>().HidePopUp();
    ui::ShowInTurn(*scene, [] { RewardFromErrorPopUp::TryShow(); });
}

void MenuState::Exit() {
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
}

}  // namespace menu
