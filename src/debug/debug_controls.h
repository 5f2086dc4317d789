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
    /// The texts to choose from, instead of free text. They may depend on earlier inputs.
    std::function<std::vector<std::string>(const DebugArguments& before)> Choices;
    /// The first text. When left out, it is empty or the first choice.
    std::function<std::string()> Start;
};

/// One line of the testers' panel. It has no state and finds the objects it needs when it is used. Where they
/// are missing, as a board is in the menu, it does nothing.
struct DebugControl {
    std::string Label;
    std::function<void(const DebugArguments&)> Action;
    std::vector<DebugInput> Inputs;
    /// For a switch: its present state. The action changes it.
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

// The panel's parts, by subject.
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

/// Functions that only the start-up can fill in.
struct DebugLinks {
    static std::function<void()> RegisterPushNotifications, ReloadGame, FreeMemory, RestartGame;
};

}  // namespace debug
