#pragma once

#include <functional>
#include <string>

#include "frame/saved.h"

namespace config {

/// A tester's answer to where the install came from, used in place of the real one.
class AttributionOverrideRepository {
  public:
    bool IsEnabled() const { return _isEnabled; }
    std::string Campaign() const { return _campaign; }
    std::string Network() const { return _network; }
    void Set(const std::string& campaign, const std::string& network) const;
    /// Takes the tester's answer for the player's campaign and network; false when there is none.
    bool TryApply() const;
    /// Forgets the answer and the player's campaign and network.
    void Clear() const;

  private:
    frame::SavedBoolWrapper _isEnabled{"qa_pravik_override_enabled"};
    frame::SavedStringWrapper _campaign{"qa_pravik_override_campaign"};
    frame::SavedStringWrapper _network{"qa_pravik_override_network"};
};

namespace AttributionFetcher {
/// Asks the publisher for the install's campaign and network and for the player's country, and stores the
/// answers that come in time. Calls back once, whatever happens.
void Fetch(std::function<void()> callback);
}  // namespace AttributionFetcher

}  // namespace config
