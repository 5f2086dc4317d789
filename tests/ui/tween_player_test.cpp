#include "ui/tween_player.h"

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
        return [this, what] { story.push_back(what); };
    }
    engine::Node& box = Scene().AddChild("box", engine::Place::Center({}, {100, 100}));
};

TEST_F(TweenPlayers, PlayTheirStepsInOrderAndTogether) {
    auto off = DelayTime(100);
    off.enabled = false;
    auto& player = Make({TweenRectTransformAnchoredPosition(box, {0, 0}, {10, 10}, 0.5f, Axes::X), off,
                         TweenTransformScale(box, {1, 1}, {2, 2}, 0.5f).Join(), DelayTimeRandom(0.25f, 0.25f),
                         TweenCanvasGroupAlpha(box, 1, 0, 0.25f)});
    player.Play(Tell("first"));
    Frames(2);
    player.Play(Tell("second"));
    EXPECT_TRUE(player.IsPlaying());
    Frames(4);
    EXPECT_EQ(box.AnchoredPosition(), Vec2(5, 0));
    EXPECT_EQ(box.Scale(), Vec2(1.5f));
    player.Pause();
    EXPECT_TRUE(player.IsPaused());
    Frames(20);
    player.TogglePause();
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

TEST_F(TweenPlayers, BackwardsSwapsTheEvents) {
    auto& player = Make({TweenTransformEulerAngles(box, 0, 90, 0.5f)});
    player.SetPlayType(TweenPlayer::PlayType::Backward);
    player.Play();
    Frame();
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
    box.SetActive(false);
    EXPECT_EQ(box.Scale(), Vec2(0));
    EXPECT_FALSE(box.Child(0).IsActiveSelf());
    box.SetActive(true);
    Frames(10);
    EXPECT_EQ(box.Scale(), Vec2(1));
    EXPECT_TRUE(box.Child(0).IsActiveSelf());
}

}  // namespace
}  // namespace ui
