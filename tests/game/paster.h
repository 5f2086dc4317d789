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
    /// Drags the first sticker of the palette onto its place, with the finger below it as fingers are. Makes
    /// the map smaller first, when the place is out of sight.
    static bool Paste(GameDriver& game, int frames = 10) {
        const auto [sticker, place] = Book()->GetStickersPair();
        if (!place) return false;
        auto target = [place = place] {
            const engine::Vec2 size = place->Bounds().Size() * Book()->Map().GetNode().WorldScale();
            const engine::Vec2 below{0, size.y / 2};
            return engine::View::WorldToScreen(place->GetNode().WorldPosition() - below);
        };
        for (int i = 0; i < 4 && !IsInSight(target()); ++i)
            game.Tap(*Book()->Hud().GetNode().Find("Line/Zoom/Minus"));
        game.Drag(engine::View::WorldToScreen(sticker->GetNode().WorldRect().Center()), target(), frames);
        return !Book()->Map().FindActive(place->Index());
    }
    bool Paste(int frames = 10) { return Paste(game, frames); }
    /// Watches until the way out is offered. Opens the chest, takes the rewards and closes the new level's
    /// window.
    bool WatchFinale() {
        for (int i = 0; i < 80 && !Book()->Hud().IsNextButtonShown(); ++i) {
            game.Seconds(0.5f);
            if (!game.Tap("No, thanks")) game.TapAt(Screen() * 0.5f);
        }
        return Book()->Hud().IsNextButtonShown();
    }

  private:
    /// Above the palette, below the currency bar, and not at the very edge.
    static bool IsInSight(engine::Vec2 point) {
        const engine::Vec2 screen = Screen();
        const float unit = screen.x / engine::View::CanvasSize().x;
        return engine::Box{engine::Vec2(40, 500) * unit, screen - engine::Vec2(40, 200) * unit}.Contains(
            point);
    }
    static engine::Vec2 Screen() { return engine::View::WorldToScreen(engine::View::World().max); }
};

}  // namespace test
