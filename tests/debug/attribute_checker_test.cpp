/*
 * Tests that a condition is evaluated anew at each check: the same checker says no while no
 * payment is stored and yes once the amount is 1.
 */
#include "debug/attribute_checker.h"

#include "config/player_attributes.h"
#include "engine/preferences.h"
#include "engine/world.h"

namespace debug {
namespace {

TEST_F(World, ACheckedConditionReadsThePresentPlayer) {
    engine::Preferences::Close();
    const AttributeChecker checker("payments_amount > 0");
    EXPECT_FALSE(checker.CheckAttribute());
    engine::Preferences::SetInt(config::AttributeNames::Payments_Amount, 1);
    EXPECT_TRUE(checker.CheckAttribute());
    engine::Preferences::Close();
}

}  // namespace
}  // namespace debug
