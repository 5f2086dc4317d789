/*
 * Counts what may still be handed out and runs the waits in between. UpdateCounters starts a delay
 * or a cooldown when a sub-cycle is used up, Tick shortens it, and ResetCooldown only makes Tick
 * faster. The counters are refilled when a wait begins, not when it ends, so during a wait they
 * already describe the next sub-cycle.
 */
#include "board/emitters/emit_cycle.h"

#include <algorithm>

namespace board {

namespace {
constexpr double AbsenceForFullCycle = 8 * 3600;
constexpr float ResetDuration = 0.33f;
}  // namespace

EmitterModelData EmitterModelData::Default(const content::EmitterSettings& settings) {
    return {settings, settings.SubCycleCount, settings.CountInSubCycle};
}

// With 2 sub-cycles of 3, the third call refills the count to 3, leaves 1 sub-cycle and starts the
// delay. The sixth sets the sub-cycles back to 2 and starts the cooldown.
void EmitCycle::UpdateCounters() {
    const auto& settings = _data.EmitterSettings;
    if (--_data.AvailableCount > 0) return;
    _data.AvailableCount = settings.CountInSubCycle;
    const bool isCycleOver = --_data.CurrentSubCycle <= 0;
    if (isCycleOver) _data.CurrentSubCycle = settings.SubCycleCount;
    // After DeactivateTimer the counters still roll over, but no wait is set.
    if (_isCanStartTimer)
        (isCycleOver ? _data.Cooldown : _data.Delay) =
            isCycleOver ? settings.CooldownBetweenCycles : settings.DelayBetweenSubCycles;
}

void EmitCycle::RestoreSavedData(double pastSeconds) {
    const auto& settings = _data.EmitterSettings;
    // Turning the clock back doesn't lengthen a wait.
    const float past = float(std::max(0.0, pastSeconds));
    auto shorten = [&](float& left, float longest) {
        // The upper bound also cuts a stored wait that is longer than the settings allow. It is
        // kept at 0 or more because clamp needs its bounds in order.
        left = std::clamp(left - past, 0.0f, std::max(longest, 0.0f));
    };
    shorten(_data.Cooldown, settings.CooldownBetweenCycles);
    shorten(_data.Delay, settings.DelayBetweenSubCycles);
    if (pastSeconds >= AbsenceForFullCycle) {
        _data.CurrentSubCycle = settings.SubCycleCount;
        _data.AvailableCount = settings.CountInSubCycle;
    }
}

void EmitCycle::Tick(float seconds) {
    if (IsReload()) Running() = std::max(0.0f, Running() - seconds * (1 + _extraSpeed));
    if (!IsReload()) _extraSpeed = 0;
}

float EmitCycle::ReloadPercent() const {
    const auto& settings = _data.EmitterSettings;
    const float whole = _data.Delay > 0 ? settings.DelayBetweenSubCycles : settings.CooldownBetweenCycles;
    return whole > 0 ? std::clamp(ReloadTime() / whole, 0.0f, 1.0f) : 0;
}

void EmitCycle::ResetCooldown() {
    // Otherwise a cooldown would follow once the delay has run out.
    if (_data.Delay > 0) _data.Cooldown = 0;
    // With 66 seconds left this gives 200, so Tick takes off 201 seconds per second and the wait
    // is over in about a third of a second.
    _extraSpeed = ReloadTime() / ResetDuration;
}

EmitterModelData EmitCycle::DataToStore() const {
    EmitterModelData data = _data;
    if (IsSkipped()) data.Cooldown = data.Delay = 0;
    return data;
}

void EmitCycle::DeactivateTimer() {
    _isCanStartTimer = false;
    SkipWait();
}

}  // namespace board
