#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/signal.h"
#include "game/life_diary.h"
#include "game/life_ledger.h"
#include "game/life_reach.h"

namespace engine {
class Node;
}

namespace test {

/// Watches one visit to the game. It notes in the diary everything that appears for the first time, and
/// things that must not happen: a lost possession, two lessons at once, a dark screen that no tap leaves,
/// several windows that open by themselves, buttons that do nothing or can hardly be tapped.
///
/// What is seen has these signs: the class of a pop-up, an event's view, or a lesson ("ShopView"), the game's
/// state ("state core"), what lies on a board ("on the board: Bubble"), what the player is given ("given:
/// energy") and does ("done: hint used").
class Witness {
  public:
    explicit Witness(Diary& diary) : _diary(diary), _reach(diary), _ledger(diary) {}

    void Watch();
    /// Call it at the very end: counts the things that the next visit must find again.
    void CountBelongings();

    /// Call it right before a tap. `isClosing`: the tap only closes a window and asks for nothing new.
    void Tapped(const std::string& button, bool isClosing = false);
    /// Something on the screen, or in the log, must change after that tap.
    void ExpectAnswer() { _isAnswerOwed = true; }
    void Played(const std::string& what);
    /// Reports a state without anything to tap, which must not last.
    void FoundNothingToTap();
    void Heard(std::string_view logLine);

  private:
    using Amounts = std::map<std::string, int>;
    void Listen();
    void Look(const engine::Node& node);
    void See(const std::string& sign) { _diary.See(sign, _lastTap); }
    void CheckWindows();
    void CheckDarkness();
    void CheckEarnings();
    void CheckBelongings();
    void CheckAnswer();
    static Amounts Earnings();
    static Amounts Belongings();

    Diary& _diary;
    Reach _reach;
    Ledger _ledger;
    std::vector<engine::Connection> _connections;
    std::string _lastTap = "the start";
    // Found by the last look.
    std::vector<std::string> _windows, _lessons;
    int _looksAtMany = 0, _looksAtNothing = 0;
    size_t _picture = 0;
    /// What has darkened the screen since then.
    std::string _darkness;
    double _darkSince = 0;

    std::string _state;
    std::set<std::string> _openWindows, _comparedBoards;
    std::vector<std::string> _unasked;  ///< Since the player did something.
    bool _isAsked = false, _isFirstLook = true;
    bool _isAnswerOwed = false;
    size_t _pictureBefore = 0, _linesBefore = 0, _lines = 0;
};

}  // namespace test
