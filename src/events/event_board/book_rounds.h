#pragma once

#include <string>
#include <vector>

#include "frame/saved.h"

namespace events {

/// All runs of an event share its books. A run that begins them anew opens a new round and puts the one
/// before aside. A run that plays that one can return to it: the clock may have been wrong when another run
/// began.
class BookRounds {
  public:
    explicit BookRounds(std::vector<std::string> stickerBookIds);

    int Current() const { return _current; }
    /// Empties the books.
    void BeginAnew() const;
    /// False when the round is neither the current one nor the one before.
    bool TryReturnTo(int round) const;

  private:
    void PutAside() const;

    std::vector<std::string> _ids;
    frame::SavedIntWrapper _current;
    std::string _keyBefore;
};

}  // namespace events
