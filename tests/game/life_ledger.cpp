#include "game/life_ledger.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

#include "board/emitters/emitter.h"
#include "config/remote_settings.h"
#include "core/board_scene.h"
#include "economy/chests_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/rewards_service.h"
#include "economy/shop/not_enough_energy_config.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "live/battle_pass.h"
#include "live/events_system.h"
#include "services/ads/ad_service.h"

namespace test {

using economy::CurrencyType, economy::EnergyType, economy::IAPPayoutType;
using frame::Service;

namespace {

/// So much must have come back before energy counts as running out once more.
constexpr int SomeEnergy = 10;

int Energy(EnergyType type) {
    return Service<economy::IEnergyService>().GetEnergy(type);
}

int Count(CurrencyType type) {
    return Service<economy::IMultiCurrencyStorage>().Get(type).CurrencyCount();
}

/// Whether the event can be played without the main board's energy.
bool HasPlay(live::UniqueEventType type) {
    switch (type) {
        using enum live::UniqueEventType;
        case StoryLine:
        case BigStickerBook:
            return Energy(EnergyType::Blue) > 0;
        case StoryLineSpecial:
        case BigSpecialStickerBook:
            return Energy(EnergyType::Special) > 0;
        default:
            return type == FallStickersEvent;
    }
}

}  // namespace

void Ledger::Look() {
    if (_began < 0) {
        _began = engine::Time::RealNow();
        ++_diary.days[_diary.Day()].visits;
    }
    auto& day = _diary.days[_diary.Day()];
    const int energy = Energy(EnergyType::Base);
    day.used += std::max(_energy - energy, 0);
    _energy = energy;
    if (energy >= SomeEnergy) _isOut = false;
    if (energy > 0 || _isOut || Service<economy::IEnergyService>().IsInfinity(EnergyType::Base)) return;
    _isOut = true;
    if (++day.empty == 1)
        day.pastimes = fmt::format("minute {}: {}", int((engine::Time::RealNow() - _began) / 60),
                                   fmt::join(FindPastimes(), ", "));
}

std::vector<std::string> Ledger::FindPastimes() {
    std::vector<std::string> found;
    const auto refill =
        config::GetConfig<economy::NotEnoughEnergyConfig>()->GetData(EnergyType::Base).EnergyPriceForSoftList;
    if (!refill.empty() && Count(CurrencyType::Hard) >= refill.front()) found.push_back("refill");
    if (Service<services::IAdService>().IsRewardedReady()) found.push_back("ad");
    auto* scene = engine::Stage::Scene().GetInChildren<core::BoardScene>();
    if (scene && std::ranges::any_of(scene->Emitters().GetOpenedEmitters(), [](auto* emitter) {
            return emitter->State() == board::Emitter::ViewState::Completed;
        }))
        found.push_back("book");
    for (const auto& event : live::Events().GetAllEvents()) {
        if (!event->IsUnderWay() || event->State() != live::UniqueEventState::Available) continue;
        const auto type = event->UniqueEventType();
        if (event->CalculateIsNotificationActive())
            found.push_back(std::string(ToText(type)) + "!");
        else if (HasPlay(type))
            found.emplace_back(ToText(type));
    }
    return found;
}

void Ledger::Given(const economy::Payouts& payouts, const std::string& after) {
    for (const auto& payout : payouts) {
        const auto chests = config::GetConfig<economy::ChestsConfig>();
        const auto* chest =
            payout.Type == IAPPayoutType::chest ? chests->TryGetChestConfig(payout.Id) : nullptr;
        if (chest)
            for (int i = 0; i < payout.Amount; ++i)
                Given({chest->IAPPayouts.begin(), chest->IAPPayouts.end()}, after + " (chest)");
        else
            _diary.income[engine::ToText(payout.Type)][after] += payout.Amount;
    }
}

void Ledger::Close() {
    auto& day = _diary.days[_diary.Day()];
    day.minutes += (engine::Time::RealNow() - _began) / 60;
    day.energy = Energy(EnergyType::Base);
    day.gems = Count(CurrencyType::Hard);
    day.hints = Count(CurrencyType::StickerBookHint);
    for (const auto& event : live::Events().GetAllEvents()) {
        if (!event->IsStarted() || !event->Pass()) continue;
        const live::BattlePassModel pass(*event->Pass());
        if (pass.Level() > 0 || event->State() == live::UniqueEventState::Available)
            day.passes[event->UniqueId()] = fmt::format("{}/{}", pass.Level(), pass.MaxLevel());
    }
}

std::string Ledger::Report(const Diary& diary) {
    std::string report =
        "day  visits  minutes  energy: used  empty  left  gems  hints  passes; without energy; boards\n";
    for (const auto& [number, day] : diary.days) {
        std::string passes, boards;
        for (const auto& [name, level] : day.passes) passes += fmt::format("{} {}  ", name, level);
        for (const auto& [name, board] : day.boards)
            boards +=
                fmt::format("  {}: {} stickers onto {}, {} times full, {} thrown away", name, board.dropped,
                            board.heaps / std::max(board.dropped, 1), board.full, board.thrown);
        report += fmt::format("{:3}  {:6}  {:7.0f}  {:12}  {:5}  {:4}  {:4}  {:5}  {}; {};{}\n", number,
                              day.visits, day.minutes, day.used, day.empty, day.energy, day.gems, day.hints,
                              passes, day.pastimes, boards);
    }
    constexpr size_t Most = 12;
    for (const auto& [what, sources] : diary.income) {
        std::vector<std::pair<int, std::string>> largest;
        int sum = 0;
        for (const auto& [source, amount] : sources) largest.emplace_back(amount, source), sum += amount;
        std::ranges::sort(largest, std::greater());
        largest.resize(std::min(largest.size(), Most));
        report += fmt::format("given: {} {}:", sum, what);
        for (const auto& [amount, source] : largest) report += fmt::format(" {} after {};", amount, source);
        report += "\n";
    }
    return report;
}

}  // namespace test
