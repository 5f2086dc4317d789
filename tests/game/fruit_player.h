#pragma once

#include <algorithm>
#include <vector>

#include "engine/random.h"
#include "game/player.h"
#include "minigame/fruit.h"
#include "minigame/fruit_entry_point.h"
#include "minigame/fruit_game.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"

namespace test {

/// One finger over the box of the fruit drop. Without care it builds a heap that is soon too high, and so
/// loses many runs.
class FruitPlayer {
  public:
    FruitPlayer(GameDriver& game, engine::Random& random, bool isCareless)
        : _game(game), _random(random), _isCareless(isCareless) {}

    /// Null while another scene is there, or the event's book has not come yet.
    static minigame::FallStickerMergeEntryPoint* Scene() {
        auto* scene = engine::Stage::Scene().GetInChildren<minigame::FallStickerMergeEntryPoint>();
        return scene && scene->GetNode().Find("Engine") ? scene : nullptr;
    }
    /// Drops the fruit in the hand, or blows one up while the bomb aims.
    void Tap() {
        auto& engine = Scene()->Engine();
        const auto& fruits = engine.Fruits();
        if (engine.Hand().IsDestroyActivated() && !fruits.empty())
            return _game.TapAt(Player::Where(*_random.Pick(fruits)));
        const board::Sticker* below = _random.Range(0, 4) == 0 ? nullptr : FindHighest(engine, !_isCareless);
        if (below) return _game.TapAt(Player::Where(*below));
        const float x = _random.Range(-2.4f, 2.4f);
        _game.TapAt(engine::View::WorldToScreen(engine.Box().Arena().ToWorld({x, 0})));
    }
    /// Neither a fruit to drop nor one to blow up, and no window, for longer than a shuffle takes.
    bool IsStuck() {
        constexpr float Patience = 8;
        return !_game.WaitFor(
            [] {
                auto* scene = Scene();
                if (!scene || IsCovered()) return true;
                auto& engine = scene->Engine();
                const bool canAim = engine.Hand().IsDestroyActivated() && !engine.Fruits().empty();
                return !engine.IsLose() && (canAim || engine.Hand().IsReadyToDrop());
            },
            Patience);
    }

  private:
    /// The highest fruit that merges with the one in the hand, or the highest of the others; null when there
    /// is none.
    static const board::Sticker* FindHighest(const minigame::StickerEnginFallStickersEvent& engine,
                                             bool isMerging) {
        const auto* held = engine.Hand().PickedObject();
        auto height = [](const board::Sticker& fruit) { return fruit.GetNode().WorldPosition().y; };
        const board::Sticker* highest = nullptr;
        for (const auto* fruit : engine.Fruits())
            if (held && (fruit->CurrentStageIndex() == held->Sticker().CurrentStageIndex()) == isMerging &&
                (!highest || height(*fruit) > height(*highest)))
                highest = fruit;
        return highest;
    }
    /// Whether a window or an ad covers the game.
    static bool IsCovered() {
        std::vector<ui::WindowPopUp*> windows;
        engine::Stage::Root().CollectInChildren(windows);
        return engine::Stage::Persistent().Find("TestAd") ||
               std::ranges::any_of(windows, &ui::WindowPopUp::IsOpen);
    }

    GameDriver& _game;
    engine::Random& _random;
    bool _isCareless;
};

}  // namespace test
