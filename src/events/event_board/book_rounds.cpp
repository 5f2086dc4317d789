/*
 * Stores the progress of the current round and of one other, so that a run can swap back to books
 * that another run has cleared.
 */
#include "events/event_board/book_rounds.h"

#include <algorithm>
#include <map>

#include "content/catalogue/sticker_book_repository.h"

namespace events {

namespace {

struct Round {
    int Number = 0;
    std::map<std::string, content::StickerBookProgress> Books;
    RECORD(Number, Books)
};

}  // namespace

// The first id names the saves, so it must stay first in the list.
BookRounds::BookRounds(std::vector<std::string> stickerBookIds)
    : _ids(std::move(stickerBookIds)),
      _current("event_books_round_" + (_ids.empty() ? "" : _ids.front())),
      _keyBefore(_current.Key() + "_before") {}

void BookRounds::PutAside() const {
    Round round{.Number = _current};
    for (const std::string& id : _ids) round.Books[id] = content::StickerBookRepository(id).Progress();
    frame::SavedRecord<Round>(_keyBefore).SetValue(round);
}

void BookRounds::BeginAnew() const {
    // Numbers aren't reused: after a return from round 4 to 3, the record holds 4, and the next
    // round is 5.
    const int last = std::max(Current(), frame::SavedRecord<Round>(_keyBefore).Value().Number);
    PutAside();
    for (const std::string& id : _ids) content::StickerBookRepository(id).ClearAll();
    _current = last + 1;
}

bool BookRounds::TryReturnTo(int round) const {
    if (round == Current()) return true;
    const auto before = frame::SavedRecord<Round>(_keyBefore).TryValue();
    if (!before || before->Number != round) return false;
    // Overwrites the record just read into before, so the two rounds trade places.
    PutAside();
    for (const auto& [id, progress] : before->Books) content::StickerBookRepository(id).SetProgress(progress);
    _current = round;
    return true;
}

}  // namespace events
