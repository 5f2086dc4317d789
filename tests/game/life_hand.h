#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/random.h"
#include "game/life_diary.h"
#include "game/life_mood.h"

namespace board {
class Emitter;
}
namespace core {
class BoardScene;
}
namespace engine {
class Node;
}
namespace live {
class UniqueEventWrapper;
}

namespace test {

class GameDriver;
class Witness;

/// One finger that knows what the game is about: merge what matches, open the finished book, paste, take what
/// is offered, play whatever event there is. What it has not tried yet attracts it most.
class Hand {
  public:
    Hand(GameDriver& game, Diary& diary, Witness& witness, const Mood& mood, uint64_t seed)
        : _game(game),
          _diary(diary),
          _witness(witness),
          _mood(mood),
          _random(seed),
          _isCareless(seed % 3 != 0) {}

    /// Not while the game starts, or starts anew.
    static bool IsPlayable();
    void Act();
    /// Nothing here is left to do today.
    bool IsBored() const { return _idleTaps > 60; }

  private:
    struct Button {
        engine::Node* node;
        std::string name, icon;
        /// The pop-up that it is on; null on the scene itself.
        engine::Node* window;
        const live::UniqueEventWrapper* event;  ///< That it stands for, or null.
        bool IsClosing() const;
    };
    std::vector<Button> ButtonsInReach() const;
    bool IsDeclined(const Button& button) const;
    bool WantsNoAds() const;
    void WatchAd();
    void Answer(const std::vector<Button>& buttons);
    void Tap(const Button& button);
    /// Answers whether it was in reach.
    bool TryTap(std::string_view name);
    void TapSomething(const std::vector<Button>& buttons);
    /// Back and forth, or on and on.
    bool ScrollSomething(bool isSearching = false);
    // Answer whether there was anything to do.
    bool PlayEvents(const std::vector<Button>& buttons);
    bool PlayBoard();
    bool TapEmitter(core::BoardScene& scene);
    bool WaitAWhile();
    bool WaitForEmitter(const std::vector<board::Emitter*>& resting);
    bool TapSpecial(core::BoardScene& scene);
    bool ThrowSomethingAway(core::BoardScene& scene);
    bool PlayBook();
    bool PlayFruits();

    GameDriver& _game;
    Diary& _diary;
    Witness& _witness;
    const Mood& _mood;
    engine::Random _random;
    bool _isCareless;  ///< With fruits and with energy, all through this visit.
    int _answers = 0;  ///< To windows, since the scene was free.
    int _idleTaps = 0, _feasted = 0, _fruits = 0, _searches = 0, _waits = 0;
    std::map<live::UniqueEventType, int> _visitedEvents;
};

}  // namespace test
