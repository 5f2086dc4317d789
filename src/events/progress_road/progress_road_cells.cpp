/*
 * Turns a number of books into places on the road, a cell size and the road's line.
 * GetNormalizedPositions gives fractions of the area in the order in which the road visits them;
 * LayRoad expects places already scaled to the units of its left and right edges, because its
 * distances are absolute. Both rely on that order, as the road joins each place to the one after
 * it.
 */
#include "events/progress_road/progress_road_cells.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

namespace events::ProgressRoadCellPositioner {

using engine::Vec2;

namespace {

using Places = std::vector<Vec2>;

// The order is that of the road, not strictly of height: neighbours in a row may differ slightly
// in y, which LayRoad doesn't take for a turn as long as the scaled rise stays small.
const Places Five{
    {0.6593f, -0.0633f}, {0.3250f, 0.1617f}, {0.6620f, 0.4508f}, {0.3250f, 0.6952f}, {0.6630f, 1}};
const Places Seven{{0.7620f, -0.2227f}, {0.4981f, -0.0856f}, {0.2333f, 0.0515f}, {0.5009f, 0.3286f},
                   {0.7694f, 0.4642f},  {0.5019f, 0.7488f},  {0.2343f, 0.8859f}};
const Places Nine{{0.5028f, -0.1750f}, {0.2250f, 0.0500f}, {0.7769f, 0.0396f},
                  {0.5037f, 0.2661f},  {0.2370f, 0.5492f}, {0.7741f, 0.5402f},
                  {0.5037f, 0.7682f},  {0.2315f, 1.0484f}, {0.7667f, 1.0424f}};

Places ZigZag(int count) {
    Places places;
    for (int i = 0; i < count; ++i) {
        const float x = count == 1 ? 0.5f : i % 2 == 0 ? 0.675f : 0.325f;
        // Rows are a quarter of the height apart and centred on 0.5: four books stand at 0.125,
        // 0.375, 0.625 and 0.875.
        places.emplace_back(x, 0.5f - float(count - 1) * 0.125f + float(i) * 0.25f);
    }
    return places;
}

// Alternates one book in the middle with a pair at the sides. A remainder of 1 adds a middle book,
// a remainder of 2 adds a pair.
Places ThreeColumns(int count) {
    constexpr float SideOffset = 0.5405405f, ColumnX = 300, Width = 1080;
    const int rows = count / 3, rest = count % 3;
    // Chosen so that the first middle book is at 0 and the last row at 1. Eight books give 1 /
    // 2.54 = 0.394: the middle ones at 0 and 0.394, the pairs at 0.213, 0.606 and 1. A count of 1
    // would divide by zero here, but goes to ZigZag.
    const float step = 1 / (rest == 1 ? float(rows) : float(rows - (rest == 0)) + SideOffset);
    Places places;
    for (int i = 0; i < rows + (rest == 1); ++i) places.emplace_back(0, step * float(i));
    for (int i = 0; i < rows + (rest == 2); ++i)
        for (float x : {-ColumnX, ColumnX}) places.emplace_back(x, step * (SideOffset + float(i)));
    // Both books of a pair get their y from the same expression, so it is exactly equal and x
    // decides: left before right.
    std::ranges::sort(places, [](Vec2 a, Vec2 b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    for (Vec2& place : places) place.x = place.x / Width + 0.5f;
    return places;
}

}  // namespace

Places GetNormalizedPositions(int count) {
    if (count <= 0) return {};
    return count <= 4   ? ZigZag(count)
           : count == 5 ? Five
           : count == 7 ? Seven
           : count == 9 ? Nine
                        : ThreeColumns(count);
}

float GetTargetCellWidth(int count) {
    constexpr float widths[] = {365, 348, 331, 320, 309};
    // Counts below 5 share the width for 5. Beyond 9 each book takes off 11, so 10 gives 298, and
    // from 18 on the width stays at 220.
    if (count <= 9) return widths[std::max(count - 5, 0)];
    return std::max(309 - 11 * float(count - 9), 220.0f);
}

Road LayRoad(const Places& places, float left, float right) {
    constexpr float PointDistance = 12;
    /// The road only turns for a greater rise than this.
    constexpr float SmallestTurn = 140;
    /// From the area's edge to beyond that of the widest tablet.
    constexpr float WayIn = 1500;
    Road road;
    if (places.empty()) return road;

    // Reads the place after i, so i must not be the last one.
    auto isTurn = [&](size_t i) { return places[i + 1].y - places[i].y >= SmallestTurn; };
    // Without a turn the road heads straight for the second place. With one it first runs the
    // other way, round the edge, and comes back to it.
    bool isRightward = places.size() < 2 || (places[1].x > places[0].x) != isTurn(0);
    auto lineTo = [&](Vec2 to) {
        const Vec2 from = road.Points.back();
        const int steps = std::max(1, int(glm::distance(from, to) / PointDistance));
        // The last step has part 1 and lands exactly on the target, so the newest point is the
        // stop. A distance of 100 gives 8 steps of 12.5.
        for (int i = 1; i <= steps; ++i) {
            const float part = float(i) / float(steps);
            // The road climbs in a curve that is flat at both ends.
            road.Points.push_back(
                {from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part * part * (3 - 2 * part)});
        }
    };
    // Has to come before the first lineTo, which starts from the last point. At the first place's
    // height the way in is level.
    road.Points.push_back({isRightward ? left - WayIn : right + WayIn, places[0].y});
    for (size_t i = 0; i < places.size(); ++i) {
        lineTo(places[i]);
        road.Stops.push_back(road.Points.size() - 1);
        if (i + 1 == places.size() || !isTurn(i)) continue;
        // Half the rise as radius makes a half circle that ends level with the next place, and its
        // outermost point touches the edge.
        const float radius = (places[i + 1].y - places[i].y) / 2, side = isRightward ? 1 : -1;
        const Vec2 center{isRightward ? right - radius : left + radius, places[i].y + radius};
        // Skipped if the bend begins behind the place, as the road would then run back on itself.
        if ((center.x - places[i].x) * side > 0) lineTo({center.x, places[i].y});
        // A turn rises by at least 140, so the radius is at least 70 and there are at least 18
        // steps; the division below can't meet zero.
        const int steps = int(radius * std::numbers::pi_v<float> / PointDistance);
        for (int step = 1; step <= steps; ++step) {
            const float angle = (float(step) / float(steps) - 0.5f) * std::numbers::pi_v<float>;
            road.Points.push_back(center + radius * Vec2(side * std::cos(angle), std::sin(angle)));
        }
        isRightward = !isRightward;
    }
    return road;
}

}  // namespace events::ProgressRoadCellPositioner
