#pragma once

#include <functional>
#include <string>

/// The phone's own window in which a player reviews the game without leaving it. The desktop has none and
/// only writes a line into the log. platform.json can make either step fail.
namespace platform::Review {

using Answer = std::function<void(const std::string& error)>;  ///< Empty on success.
void Request(Answer answer);
/// Call it after a successful request. The answer doesn't tell whether the player wrote a review.
void Launch(Answer answer);

}  // namespace platform::Review
