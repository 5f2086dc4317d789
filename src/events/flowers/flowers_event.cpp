/*
 * Keeps the flowers of one event run and turns them into levels of its pass. The constructor finds
 * the preset by the event's unique id, and FetchConfiguration builds the pass from the chosen
 * contents. Without contents there is no pass, and collected stickers drop nothing.
 */
#include "events/flowers/flowers_event.h"

#include <algorithm>

#include "config/remote_settings.h"
#include "frame/math_utils.h"
#include "live/as_started.h"

namespace events {

using live::UniqueEventState;

FlowersEventWrapper::FlowersEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)), _config(config::GetConfig<FlowersEventConfig>()) {
    auto found = std::ranges::find(_config->_presets, UniqueId(), &FlowersPreset::UniqueId);
    if (found != _config->_presets.end()) _preset = &*found;
    FetchConfiguration();
}

void FlowersEventWrapper::FetchConfiguration() {
    const FlowersConfiguration* present = nullptr;
    if (_preset && !_preset->_configurations.empty()) {
        const auto& all = _preset->_configurations;
        // A stored index outside the list falls back to the first contents: with three of them,
        // both -1 and 5 give 0.
        const size_t index = size_t(std::max(_configIndex.Value(), 0));
        present = &all[index < all.size() ? index : 0];
    }
    _skinId = live::AsStarted(Id(), "skin", _preset ? _preset->SkinId : std::string());
    _configuration = live::ContentsOf(Id(), present);
    if (_configuration) _pass.emplace(_configuration->BattlePassConfig);
}

// Takes the first contents whose condition holds, or position 0 if none does.
int FlowersEventWrapper::ChooseIndex() const {
    if (!_preset) return 0;
    const auto& all = _preset->_configurations;
    const auto chosen = std::ranges::find_if(all, [](const auto& one) { return one.IsOn.IsTrue(); });
    return chosen == all.end() ? 0 : int(chosen - all.begin());
}

// The old count goes first, then the index is chosen, because FetchConfiguration reads it to build
// the pass.
void FlowersEventWrapper::SetStarted() {
    _flowersCount.Delete();
    if (_preset) _configIndex.Choose();
    FetchConfiguration();
    UniqueEventWrapper::SetStarted();
}

bool FlowersEventWrapper::CalculateIsNotificationActive() const {
    return _pass && State() == UniqueEventState::Available && _pass->HasUncollectedRewards();
}

void FlowersEventWrapper::AddFlowers(int amount) {
    _configIndex.Store();
    _flowersCount += amount;
}

void FlowersEventWrapper::HandleCollect(const std::string&, engine::Vec2 from) {
    if (const int flowers = StickerCollected(); flowers > 0) Gained.Raise(flowers, from);
}

int FlowersEventWrapper::StickerCollected(engine::Random& random) {
    // At the top level nothing drops, so the count stops growing there.
    if (!_pass || State() != UniqueEventState::Available || _pass->Level() >= _pass->MaxLevel()) return 0;
    if (!frame::MathUtils::IsProbability(_configuration->DropChance, random)) return 0;
    AddFlowers(_configuration->DropCount);
    _pass->UpdateBattlePassLevelBacked(CurrentCount());
    return _configuration->DropCount;
}

}  // namespace events
