/*
 * Pays droppable items through a PayoutHandler with no board around, then reads how many wait and
 * what the preferences hold.
 */
#include "board/drops/droppable_items.h"

#include "economy/world.h"

namespace board {
namespace {

class DroppableItems : public economy::EconomyTest {};

TEST_F(DroppableItems, WaitForABoard) {
    economy::MultiCurrencyStorage currencies{analytics};
    economy::EnergyService energy{analytics, [](auto&) {}};
    economy::PayoutHandler payouts{currencies, energy};
    GrantDroppableItems(payouts);
    constexpr auto type = economy::IAPPayoutType::droppable_item;
    payouts.HandlePayout({type, 2, "ENERGY_ball_2"}, "");
    payouts.HandlePayout({type, 1, "pinata_key"}, "");
    payouts.HandlePayout({type, -1, "pinata_key"}, "");
    payouts.HandlePayout({type, 1, "no_such_thing"}, "");
    EXPECT_EQ(Errors(), 1) << "a reward that nobody gets is told of";
    // 2 balls and 1 key; the negative amount and the unknown name add nothing.
    EXPECT_EQ(payouts.GetAmount(type), 3);
    // The key was paid after the balls yet stands first, so this pins the order of the list too.
    EXPECT_EQ(engine::Preferences::GetString("droppable_items_storage_save_key"),
              R"({"DroppableList":["pinata_key","ENERGY_ball_2","ENERGY_ball_2"]})");
    payouts.HandlePayout({type, 2'000'000'000, "pinata_key"}, "");
    // The 3 items already waiting are part of this total, not added on top.
    EXPECT_EQ(payouts.GetAmount(type), 1000) << "at once, and no more than can ever be used";
}

}  // namespace
}  // namespace board
