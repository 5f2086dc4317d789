#pragma once

#include <vector>

#include "engine/math.h"
#include "frame/record.h"

namespace menu {

/// One cell of a stage's picture wall. Grids have units of their own and are scaled to the stage's width; y
/// counts downwards from the top.
struct MenuGridSection {
    engine::Vec2 Position{0}, Size{0};
    RECORD(Position, Size)
    USABLE(AsPlace(Position), AsPlace(Size))
};

struct MenuGrid {
    int ElementsCount = 0;
    int VariationIndex = 0;
    engine::Vec2 ContainerSize{0};
    std::vector<MenuGridSection> Sections;
    RECORD(ElementsCount, VariationIndex, ContainerSize, Sections)
    USABLE(AsCount(ElementsCount), AsPlace(ContainerSize))
};

/// All picture walls for this number of books.
struct MenuGridGroup {
    int ElementsCount = 0;
    std::vector<MenuGrid> Variations;
    RECORD(ElementsCount, Variations)
};

/// The arrangement of a stage's books. Where no wall was designed by hand, an even grid is used.
struct MenuGridConfig {
    static constexpr char ConfigKey[] = "MenuGridConfig";
    std::vector<MenuGridGroup> Groups;
    RECORD(Groups)

    /// The wall with this variation, else the first one for this number of books, else an even grid. A wall
    /// with too few cells is none.
    MenuGrid GetGrid(int elementsCount, int variationIndex) const;
};

/// Where stages of different heights stand, in rows one below the other, and which of them a window shows.
class StageColumn {
  public:
    static constexpr float StartOffset = 20, EndOffset = 300, Spacing = 20;
    static constexpr int BufferStages = 1;

    StageColumn() = default;
    explicit StageColumn(std::vector<float> heights, int inRow = 1);

    int Count() const { return int(_heights.size()); }
    /// The height of the whole column.
    float Height() const;
    /// The stage's upper edge below that of the column.
    float Top(int stage) const { return StartOffset + _offsets[size_t(stage)]; }
    /// The stages in the window and the buffer of rows around them, both ends included; the window begins so
    /// far down.
    std::pair<int, int> GetVisible(float scrolled, float windowHeight) const;
    /// How far to scroll for this place to be in the window's middle.
    float ScrollTo(float place, float windowHeight) const;

  private:
    std::vector<float> _heights, _offsets;  ///< Of each stage: its row's height and where that begins.
    int _inRow = 1;
};

}  // namespace menu
