#pragma once

/// What the engine's loop does for the sprites.
namespace engine::Sprites {

/// Begins to read the interface's pictures while the window is still opening.
void Open();
/// Moves running loads on: a slice of pixels a frame, then the answer.
void RunFrame();
/// Ends running loads without an answer and forgets the interface's pictures.
void Close();

}  // namespace engine::Sprites
