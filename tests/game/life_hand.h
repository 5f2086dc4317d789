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

/// The finger of a player who knows the game: it merges, opens the finished book, pastes, takes offered
/// rewards and plays the events. It prefers buttons that it has not tried yet.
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
    /// Waits until the game is playable; false when that never comes.
    static bool Arrive(GameDriver& game, float mostSeconds = 120);
    void Act();
    /// Nothing here is left to do today.
    bool IsBored() const { return _idleTaps > 60; }

  private:
    struct Button {
        engine::Node* node;
        std::string name, icon;
        /// The pop-up with this button; null on the scene itself.
        engine::Node* window;
        const live::UniqueEventWrapper* event;  ///< The event that the button stands for, or null.
        bool IsClosing() const;
    };
    std::vector<Button> ButtonsInReach() const;
    bool IsDeclined(const Button& button) const;
    bool WantsNoAds() const;
    void WatchAd();
    void Answer(const std::vector<Button>& buttons);
    void Tap(const Button& button);
    /// Returns whether the button was in reach.
    bool TryTap(std::string_view name);
    void TapSomething(const std::vector<Button>& buttons);
    /// Scrolls back and forth, or when searching always on.
    bool ScrollSomething(bool isSearching = false);
    // These return whether there was anything to do.
    bool PlayEvents(const std::vector<Button>& buttons);
    bool PlayBoard();
    bool TapEmitter(core::BoardScene& scene);
    board::Emitter& ChooseCard(const std::vector<board::Emitter*>& ready);
    bool MakeRoom(core::BoardScene& scene);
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
    int _answers = 0;  ///< The number of taps in windows since the scene was free.
    int _idleTaps = 0, _feasted = 0, _fruits = 0, _searches = 0, _waits = 0, _misses = 0;
    std::map<live::UniqueEventType, int> _visitedEvents;
    std::string _lastCard;  ///< The book whose card was tapped last.
    int _fullLooks = 0;     ///< So often in a row there was no room for a sticker.
};

}  // namespace test
