#include "frame/tickable_service.h"

#include <algorithm>

namespace frame {

void TickableService::RegisterTickListener(ITick& listener) {
    if (std::find(_tickListeners.begin(), _tickListeners.end(), &listener) == _tickListeners.end())
        _tickListeners.push_back(&listener);
}

void TickableService::UnregisterTickListener(ITick& listener) {
    std::erase(_tickListeners, &listener);
    // A listener that leaves during the tick may be gone before its turn.
    std::replace(_ticking.begin(), _ticking.end(), &listener, static_cast<ITick*>(nullptr));
}

void TickableService::Tick() {
    _ticking = _tickListeners;
    for (size_t i = 0; i < _ticking.size(); ++i)
        if (_ticking[i]) _ticking[i]->Tick();
}

}  // namespace frame
