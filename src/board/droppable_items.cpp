/*
 * Keeps a saved queue of droppable ids and hooks it into the payouts, so that granting such a
 * reward adds to the queue and touches no board.
 */
#include "board/droppable_items.h"

#include <strings.h>

#include <algorithm>

#include "economy/currency/payout_handler.h"

namespace board {

const std::vector<std::string>& DroppableItemsStorage::Names() {
    // The table in custom_emitter.cpp marks the same ids as rewards; an id missing here is ignored
    // by Grant.
    static const std::vector<std::string> names{
        "energy_ball_1", "energy_ball_2", "energy_ball_3", "energy_ball_4", "energy_ball_5", "hard_ball_1",
        "hard_ball_2",   "hard_ball_3",   "hard_ball_4",   "hard_ball_5",   "pinata_key",    "pinata_chest"};
    return names;
}

void DroppableItemsStorage::Enqueue(const std::string& droppableId) const {
    SaveData waiting = _saved.Value();
    waiting.DroppableList.insert(waiting.DroppableList.begin(), droppableId);
    _saved.SetValue(waiting);
}

void GrantDroppableItems(economy::PayoutHandler& payouts) {
    auto& kind = payouts[economy::IAPPayoutType::droppable_item];
    kind.Grant = [](const economy::IAPPayout& payout, const std::string&) {
        auto isNamed = [&](const std::string& name) { return !strcasecmp(name.c_str(), payout.Id.c_str()); };
        // The comparison ignores case, and an id that matches no name queues nothing.
        if (!std::ranges::any_of(DroppableItemsStorage::Names(), isNamed)) return;
        // An Amount of 3 queues the id three times; zero or less queues nothing.
        for (int i = 0; i < payout.Amount; ++i) DroppableItemsStorage().Enqueue(payout.Id);
    };
    kind.GetAmount = [] { return DroppableItemsStorage().QueueCount(); };
    kind.GetIds = DroppableItemsStorage::Names;
}

}  // namespace board
