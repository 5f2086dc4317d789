/*
 * Draws ids by weight for what merges drop. The delivery draws look up the active preset anew each
 * time; without one, or without weights for the stage, they give an empty id.
 */
#include "board/drops/custom_emitter_settings.h"

#include <algorithm>

#include "frame/math_utils.h"

namespace board {

std::string GetRandomId(const std::vector<IdWithWeight>& weights, engine::Random& random) {
    if (weights.empty()) return "";
    std::vector<float> numbers;
    // The numbers keep the order of the list, so the drawn index fits both.
    for (const IdWithWeight& one : weights) numbers.push_back(one.Weight);
    return weights[frame::MathUtils::GetRandomIndex(numbers, random)].Id;
}

const Weights* DeliverySpawnConfig::Preset() const {
    const auto preset =
        std::ranges::find_if(_presets, [](const Weights& weights) { return weights.IsOn.IsTrue(); });
    return preset == _presets.end() ? nullptr : &*preset;
}

std::string DeliverySpawnConfig::GetRandomSideMergeId(engine::Random& random) const {
    const Weights* preset = Preset();
    return preset ? GetRandomId(preset->_sideMergeWeights, random) : "";
}

std::string DeliverySpawnConfig::GetRandomBubbleId(int stageIndex, engine::Random& random) const {
    // The first entry for a stage decides; a later one for the same stage is not reached.
    if (const Weights* preset = Preset())
        for (const WeightsInfo& info : preset->_bubbleWeights)
            if (info.StageIndex == stageIndex) return GetRandomId(info.Weights, random);
    return "";
}

}  // namespace board
