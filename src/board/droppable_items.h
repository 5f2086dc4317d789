#pragma once

#include <string>
#include <vector>

#include "frame/saved.h"

namespace economy {
class PayoutHandler;
}

namespace board {

/// Rewards that arrive on the board as stickers: energy balls, gem balls, the piñata and its bat. They wait
/// here, through any restart, until a board takes them; the last one comes first.
class DroppableItemsStorage {
  public:
    /// What a reward can name.
    static const std::vector<std::string>& Names();

    void Enqueue(const std::string& droppableId) const;
    int QueueCount() const { return int(_saved.Value().DroppableList.size()); }

  private:
    struct SaveData {
        std::vector<std::string> DroppableList;  ///< The next one first.
        RECORD(DroppableList)
    };
    frame::SavedRecord<SaveData> _saved{"droppable_items_storage_save_key"};
};

/// Lets rewards be droppable items.
void GrantDroppableItems(economy::PayoutHandler& payouts);

}  // namespace board
