/*
 * Checks the arithmetic that lays out books in a grid and stages in a scrolling column. A grid
 * comes from a drawn list when one fits the count and is computed evenly otherwise; a column turns
 * stage heights into tops, a total height, a visible range and a scroll position.
 */
#include "menu/menu_grid.h"

#include <gmock/gmock.h>

using testing::Pair;

namespace menu {
namespace {

TEST(MenuGrid, WhatNobodyDrewIsAnEvenGrid) {
    struct Case {
        int books, cells;
        float cellWidth, height;
    };
    // The cells of a row and the gaps of 10 between them fill 914: 2 * 452 + 10, 3 * 298 + 20, 4 *
    // 221 + 30 and 5 * 174.8 + 40. Rows are 222 high with gaps of 11, so ten books in four columns
    // need three rows and 3 * 222 + 22 = 688. No books still give one cell.
    for (const auto& [books, cells, width, height] : {Case{0, 1, 452, 222},
                                                      {1, 1, 452, 222},
                                                      {4, 4, 452, 455},
                                                      {5, 5, 298, 455},
                                                      {10, 10, 221, 688},
                                                      {16, 16, 221, 921},
                                                      {17, 17, 174.8f, 921}}) {
        SCOPED_TRACE(books);
        const MenuGrid grid = MenuGridConfig{}.GetGrid(books, 3);
        EXPECT_EQ(int(grid.Sections.size()), cells);
        EXPECT_FLOAT_EQ(grid.Sections[0].Size.x, width);
        EXPECT_EQ(grid.ContainerSize, engine::Vec2(914, height));
        const MenuGridSection& last = grid.Sections.back();
        EXPECT_FLOAT_EQ(last.Position.y + last.Size.y, height);
    }
}

TEST(MenuGrid, ADrawnGridIsFoundByItsCountAndThenItsVariation) {
    const std::vector<MenuGridSection> three(3);
    // The entry for four books has three cells and the one for five has no grid, so both fall back
    // to the even grid, known by its width of 914.
    const MenuGridConfig config{
        {{3, {{3, 1, {10, 10}, three}, {3, 2, {20, 20}, three}}}, {4, {{4, 1, {40, 40}, three}}}, {5, {}}}};
    EXPECT_EQ(config.GetGrid(3, 2).ContainerSize.x, 20);
    EXPECT_EQ(config.GetGrid(3, 7).ContainerSize.x, 10) << "the first one stands in";
    EXPECT_EQ(config.GetGrid(4, 1).ContainerSize.x, 914) << "a book would have no cell";
    EXPECT_EQ(config.GetGrid(5, 1).ContainerSize.x, 914);
}

TEST(StageColumn, ShowsWhatIsInTheWindowAndOneMoreOnEachSide) {
    const StageColumn column({1000, 500, 500, 1000, 1000});
    EXPECT_EQ(column.Height(), 4000 + 4 * 20 + 20 + 300);
    EXPECT_THAT(column.GetVisible(0, 900), Pair(0, 1));
    EXPECT_THAT(column.GetVisible(1100, 300), Pair(0, 2));
    EXPECT_THAT(column.GetVisible(2200, 900), Pair(2, 4));
    EXPECT_THAT(column.GetVisible(99999, 900), Pair(0, 1)) << "scrolled past everything";
    EXPECT_EQ(column.ScrollTo(100, 900), 0);
    // The point is put in the middle of the window, 1500 - 450 = 1050, and the result is held
    // between 0 and the height less the window. A column shorter than the window stays at 0.
    EXPECT_EQ(column.ScrollTo(1500, 900), 1050);
    EXPECT_EQ(column.ScrollTo(4300, 900), column.Height() - 900);
    EXPECT_EQ(StageColumn({100}).ScrollTo(60, 900), 0);

    // With two stages side by side a row is as high as its taller stage: 1000, 1000 and 700 make
    // 2700. The extra margin for visibility is then a whole row, so a window on the last row,
    // stage 4, also takes in stages 2 and 3.
    const StageColumn pairs({1000, 500, 500, 1000, 700}, 2);
    EXPECT_EQ(pairs.Top(0), pairs.Top(1));
    EXPECT_EQ(pairs.Top(2), pairs.Top(0) + 1020);
    EXPECT_EQ(pairs.Height(), 2700 + 2 * 20 + 20 + 300);
    EXPECT_THAT(pairs.GetVisible(0, 900), Pair(0, 3));
    EXPECT_THAT(pairs.GetVisible(2200, 300), Pair(2, 4));
}

}  // namespace
}  // namespace menu
