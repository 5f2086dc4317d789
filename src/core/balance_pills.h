#pragma once

#include "services/analytics/sources.h"

namespace engine {
class Node;
}

namespace core {

/// What the player has, in the middle of a board's top bar: the energy that its emitters cost, and gems. Each
/// leads to more of it.
void AddBalancePills(engine::Node& canvas, services::EnergyType energyType);

}  // namespace core
