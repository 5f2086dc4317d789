/*
 * Checks where a Layout puts its children and how large it makes its own node, with sizes that can
 * be added up by hand. The tests build a small tree, let the layout work through Rebuild, new
 * options or a frame of the stage, and mostly compare the children's corners.
 */
#include "engine/layout.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class LayoutTest : public testing::Test {
  protected:
    LayoutTest() { Stage::Open(); }
    ~LayoutTest() override { Stage::Close(); }

    // The default parent is looked up at the call, so the stage must be open by then, as the
    // constructor sees to.
    static Layout& Add(Vec2 size, const Layout::Options& options, Node& parent = Stage::Scene()) {
        return parent.AddChild("layout", Placement{.size = size}).Add<Layout>(options);
    }
    static Node& AddItem(Layout& layout, Vec2 size, Vec2 pivot = Vec2(0.5f)) {
        return layout.GetNode().AddChild("item", Placement{.pivot = pivot, .size = size});
    }
    /// The upper left corners of the children, measured from that of the parent to the right and down.
    static std::vector<Vec2> Corners(const Layout& layout) {
        std::vector<Vec2> corners;
        const Node& node = layout.GetNode();
        for (size_t i = 0; i < node.ChildCount(); ++i) {
            const Node& child = node.Child(i);
            if (!child.IsActiveSelf()) continue;
            // Using the rectangle's corner instead of the position takes the pivot out of the
            // result. Heights count upwards on the stage, so the vertical distance is turned round
            // below.
            Vec2 corner = child.Position() + Vec2(child.Rect().min.x, child.Rect().max.y);
            corners.push_back({corner.x - node.Rect().min.x, node.Rect().max.y - corner.y});
        }
        return corners;
    }
};

TEST_F(LayoutTest, PlacesChildrenByTheirSizesWhateverTheirPivots) {
    Layout& column = Add({300, 400}, {.axis = Axis::Vertical, .spacing = 10, .padding = 20, .align = 0});
    AddItem(column, {100, 50}, {0, 0});
    AddItem(column, {200, 70}, {1, 1}).SetActive(false);
    AddItem(column, {200, 80}, {0.5f, 1});
    column.Rebuild();
    // The inactive child takes no room: 20 padding + 50 + 10 spacing = 80.
    EXPECT_THAT(Corners(column), ElementsAre(Vec2(20, 20), Vec2(20, 80)));
    // New options apply without a Rebuild. 100 + 10 + 200 = 310 in a width of 300 sticks out by 10
    // on the left, and the tops lie at 400 - 50 and 400 - 80.
    column.SetOptions({.axis = Axis::Horizontal, .spacing = 10, .align = 1});
    EXPECT_THAT(Corners(column), ElementsAre(Vec2(-10, 350), Vec2(100, 320)));
    column.SetOptions({.axis = Axis::Horizontal, .align = 0.5f});
    EXPECT_THAT(Corners(column), ElementsAre(Vec2(0, 175), Vec2(100, 160)));
}

TEST_F(LayoutTest, GridsFillLineByLine) {
    Layout& grid =
        Add({0, 0}, {.spacing = 10, .padding = 5, .fitContent = true, .columns = 2, .cell = {100, 50}});
    for (int i = 0; i < 3; ++i) AddItem(grid, {7, 7});
    grid.Rebuild();
    // Three items in two columns make two lines: 5 + 100 + 10 + 100 + 5 = 220 and 5 + 50 + 10 + 50
    // + 5 = 120. The items' own 7 by 7 gives way to the cell.
    EXPECT_EQ(grid.GetNode().Rect().Size(), Vec2(220, 120));
    EXPECT_EQ(grid.GetNode().Child(0).Rect().Size(), Vec2(100, 50));
    EXPECT_THAT(Corners(grid), ElementsAre(Vec2(5, 5), Vec2(115, 5), Vec2(5, 65)));
}

TEST_F(LayoutTest, FollowsChangesBeforeTheFrameIsDrawnButLeavesMovedChildrenAlone) {
    Layout& outer = Add({0, 0}, {.align = 0, .fitContent = true});
    Layout& inner = Add({0, 0}, {.align = 0, .fitContent = true}, outer.GetNode());
    Node& below = AddItem(outer, {100, 100});
    Node& item = AddItem(inner, {100, 30});
    auto frame = [] {
        Stage::RunFrame();
        Stage::RunLateFrame();
    };
    frame();
    EXPECT_THAT(Corners(outer), ElementsAre(Vec2(0, 0), Vec2(0, 30)));
    item.SetSize({100, 50});
    AddItem(inner, {100, 10});
    // The inner layout has to grow to 50 + 10 = 60 before the outer one places what comes after
    // it, all within this frame.
    frame();
    EXPECT_THAT(Corners(outer), ElementsAre(Vec2(0, 0), Vec2(0, 60)));
    EXPECT_EQ(outer.GetNode().Rect().Size(), Vec2(100, 160));

    Vec2 moved = below.AnchoredPosition() + Vec2(15, 0);
    below.SetAnchoredPosition(moved);
    frame();
    EXPECT_EQ(below.AnchoredPosition(), moved) << "a tween may move what has been placed";
    item.SetActive(false);
    // Rebuilding the outer layout takes in the inner one too, now 10 high, and puts the moved
    // child back at the left.
    outer.Rebuild();
    EXPECT_THAT(Corners(outer), ElementsAre(Vec2(0, 0), Vec2(0, 10)));
}

TEST_F(LayoutTest, AStretchedChildFollowsItsParent) {
    Node& list = Stage::Scene().AddChild("list", Place::Center({}, {400, 600}));
    Node& row = list.AddChild("row", Place::TopStrip(100));
    auto& layout = list.Add<Layout>(Layout::Options{.spacing = 10});
    layout.Rebuild();
    EXPECT_FLOAT_EQ(row.Rect().Size().x, 400);
    // The strip takes its width from the list and keeps its own height.
    list.SetSize({800, 600});
    layout.Rebuild();
    EXPECT_FLOAT_EQ(row.Rect().Size().x, 800);
    EXPECT_FLOAT_EQ(row.Rect().Size().y, 100);
}

}  // namespace
