/*
 * Tests tween steps both inside a player and on their own. The player tests put steps on one box,
 * let frames pass and compare its properties and the story, where events and callbacks are written
 * down as they come. The table test calls Interpolate on the steps directly, with no player and no
 * time. Frame counts depend on the lengths of the steps: four frames bring one of 0.5 seconds to
 * its half, so a frame is 1/16 second.
 */
#include "ui/tween_player.h"

#include <glm/geometric.hpp>

#include "engine/world.h"

namespace ui {
namespace {

using engine::Vec2;
using testing::ElementsAre;

class TweenPlayers : public World {
  protected:
    TweenPlayer& Make(std::vector<TweenAnimation> steps,
                      TweenPlayer::AutoplayType autoplay = TweenPlayer::AutoplayType::Nothing) {
        auto& player = box.Add<TweenPlayer>(std::move(steps), autoplay);
        player.OnStartEvent.SubscribeForever([this] { story.push_back("start"); });
        player.OnFinishedEvent.SubscribeForever([this] { story.push_back("finished"); });
        return player;
    }
    std::function<void()> Tell(std::string what) {
        // The text is copied, for the function is called after Tell has returned.
        return [this, what] { story.push_back(what); };
    }
    engine::Node& box = Scene().AddChild("box", engine::Place::Center({}, {100, 100}));
};

TEST_F(TweenPlayers, PlayTheirStepsInOrderAndTogether) {
    // At 100 seconds this step would hold up the rest if it were not skipped. The scale step
    // behind it still joins the move before it.
    auto off = DelayTime(100);
    off.enabled = false;
    auto& player = Make({TweenRectTransformAnchoredPosition(box, {0, 0}, {10, 10}, 0.5f, Axes::X), off,
                         TweenTransformScale(box, {1, 1}, {2, 2}, 0.5f).Join(), DelayTimeRandom(0.25f, 0.25f),
                         TweenCanvasGroupAlpha(box, 1, 0, 0.25f)});
    player.Play(Tell("first"));
    Frames(2);
    // A second Play starts over and drops the callback of the first, so the story has two starts
    // but no "first".
    player.Play(Tell("second"));
    EXPECT_TRUE(player.IsPlaying());
    Frames(4);
    // Axes::X leaves y alone although the target is (10, 10).
    EXPECT_EQ(box.AnchoredPosition(), Vec2(5, 0));
    EXPECT_EQ(box.Scale(), Vec2(1.5f));
    player.Pause();
    EXPECT_TRUE(player.IsPaused());
    // Twenty frames are 1.25 seconds, more than the 0.75 still to play, so only the pause keeps
    // the steps from ending.
    Frames(20);
    player.TogglePause();
    // What is left takes 12 frames: 0.25 seconds of move and scale, 0.25 of delay and 0.25 of
    // fade.
    Frames(13);
    EXPECT_EQ(box.Alpha(), 0);
    EXPECT_FALSE(box.IsInteractable());
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_FALSE(player.IsPaused());
    EXPECT_THAT(story, ElementsAre("start", "start", "finished", "second"));

    player.ResetToInitialState();
    EXPECT_EQ(box.AnchoredPosition(), Vec2(0));
    EXPECT_EQ(box.Scale(), Vec2(1));
    EXPECT_EQ(box.Alpha(), 1);
}

TEST_F(TweenPlayers, EachStepWritesItsProperty) {
    auto& other = Scene().AddChild("other", engine::Place::Center({30, 0}, {10, 10}));
    other.SetRotation(350);
    other.SetScale(3);
    auto& picture = box.Add<engine::Panel>(engine::PanelStyle{});
    const engine::Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};
    // The upper right corner as seen from the anchor: (50, 50) for a centred box of 100.
    const auto right = [&] { return box.AnchoredPosition() + box.Size() * (Vec2(1) - box.Pivot()); };
    const struct {
        const char* name;
        TweenAnimation step;
        std::function<Vec2()> read;
        // What read must give at 0.5 and at 1. The turn from 10 to 350 goes back by 20 and not on
        // by 340, so it passes 0 and ends at -10. The path is 6 + 2 = 8 long, its doubled first
        // point adding nothing, so its half lies 4 along the first leg.
        Vec2 half, end;
    } rows[] = {
        {"gradient",
         TweenGraphicColor(box, {red, green, blue}, 1),
         [&] { return Vec2(picture.GetColor().g, picture.GetColor().b); },
         {1, 0},
         {0, 1}},
        {"offset max", TweenRectTransformOffsetMax(box, {60, 60}, {100, 80}, 1), right, {80, 70}, {100, 80}},
        {"offset min",
         TweenRectTransformOffsetMin(box, {-50, -50}, {0, 0}, 1),
         [&] { return box.Size(); },
         {75, 75},
         {50, 50}},
        {"anchor min",
         TweenRectTransformAnchorMin(box, {0, 0}, {0.4f, 0.2f}, 1),
         [&] { return box.GetPlacement().anchorMin; },
         {0.2f, 0.1f},
         {0.4f, 0.2f}},
        {"anchor max",
         TweenRectTransformAnchorMax(box, {1, 1}, {0.4f, 0.2f}, 1),
         [&] { return box.GetPlacement().anchorMax; },
         {0.7f, 0.6f},
         {0.4f, 0.2f}},
        {"to a point",
         TweenRectTransformAnchoredPositionToPoint(box, box.AnchoredPosition(), other, 1),
         [&] { return box.WorldPosition() - other.WorldPosition(); },
         {-15, 0},
         {0, 0}},
        {"the short way round",
         TweenTransformRotation(box, 10, 350, 1),
         [&] { return Vec2(box.Rotation(), 0); },
         {0, 0},
         {-10, 0}},
        {"between nodes",
         TweenTransform(box, box, other, 1, {.position = false, .rotation = false}),
         [&] { return box.Scale(); },
         {2, 2},
         {3, 3}},
        {"path",
         TweenToPathTransform(box, {{0, 0}, {0, 0}, {6, 0}, {6, 2}}, 1),
         [&] { return box.WorldPosition(); },
         {4, 0},
         {6, 2}},
        {"component",
         TweenBehaviourEnabled(picture, true, false),
         [&] { return Vec2(picture.IsEnabled(), 0); },
         {0, 0},
         {0, 0}},
    };
    for (const auto& row : rows) {
        // Placement and scale start afresh for each row. Colour, rotation and the enabled flag
        // carry over, so a new row must not count on their first values.
        box.SetPlacement(engine::Place::Center({}, {100, 100}));
        box.SetScale(1);
        row.step.Interpolate(0.5f);
        EXPECT_LT(glm::distance(row.read(), row.half), 1e-3f) << row.name;
        row.step.Interpolate(1);
        EXPECT_LT(glm::distance(row.read(), row.end), 1e-3f) << row.name;
    }
}

TEST_F(TweenPlayers, MayWaitForTheirFirstPlay) {
    auto& player = Make({}, TweenPlayer::AutoplayType::WhenEnabled);
    player.AddAnimation(TweenTransformScale(box, {0, 0}, {1, 1}, 0.5f));
    player.startPaused = true;
    // Autoplay follows the box being enabled, so off and on starts the player with the step and
    // startPaused in place.
    box.SetActive(false);
    box.SetActive(true);
    Frames(3);
    EXPECT_TRUE(player.IsPaused());
    player.TogglePause();
    Frames(10);
    EXPECT_EQ(box.Scale(), Vec2(1));
}

TEST_F(TweenPlayers, BackwardsSwapsTheEvents) {
    auto& player = Make({TweenTransformEulerAngles(box, 0, 90, 0.5f)});
    player.SetPlayType(TweenPlayer::PlayType::Backward);
    player.Play();
    Frame();
    // Backward runs from 90 down to 0, so one frame in, the angle is still large; start comes
    // first and finished last all the same.
    EXPECT_GT(box.Rotation(), 45);
    EXPECT_THAT(story, ElementsAre("start"));
    Frames(9);
    EXPECT_NEAR(box.Rotation(), 0, 1e-4f);
    EXPECT_THAT(story, ElementsAre("start", "finished"));
}

TEST_F(TweenPlayers, WithoutStepsFinishAtOnce) {
    Make({}).Play(Tell("done"));
    Frame();
    EXPECT_THAT(story, ElementsAre("start", "finished", "done"));
}

TEST_F(TweenPlayers, ThatStartByThemselvesAreResetWhenDisabled) {
    Make({TweenTransformScale(box, {0, 0}, {1, 1}, 0.5f),
          TweenObjectActive(box.AddChild("glow"), false, true)},
         TweenPlayer::AutoplayType::WhenEnabled);
    Frames(4);
    EXPECT_EQ(box.Scale(), Vec2(0.5f));
    // Disabling puts the steps back to their beginnings without a frame, and the next enabling
    // plays them anew.
    box.SetActive(false);
    EXPECT_EQ(box.Scale(), Vec2(0));
    // The box is off as well, so the child's own flag is asked.
    EXPECT_FALSE(box.Child(0).IsActiveSelf());
    box.SetActive(true);
    Frames(10);
    EXPECT_EQ(box.Scale(), Vec2(1));
    EXPECT_TRUE(box.Child(0).IsActiveSelf());
}

}  // namespace
}  // namespace ui
