#pragma once

namespace events {

/// Tells the board's piñata its chest, and lets the bat's info button explain the daily tasks.
void ConnectPinata();

}  // namespace events
