#pragma once

#include <string>

/// What the game asks of the device it runs on.
namespace engine::System {

std::string Clipboard();
void SetClipboard(const std::string& text);
/// Text is typed from now on, or no longer.
void ShowKeyboard(bool isShown);

}  // namespace engine::System
