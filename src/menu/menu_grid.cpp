/*
 * Works out where the menu's books go. GetGrid picks a configured grid for a number of elements or
 * computes an even one, and StageColumn stacks stages in rows and tells which of them a scrolled
 * window needs.
 */
#include "menu/menu_grid.h"

#include <algorithm>

namespace menu {

namespace {

constexpr float GridWidth = 914, CellHeight = 222, RowGap = 11, ColumnGap = 10;

// For 7 elements this gives 3 columns of (914 - 20) / 3 = 298 and 3 rows, 688 high in all. A count
// of 0 or less is treated as 1.
MenuGrid EvenGrid(int count) {
    count = std::max(count, 1);
    const int columns = count < 5 ? 2 : count < 10 ? 3 : count <= 16 ? 4 : 5;
    const int rows = (count + columns - 1) / columns;
    const float width = (GridWidth - float(columns - 1) * ColumnGap) / float(columns);
    MenuGrid grid{count, 1, {GridWidth, float(rows) * CellHeight + float(rows - 1) * RowGap}};
    for (int i = 0; i < count; ++i)
        grid.Sections.push_back(
            {{(width + ColumnGap) * float(i % columns), (CellHeight + RowGap) * float(i / columns)},
             {width, CellHeight}});
    return grid;
}

}  // namespace

MenuGrid MenuGridConfig::GetGrid(int elementsCount, int variationIndex) const {
    auto group = std::ranges::find(Groups, elementsCount, &MenuGridGroup::ElementsCount);
    if (elementsCount <= 0 || group == Groups.end() || group->Variations.empty())
        return EvenGrid(elementsCount);
    auto grid = std::ranges::find(group->Variations, variationIndex, &MenuGrid::VariationIndex);
    if (grid == group->Variations.end()) grid = group->Variations.begin();
    // A grid with too few sections would leave elements without a place.
    return int(grid->Sections.size()) < elementsCount ? EvenGrid(elementsCount) : *grid;
}

// Stages in a row share the greatest height and one offset: with two in a row, heights 300, 400
// and 350 become 400, 400 and 350, and the third begins at 400 plus Spacing.
StageColumn::StageColumn(std::vector<float> heights, int inRow)
    : _heights(std::move(heights)), _inRow(inRow) {
    float offset = 0;
    for (auto row = _heights.begin(); row != _heights.end();) {
        const auto end = row + std::min(ptrdiff_t(inRow), _heights.end() - row);
        const float height = *std::max_element(row, end);
        std::fill(row, end, height);
        _offsets.insert(_offsets.end(), size_t(end - row), offset);
        offset += height + Spacing;
        row = end;
    }
}

float StageColumn::Height() const {
    return _heights.empty() ? 0 : _offsets.back() + _heights.back() + StartOffset + EndOffset;
}

std::pair<int, int> StageColumn::GetVisible(float scrolled, float windowHeight) const {
    const float top = scrolled - StartOffset;
    int first = -1, last = -1;
    for (int i = 0; i < Count(); ++i) {
        const float stage = _offsets[size_t(i)];
        if (top + windowHeight < stage || top > stage + _heights[size_t(i)]) continue;
        if (first < 0) first = i;
        last = i;
    }
    const int buffer = BufferStages * _inRow;
    // If no stage is in the window, the range is built around stage 0. An empty column gives 0 and
    // -1, a range without stages.
    return {std::max(0, std::max(first, 0) - buffer), std::min(Count() - 1, std::max(last, 0) + buffer)};
}

float StageColumn::ScrollTo(float place, float windowHeight) const {
    // Centres the place within the column's ends: at height 2000 and window 800, place 1000 gives
    // 600 and place 1900 gives 1200. A column shorter than the window stays at 0.
    return std::clamp(place - windowHeight / 2, 0.0f, std::max(0.0f, Height() - windowHeight));
}

}  // namespace menu
