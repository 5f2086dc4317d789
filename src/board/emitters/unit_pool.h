#pragma once

#include <optional>
#include <string>
#include <vector>

namespace engine {
class Random;
}

namespace board {

/// A sticker of a book in the making, or on the board.
struct IdData {
    int IndexInPool = 0;  ///< The sticker's index in its book.
    std::string TemplateId;
    int StageIndex = 0;
};

/// What one book has still to hand out. A unit is a first-stage sticker. A finished sticker takes 8 units, or
/// 16 with one stage more; a sticker of stage k on the board holds 2^k. All units that are neither on the
/// board nor collected are in the pool, so none is ever lost or made twice.
class UnitPool {
  public:
    /// A full set for every sticker of the book, each with the template id given for it.
    explicit UnitPool(const std::vector<std::string>& templateIds);

    /// Takes out a sticker that lies on the board. Its template id becomes that of the whole set.
    void TakeOut(const IdData& sticker);
    /// Takes out all units of a collected sticker.
    void Clear(int stickerIndex);

    int Count(int stickerIndex) const;
    int Count() const;
    bool IsPoolEmpty() const { return Count() == 0; }
    /// One of the first `depth` units, counted from the first sticker to the last, so that a book is played
    /// roughly in its order. With merged pairs, two units of a sticker come as one sticker of the second
    /// stage.
    std::optional<IdData> GetRandomIdData(int depth, bool isMergingPairs, engine::Random& random) const;

  private:
    struct Set {
        std::string TemplateId;
        int Taken = 0;
        bool IsCollected = false;
        int Count() const;
    };
    std::vector<Set> _sets;
};

}  // namespace board
