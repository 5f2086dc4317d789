#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/random.h"
#include "events/flowers/flowers_skins.h"
#include "live/battle_pass.h"
#include "live/events_system.h"
#include "live/saved_of_run.h"

namespace events {

/// What the event holds for some players.
struct FlowersConfiguration {
    config::ConditionWrapper IsOn = config::ConditionWrapper::None();
    live::BattlePassConfig BattlePassConfig;  ///< Its name is the event's title.
    float DropChance = 0;                     ///< For each collected sticker, in percent.
    int DropCount = 0;
    RECORD(IsOn, BattlePassConfig, DropChance, DropCount)
    USABLE(IsCount(DropCount))
};

struct FlowersPreset {
    std::string UniqueId;  ///< Of the event's contents.
    std::string SkinId;
    /// Players keep the place of theirs: new ones only come at the end.
    std::vector<FlowersConfiguration> _configurations;
    RECORD(UniqueId, SkinId, _configurations)
};

struct FlowersEventConfig {
    static constexpr char ConfigKey[] = "FlowersEventConfig";
    // Seconds between two pop-ups of their own accord.
    int EventComingSoonPopUpGap = 600;
    int EventStartPopUpGap = 600;
    std::vector<FlowersPreset> _presets;
    RECORD(EventComingSoonPopUpGap, EventStartPopUpGap, _presets)
};

/// Collected stickers drop flowers, and flowers fill a pass. The contents are chosen when the event starts
/// and stay, whatever becomes of the player meanwhile. Each run begins without any.
class FlowersEventWrapper : public live::UniqueEventWrapper {
  public:
    FlowersEventWrapper(live::EventRow row, live::LevelGetter level);

    void SetStarted() override;
    /// False when there are no contents for it.
    bool IsCanCreateView() const override { return _pass.has_value(); }
    /// The paid track counts too: it can still be bought.
    bool IsHasReward() const override;
    bool CalculateIsNotificationActive() const override;
    bool IsComplete() const override { return _pass && _pass->IsComplete(); }

    const FlowersEventConfig& Config() const { return *_config; }
    const FlowersSkinData& Skin() const { return GetFlowersSkin(_preset ? _preset->SkinId : ""); }
    /// Only while it may create views.
    live::BattlePassModel& PassModel() { return *_pass; }
    const live::BattlePassModel& PassModel() const { return *_pass; }
    const live::BattlePassConfig* Pass() const override { return _pass ? &_pass->Config() : nullptr; }
    live::PassProgress CalculateProgress() const { return _pass->CalculateProgress(CurrentCount()); }

    int CurrentCount() const { return _flowersCount; }
    void AddFlowers(int amount);
    /// A sticker was collected. Answers how many flowers it dropped, which already count.
    int StickerCollected(engine::Random& random = engine::Random::Shared());
    void HandleCollect(engine::Vec2 from) override;

  private:
    int ChooseIndex() const;
    void FetchConfiguration();

    std::shared_ptr<const FlowersEventConfig> _config;
    const FlowersPreset* _preset = nullptr;
    const FlowersConfiguration* _configuration = nullptr;
    std::optional<live::BattlePassModel> _pass;
    live::SavedOfRun<int> _flowersCount{*this, "flowers_count"};
    live::ChoiceOfRun _configIndex{*this, "flowers_event_config_index", [this] { return ChooseIndex(); }};
};

live::EventKind FlowersKind();

}  // namespace events
