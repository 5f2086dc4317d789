#include "debug/debug_controls.h"
#include "debug/scene_search.h"
#include "frame/popups/pop_up_service.h"
#include "platform/device.h"
#include "services/publisher/privacy_policy.h"
#include "services/publisher/support_chat.h"
#include "ui/publisher/options_menu.h"
#include "ui/publisher/rewards_system.h"

namespace debug {

namespace {

template <class System>
void ShowRewards(const DebugArguments& amount) {
    ui::VeskRewardsSystem::SetSystem(std::make_unique<System>());
    // The rewards fly out of the first visible picture.
    engine::Ref<engine::Picture> source;
    for (auto* picture : InScene<engine::Picture>())
        if (!source && picture->GetNode().IsActive() && picture->GetSprite()) source = picture;
    ui::VeskRewardsSystem::GrantReward({"hard_curr", amount.Number().value_or(1)}, source.Get(), {});
}

}  // namespace

DebugGroup PublisherControls() {
    using services::PrivacyPolicyUpdateManager;
    const DebugInput amount{"Amount", {}, [] { return "10"; }};
    return {"Publisher",
            {{"Options menu",
              [](auto&) { frame::Service<frame::IPopUpService>().ShowPopUp<ui::PublisherOptionsPopUp>(); }},
             {"Unread messages", [](auto&) { platform::LocalSupportChat().RequestUnreadMessageCount(); }},
             {"Rewards that burst", ShowRewards<ui::ExplosionAnimRewards>, {amount}},
             {"Rewards in a window", ShowRewards<ui::PopupRewards>, {amount}},
             {"A new privacy policy",
              [](auto&) {
                  const auto notice =
                      PrivacyPolicyUpdateManager::MakeNotice({}, platform::Device::Describe().Language);
                  PrivacyPolicyUpdateManager::ShowUI(notice, [] {});
              }}},
            {}};
}

}  // namespace debug
