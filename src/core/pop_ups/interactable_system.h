#pragma once

#include <functional>

namespace board {
class Board;
class Sticker;
}  // namespace board

/// Answers taps on special stickers: opens the pop-up that belongs to what was tapped.
namespace core::InteractableSystem {

/// Works for as long as the board exists.
void Initialize(board::Board& board, std::function<void()> notEnoughGems);
void TryInteract(board::Sticker& clickable);

}  // namespace core::InteractableSystem
