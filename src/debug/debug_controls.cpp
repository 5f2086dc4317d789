/*
 * Reads the texts typed beside a control and gathers the panel's groups. The links do nothing
 * until they are assigned, so they can be called at any time.
 */
#include "debug/debug_controls.h"

#include <charconv>

namespace debug {

std::function<void()> DebugLinks::RegisterPushNotifications = [] {};
std::function<void()> DebugLinks::ReloadGame = [] {};
std::function<void()> DebugLinks::FreeMemory = [] {};
std::function<void()> DebugLinks::RestartGame = [] {};

const std::string& DebugArguments::Text(size_t index) const {
    // Static, because a reference to it is returned. A missing input thus reads as an empty text.
    static const std::string nothing;
    return index < _texts.size() ? _texts[index] : nothing;
}

std::optional<int> DebugArguments::Number(size_t index) const {
    std::string_view text = Text(index);
    // from_chars takes no plus sign, so one is dropped: "+5" gives 5. "+-5" keeps its plus and
    // fails, as do "", "12a" and numbers too large for int.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return number;
}

// This is also the order of the tabs, and DebugPanel remembers the open group by its index here.
std::vector<DebugGroup> DebugGroups() {
    return {PlayerControls(),       TimeControls(),      RewardControls(), EventControls(), BoardControls(),
            BookControls(),         HintControls(),      OfferControls(),  AdControls(),    FruitControls(),
            NotificationControls(), PublisherControls(), SystemControls()};
}

}  // namespace debug
