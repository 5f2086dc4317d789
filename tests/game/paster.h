#pragma once

#include "book/input_handlers.h"
#include "book/sticker_book_entry_point.h"
#include "book/sticker_book_pop_up.h"
#include "book/stickers_map.h"
#include "game/player.h"

namespace test {

/// A player who also pastes into sticker books.
class Paster : public Player {
  public:
    using Player::Player;
    /// Null while another scene is there.
    static book::StickerBookEntryPoint* Book() {
        return engine::Stage::Scene().GetInChildren<book::StickerBookEntryPoint>();
    }
    bool WaitForBook() {
        return game.WaitFor([] { return Book() && Book()->StickersCount() > 0 && !IsLoading(); }, 60);
    }
    /// Drags the first sticker of the palette onto its place, with the finger below it as fingers are.
    bool Paste() {
        const auto [sticker, place] = Book()->GetStickersPair();
        if (!place) return false;
        constexpr engine::Vec2 Below{0, 0.6f};
        game.Drag(engine::View::WorldToScreen(sticker->GetNode().WorldRect().Center()),
                  engine::View::WorldToScreen(place->GetNode().WorldPosition() - Below), 10);
        return place->IsPasted();
    }
    /// Until the way out is offered, tapping on what wants to be tapped.
    bool WatchFinale() {
        return game.WaitFor(
            [this] {
                if (game.IsSeen("Tap to see your rewards")) game.TapAt({540, 900});
                return Book()->Hud().IsNextButtonShown();
            },
            60);
    }
};

}  // namespace test
