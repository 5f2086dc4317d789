#pragma once

#include "instrument.h"

namespace sounds {

/// Adds the echo of a small wooden room.
void AddRoom(Stereo& mix, double amount);

/// Brings the mix to a loudness in decibels as ears judge it: of music the average, of a short sound its
/// loudest tenth of a second. Peaks stay below -3 dB; a sound whose peaks would pass is left softer.
void SetLoudness(Stereo& mix, double decibels, bool music);

/// Lets the end fall silent, so that no player ever clicks.
void FadeOut(Stereo& mix, double seconds);

}  // namespace sounds
