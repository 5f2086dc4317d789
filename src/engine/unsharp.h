#pragma once

#include <memory>

namespace engine {

class OffscreenTarget;
struct DrawTarget;

/// Keeps a picture small enough to be seen out of focus when it is drawn in its full size again.
class Unsharp {
  public:
    Unsharp();
    ~Unsharp();
    /// Of what the target holds by now; answers the texture. The target is bound again afterwards.
    unsigned Look(const DrawTarget& target);

  private:
    static constexpr int Halvings = 3;
    std::unique_ptr<OffscreenTarget> _halves[Halvings];
};

}  // namespace engine
