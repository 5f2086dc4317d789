#pragma once

/// Loading of sprites, driven by the engine's loop.
namespace engine::Sprites {

/// Begins to read the interface's pictures while the window is still opening.
void Open();
/// Moves running loads on: each frame uploads a slice of pixels; a load that is complete then calls back.
void RunFrame();
/// Ends running loads without calling back and forgets the interface's pictures.
void Close();

}  // namespace engine::Sprites
