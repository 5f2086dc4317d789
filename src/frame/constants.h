#pragma once

#include "engine/signal.h"

/// The few progress counters that the whole game shares.
namespace frame::Constants {

/// Books that the player has finished.
int ActualNumberOfLevelsComplete();
void IncrementActualNumberOfLevelsComplete();
/// Raised with the new count, after it was stored.
engine::Signal<int>& OnLevelsCompleteCount();

int PastedStickersCount();
void IncrementPastedStickersCount();

}  // namespace frame::Constants
