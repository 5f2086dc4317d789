#pragma once

/// The time that the player spends in another app, or with an ad that covers the game. Time::Now and
/// Time::RealNow stand still then, so deadlines and patience go by them.
namespace engine::Time {

/// All real seconds since start, for the date and for what goes on meanwhile.
double SinceStart();
/// While the game is away, time passes only for SinceStart and the device's clock.
void SetAway(bool isAway);

}  // namespace engine::Time
