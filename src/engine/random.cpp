#include "engine/random.h"

namespace engine {

Random& Random::Shared() {
    static Random shared(std::random_device{}());
    return shared;
}

}  // namespace engine
