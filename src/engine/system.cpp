/*
 * Passes clipboard and keyboard requests to SDL, except that a headless game keeps its clipboard
 * in a string of its own.
 */
#include "engine/system.h"

#include <SDL2/SDL.h>

#include "engine/game_loop.h"

namespace engine::System {

namespace {
/// The clipboard of a game without a window.
std::string ownClipboard;
}  // namespace

std::string Clipboard() {
    if (GameLoop::StartOptions().headless) return ownClipboard;
    char* text = SDL_GetClipboardText();
    // SDL's buffer must be given back with SDL_free, so its text is copied first; null becomes
    // empty.
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SetClipboard(const std::string& text) {
    if (GameLoop::StartOptions().headless)
        ownClipboard = text;
    else
        SDL_SetClipboardText(text.c_str());
}

void ShowKeyboard(bool isShown) {
    isShown ? SDL_StartTextInput() : SDL_StopTextInput();
}

}  // namespace engine::System
