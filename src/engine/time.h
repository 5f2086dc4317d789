#pragma once

#include <cstdint>

/// Frame time and the device's clock, all from one source that tests can drive.
namespace engine::Time {

constexpr int SecondsInDay = 86400;

/// Seconds since the last frame, times the scale. A long frame counts as 0.1, so that a hitch never tears the
/// game apart; where all frames are long, each counts as up to 0.2.
float Delta();
/// Seconds since the last frame, whatever the scale.
float UnscaledDelta();
/// Game seconds and real seconds since start, without those in another app; see absence.h.
double Now();
double RealNow();
int64_t Frame();

float Scale();
void SetScale(float scale);

/// The step of the physics.
constexpr float FixedStep = 1.0f / 60;

/// The device's clock, in whole seconds since 1970, UTC.
int64_t DeviceClock();
/// Shifts the device's clock, as a player can do in the phone's settings.
void ShiftDeviceClock(int64_t seconds);

/// The engine's loop calls this once a frame. Real time and the device's clock advance by the same amount
/// when the game runs faster than the clock (--fast, tests).
void Advance(double realSeconds);
/// Adds the real time that the game spent in the background. Does nothing while the clocks move only by
/// Advance.
void Rest(double realSeconds);
/// True: the clocks move only by Advance. False: they follow the machine.
void SetManual(bool manual);
void Reset();

}  // namespace engine::Time
