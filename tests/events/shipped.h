#pragma once

#include <nlohmann/json.hpp>
#include <string>

#include "board/drops/custom_emitter_settings.h"
#include "config/remote_settings.h"
#include "config/shipped_defaults.h"
#include "engine/game_loop.h"
#include "engine/pack.h"

namespace events {

/// A configuration document as it is shipped.
template <class T>
T Shipped() {
    const std::string folder = (engine::GameLoop::ContentFolder() / "config/documents").string();
    return frame::FromJson<T>(config::ShippedDefaults(folder).Value(T::DocumentKey));
}

inline std::string PackFile(const std::string& name) {
    return (engine::GameLoop::ContentFolder() / "LevelBundles" / (name + ".bundle")).string();
}

inline int StickersOf(const std::string& book) {
    const auto pack = engine::ReadPack(PackFile(book));
    const auto level = nlohmann::json::parse(pack.files.at("LevelData.json"));
    return int(level["StickersMergeData"]["StickersInitializeData"].size());
}

/// A finished sticker is made of so many that cost one energy each.
constexpr int EnergyOfSticker = 8;

/// How many merges bring one piece of a delivery. Needs the registered settings.
inline double MergesForPiece() {
    const auto drops = config::GetConfig<board::CustomEmitterSettings>();
    double all = 0, pieces = 0;
    for (const auto& drop : drops->DeliverySpawnConfig._presets.at(0)._sideMergeWeights) {
        all += drop.Weight;
        if (drop.Id == "delivery") pieces += drop.Weight;
    }
    return all / pieces;
}

}  // namespace events
