#pragma once

#include <functional>
#include <string>

/// The form in which players decide what ads may know of them. Some countries demand it; platform.json can
/// place this desktop there.
namespace platform::Consent {

bool IsDemanded();
/// For a player who has answered it before. The answer carries an error or none.
void ShowForExistingUser(std::function<void(const std::string& error)> done);

}  // namespace platform::Consent
