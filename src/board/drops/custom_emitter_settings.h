#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "engine/random.h"

namespace board {

struct IdWithWeight {
    std::string Id;
    float Weight = 0;
    RECORD(Id, Weight)
    USABLE(AsAmount(Weight))
};
/// Draws an id by weight; an empty one stands for nothing.
std::string GetRandomId(const std::vector<IdWithWeight>& weights,
                        engine::Random& random = engine::Random::Shared());

struct WeightsInfo {
    int StageIndex = 0;
    std::vector<IdWithWeight> Weights;
    RECORD(StageIndex, Weights)
};

struct Weights {
    config::ConditionWrapper IsOn;
    std::vector<IdWithWeight> _sideMergeWeights;
    std::vector<WeightsInfo> _bubbleWeights;
    RECORD(IsOn, _sideMergeWeights, _bubbleWeights)
};

/// Which delivery items merges drop. Only the first preset whose condition holds for the player counts.
struct DeliverySpawnConfig {
    std::vector<Weights> _presets;
    RECORD(_presets)

    /// At an ordinary merge.
    std::string GetRandomSideMergeId(engine::Random& random = engine::Random::Shared()) const;
    /// At a merge of two delivery items, by the stage that the merged item has reached.
    std::string GetRandomBubbleId(int stageIndex, engine::Random& random = engine::Random::Shared()) const;

  private:
    const Weights* Preset() const;
};

/// What merges drop besides the merged sticker, and how often. The ids are those of the table in
/// custom_emitter.cpp.
struct CustomEmitterSettings {
    static constexpr char ConfigKey[] = "CustomEmitterSettings";

    int MergesForSideMerge = 1;
    int MergesForBubbling = 50;
    int MaxBubblingPerDay = 10;
    config::ConditionWrapper IsSideMergeOn = true, IsBubbleOn = true;
    std::vector<IdWithWeight> SideMergeWeights, BubblingWeights;
    board::DeliverySpawnConfig DeliverySpawnConfig;
    RECORD(MergesForSideMerge, MergesForBubbling, MaxBubblingPerDay, IsSideMergeOn, IsBubbleOn,
           SideMergeWeights, BubblingWeights, DeliverySpawnConfig)
};

}  // namespace board
