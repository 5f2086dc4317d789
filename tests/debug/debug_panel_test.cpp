/*
 * Tests the reading of typed debug arguments and the snapping of a dragged window to the edges of
 * the screen.
 */
#include <gtest/gtest.h>

#include "debug/debug_controls.h"
#include "debug/draggable_debug_pop_ups.h"

namespace debug {

using engine::Vec2;

TEST(DebugPanel, ReadsWholeNumbersOnly) {
    const DebugArguments typed({"12", "-3", "+4", "", "1.5", "7x", "99999999999"});
    EXPECT_EQ(typed.Number(0), 12);
    EXPECT_EQ(typed.Number(1), -3);
    EXPECT_EQ(typed.Number(2), 4);
    // Entries 3 to 6 are no whole numbers that fit an int; 7 and 8 lie past the end and must be
    // just as harmless.
    for (size_t i = 3; i < 9; ++i) EXPECT_EQ(typed.Number(i), std::nullopt) << i;
    EXPECT_EQ(typed.Text(9), "");
}

TEST(DraggableWindow, SticksToTheEdgesItIsDroppedNear) {
    struct Case {
        Vec2 place, end;
    };
    constexpr Vec2 Size{200, 100}, Screen{1080, 1920};
    // Places are centres: at x = 149 a window 200 wide is 49 from the left edge and snaps to 100,
    // while at 150 the gap is exactly 50 and it stays.
    for (const Case& c :
         {Case{{149, 500}, {100, 500}}, Case{{150, 500}, {150, 500}}, Case{{935, 1830}, {980, 1870}},
          Case{{-80, 20}, {-80, 50}}, Case{{540, 960}, {540, 960}}})
        EXPECT_EQ(SnapToEdges(c.place, Size, Screen, 50), c.end);
    EXPECT_EQ(SnapToEdges({60, 60}, {100, 100}, {110, 110}, 50), Vec2(50, 50))
        << "the left and the lower edge first";
}

}  // namespace debug
