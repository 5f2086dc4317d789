#pragma once

#include <functional>
#include <memory>
#include <string>

#include "board/board.h"
#include "board/drops/merge_rewards.h"
#include "content/catalogue/level_data.h"
#include "engine/node.h"

namespace board {

class IDeliveries;

/// Makes everything on a board that comes from no book: reward balls, bubbles, the piñata and its bat, items
/// for deliveries. It lives on a node above its board's. A new droppable is a row in the table of
/// custom_emitter.cpp; give its id a weight in assets/config/settings/CustomEmitterSettings.json, and merges
/// drop it.
class CustomEmitter : public engine::Component, public ICustomEmitter {
  public:
    struct Options {
        /// Null: this board has no deliveries.
        IDeliveries* deliveries = nullptr;
        /// False: merges drop neither rewards nor bubbles, since the player hasn't learned about them yet.
        std::function<bool()> areRewardsKnown = [] { return true; };
    };
    explicit CustomEmitter(Options options);
    /// Call it before any other operation.
    void Initialize(Board& board) { _board = board; }

    /// The ids of all droppables.
    static std::vector<std::string> Ids();
    /// The droppables that a reward can name.
    static std::vector<std::string> RewardIds();
    /// The kind of a stored board's sticker that comes from no book; null for others, and for what is still
    /// in a bubble and so belongs to nobody.
    static const StickerKind* OwnedKind(const ActiveStickerInfo& stored);
    /// The reward that would bring the same sticker again; empty when none does.
    static std::string RewardId(const ActiveStickerInfo& stored);
    /// Makes the droppable with this id, which flies from the position to a free place. False for an unknown
    /// id, or when the droppable can't exist now.
    bool TrySpawn(const std::string& droppableId, engine::Vec2 position);
    IDeliveries* Deliveries() const { return _options.deliveries; }

    const StickerKind* GetKind(int stickerIndex) override;
    const content::StickerInitializeData* GetStickerInitializeData(int stickerIndex) override;
    void TrySpawnWhileSideMerge(const MergedSticker& merged) override;

  private:
    void TrySpawnDelivery(const MergedSticker& merged);
    Options _options;
    std::shared_ptr<const CustomEmitterSettings> _settings;
    std::vector<content::StickerInitializeData> _data;
    engine::Ref<Board> _board;
};

}  // namespace board
