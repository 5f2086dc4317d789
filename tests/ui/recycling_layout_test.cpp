/*
 * Checks that a few items can serve a long scrolling list, and that a finger can drag bodies about
 * the ground. The list tests build a scroll with its layout, move it and then read back from the
 * rows which slots they hold. The dragging tests feed presses and moves to the input and run
 * frames so that the hand can take them in. Both fixtures rest on Screen, whose game loop stands
 * before their own members are made.
 */
#include "ui/recycling_layout.h"

#include "ui/drag_and_drop.h"
#include "ui/screen.h"

namespace ui {
namespace {

using engine::Place::Center;

class Recycling : public Screen {
  protected:
    struct Row : ILayoutItem {
        explicit Row(Node& node) : node(node) {}
        Node& RectTransform() const override { return node; }
        Node& node;
    };
    void Build(engine::Axis axis, int slots, int items, std::vector<int> fixed = {}) {
        scroll = &canvas.AddChild("List", Center({}, {900, 900})).Add<engine::Scroll>(axis);
        layout = &scroll->GetNode().Add<RecyclingLayout>(
            *scroll,
            RecyclingLayout::Options{.axis = axis, .itemSize = 280, .spacing = 20, .startOffset = 50});
        // Subscribed before the first fill, so that updates counts it too; MoreItemsThanSlots
        // relies on this.
        layout->OnUpdate.SubscribeForever([this](ILayoutItem&) { ++updates; });
        layout->Initialize(slots);
        for (int slot : fixed) layout->AddStatic(AddRow(), slot);
        std::vector<ILayoutItem*> moving;
        for (int i = 0; i < items; ++i) moving.push_back(&AddRow());
        layout->SetDynamic(moving);
    }
    Row& AddRow() {
        Node& node = scroll->Content().AddChild("Row", Center({}, {280, 280}));
        return *rows.emplace_back(std::make_unique<Row>(node));
    }
    /// Every slot in sight has exactly one item, at its place.
    void ExpectFilled() {
        std::map<int, int> seen;
        for (const auto& row : rows) {
            if (!row->node.IsActive()) continue;
            ++seen[row->Index];
            EXPECT_EQ(row->IndexFromList, row->Index);
        }
        int visible = 0;
        for (auto [slot, count] : seen) {
            EXPECT_EQ(count, 1) << slot;
            visible += scroll->GetNode().WorldRect().Overlaps(RowOf(slot).node.WorldRect());
        }
        // Slots lie 300 apart, 280 of item and 20 of gap, so a view of 900 shows three items or
        // cuts into a fourth.
        EXPECT_GE(visible, 3);
        EXPECT_LE(visible, 4);
    }
    Row& RowOf(int slot) {
        for (const auto& row : rows)
            if (row->node.IsActive() && row->Index == slot) return *row;
        // A missing slot throws, which fails the calling test, so callers have no null to check.
        throw std::out_of_range("no item in slot " + std::to_string(slot));
    }

    Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
    engine::Scroll* scroll = nullptr;
    RecyclingLayout* layout = nullptr;
    // The layout is given the addresses of these rows, so they must not move when the vector
    // grows.
    std::vector<std::unique_ptr<Row>> rows;
    int updates = 0;
};

TEST_F(Recycling, FewItemsShowALongList) {
    for (auto axis : {engine::Axis::Vertical, engine::Axis::Horizontal}) {
        // The rows of the first list would otherwise be counted with those of the second, and a
        // slot held in both would look doubled.
        rows.clear();
        Build(axis, 100, 7, {1, 50, 99});
        for (float position : {0.0f, 0.02f, 0.5f, 0.505f, 1.0f, 0.3f, 0.0f}) {
            scroll->SetNormalizedPosition(position);
            ExpectFilled();
        }
        updates = 0;
        // 0.001 of a hundred slots is roughly 30 units, a tenth of the way to the next slot, so
        // the same items stay in sight.
        for (int i = 0; i < 100; ++i) scroll->SetNormalizedPosition(i % 2 ? 0.001f : 0.0f);
        EXPECT_LE(updates, 1) << "a trembling finger fills nothing anew";
    }
}

TEST_F(Recycling, ScrollsToAnItem) {
    Build(engine::Axis::Vertical, 30, 12);
    layout->AutoScrollToActualGroup(25);
    // With 12 items for 30 slots the last group is 18 to 29, so a wish for slot 25 stops there.
    EXPECT_TRUE(RowOf(18).node.IsActive());
    EXPECT_TRUE(RowOf(29).node.IsActive());
    ExpectFilled();
    layout->AutoScrollToActualGroup(0);
    EXPECT_TRUE(RowOf(11).node.IsActive());
    ExpectFilled();
}

TEST_F(Recycling, MoreItemsThanSlots) {
    Build(engine::Axis::Vertical, 3, 5);
    // Three slots take three items; the two left over stay inactive.
    EXPECT_EQ(updates, 3);
    EXPECT_EQ(std::ranges::count_if(rows, [](const auto& row) { return row->node.IsActive(); }), 3);
}

struct Toy : engine::Component {
    bool IsCanDragAndDrop() const { return isFree; }
    bool isFree = true;
};
class Hand : public DragAndDropInput<Toy> {
  public:
    Hand() : DragAndDropInput(1) {}
    int drops = 0, cancelled = 0;

  private:
    void DropLogic(Toy&, bool isCancelled) override { ++(isCancelled ? cancelled : drops); }
};

class Dragging : public Screen {
  protected:
    Toy& AddToy(engine::Vec2 place, uint16_t group = 1) {
        Node& node = engine::Stage::Scene().AddChild("Toy");
        node.SetPosition(place);
        node.Add<engine::Body>(engine::Body::Options{.kind = engine::BodyKind::Kinematic, .group = group});
        return node.Add<Toy>();
    }
    // Takes places in the world; with up set to false the finger stays down for the test to go on
    // with.
    void Finger(engine::Vec2 from, engine::Vec2 to, bool up = true) {
        engine::Input::PointerDown(1, engine::View::WorldToScreen(from));
        loop.RunFrame();
        engine::Input::PointerMove(1, engine::View::WorldToScreen(to));
        loop.RunFrame();
        if (up) engine::Input::PointerUp(1);
        loop.RunFrame();
    }
    Hand& hand = engine::Stage::Scene().AddChild("Hand").Add<Hand>();
};

TEST_F(Dragging, TakesWhatLiesUnderTheFinger) {
    Toy& toy = AddToy({0, 0});
    AddToy({2, 0}, 2);
    Finger({0.2f, 0}, {1.2f, 1});
    // Taken 0.2 beside its middle, the toy keeps that distance: 1.2 - 0.2 = 1.
    EXPECT_NEAR(toy.GetNode().WorldPosition().x, 1, 1e-3f);
    EXPECT_NEAR(toy.GetNode().WorldPosition().y, 1, 1e-3f);
    EXPECT_EQ(hand.drops, 1);
    // Flung so fast that the first frame finds the finger elsewhere.
    engine::Input::PointerDown(1, engine::View::WorldToScreen({1.2f, 1}));
    // No frame runs between press and move, so the toy must be looked for where the press was. It
    // ends at -1.8 - 0.2 = -2.
    engine::Input::PointerMove(1, engine::View::WorldToScreen({-1.8f, 1}));
    loop.RunFrame();
    engine::Input::PointerUp(1);
    loop.RunFrame();
    EXPECT_NEAR(toy.GetNode().WorldPosition().x, -2, 1e-3f);
    EXPECT_EQ(hand.drops, 2);
    toy.GetNode().SetPosition({1, 1});
    Finger({2, 0}, {0, 0});
    toy.isFree = false;
    Finger({1, 1}, {0, 0});
    EXPECT_EQ(hand.drops, 2) << "one is of another group, the other not to be taken";
}

TEST_F(Dragging, AnObjectMayDisappearInTheHand) {
    Toy& toy = AddToy({0, 0});
    int dropped = 0;
    hand.OnDrop.SubscribeForever([&] { ++dropped; });
    Finger({0, 0}, {1, 0}, false);
    EXPECT_EQ(hand.Picked(), &toy);
    toy.GetNode().Destroy();
    loop.RunFrame();
    EXPECT_EQ(hand.Picked(), nullptr);
    engine::Input::PointerUp(1);
    loop.RunFrame();
    // OnDrop comes although the toy is gone, but DropLogic, which needs a Toy, is not called:
    // drops is still 0 below.
    EXPECT_EQ(dropped, 1);
    AddToy({0, 0});
    Finger({0, 0}, {1, 0}, false);
    // Disabling lets go at once, without a frame, and counts as cancelled.
    hand.SetEnabled(false);
    EXPECT_EQ(hand.drops, 0);
    EXPECT_EQ(hand.cancelled, 1);
}

}  // namespace
}  // namespace ui
