#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/node.h"
#include "frame/safe_routine_runner.h"
#include "frame/saved.h"

namespace economy {
class PayoutHandler;
}

namespace board {

class Board;
class CustomEmitter;

/// Rewards that arrive on the board as stickers: energy balls, gem balls, the piñata and its bat. They wait
/// here, through any restart, until a board takes them; the last one comes first.
class DroppableItemsStorage {
  public:
    /// What a reward can name: the rows of the custom emitter's table that say so.
    static const std::vector<std::string>& Names();

    static engine::Signal<>& OnItemAdded();
    /// Adds items, but never more than a board can take in a long time.
    void Enqueue(const std::string& droppableId, int count = 1) const;
    /// None when nothing waits.
    std::optional<std::string> TryDequeue() const;
    /// Puts items that no board could take back to where they were.
    void PutBack(std::vector<std::string> droppableIds) const;
    /// Takes the balls from a stored board on which nobody can play any more.
    void TakeFrom(const std::string& boardSaveKey) const;
    int QueueCount() const { return int(_saved.Value().DroppableList.size()); }
    int GetCount(const std::string& droppableId) const;

  private:
    struct SaveData {
        std::vector<std::string> DroppableList;  ///< The next one first.
        RECORD(DroppableList)
    };
    frame::SavedRecord<SaveData> _saved{"droppable_items_storage_save_key"};
};

/// Lets rewards be droppable items.
void GrantDroppableItems(economy::PayoutHandler& payouts);

/// Puts waiting items onto a board, one after another, now and whenever another comes. Only a board that is
/// stored gets any: so each item is always kept in one of the two places.
class DroppableItemsAutoSpawner : public engine::Component {
  public:
    DroppableItemsAutoSpawner(Board& board, CustomEmitter& emitter, engine::Vec2 position)
        : _board(board), _emitter(emitter), _position(position) {}
    void SpawnPendingItems();

  protected:
    void OnCreated() override;

  private:
    engine::Routine SpawnOneAfterAnother();
    Board& _board;
    CustomEmitter& _emitter;
    engine::Vec2 _position;
    frame::SafeRoutineRunner _spawning{*this};
};

}  // namespace board
