#pragma once

#include <string>

#include "engine/random.h"
#include "game/player.h"
#include "minigame/box_wrapper.h"
#include "minigame/fall_event_game_pop_up.h"
#include "minigame/fall_sticker_merge_entry_point.h"
#include "minigame/fall_stickers_input_handler.h"
#include "minigame/sticker_engine.h"

namespace test {

/// One finger in the fruit drop that loses many runs: it drops fruits without much care, uses and buys
/// boosters, watches ads or breaks them off, and taps whatever a window offers.
class FruitPlayer {
  public:
    FruitPlayer(GameDriver& game, engine::Random& random) : _game(game), _random(random) {}

    /// Null while another scene is there, or the event's book has not come yet.
    static minigame::FallStickerMergeEntryPoint* Scene() {
        auto* scene = engine::Stage::Scene().GetInChildren<minigame::FallStickerMergeEntryPoint>();
        return scene && scene->GetNode().Find("Engine") ? scene : nullptr;
    }
    /// Does one thing. Answers what is wrong, or nothing.
    std::string Act() {
        if (_game.IsSeen("TEST AD")) {
            WatchAd();
        } else if (auto* window = OpenWindow()) {
            TapSomethingOn(*window);
        } else if (auto* scene = Scene()) {
            return Play(*scene);
        }
        return "";
    }

  private:
    static ui::WindowPopUp* OpenWindow() {
        auto windows = Player::OpenWindows();
        std::vector<ui::WindowPopUp*> own;
        engine::Stage::Scene().CollectInChildren(own);
        std::erase_if(own, [](const auto* window) { return !window->IsOpen(); });
        if (windows.empty()) windows = own;
        return windows.empty() ? nullptr : windows.back();
    }
    void WatchAd() {
        constexpr engine::Vec2 Cross{984, 1814}, Skip{310, 265}, Fail{770, 265};
        if (_random.Range(0, 4) == 0) return _game.TapAt(_random.Range(0, 2) == 0 ? Skip : Fail);
        _game.Seconds(5.1f);
        _game.TapAt(Cross);
    }
    void TapSomethingOn(ui::WindowPopUp& window) {
        std::vector<ui::ScaleButton*> buttons;
        window.GetNode().CollectInChildren(buttons);
        std::erase_if(buttons, [](const auto* button) { return !button->IsRunning(); });
        if (!buttons.empty()) _game.Tap(_random.Pick(buttons)->GetNode());
        _game.Seconds(0.5f);
    }
    std::string Play(minigame::FallStickerMergeEntryPoint& scene) {
        auto& engine = scene.Engine();
        if (_random.Range(0, 12) == 0) {
            std::vector<minigame::BoosterCounter*> boosters;
            scene.GetNode().CollectInChildren(boosters);
            _game.Tap(_random.Pick(boosters)->GetNode());
        } else if (engine.Hand().IsDestroyActivated() && !engine.Fruits().empty()) {
            _game.TapAt(Player::Where(*_random.Pick(engine.Fruits())));
        } else {
            // Mostly in the middle: a heap there is soon too high.
            const float x = _random.Range(-1.5f, 1.5f);
            _game.TapAt(engine::View::WorldToScreen(engine.Box().Arena().ToWorld({x, 0})));
        }
        _game.Seconds(0.3f);
        return IsStuck() ? "nothing can be done in the fruit drop" : "";
    }
    /// Neither a fruit to drop nor one to blow up, and no window, for longer than a shuffle takes.
    bool IsStuck() {
        constexpr float Patience = 8;
        return !_game.WaitFor(
            [this] {
                auto* scene = Scene();
                if (!scene || OpenWindow() || _game.IsSeen("TEST AD")) return true;
                auto& engine = scene->Engine();
                const bool canAim = engine.Hand().IsDestroyActivated() && !engine.Fruits().empty();
                return !engine.IsLose() && (canAim || engine.Hand().IsReadyToDrop());
            },
            Patience);
    }

    GameDriver& _game;
    engine::Random& _random;
};

}  // namespace test
