#pragma once

#include <string>

/// What the game asks of the device it runs on.
namespace engine::System {

std::string Clipboard();
void SetClipboard(const std::string& text);
/// Shows or hides the phone's keyboard.
void ShowKeyboard(bool isShown);

}  // namespace engine::System
