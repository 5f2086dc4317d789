#pragma once

#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "game/life_diary.h"

namespace test {

/// Notes for each day what the player has, uses up and is given, how far the passes are, and what there was
/// to do when energy ran out.
class Ledger {
  public:
    explicit Ledger(Diary& diary) : _diary(diary) {}

    /// Call it at each look at the game.
    void Look();
    void Given(const economy::Payouts& payouts, const std::string& after);
    /// Call it at the end of a visit.
    void Close();

    /// A line for each day, and where things came from.
    static std::string Report(const Diary& diary);

  private:
    static std::vector<std::string> FindPastimes();
    Diary& _diary;
    int _energy = -1;
    bool _isOut = false;
    double _began = -1;
};

}  // namespace test
