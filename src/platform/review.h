#pragma once

#include <functional>
#include <string>

/// The phone's own window in which a player reviews the game, without leaving it. The desktop has none: it
/// only tells in the log that it would open. platform.json can make either step fail.
namespace platform::Review {

using Answer = std::function<void(const std::string& error)>;  ///< Empty: it went well.
void Request(Answer answer);
/// After a good request. The answer says nothing about whether the player wrote a review.
void Launch(Answer answer);

}  // namespace platform::Review
