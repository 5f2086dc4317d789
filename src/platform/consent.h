#pragma once

#include <functional>
#include <string>

/// The form in which players decide what data ads may use. Some countries demand it; platform.json can place
/// this desktop there.
namespace platform::Consent {

bool IsDemanded();
/// Shows the form again to a player who has answered it before. `done` gets an error or none.
void ShowForExistingUser(std::function<void(const std::string& error)> done);

}  // namespace platform::Consent
