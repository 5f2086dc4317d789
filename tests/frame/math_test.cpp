#include "frame/math_utils.h"

#include <gmock/gmock.h>

#include <cmath>
#include <glm/geometric.hpp>

#include "frame/data_extensions.h"
#include "frame/tween_data.h"

namespace frame {
namespace {

using engine::Vec2;

TEST(MathUtils, Percentages) {
    EXPECT_EQ(MathUtils::GetPercent(0, 10, 15), 1);
    EXPECT_EQ(MathUtils::GetPercent(0, 10, -5), 0);
    EXPECT_EQ(MathUtils::GetPercent(5, 5, 7), 0);
    EXPECT_EQ(MathUtils::GetPercentUnclamped(0, 10, 15), 1.5f);
    EXPECT_EQ(MathUtils::CalculateRectForInsertAnotherRect({100, 100}, {200, 50}), Vec2(100, 25));
    EXPECT_EQ(MathUtils::CalculateRectForCoverAnotherRect({100, 100}, {200, 50}), Vec2(400, 100));
}

TEST(MathUtils, ChoosesByWeight) {
    engine::Random random(7);
    std::vector<int> hits(3);
    for (int i = 0; i < 4000; ++i) ++hits[MathUtils::GetRandomIndex({1, 0, 3}, random)];
    EXPECT_NEAR(hits[0], 1000, 120);
    EXPECT_EQ(hits[1], 0);
    EXPECT_EQ(MathUtils::GetRandomIndex({}, random), 0u);
    EXPECT_TRUE(MathUtils::IsProbability(99.9f, random));
}

TEST(MathUtils, TheGoldenSpiralGrowsByTheRatioEachQuarterTurn) {
    constexpr float Turn = 6.2831855f;
    const auto path = MathUtils::GoldenSpiralPath(5, Turn, 1);
    ASSERT_EQ(path.size(), 5u);
    for (size_t i = 0; i < path.size(); ++i)
        EXPECT_NEAR(glm::length(path[i]), std::pow(1.618034f, float(i)), 1e-4f) << i;
    EXPECT_NEAR(path[1].x, 0, 1e-5f);
}

TEST(DataExtensions, ListsAnswerWithoutFailing) {
    const std::vector<int> list{4, 5};
    for (int outside : {-1, 2}) EXPECT_EQ(GetOrNull(list, outside), nullptr);
    EXPECT_EQ(GetOrNull(list, 1), &list[1]);
    EXPECT_THAT(OrderByTryParseInt({"10", "b", "2", "a"}), testing::ElementsAre("2", "10", "b", "a"));
}

TEST(OneEuroFilter2D, FollowsAFastFingerMoreClosely) {
    auto lag = [](float speed) {
        OneEuroFilter2D filter(1, 0.5f, 1);
        EXPECT_EQ(filter.Filter({3, 4}, 0.016f), Vec2(3, 4)) << "the first point as it is";
        EXPECT_EQ(filter.Filter({9, 9}, 0.00005f), Vec2(3, 4)) << "no time passed";
        Vec2 target{3, 4}, filtered{0};
        for (int i = 0; i < 60; ++i) filtered = filter.Filter(target += Vec2(speed / 60, 0), 1 / 60.0f);
        return (target.x - filtered.x) / speed;
    };
    EXPECT_GT(lag(1), lag(20) * 2);
}

TEST(VectorJump, RisesInTheMiddle) {
    EXPECT_EQ(CalcJumpVector({0, 0}, {2, 0}, 0.5f, {0, 5}, 1), Vec2(1, 1));
    EXPECT_EQ(CalcJumpVector({0, 0}, {2, 0}, 0.5f, {0, 0}, 1), Vec2(1, 0));
    EXPECT_EQ(CalcJumpVector({0, 0}, {2, 0}, 1, {0, 5}, 1), Vec2(2, 0));
}

}  // namespace
}  // namespace frame
