/*
 * Exercises the small interface parts one at a time on an otherwise empty canvas: tabs, switches,
 * long presses, bubbles, previews, titles, idle motion and grids. A test builds the part, feeds it
 * taps or time, and checks the resulting nodes. Many expected values follow from a canvas 1080
 * units wide with its origin in the middle, so the side edges lie at -540 and 540.
 */
#include "ui/animation_configs.h"
#include "ui/cell_size_scaler.h"
#include "ui/geometry.h"
#include "ui/hints/hint_elements.h"
#include "ui/idle.h"
#include "ui/long_press_button.h"
#include "ui/multi_text.h"
#include "ui/particle_animation.h"
#include "ui/preview_fetcher.h"
#include "ui/screen.h"
#include "ui/tab_switch.h"
#include "ui/toggle.h"
#include "ui/visibility.h"

namespace ui {
namespace {

using engine::Box;
using engine::Place::Center;

class Elements : public Screen {
  protected:
    Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
};

// The third tab has no panel of its own, which the switch has to accept.
TEST_F(Elements, OneTabIsActive) {
    canvas.SetActive(false);  // as in a pop-up that is bound before it is shown
    auto& tabs = AddTabSwitch(canvas, Center({0, 500}, {960, 130}), {"Books", "Events", "Gifts"});
    auto& books = AddPanel(canvas, Center({}, {900, 700}), Theme::Card()).GetNode();
    auto& events = AddPanel(canvas, Center({}, {900, 700}), Theme::Tray()).GetNode();
    tabs.SetActiveObjects({{books}, {events}});
    int updates = 0;
    tabs.ViewUpdated.SubscribeForever([&] { ++updates; });
    // This gives the one update counted so far. Neither showing the canvas nor tapping the tab
    // that is already active may add another.
    tabs.UpdateView();
    canvas.SetActive(true);
    EXPECT_TRUE(books.IsActive());
    EXPECT_FALSE(events.IsActive());
    Pass(0.4f);
    Tap(tabs.GetTab(0).GetNode());
    EXPECT_EQ(updates, 1) << "it is the active one";
    Tap(tabs.GetTab(1).GetNode());
    EXPECT_EQ(updates, 2);
    EXPECT_FALSE(books.IsActive());
    EXPECT_TRUE(events.IsActive());
    Pass(0.4f);
    Show("tabs");
}

TEST_F(Elements, ThereMayBeNoActiveTabAtFirst) {
    auto& tabs = AddTabSwitch(canvas, Center({0, 500}, {960, 130}), {"Books", "Events"}, TabSwitch::NoTab);
    auto& books = AddPanel(canvas, Center({}, {900, 700}), Theme::Card()).GetNode();
    auto& closed = AddPanel(canvas, Center({}, {900, 700}), Theme::Tray()).GetNode();
    tabs.SetActiveObjects({{books}});
    // Inactive objects are the reverse of active ones: they show while their tab is not chosen.
    tabs.GetTab(0).SetInactiveObjects({closed});
    tabs.UpdateView();
    EXPECT_FALSE(books.IsActive());
    EXPECT_TRUE(closed.IsActive());
    Tap(tabs.GetTab(0).GetNode());
    EXPECT_TRUE(books.IsActive());
    EXPECT_FALSE(closed.IsActive());
}

TEST_F(Elements, ALongPressCountsOnce) {
    auto& panel = AddPanel(canvas, Center({}, {300, 300}), Theme::Card());
    int presses = 0;
    panel.GetNode().Add<LongPressButton>(0.5f).LongPressClicked.SubscribeForever([&] { ++presses; });
    auto middle = engine::View::WorldToScreen({0, 0});
    engine::Input::PointerDown(1, middle);
    Pass(0.3f);
    // The move comes at 0.3 seconds, before the 0.5 needed. The finger then stays down for another
    // second, so a button that ignored the exit would count a press.
    engine::Input::PointerMove(1, middle + Vec2(600, 0));
    Pass(1);
    engine::Input::PointerUp(1);
    Pass(0.1f);
    EXPECT_EQ(presses, 0) << "the finger left";
    engine::Input::PointerDown(1, middle);
    // Four times the needed half second, to prove that holding on doesn't repeat the press.
    Pass(2);
    engine::Input::PointerUp(1);
    Pass(0.1f);
    EXPECT_EQ(presses, 1);
}

TEST_F(Elements, ABubbleStaysOnTheScreen) {
    auto& bubble = canvas.AddChild("Bubble", Center({-500, 900}, {400, 200}));
    auto& button = canvas.AddChild("Button", Center({-300, 850}, {100, 100}));
    // The three checks share one bubble: one moves it sideways, one flips it, and one hides what
    // it covers.
    AddOffsetXIfCrossCanvasMaxOrMinXComponent offset{bubble, {bubble}};
    MirrorIfCrossCanvasMaxYComponent mirror{bubble, {bubble}};
    DeactiveIfIntersectsComponent deactivate{{{{button}, button}}, bubble};
    mirror.Check();
    offset.Check();
    deactivate.Check();
    // The bubble is 400 wide, so at -500 its left edge would be at -700. Moved to touch the edge
    // at -540, its middle is at -540 + 200 = -340.
    EXPECT_NEAR(bubble.AnchoredPosition().x, -340, 0.01f);
    // The top of the bubble, at 900 + 100 = 1000, is past the canvas, so it is flipped by a
    // negative vertical scale and not moved.
    EXPECT_EQ(bubble.Scale(), Vec2(1, -1));
    // The shifted bubble spans -540 to -140 across and 800 to 1000 up, which takes in the button
    // at -350 to -250 and 800 to 900.
    EXPECT_FALSE(button.IsActive());
    mirror.Reset();
    offset.Reset();
    deactivate.Reset();
    // Reset puts x at 0, not back at the -500 the bubble started from, and leaves y alone.
    EXPECT_EQ(bubble.AnchoredPosition(), Vec2(0, 900));
    EXPECT_EQ(bubble.Scale(), Vec2(1));
    EXPECT_TRUE(button.IsActive());
    bubble.SetAnchoredPosition({370, 0});
    offset.Check();
    // The right side mirrors the left: 540 - 200 = 340.
    EXPECT_NEAR(bubble.AnchoredPosition().x, 340, 0.01f);
}

TEST_F(Elements, ABodyStretchesItsElement) {
    const auto& floor = canvas.AddChild("Floor", Center({}, {100, 20}));
    const struct {
        // The first pair are factors and shares given to the function, the second pair the shape
        // expected for a floor of 100 by 20. The size is multiplied by the factor, and the offset
        // is the share of the growth: in the last row the height grows from 20 to 200, and -0.5 *
        // 180 = -90, which keeps the top edge where it was.
        Vec2 sizes, offsets, size, offset;
    } rows[] = {{{1, 1}, {0, 0}, {100, 20}, {0, 0}},
                {{2, 1}, {0.5f, 0}, {200, 20}, {50, 0}},
                {{1, 10}, {0, -0.5f}, {100, 200}, {0, -90}}};
    for (const auto& row : rows) {
        const auto shape = ColliderSizeFetcher(floor, row.sizes, row.offsets);
        EXPECT_EQ(shape.size, row.size);
        EXPECT_EQ(shape.offset, row.offset);
    }
}

TEST_F(Elements, ASwitchTellsOfTapsOnly) {
    auto& toggle = AddToggle(canvas, Center({0, 0}, {200, 100}), true);
    std::vector<bool> told;
    toggle.Switched.SubscribeForever([&](bool isOn) { told.push_back(isOn); });
    Show("switch_on");
    Tap(toggle.GetNode());
    Pass(0.3f);
    Show("switch_off");
    EXPECT_FALSE(toggle.IsOn());
    // Set changes the state from code and must stay silent. A listener that calls Set would
    // otherwise be told of its own change.
    toggle.Set(true);
    EXPECT_TRUE(toggle.IsOn());
    EXPECT_EQ(told, std::vector<bool>{false});
}

TEST_F(Elements, ABurstOutlivesWhatSetItOff) {
    auto& burst = UiParticleAnimation::Create(
        canvas, {}, {.sprites = {engine::Sprites::Get("star")}, .lifetimeMax = 0.6f});
    // The burst destroys itself, so the reference above can't be asked afterwards; this one turns
    // false when its target is gone.
    const engine::Ref<UiParticleAnimation> left(burst);
    // Longer than the 0.6 second lifetime, to show that the lifetime counts from StartEffect and
    // not from creation.
    Pass(1);
    ASSERT_TRUE(left) << "it waits for its start";
    burst.StartEffect(3);
    Pass(0.3f);
    EXPECT_TRUE(left);
    // One second after the start, past the longest lifetime of 0.6, the burst has removed itself.
    Pass(0.7f);
    EXPECT_FALSE(left);
}

TEST(UtilsUI, IntersectionLooksAtCorners) {
    // These two bars do overlap in the middle like a plus sign, but neither has a corner inside
    // the other, so the answer is no. Don't rely on the function for long thin shapes.
    EXPECT_FALSE(UtilsUI::IsIntersects(Box::Around({}, {10, 2}), Box::Around({}, {2, 10})));
    EXPECT_TRUE(UtilsUI::IsIntersects(Box::Around({}, {10, 10}), Box::Around({}, {2, 2})));
    // The first box ends at x = 1 and the second begins there, so a shared edge counts.
    EXPECT_TRUE(UtilsUI::IsIntersects(Box::Around({}, {2, 2}), Box::Around({2, 0}, {2, 2}))) << "edges touch";
}

TEST_F(Elements, TheTickingClockRestsAndBeginsAgain) {
    auto& clock = AddPicture(canvas, "clock", {}, {200, 200}).GetNode();
    TimerLoopAnimationConfig config;
    // Built just to be measured; the sequence that moves the clock is the one played below.
    EXPECT_NEAR(config.GetTickingLoopSequence(clock).Duration(), 1.75f, 1e-4f);
    auto ticking = config.GetTickingLoopSequence(clock).Play();
    Pass(0.2f);
    EXPECT_NEAR(clock.Rotation(), 6, 0.2f);
    // At 1.4 seconds of 1.75 the swinging is over and the clock stands straight, resting until the
    // loop starts again.
    Pass(1.2f);
    EXPECT_NEAR(clock.Rotation(), 0, 0.01f);
    clock.Destroy();
    // The sequence has to die with its node, or it would go on turning a destroyed one.
    EXPECT_FALSE(ticking.IsAlive());
}

TEST_F(Elements, APreviewShowsTheBookAskedForLast) {
    std::vector<IconFetcher::Answer> answers;
    // The source is static and holds a reference to the local answers, so it has to be cleared
    // before the test returns.
    IconFetcher::Source = [&](IconFetcher::Kind, const std::string&, IconFetcher::Answer answer) {
        answers.push_back(std::move(answer));
    };
    auto& fetcher =
        AddBookPicture(canvas, Center({}, {500, 300}), IconFetcher::Kind::StickerBookColorPreview, 40);
    // The children are found by order: the picture first, the loading sign second.
    auto& picture = *fetcher.GetNode().Child(0).Get<engine::Picture>();
    Node& loading = fetcher.GetNode().Child(1);
    fetcher.FetchIcon("farm");
    fetcher.FetchIcon("space");
    // The answers arrive in reverse. The late one for "farm" must be dropped, because "space" was
    // asked for after it.
    answers[1](engine::Sprites::Get("gift"));
    answers[0](engine::Sprites::Get("cake"));
    EXPECT_EQ(picture.GetSprite()->name, "gift");
    EXPECT_FALSE(loading.IsActive());
    // The picture covers the whole 500 by 300 frame, so one side may stick out when the
    // proportions differ.
    EXPECT_GE(picture.GetNode().Size().x, 500);
    EXPECT_GE(picture.GetNode().Size().y, 300);
    Pass(0.1f);
    Show("preview");

    // A new request hides the old picture at once, so a wrong book isn't shown while the right one
    // loads.
    fetcher.FetchIcon("city");
    EXPECT_TRUE(loading.IsActive());
    EXPECT_FALSE(picture.GetNode().IsActive());
    fetcher.GetNode().Destroy();
    // An answer may come after its fetcher has gone and must then do nothing.
    answers[2](engine::Sprites::Get("cake"));
    IconFetcher::Source = nullptr;
}

TEST_F(Elements, ATitleShrinksWithWhatStandsBesideIt) {
    auto& title = AddMultiText(canvas, Center({}, {500, 120}), {HintText(90), Theme::OnCandy(90)});
    Node& row = *title.GetNode().Find("Row");
    title.SetText("Go");
    Pass(0);
    EXPECT_EQ(row.Scale(), Vec2(1));
    title.Initialize([](Node& row, Node& textPlace) {
        AddPicture(row, "star", {}, {90, 90});
        AddPicture(row, "cake", {}, {90, 90});
        // The row held just the text, so the pictures came after it. Moving the text to index 1
        // gives star, text, cake, the order checked below.
        textPlace.SetSiblingIndex(1);
    });
    // The text changes while the title is hidden, so the fitting has to catch up once it is shown
    // again.
    title.GetNode().SetActive(false);
    title.SetText("A very long name for a small place");
    title.GetNode().SetActive(true);
    Pass(0);
    EXPECT_LT(row.Scale().x, 1);
    EXPECT_NEAR(row.WorldRect().Size().x, title.GetNode().WorldRect().Size().x, 0.01f);
    EXPECT_LT(row.Child(0).WorldPosition().x, row.Child(1).WorldPosition().x);
    EXPECT_LT(row.Child(1).WorldPosition().x, row.Child(2).WorldPosition().x);
    Show("title");
    // An empty setup takes the added pictures away, leaving the text as the row's one child and
    // nothing to shrink for.
    title.Initialize({});
    title.SetText("Go");
    Pass(0);
    EXPECT_EQ(row.ChildCount(), 1u);
    EXPECT_EQ(row.Scale(), Vec2(1));
}

TEST_F(Elements, AContainerHidesWithTheLastOfItsContent) {
    Node& container = canvas.AddChild("Container");
    Node &first = container.AddChild("First"), &second = container.AddChild("Second", false);
    // The watcher sits outside the container. Inside, it would be switched off together with what
    // it hides.
    Node& watcher = canvas.AddChild("Watcher");
    watcher.Add<DisableIfAllDisabled>(container, std::vector<engine::Ref<Node>>{first, second});
    Pass(0.1f);
    EXPECT_TRUE(container.IsActive());
    auto& button = AddButton(canvas, Center({}, {300, 140}), Theme::Green, "Show", {});
    button.GetNode().Add<ShowHideButton>(std::vector<engine::Ref<Node>>{first});
    Tap(button.GetNode());
    EXPECT_FALSE(first.IsActive());
    // Switching the watcher off and on makes it look again after the content has changed.
    watcher.SetActive(false);
    watcher.SetActive(true);
    Pass(0.1f);
    EXPECT_FALSE(container.IsActive());
}

TEST_F(Elements, ADeliveryTravelsAgainEachTimeItIsSeen) {
    Node &from = canvas.AddChild("From", Center({-300, 0}, {1, 1})),
         &to = canvas.AddChild("To", Center({300, 0}, {1, 1}));
    Node& van = canvas.AddChild("Van", Center({-300, 0}, {100, 100}));
    van.Add<IdleMotion>(AnimationDelivery({from, to}, 0.5f));
    // The second round proves that the trip isn't a single one: the van is put back at the start
    // when hidden and travels again when shown. Each wait of 0.6 seconds outlasts the 0.5 second
    // trip.
    for (int i = 0; i < 2; ++i) {
        Pass(0.6f);
        EXPECT_NEAR(van.AnchoredPosition().x, 300, 0.1f);
        van.SetActive(false);
        EXPECT_NEAR(van.AnchoredPosition().x, -300, 0.1f);
        van.SetActive(true);
    }
}

TEST_F(Elements, CellsFillTheWidth) {
    Node& grid =
        canvas.AddChild("Grid", {.anchorMin = {0, 0.5f}, .anchorMax = {1, 0.5f}, .size = {-80, 500}});
    grid.AddChild("Cell", Center({}, {10, 10}));
    grid.Add<engine::Layout>(
        engine::Layout::Options{.spacing = 10, .padding = 20, .fitContent = true, .columns = 4});
    grid.Add<CellSizeScalerGridLayoutGroup>();
    // The grid is 1080 - 80 = 1000 wide. Two paddings of 20 and three gaps of 10 leave 930, and a
    // quarter of that is 232.5.
    EXPECT_NEAR(grid.Child(0).Rect().Size().x, 232.5f, 0.01f);
}

TEST_F(Elements, CellsTakeTheirSizeFromAnotherNodeAndKeepTheirShape) {
    auto& target = canvas.AddChild("Target", Center({}, {100, 100}));
    auto& grid = canvas.AddChild("Grid", Center({}, {900, 900}));
    auto& layout = grid.Add<engine::Layout>(engine::Layout::Options{.columns = 3, .cell = {20, 20}});
    grid.Add<GridSizeFetcherInPercent>(target, 1);
    // A 20 by 20 cell has a diagonal of 28.28, so each side's share is 20 / 28.28 = 0.7071. Times
    // the target's 100 that gives 70.71.
    EXPECT_NEAR(layout.GetOptions().cell.x, 70.71f, 0.01f);
    target.SetSize({200, 100});
    // The new target size is picked up when the grid is enabled again. The width becomes 0.7071 *
    // 200 = 141.42 and the height stays at 70.71.
    grid.SetActive(false);
    grid.SetActive(true);
    EXPECT_NEAR(layout.GetOptions().cell.x, 141.42f, 0.01f) << "counted from the first size, not the last";
    EXPECT_NEAR(layout.GetOptions().cell.y, 70.71f, 0.01f);
}

}  // namespace
}  // namespace ui
