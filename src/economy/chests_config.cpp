#include "economy/chests_config.h"

#include <utility>

namespace economy {

std::string Name(ChestSkin skin) {
    return skin == ChestSkin::pinata_chest ? "pinata_chest" : "chest_skin_" + std::to_string(int(skin) + 1);
}

const ChestConfig* ChestsConfig::TryGetChestConfig(const std::string& id, engine::Random& random) const {
    if (!std::exchange(_isInitialized, true))
        for (auto& chest : _chestConfigs)
            for (auto& payout : chest.IAPPayouts) payout.CalculateAmount(random);
    for (const auto& chest : _chestConfigs)
        if (chest.Id == id && chest.AttributeCondition.IsTrue()) return &chest;
    return nullptr;
}

std::vector<std::string> ChestsConfig::AllChests() const {
    std::vector<std::string> ids;
    for (const auto& chest : _chestConfigs) ids.push_back(chest.Id);
    return ids;
}

}  // namespace economy
