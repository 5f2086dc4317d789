#pragma once

#include <memory>

namespace engine {

class OffscreenTarget;
struct DrawTarget;

/// Keeps a small copy of a picture, which looks blurred when it is drawn in full size.
class Unsharp {
  public:
    Unsharp();
    ~Unsharp();
    /// Copies what was drawn into the target so far. Returns the copy's texture; the target is bound again
    /// afterwards.
    unsigned Look(const DrawTarget& target);

  private:
    static constexpr int Halvings = 3;
    std::unique_ptr<OffscreenTarget> _halves[Halvings];
};

}  // namespace engine
