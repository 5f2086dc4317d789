#pragma once

#include "frame/all_services.h"

namespace frame {

class IVibrationService : public IService {
  public:
    /// One light pulse, unless the player switched haptics off.
    virtual void StartVibration() = 0;
};

class VibrationService : public IVibrationService {
  public:
    void StartVibration() override;
};

/// One light pulse, unless the player switched haptics off.
inline void Vibrate() {
    Service<IVibrationService>().StartVibration();
}

}  // namespace frame
