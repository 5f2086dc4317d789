#include <gtest/gtest.h>

#include "engine/log.h"
#include "engine/random.h"
#include "support/game_driver.h"

using namespace engine;

namespace {

/// A hand without any plan: taps, drags with up to three fingers, turns of the phone, interruptions.
class ClumsyHand {
  public:
    explicit ClumsyHand(test::GameDriver& game, uint64_t seed) : _game(game), _random(seed) {}

    void Act() {
        int finger = _random.Range(1, 4);
        switch (_random.Range(0, 100)) {
            case 0:
                return _game.Loop().SetPaused(true);
            case 1:
                return _game.Loop().SetPaused(false);
            case 2:
                return View::SetPixelSize(_random.Range(200, 1200), _random.Range(200, 2000));
            case 3:
                return Input::Press(Key::Back);
            case 4:
                return Input::Wheel(_random.Range(-3.0f, 3.0f));
            default:
                break;
        }
        switch (_random.Range(0, 4)) {
            case 0:
                return Input::PointerDown(finger, Anywhere());
            case 1:
                return Input::PointerUp(finger, _random.Range(0, 10) == 0);
            default:
                return Input::PointerMove(finger, Anywhere());
        }
    }

  private:
    /// Sometimes beyond the edge.
    Vec2 Anywhere() { return {_random.Range(-60.0f, 1140.0f), _random.Range(-60.0f, 1980.0f)}; }
    test::GameDriver& _game;
    Random _random;
};

}  // namespace

/// Ten players with ten thousand touches each; every one of them closes the game twice and comes back.
class Chaos : public testing::TestWithParam<int> {};

TEST_P(Chaos, ClumsyTouchesHarmNothing) {
    test::TemporaryFolder data;
    int errors = log::ErrorCount();
    constexpr int Starts = 2, Touches = 5000, TouchesAFrame = 4;
    for (int start = 0; start < Starts; ++start) {
        test::GameDriver game(data.Path(), uint64_t(GetParam()));
        game.Seconds(4);
        ClumsyHand hand(game, uint64_t(GetParam() * Starts + start));
        for (int i = 0; i < Touches; ++i) {
            hand.Act();
            if (i % TouchesAFrame == 0) game.Frames(1);
        }
    }
    EXPECT_EQ(log::ErrorCount(), errors);
}
INSTANTIATE_TEST_SUITE_P(Player, Chaos, testing::Range(0, 10));
