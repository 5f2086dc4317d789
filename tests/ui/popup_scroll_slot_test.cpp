/*
 * Checks how a pop-up borrows a place in a scrolling list for its panel. Opening the pop-up shows
 * the panel in the slot, scrolls to the list's end and locks it; the slot is given back when the
 * panel that holds it is hidden.
 */
#include "ui/popup_scroll_slot.h"

#include "ui/notice_pop_ups.h"
#include "ui/screen.h"

namespace ui {
namespace {

using namespace engine;

TEST_F(Screen, APopUpsPanelTakesTheEndOfAList) {
    Node& canvas = Canvas::Create(Stage::Scene(), "Test");
    auto& list = canvas.AddChild("List", Place::Center({}, {900, 300})).Add<Scroll>(Axis::Horizontal);
    list.Content().Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .fitContent = true});
    Node& slotNode = list.Content().AddChild("Slot", Place::Center({}, {10, 300}), false);
    auto& slot = slotNode.Add<PopupScrollSlot>(list, frame::DoMoveData{.Duration = 0.2f});
    Node& first = slotNode.AddChild("First", Place::Fill(), false);
    Node& second = slotNode.AddChild("Second", Place::Fill(), false);
    // Five cards of 300 make 1500 units in a window of 900, so reaching the slot takes real
    // scrolling.
    for (int i = 0; i < 5; ++i) list.Content().AddChild("Card", Place::Center({}, {300, 300}));

    auto& popUp = popUps->GetPopUp<ComingSoonPopUp>();
    // The binding is added before the pop-up opens, so the opening itself brings the panel.
    popUp.GetNode().Add<PopupScrollPanelBinding>(popUp, slot, first);
    popUp.ShowPopUp();
    Pass(0.5f);
    EXPECT_TRUE(first.IsActive());
    EXPECT_TRUE(list.IsLocked());
    EXPECT_FLOAT_EQ(list.NormalizedPosition(), 1);
    EXPECT_NEAR(slotNode.WorldRect().Center().x, list.GetNode().WorldPosition().x, 0.01f)
        << "it fills the window";

    slot.Show(second);
    EXPECT_FALSE(first.IsActive());
    // The closing pop-up may release just its own panel. The second one holds the slot by now and
    // has to stay.
    popUp.HidePopUp();
    Pass(0.5f);
    EXPECT_TRUE(second.IsActive()) << "another panel has taken the place";
    // The panel in place lets go, so the slot closes and the list can be scrolled again.
    slot.Hide(second);
    EXPECT_FALSE(slotNode.IsActive());
    EXPECT_FALSE(list.IsLocked());
}

}  // namespace
}  // namespace ui
