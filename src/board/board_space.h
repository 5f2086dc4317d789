#pragma once

#include <functional>
#include <vector>

#include "board/board.h"
#include "engine/math.h"

namespace engine {
class Random;
}

namespace board {

/// Where new stickers appear: in rows above the top edge, each row half a sticker above the last.
struct SpawnRows {
    float left, right, top;
    /// Always at least one place, the middle, however narrow the board is.
    std::vector<engine::Vec2> Row(float size, float offset) const;
    using Test = std::function<bool(engine::Vec2 place)>;
    /// A random free place in the lowest row that has one; if possible, one from which a sticker falls to
    /// where it can be reached.
    engine::Vec2 FindPlace(float size, engine::Random& random, const Test& isFree,
                           const Test& leadsToRoom) const;
};

/// Cells of about a quarter unit that tile the width: the row a heap must fill completely before the board is
/// full.
std::vector<engine::Box> FullnessCells(const engine::Box& area);

/// A cell counts as taken when it holds stickers and all of them rest. An empty cell below a resting sticker
/// is taken too: it is a gap in the heap that nothing would ever fill.
bool IsTaken(const std::vector<engine::Vec2>& velocities, const std::vector<engine::Vec2>& velocitiesAbove);

/// Decides when a board is full: the heap has filled its area.
class CoreCanEmitInformer : public ICanEmitInformer {
  public:
    explicit CoreCanEmitInformer(const Board& board) : _board(board) {}
    /// Onto this board testers may drop stickers without end.
    inline static engine::Ref<const Board> NeverFull;
    bool CanEmit() override;
    bool IsNoSpace() override;
    bool IsNoSpace(float percent) override;
    bool IsNoMerge() override;

  private:
    const Board& _board;
};

}  // namespace board
