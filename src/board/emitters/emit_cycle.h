#pragma once

#include "content/catalogue/emitter_settings.h"
#include "frame/time_save.h"

namespace board {

/// Where one book's cycle stands, as it is stored. The settings are stored too: a book once begun keeps them.
struct EmitterModelData {
    content::EmitterSettings EmitterSettings;
    int CurrentSubCycle = 0, AvailableCount = 0;  ///< What is left, this one included.
    float Cooldown = 0, Delay = 0;                ///< Seconds left.
    frame::TimeSave LastTimeSave;
    RECORD(EmitterSettings, CurrentSubCycle, AvailableCount, Cooldown, Delay, LastTimeSave)

    static EmitterModelData Default(const content::EmitterSettings& settings);
};

/// Rations what an emitter hands out: a short delay after every sub-cycle, a long cooldown after the last
/// one, then all over again.
class EmitCycle {
  public:
    explicit EmitCycle(const EmitterModelData& data) : _data(data) {}
    const EmitterModelData& Data() const { return _data; }

    /// One sticker was handed out.
    void UpdateCounters();
    /// Lets the time pass in which the game was closed or in the background.
    void RestoreSavedData(double pastSeconds);
    void Tick(float seconds);

    bool IsReload() const { return _data.Delay > 0 || _data.Cooldown > 0; }
    /// Seconds left of the wait, the delay before the cooldown.
    float ReloadTime() const { return _data.Delay > 0 ? _data.Delay : _data.Cooldown; }
    /// ReloadTime as a part of the whole wait.
    float ReloadPercent() const;

    /// Lets the wait run out within a moment. In the stored data it is over at once.
    void ResetCooldown();
    /// Whether that moment has not passed yet.
    bool IsSkipped() const { return _extraSpeed > 0; }
    EmitterModelData DataToStore() const;
    /// Ends the wait at once.
    void SkipWait() { _data.Cooldown = _data.Delay = 0; }
    /// From now on there are no waits.
    void DeactivateTimer();

  private:
    float& Running() { return _data.Delay > 0 ? _data.Delay : _data.Cooldown; }
    EmitterModelData _data;
    float _extraSpeed = 0;
    bool _isCanStartTimer = true;
};

}  // namespace board
