#include "debug/attribute_checker.h"

#include "config/player_attributes.h"
#include "engine/preferences.h"
#include "engine/world.h"

namespace debug {
namespace {

TEST_F(World, ACheckedConditionReadsThePresentPlayer) {
    engine::Preferences::Close();
    auto& checker = Scene().Add<AttributeChecker>("payments_amount > 0");
    checker.CheckAttribute();
    EXPECT_FALSE(checker.Result());
    engine::Preferences::SetInt(config::AttributeNames::Payments_Amount, 1);
    checker.CheckAttribute();
    EXPECT_TRUE(checker.Result());
    engine::Preferences::Close();
}

}  // namespace
}  // namespace debug
