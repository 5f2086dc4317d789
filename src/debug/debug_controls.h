#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace debug {

/// What a tester has typed or chosen beside a control, in the order of its inputs.
class DebugArguments {
  public:
    DebugArguments(std::vector<std::string> texts = {}) : _texts(std::move(texts)) {}
    const std::string& Text(size_t index = 0) const;
    /// None for anything but a whole number.
    std::optional<int> Number(size_t index = 0) const;

  private:
    std::vector<std::string> _texts;
};

struct DebugInput {
    std::string Name;
    /// A choice among these instead of free text; they may depend on the inputs before.
    std::function<std::vector<std::string>(const DebugArguments& before)> Choices;
    /// What stands there at first; left out: nothing, or the first choice.
    std::function<std::string()> Start;
};

/// One line of the testers' panel. It keeps no state and finds what it needs when it is used; where that is
/// missing, as a board is in the menu, it does nothing.
struct DebugControl {
    std::string Label;
    std::function<void(const DebugArguments&)> Action;
    std::vector<DebugInput> Inputs;
    /// For a switch: how it stands. The action turns it.
    std::function<bool()> IsOn;
};

struct DebugGroup {
    std::string Name;
    std::vector<DebugControl> Controls;
    /// Read about once a second while the group is open.
    std::function<std::string()> Status;
};

/// The whole panel.
std::vector<DebugGroup> DebugGroups();

// Its parts, by what they are about.
DebugGroup PlayerControls();
DebugGroup TimeControls();
DebugGroup RewardControls();
DebugGroup EventControls();
DebugGroup OfferControls();
DebugGroup AdControls();
DebugGroup BoardControls();
DebugGroup BookControls();
DebugGroup HintControls();
DebugGroup FruitControls();
DebugGroup NotificationControls();
DebugGroup PublisherControls();
DebugGroup SystemControls();

/// What only the start-up knows; it fills this in.
struct DebugLinks {
    static std::function<void()> RegisterPushNotifications, ReloadGame, FreeMemory, RestartGame;
};

}  // namespace debug
