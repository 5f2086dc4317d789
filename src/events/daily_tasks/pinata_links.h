#pragma once

namespace events {

/// Tells the board's piñata which chest it pays, and its bat where the daily tasks are explained.
void ConnectPinata();

}  // namespace events
