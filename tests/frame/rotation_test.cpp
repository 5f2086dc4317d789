#include "engine/view.h"
#include "engine/world.h"
#include "frame/popups/match_calculator.h"
#include "frame/rotate_phone_monitor.h"

namespace frame {
namespace {

using engine::View::SetShape;

class Host : public engine::Component {};

class Rotation : public World {
  protected:
    ~Rotation() override {
        SetShape(9.0f / 16);
        MatchCalculator::CalculateCanvasMatch();
    }
    engine::Component& host = Scene().AddChild("host").Add<Host>();
};

TEST_F(Rotation, OnlyScreensWiderThanAPhonesKeepTheirHeight) {
    struct {
        float width, height, match;
        bool isTablet;
    } cases[] = {{1080, 1920, 0, false}, {1440, 2560, 0, false}, {1080, 2340, 0, false},
                 {1200, 1920, 1, true},  {1536, 2048, 1, true},  {2048, 1536, 1, true}};
    for (const auto& device : cases) {
        SetShape(device.width / device.height);
        MatchCalculator::CalculateCanvasMatch();
        EXPECT_EQ(MatchCalculator::Match(), device.match) << device.width << " x " << device.height;
        EXPECT_EQ(RotatePhoneMonitor(host).IsTablet(), device.isTablet) << device.width;
    }
    EXPECT_TRUE(MatchCalculator::IsLandscape());
}

TEST_F(Rotation, LeavesTheViewAsLarge) {
    SetShape(3 / 4.0f);
    const engine::Vec2 upright = engine::View::World().Size();
    SetShape(4 / 3.0f);
    const engine::Vec2 sideways = engine::View::World().Size();
    EXPECT_FLOAT_EQ(sideways.x, upright.y);
    EXPECT_FLOAT_EQ(sideways.y, upright.x);
}

TEST_F(Rotation, IsToldAtOnceAndOnceMoreWhenItHasSettled) {
    SetShape(0.75f);
    RotatePhoneMonitor monitor(host);
    monitor.BeforeOrientationChanged().SubscribeForever([this] { story.push_back("turning"); });
    monitor.OrientationChanged().SubscribeForever([this] { story.push_back("settled"); });
    auto pass = [&](int frames) {
        for (int i = 0; i < frames; ++i) monitor.Tick(), Frame();
    };
    pass(3);
    SetShape(1);
    pass(1);
    SetShape(1.33f);
    pass(1);
    EXPECT_THAT(story, testing::ElementsAre("turning", "turning"));
    pass(10);
    EXPECT_THAT(story, testing::ElementsAre("turning", "turning", "settled"));
}

}  // namespace
}  // namespace frame
