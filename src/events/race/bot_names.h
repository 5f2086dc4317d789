#pragma once

#include <string>
#include <vector>

#include "engine/random.h"

namespace events {

/// Names for simulated rivals. All are handed out before the first one comes again.
class BotNames {
  public:
    explicit BotNames(engine::Random& random) : _random(random) {}
    const std::string& GetRandomUniqueName();

  private:
    engine::Random& _random;
    std::vector<int> _shuffledIndices;
    size_t _currentIndex = 0;
};

}  // namespace events
