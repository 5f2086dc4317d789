#include "frame/all_services.h"

namespace frame {

AllServices& AllServices::Container() {
    static AllServices container;
    return container;
}

std::vector<ITick*> AllServices::Ticking() const {
    std::vector<ITick*> ticking;
    for (const auto& entry : _services)
        if (auto* tick = dynamic_cast<ITick*>(entry.service.get())) ticking.push_back(tick);
    return ticking;
}

void AllServices::Clear() {
    while (!_services.empty()) {
        // Take the service out of the list first: code that runs in its destructor must not find it any more.
        auto last = std::move(_services.back());
        _services.pop_back();
    }
}

}  // namespace frame
