#pragma once

#include <functional>

#include "ui/window_pop_up.h"

namespace menu {

/// The player's switches, how many books are finished, and the way to begin the game anew.
class SettingsPopUp : public ui::WindowPopUp {
  public:
    void ShowPopUp() override;
    /// Forgets the player and starts the game again; the start-up, which knows all there is, fills this in.
    static std::function<void()> EraseProgress;
    /// What higher layers add to the sheet, such as the testers' way in.
    static std::function<void(engine::Node& sheet)> Extras;

  private:
    void Compose();
    void AddSwitches(engine::Node& column);
    void AddPolicies(engine::Node& column);
    void AskToErase();
};

}  // namespace menu
