#pragma once

#include "engine/visuals.h"

namespace engine {

/// Shows everything that was drawn before it out of focus. It lies between a window and the game behind it.
/// Fills its node's rectangle.
class Backdrop : public Visual {
  public:
    Box Bounds() const override;

  protected:
    void Draw(Batch& batch) override;
};

}  // namespace engine
