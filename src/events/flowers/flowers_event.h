#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/random.h"
#include "events/flowers/flowers_skins.h"
#include "live/battle_pass.h"
#include "live/event_kind.h"
#include "live/saved_of_run.h"

namespace events {

/// The event's contents for one group of players.
struct FlowersConfiguration {
    config::ConditionWrapper IsOn = config::ConditionWrapper::None();
    live::BattlePassConfig BattlePassConfig;  ///< The pass's name is the event's title.
    float DropChance = 0;                     ///< For each collected sticker, in percent.
    int DropCount = 0;
    RECORD(IsOn, BattlePassConfig, DropChance, DropCount)
    USABLE(AsCount(DropCount))
};

struct FlowersPreset {
    std::string UniqueId;  ///< Of the event's contents.
    std::string SkinId;
    /// The player's choice is stored as a position: add new ones only at the end.
    std::vector<FlowersConfiguration> _configurations;
    RECORD(UniqueId, SkinId, _configurations)
};

struct FlowersEventConfig {
    static constexpr char ConfigKey[] = "FlowersEventConfig";
    // Seconds between two pop-ups that open by themselves.
    int EventComingSoonPopUpGap = 600;
    int EventStartPopUpGap = 600;
    std::vector<FlowersPreset> _presets;
    RECORD(EventComingSoonPopUpGap, EventStartPopUpGap, _presets)
};

/// Collected stickers drop flowers, and flowers are the points of a pass. The contents are chosen when the
/// event starts and then stay the same. Each run begins without flowers.
class FlowersEventWrapper : public live::UniqueEventWrapper {
  public:
    FlowersEventWrapper(live::EventRow row, live::LevelGetter level);

    void SetStarted() override;
    /// False when the configuration has no contents for the event.
    bool IsCanCreateView() const override { return _pass.has_value(); }
    /// The paid rewards count, too, since the pass can still be bought.
    bool CalculateIsNotificationActive() const override;
    bool IsComplete() const override { return _pass && _pass->IsComplete(); }

    const FlowersEventConfig& Config() const { return *_config; }
    const FlowersSkinData& Skin() const { return GetFlowersSkin(_skinId); }
    /// Call it only while IsCanCreateView is true.
    live::BattlePassModel& PassModel() { return *_pass; }
    const live::BattlePassModel& PassModel() const { return *_pass; }
    const live::BattlePassConfig* Pass() const override { return _pass ? &_pass->Config() : nullptr; }
    live::PassProgress CalculateProgress() const { return _pass->CalculateProgress(CurrentCount()); }

    int CurrentCount() const { return _flowersCount; }
    void AddFlowers(int amount);
    /// Call it when a sticker was collected. Returns the number of dropped flowers, which are already
    /// counted.
    int StickerCollected(engine::Random& random = engine::Random::Shared());
    void HandleCollect(const std::string&, engine::Vec2 from) override;
    bool IsFedByStickers() const override { return true; }

  private:
    int ChooseIndex() const;
    void FetchConfiguration();

    std::shared_ptr<const FlowersEventConfig> _config;
    const FlowersPreset* _preset = nullptr;
    std::optional<FlowersConfiguration> _configuration;
    std::string _skinId;
    std::optional<live::BattlePassModel> _pass;
    live::SavedOfRun<int> _flowersCount{*this, "flowers_count"};
    live::ChoiceOfRun _configIndex{*this, "flowers_event_config_index", [this] { return ChooseIndex(); }};
};

live::EventKind FlowersKind();

}  // namespace events
