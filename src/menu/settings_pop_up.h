#pragma once

#include <functional>

#include "ui/window_pop_up.h"

namespace menu {

/// The player's switches, the number of finished books, and the button that begins the game anew.
class SettingsPopUp : public ui::WindowPopUp {
  public:
    void ShowPopUp() override;
    /// Forgets the player and starts the game again; the start-up fills this in.
    static std::function<void()> EraseProgress;
    /// Adds elements of higher layers to the sheet, such as the entry to the testers' tools.
    static std::function<void(engine::Node& sheet)> Extras;

  private:
    void Compose();
    void AddSwitches(engine::Node& column);
    void AddPolicies(engine::Node& column);
    void AskToErase();
};

}  // namespace menu
