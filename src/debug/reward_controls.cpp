#include "debug/debug_controls.h"
#include "debug/scene_search.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "engine/enum_values.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/flowers/flowers_event.h"
#include "frame/popups/pop_up_service.h"
#include "live/events_system.h"
#include "minigame/fruit_entry_point.h"

namespace debug {

using economy::IAPPayoutType;
using frame::Service;

namespace {

constexpr char DailyTasksPoints[] = "Daily Tasks Points";

std::vector<std::string> PayoutTypes(const DebugArguments&) {
    std::vector<std::string> names;
    for (auto type : engine::EnumValues<IAPPayoutType>) names.push_back(engine::ToText(type));
    names.push_back(DailyTasksPoints);
    return names;
}

std::optional<IAPPayoutType> TypeOf(const std::string& text) {
    for (auto type : engine::EnumValues<IAPPayoutType>)
        if (text == engine::ToText(type)) return type;
    return {};
}

std::vector<std::string> Ids(const DebugArguments& before) {
    const auto type = TypeOf(before.Text());
    return type ? economy::Rewards().GetIAPPayoutTypeIds(*type) : std::vector<std::string>();
}

void Grant(const DebugArguments& what, bool isShown) {
    constexpr int Most = 1'000'000;
    const auto number = what.Number(2);
    if (!number) return;
    const int amount = std::clamp(*number, -Most, Most);
    if (what.Text() == DailyTasksPoints) {
        for (const auto& event : live::Events().GetEvents<events::DailyTasksEventWrapper>())
            if (event->Tasks()) event->Tasks()->AddDebugPoints(amount);
        return;
    }
    const auto type = TypeOf(what.Text());
    if (!type) return;
    if (*type == IAPPayoutType::flower)
        for (const auto& event : live::Events().GetEvents<events::FlowersEventWrapper>())
            if (event->State() == live::UniqueEventState::Available) event->AddFlowers(amount);
    if (*type == IAPPayoutType::star)
        WithFirst<minigame::FallStickerMergeEntryPoint>([&](auto& scene) { scene.GrantStars(amount); });
    const economy::Payouts payouts{{.Type = *type, .Amount = amount, .Id = what.Text(1)}};
    economy::Rewards().HandlePayouts(payouts);
    auto& rewards = economy::RewardsPopUp();
    isShown ? rewards.Show(false, payouts) : rewards.SmartCurrencyView().UpdateFastAll();
}

}  // namespace

DebugGroup RewardControls() {
    const std::vector<DebugInput> inputs{
        {"Kind", PayoutTypes}, {"Which", Ids}, {"Amount", {}, [] { return "10"; }}};
    return {"Rewards",
            {{"Grant", [](auto& what) { Grant(what, false); }, inputs},
             {"Grant and show", [](auto& what) { Grant(what, true); }, inputs}}};
}

}  // namespace debug
