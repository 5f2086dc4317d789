/*
 * Passes each tick on to listeners held as plain pointers, so a listener must unregister before it
 * is destroyed.
 */
#pragma once

#include <vector>

#include "frame/all_services.h"

namespace frame {

class TickableService : public ITickableService, public ITick {
  public:
    void RegisterTickListener(ITick& listener) override;
    void UnregisterTickListener(ITick& listener) override;
    void Tick() override;

  private:
    // The second list is the copy that a tick walks through; listeners that join meanwhile wait
    // for the next tick.
    std::vector<ITick*> _tickListeners, _ticking;
};

}  // namespace frame
